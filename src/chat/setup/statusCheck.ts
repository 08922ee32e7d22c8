/*
 * Makes one check at a time: it reads the owner's access, starts the connection if that has no
 * port, and refreshes the status, drawing the panel before and after.
 */
import type { SetupContext } from "./setupContext";
import { type SetupButton, setupButton } from "./setupControls";

/** A button that searches for the relay and detects agents again. */
export class StatusCheck {
  isRunning = false;

  constructor(private readonly context: SetupContext) {}

  button(key: string, label: string, variant: SetupButton["variant"]): HTMLButtonElement {
    return setupButton({
      key,
      label: this.isRunning ? "Checking" : label,
      variant,
      isDisabled: this.isRunning || !this.context.connection,
      onClick: () => this.#run(),
    });
  }

  async #run() {
    const { connection, owner, render } = this.context;
    if (this.isRunning || !connection) return;
    // Set before the first `await`, so that a second click during the check ends at the guard
    // above.
    this.isRunning = true;
    render();
    await owner.read();
    if (connection.port === null) await connection.start();
    await connection.refreshStatus(true);
    this.isRunning = false;
    render();
  }
}
