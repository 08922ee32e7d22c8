/*
 * Runs the real popover page in a browser against a fake bridge, to check that redrawing disturbs
 * neither the focus nor a click. The page hands its state listener to the bridge when it is
 * imported, and `showRuns` calls that listener with new states. The page's actions end up in one
 * mock, which is cleared before each test.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { RelaySnapshot } from "../../src/agent/protocol";
import { element } from "../../src/ui/element";
import type { MenuBridge, MenuViewState } from "./menuState";

const action = vi.fn();
let draw: (view: MenuViewState) => void;

beforeAll(async () => {
  document.body.append(Object.assign(element("main"), { id: "root" }));
  const bridge: MenuBridge = {
    platform: "linux",
    onState(listener) {
      draw = listener;
    },
    onShown: vi.fn(),
    action,
    resize: vi.fn(),
  };
  vi.stubGlobal("plovintaMenu", bridge);
  // Imported only now, because the page looks up `#root` and uses `plovintaMenu` as soon as it
  // loads.
  await import("./popoverPage");
});
beforeEach(() => action.mockClear());

function showRuns(...ids: string[]) {
  const snapshot: RelaySnapshot = {
    port: 1,
    providers: [],
    defaultProvider: null,
    keepWarm: false,
    clients: [],
    pairings: [],
    profileName: null,
    issues: {},
    runs: ids.map((id) => ({
      id,
      surface: "studio",
      clientLabel: "Studio",
      provider: "claude",
      startedAt: 0,
      activity: "get deck",
    })),
  };
  draw({
    status: "running",
    error: null,
    port: 1,
    snapshot,
    openAtLogin: false,
    showInDock: false,
    mac: false,
    version: "1.0.0",
    studio: true,
  });
}

const stopButtons = () => page.getByRole("button", { name: "Stop" });

test("the focus stays with its run while states arrive, and doesn't pass to another", async () => {
  showRuns("first", "second");
  // This is the button of "second". Once that run is gone, the second Enter must not stop "first".
  stopButtons().last().element().focus();
  showRuns("first", "second");
  await userEvent.keyboard("{Enter}");
  showRuns("first");
  await userEvent.keyboard("{Enter}");
  expect(action.mock.calls).toEqual([[{ type: "stop-run", runId: "second" }]]);
});

test("a state that arrives during a press loses no click, and is drawn after it", async () => {
  showRuns("first");
  // The mousedown comes after pointerdown and before the click, so this state arrives in the
  // middle of the press.
  addEventListener("mousedown", () => showRuns("first", "second"), { once: true });
  await userEvent.click(stopButtons());
  expect(action.mock.calls).toEqual([[{ type: "stop-run", runId: "first" }]]);
  // Polled, because the page draws from a timeout after the release.
  await expect.poll(() => stopButtons().elements()).toHaveLength(2);
});
