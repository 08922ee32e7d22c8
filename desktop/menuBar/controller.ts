// Plovinta in the system's tray: an icon that shows the agents' state, a popover on a click (popoverPage.ts) and a menu
// on a right-click. Its only link to the rest of the process is `MenuBarDeps`.
import type { RelaySettings } from "../../src/agent/protocol";
import type { Point } from "../../src/base/rect";
import type { RelayHandle } from "../../src/relay/server/relayOptions";
import type { Shell, ShellWindow, TrayLook } from "../shell/shell";
import { type IconState, iconImage } from "./iconImages";
import type { MenuAction, MenuEvent, MenuMessage, MenuViewState } from "./menuState";
import { POPOVER_WIDTH_PX, popoverBounds, popoverHeight } from "./popoverPlace";

/**
 * All that the menu bar may ask of the process. The getters are called again for each new view, so
 * their answers may change at any time.
 */
export interface MenuBarDeps {
  shell: Pick<Shell, "openWindow" | "createTray">;
  /** The popover's page, and the script that gives it its bridge. */
  address: string;
  bridgeScript: string;
  version: string;
  getRelay(): RelayHandle | null;
  getRelayError(): string | null;
  isPaused(): boolean;
  setPaused(paused: boolean): Promise<void>;
  showEditor(): Promise<void>;
  isStudio(): boolean;
  openSetup(): Promise<void>;
  openProfile(): Promise<void>;
  quit(): void;
  getPrefs(): { openAtLogin: boolean; showInDock: boolean };
  setPref(key: "openAtLogin" | "showInDock", value: boolean): void;
  /** The popover stays open when it loses the focus. */
  test: boolean;
}

export interface MenuBar {
  refresh(): Promise<void>;
  destroy(): void;
}

const BLINK_MS = 700;
const FIRST_HEIGHT_PX = 360;
/** A click on the icon first takes the focus from the open popover; the same click must not open it again. */
const REOPEN_PAUSE_MS = 250;

/**
 * The functions below share these variables. `refresh` rebuilds `view`, from which both the tray
 * and the popover are drawn, and `popover` is set only while one is open. `view` has to be filled
 * before the tray is created, as `trayLook` reads it for the first icon.
 */
