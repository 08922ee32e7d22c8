/*
 * Checks which open panel an Escape or an outside press closes, and what becomes of the event
 * afterwards. Panels are bare elements in the body, each registered with its own abort signal.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { dismissOn, eventHasTag } from "./dismiss";

beforeEach(() => {
  document.body.replaceChildren();
});

const addPanel = (parent: Element = document.body) => parent.appendChild(document.createElement("div"));
const press = (target: Element) => {
  const event = new PointerEvent("pointerdown", { bubbles: true, composed: true });
  target.dispatchEvent(event);
  return event;
};

test("each Escape closes one panel, from the top, unless that panel refuses", async () => {
  const closed: string[] = [];
  let mayClose = false;
  for (const name of ["lower", "upper"]) {
    const life = new AbortController();
    dismissOn({
      panel: addPanel(),
      signal: life.signal,
      // Only the upper panel can refuse. Its refusal doesn't pass the key on to the lower one, so
      // at first nothing closes.
      escape: () => name === "lower" || mayClose,
      onDismiss: () => {
        closed.push(name);
        life.abort();
      },
    });
  }
  const bubbled = vi.fn();
  document.body.addEventListener("keydown", bubbled, { once: true });
  await userEvent.keyboard("{Escape}");
  expect(closed).toEqual([]);
  // A refused Escape isn't stopped and still bubbles to the page.
  expect(bubbled).toHaveBeenCalledOnce();
  mayClose = true;
  await userEvent.keyboard("{Escape}");
  expect(closed).toEqual(["upper"]);
  await userEvent.keyboard("{Escape}");
  expect(closed).toEqual(["upper", "lower"]);
});

test("a press closes what it is outside of, and still reaches its target", () => {
  const [panel, opener, nested, elsewhere] = [addPanel(), addPanel(), addPanel(), addPanel()];
  nested.className = "nested";
  const onDismiss = vi.fn();
  const life = new AbortController();
  dismissOn({ panel, opener, inside: ".nested", signal: life.signal, onDismiss });
  // Two of these presses start on a child, so the event's path has to be searched, not just its
  // target.
  for (const target of [addPanel(panel), opener, addPanel(nested)]) press(target);
  expect(onDismiss).not.toHaveBeenCalled();

  const reached = vi.fn();
  elsewhere.addEventListener("pointerdown", reached);
  const event = press(elsewhere);
  expect(onDismiss).toHaveBeenCalledExactlyOnceWith("outside", event);
  expect(reached).toHaveBeenCalledOnce();
  expect(eventHasTag(event, ["panel", "selection"])).toBe(true);
  life.abort();
  // After the abort the listener is gone, so the count stays at one.
  press(elsewhere);
  expect(onDismiss).toHaveBeenCalledOnce();
});
