// The messages between the menu bar's controller and its popover page.
import type { RelaySnapshot } from "../../src/agent/protocol";
import type { Rect } from "../../src/base/rect";

export interface MenuViewState {
  status: "running" | "paused" | "offline";
  /** Why the relay's last start failed. */
  error: string | null;
  port: number | null;
  snapshot: RelaySnapshot | null;
  openAtLogin: boolean;
  showInDock: boolean;
  mac: boolean;
  version: string;
  studio: boolean;
}

export type MenuAction =
  | { type: "open" | "setup" | "profile" | "quit" | "pause" }
  | { type: "stop-run"; runId: string }
  | { type: "decide"; pairingId: string; approve: boolean }
  | { type: "pref"; key: "openAtLogin" | "showInDock"; value: boolean }
  | { type: "default-provider"; provider: string }
  | { type: "keep-warm"; value: boolean };

/** The shell's windows report neither their focus nor their screen, so the page does. */
export type MenuMessage =
  | { channel: "pv:menu-ready" | "pv:menu-blur" }
  | { channel: "pv:menu-action"; action: MenuAction }
  | { channel: "pv:menu-resize"; height: number; frameHeight: number; workArea: Rect };

export type MenuEvent = { event: "pv:menu-state"; view: MenuViewState } | { event: "pv:menu-shown" };

export interface MenuBridge {
  readonly platform: string;
  onState(listener: (view: MenuViewState) => void): void;
  onShown(listener: () => void): void;
  action(action: MenuAction): void;
  /** The height of the page's content. */
  resize(heightPx: number): void;
}
