// Runs in the popover before its own script and gives it `plovintaMenu`. It holds no token.
import { Listeners } from "../../src/base/listeners";
import type { MenuBridge, MenuEvent, MenuMessage, MenuViewState } from "./menuState";

declare const plovintaStart: { platform: string };
declare global {
  var plovintaMenu: MenuBridge;
  interface Screen {
    readonly availLeft: number;
    readonly availTop: number;
  }
}

/**
 * Taken before it is deleted, so that the page's own script finds only `plovintaMenu` and not the
 * raw call.
 */
const call = globalThis.plovintaCall!;
delete globalThis.plovintaCall;
const send = (message: MenuMessage) => call(JSON.stringify(message));
const states = new Listeners<[MenuViewState]>("menu");
const showings = new Listeners("menu");

// Whatever isn't a state counts as a showing, so a new kind of event needs its own branch here.
globalThis.plovintaReceive = (text) => {
  const message: MenuEvent = JSON.parse(text);
  if (message.event === "pv:menu-state") states.emit(message.view);
  else showings.emit();
};
// The load event comes after the page's own script has run, so its listeners are in place before
// "ready" is sent.
addEventListener("load", () => send({ channel: "pv:menu-ready" }));
addEventListener("blur", () => send({ channel: "pv:menu-blur" }));

globalThis.plovintaMenu = {
  platform: plovintaStart.platform,
  onState: (listener) => void states.add(listener),
  onShown: (listener) => void showings.add(listener),
  action: (action) => send({ channel: "pv:menu-action", action }),
  resize(height) {
    const workArea = {
      x: screen.availLeft,
      y: screen.availTop,
      width: screen.availWidth,
      height: screen.availHeight,
    };
    // `height` is that of the content alone. The frame's share is sent beside it, since only the
    // page can measure both.
    send({ channel: "pv:menu-resize", height, frameHeight: outerHeight - innerHeight, workArea });
  },
};