export function createMenuBar(deps: MenuBarDeps): MenuBar {
  let view = viewState(null);
  let popover: ShellWindow | null = null;
  let isOpening = false;
  let hiddenAt = 0;
  let clickedAt: Point = { x: 0, y: 0 };
  let blinking: NodeJS.Timeout | undefined;
  let isBlinkOn = false;
  const tray = deps.shell.createTray({ look: trayLook(), onClick: (at) => logged(toggle(at)) });

  // A snapshot is kept only while there is a relay. If the relay goes away while its snapshot is
  // being fetched, the view shows no stale runs or pairings.
  function viewState(snapshot: MenuViewState["snapshot"]): MenuViewState {
    const relay = deps.getRelay();
    const { openAtLogin, showInDock } = deps.getPrefs();
    return {
      status: deps.isPaused() ? "paused" : relay ? "running" : "offline",
      error: deps.getRelayError(),
      port: relay?.port ?? null,
      snapshot: relay && snapshot,
      openAtLogin,
      showInDock,
      mac: process.platform === "darwin",
      version: deps.version,
      studio: deps.isStudio(),
    };
  }

  function trayLook(): TrayLook {
    const state = iconState(view);
    const item = (label: string, type: "open" | "setup" | "pause" | "quit") => ({
      label,
      // Tray items take the same way as the popover's buttons, through `act`.
      run: () => logged(act({ type })),
    });
    return {
      image: iconImage(state === "working" && isBlinkOn ? "workingAlt" : state),
      tooltip: tooltipOf(view),
      menu: [
        view.studio ? item("Open Plovinta", "open") : item("Plovinta AI setup", "setup"),
        item(view.status === "paused" ? "Resume Plovinta AI" : "Pause Plovinta AI", "pause"),
        "separator",
        item("Quit Plovinta", "quit"),
      ],
    };
  }

  // Without a relay, or when its snapshot fails, the view is built from null instead of the
  // refresh failing.
  async function refresh() {
    view = viewState(
      (await deps
        .getRelay()
        ?.snapshot()
        .catch(() => null)) ?? null,
    );
    // `??=` keeps the running timer over repeated refreshes. A new one each time would leave the
    // old ones blinking with nothing to stop them.
    if (iconState(view) !== "working") stopBlinking();
    else
      blinking ??= setInterval(() => {
        isBlinkOn = !isBlinkOn;
        tray.show(trayLook());
      }, BLINK_MS);
    tray.show(trayLook());
    tell({ event: "pv:menu-state", view });
  }

  function stopBlinking() {
    // `blinking` must be emptied too, or the next `??=` would start no timer.
    clearInterval(blinking);
    blinking = undefined;
    isBlinkOn = false;
  }

  /** A page that is still loading requests the state itself. */
  function tell(event: MenuEvent) {
    popover?.send(JSON.stringify(event)).catch(() => undefined);
  }

  async function toggle(at: Point) {
    // `isOpening` keeps a second click from opening another window while the first is awaited. If
    // the focus loss hides the popover at 1000 ms and the click arrives at 1080, the 80 ms are
    // under the pause and the click is ignored.
    if (isOpening || Date.now() - hiddenAt < REOPEN_PAUSE_MS) return;
    if (popover) return hide();
    // Kept because the popover is placed later, when the page reports its height.
    clickedAt = at;
    isOpening = true;
    try {
      const opened = await deps.shell.openWindow({
        address: deps.address,
        width: POPOVER_WIDTH_PX,
        height: FIRST_HEIGHT_PX,
        bridge: {
          script: deps.bridgeScript,
          // Messages of a window that has been hidden or replaced no longer match `popover` and
          // are dropped.
          onMessage: (window, text) => window === popover && logged(hear(window, JSON.parse(text))),
        },
        mayNavigate: (url) => url === deps.address,
        onOutside: () => undefined,
        onClosed() {
          // An old window may finish closing after a new one has opened, and must not clear it.
          if (popover === opened) popover = null;
        },
      });
      popover = opened;
    } finally {
      // Also reset when opening fails, or later clicks would do nothing.
      isOpening = false;
    }
  }

  /** The shell's windows can only be minimised, so the popover is closed. */
  async function hide() {
    const shown = popover;
    if (!shown) return;
    // Cleared before the close is awaited, so a second call in the meantime returns at once.
    popover = null;
    hiddenAt = Date.now();
    await shown.close();
  }

  async function hear(window: ShellWindow, message: MenuMessage) {
    switch (message.channel) {
      case "pv:menu-ready":
        // The state is sent before the window is shown, so that it doesn't appear empty.
        await refresh();
        await window.show();
        return tell({ event: "pv:menu-shown" });
      case "pv:menu-blur":
        return deps.test ? undefined : hide();
      case "pv:menu-resize":
        // The page measures its content, and the window's frame is added on top of the height
        // allowed for that.
        return window.setBounds(
          popoverBounds(clickedAt, popoverHeight(message.height) + message.frameHeight, message.workArea),
        );
      case "pv:menu-action":
        return act(message.action);
    }
  }

  // Carries out an action from the popover or the tray menu. Cases that break go on to the
  // refresh, which shows their effect; those that return leave the view as it is.
  async function act(action: MenuAction) {
    const relay = deps.getRelay();
    switch (action.type) {
      case "open":
        await leaveFor(deps.showEditor);
        break;
      case "setup":
        await leaveFor(deps.openSetup);
        break;
      case "profile":
        // Without the studio no profile is opened, and the popover just closes.
        await (deps.isStudio() ? leaveFor(deps.openProfile) : hide());
        break;
      case "quit":
        return deps.quit();
      case "stop-run":
        relay?.stopRun(String(action.runId));
        break;
      case "decide":
        // The request may have been decided elsewhere, or have expired.
        await relay?.decidePairing(action.pairingId, action.approve === true).catch(() => undefined);
        break;
      case "pref":
        // The action comes from the page as parsed JSON, so its type isn't checked at run time.
        // Other keys are ignored.
        if (["openAtLogin", "showInDock"].includes(action.key))
          deps.setPref(action.key, Boolean(action.value));
        break;
      case "default-provider": {
        // Looks the id up in the fixed list, so an unknown provider gives undefined and sends
        // nothing.
        const defaultProvider = CHOOSABLE_PROVIDERS.find((id) => id === action.provider);
        if (!relay || !defaultProvider) return;
        await postSettings(relay, { defaultProvider });
        break;
      }
      case "keep-warm":
        if (!relay) return;
        await postSettings(relay, { keepWarm: Boolean(action.value) });
        break;
      case "pause":
        await deps.setPaused(!deps.isPaused());
    }
    await refresh();
  }

  /** The other window comes first: the browser would end with the popover, and have to start again. */
  async function leaveFor(show: () => Promise<void>) {
    await show();
    await hide();
  }

  return {
    refresh,
    destroy() {
      stopBlinking();
      tray.destroy();
    },
  };
}

const CHOOSABLE_PROVIDERS = ["claude", "codex", "team"] as const;

/**
 * A pairing waits for the user, so it comes before runs: one of each shows "attention" and doesn't
 * blink.
 */
function iconState({ status, snapshot }: MenuViewState): IconState {
  if (status !== "running") return "offline";
  if (snapshot?.pairings.length) return "attention";
  return snapshot?.runs.length ? "working" : "idle";
}

function tooltipOf({ status, error }: MenuViewState): string {
  if (status === "paused") return "Plovinta AI paused";
  if (status === "running") return "Plovinta AI is running";
  return error ? `Plovinta AI unavailable: ${error}` : "Plovinta AI unavailable";
}

/**
 * Authorised by the relay's owner token. When the relay can't be reached this rejects, so `act`
 * skips its refresh and the error is logged.
 */
async function postSettings({ port, ownerToken }: RelayHandle, settings: RelaySettings) {
  await fetch(`http://127.0.0.1:${port}/v1/settings`, {
    method: "POST",
    headers: { "content-type": "application/json", authorization: `Bearer ${ownerToken}` },
    body: JSON.stringify(settings),
  });
}

/**
 * For callers that can't await, such as tray clicks, so that a failure is printed with its source.
 */
function logged(work: Promise<unknown>): void {
  work.catch((error) => console.error("[menu bar]", error));
}
