/*
 * Draws the desktop settings as switches and sends each flip to the desktop process or to the
 * relay. `load` merges what both report into one record, and `view` draws from that record alone.
 * A flip changes the record first, then applies the wish, then loads again, so a refused wish is
 * replaced by the real value.
 */
import type { DesktopRelay, ShellSettings } from "../../platform/desktopBridge";
import { element } from "../../ui/element";
import { plainButton } from "../panel/chatControls";
import { readSnapshot } from "./ownerReplies";
import type { SetupContext } from "./setupContext";
import { disclosureButton, keyed } from "./setupControls";

type Settings = ShellSettings & { keepWarm: boolean };
type SwitchName = "openAtLogin" | "showInDock" | "keepWarm" | "paused";

/** The desktop application's own settings, behind the gear in the panel's header. */
export class SettingsPopover {
  /**
   * While this is null, `view` hides the gear as well.
   */
  #settings: Settings | null = null;
  /** The value that the relay reported last. */
  #keepWarm = true;
  #isOpen = false;

  constructor(private readonly context: SetupContext) {
    const closeWhenOutside = ({ target }: MouseEvent) => {
      // The wrapper holds the gear too. Otherwise a press on the gear would close the popover here
      // and its click would open it again.
      const isInside = target instanceof Element && target.closest(".pv-rs-settings");
      if (this.#isOpen && !isInside) this.#toggle();
    };
    document.addEventListener("mousedown", closeWhenOutside, { signal: context.signal });
  }

  async load(): Promise<void> {
    const { owner, render } = this.context;
    // `report` returns undefined, so a refusal ends like a missing bridge: the settings shown
    // before stay.
    const shell = await owner.desktopRelay?.shellSettings().catch(report);
    if (!shell) return;
    // The owner may still know a port from before the pause, so `paused` is checked as well.
    const canAsk = owner.isKnown && !shell.paused;
    const snapshot = canAsk ? readSnapshot(await owner.request("GET", "/v1/snapshot")) : undefined;
    // Without a snapshot the last reported value holds, or true if there was none yet. A flip made
    // during a pause is undone here.
    this.#keepWarm = snapshot?.keepWarm ?? this.#keepWarm;
    this.#settings = { ...shell, keepWarm: this.#keepWarm };
    render();
  }

  /** Null until the settings are loaded. */
  view(): HTMLElement | null {
    const { desktopRelay } = this.context.owner;
    if (!this.#settings || !desktopRelay) return null;
    const button = keyed(
      "settings",
      disclosureButton("gear", "Settings", this.#isOpen, () => this.#toggle()),
    );
    const popover = this.#isOpen
      ? [element("div", "pv-rs-popover", ...this.#rows(this.#settings, desktopRelay))]
      : [];
    return element("div", "pv-rs-settings", button, ...popover);
  }

  #toggle() {
    this.#isOpen = !this.#isOpen;
    // The popover opens at once with the settings it has; `load` redraws it when the fresh ones
    // are there.
    if (this.#isOpen) void this.load();
    this.context.render();
  }

  #rows(settings: Settings, desktop: DesktopRelay): HTMLElement[] {
    const { connection, owner, account } = this.context;
    // Read from the connection and not through `currentStatus`, which is null once the relay is
    // lost. The row therefore stays during a pause.
    const hasClaude = connection?.status?.providers.some(({ id, installed }) => id === "claude" && installed);
    const row = (label: string, name: SwitchName, apply: (isOn: boolean) => Promise<unknown>) => {
      const box = Object.assign(element("input"), {
        type: "checkbox",
        role: "switch",
        checked: settings[name],
      });
      box.addEventListener("change", () => void this.#change(name, box.checked, apply));
      return keyed(name, element("label", "pv-rs-switch", label, box));
    };
    // The pause switch ends with `owner.read()`, which notices the changed port and emits it to
    // the panel.
    return [
      row("Open at login", "openAtLogin", (isOn) => desktop.setShellPref("openAtLogin", isOn)),
      ...(settings.mac
        ? [row("Show in Dock", "showInDock", (isOn) => desktop.setShellPref("showInDock", isOn))]
        : []),
      ...(hasClaude
        ? [
            row("Keep Claude ready", "keepWarm", (keepWarm) =>
              owner.request("POST", "/v1/settings", { keepWarm }),
            ),
          ]
        : []),
      row("Pause Plovinta AI", "paused", (isOn) => desktop.setPaused(isOn).then(() => owner.read())),
      ...(account?.email
        ? [element("hr"), plainButton("pv-rs-item", () => account.signOut(), "Sign out")]
        : []),
    ];
  }

  /** The switch shows the wish at once, and what holds once the settings have been read again. */
  async #change(name: SwitchName, isOn: boolean, apply: (isOn: boolean) => Promise<unknown>) {
    this.#settings &&= { ...this.#settings, [name]: isOn };
    // `owner.request` gives null instead of rejecting, so only the desktop's refusals are logged.
    // Either way the settings are read again.
    await apply(isOn).catch(report);
    await this.load();
  }
}

function report(error: unknown): undefined {
  console.warn("[agent setup] the desktop process refused:", error);
}
