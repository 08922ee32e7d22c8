/*
 * Builds the row on an agent's tile that leads to a usable agent. It first decides whether to show
 * anything, then picks one of four contents from the job's state and the owner access: a failure
 * with a retry, commands to copy, progress, or a start button. The jobs themselves live in
 * SetupJobs, so this code just starts, cancels and displays them.
 */
import type { LocalProviderId, ProviderInfo } from "../../agent/protocol";
import { element, withAttributes } from "../../ui/element";
import { LOGIN_COMMAND } from "../panel/agentChoice";
import type { ShownJob } from "./ownerReplies";
import { isAnyProviderReady, type SetupContext } from "./setupContext";
import { buttonRow, copyBlock, errorText, setupButton } from "./setupControls";
import { isRunning, type SetupJobs } from "./setupJobs";
import type { StatusCheck } from "./statusCheck";

/**
 * The narrowed id is what allows looking up a sign-in command by it.
 */
export type AgentInfo = ProviderInfo & { id: LocalProviderId };

/** The way from "not installed" to ready: one button where the relay can do it, else commands to copy. */
export class InstallArea {
  constructor(
    private readonly context: SetupContext,
    private readonly jobs: SetupJobs,
    private readonly check: StatusCheck,
  ) {}

  view(agent: AgentInfo): HTMLElement | null {
    const { owner } = this.context;
    // While access is pending it is open which way applies, so nothing is shown. Without access,
    // one ready agent is enough to hide the commands on all tiles.
    if (owner.isPending || (!owner.isKnown && isAnyProviderReady(this.context))) return null;
    return element("div", "pv-rs-row", ...this.#parts(agent));
  }

  #parts(agent: AgentInfo): HTMLElement[] {
    const job = this.jobs.get(agent.id);
    // Shares its key with the Cancel button shown during a job, so both count as the same control
    // of the tile.
    const start = (label: string, isPrimary: boolean) =>
      setupButton({
        key: `${agent.id}-job`,
        label,
        variant: isPrimary ? "primary" : "secondary",
        onClick: () => this.jobs.start(agent.id),
      });
    // Checked before the owner access, so a failure stays visible if that access is gone. The
    // manual steps are added as a second way.
    if (job?.error) {
      const failure = element("div", "pv-rs-failure", errorText(job.error), start("Try again", true));
      return [
        failure,
        this.#manualSteps(agent, this.check.button(`${agent.id}-check`, "Check again", "secondary")),
      ];
    }
    if (!this.context.owner.isKnown)
      return [this.#manualSteps(agent, this.check.button(`${agent.id}-check`, "Retry", "primary"))];
    // A job that ended without an error falls through to the start button.
    if (job && isRunning(job)) return this.#progress(agent.id, job);
    // Primary only while no provider is ready. Once one is, the buttons for the others step back
    // to secondary.
    return [
      buttonRow(
        start(agent.installed ? "Sign in" : "Install and sign in", !isAnyProviderReady(this.context)),
      ),
    ];
  }

  #progress(id: LocalProviderId, { phase, line }: ShownJob): HTMLElement[] {
    // Every running phase other than "installing" is shown as signing in.
    const label = phase === "installing" ? "Installing" : "Finish signing in in your browser";
    const busy = setupButton({ key: `${id}-busy`, label, variant: "primary", isDisabled: true });
    const row = buttonRow(
      withAttributes(busy, { "aria-busy": "true" }),
      setupButton({ key: `${id}-job`, label: "Cancel", onClick: () => this.jobs.cancel(id) }),
    );
    // The latest output is left out while it is empty, so no blank paragraph appears.
    return line ? [row, element("p", "pv-rs-output pv-rs-mono", line)] : [row];
  }

  /**
   * An installed agent gets two items, signing in and checking, and any other gets three. The
   * caller passes the check button, as it is primary on its own but secondary beside "Try again".
   */
  #manualSteps({ id, installed, installCommand }: AgentInfo, checkButton: HTMLElement): HTMLElement {
    const step = (name: string, command: string) =>
      element("li", "", element("span", "", name), copyBlock(command));
    return element(
      "ol",
      "pv-rs-steps",
      ...(installed ? [] : [step("Install", installCommand)]),
      step("Sign in", LOGIN_COMMAND[id]),
      element("li", "", buttonRow(checkButton)),
    );
  }
}
