// The panel's parts that only show and report: its head, the scope buttons and the empty state.

import { createButton } from "../../ui/controls/button";
import { element, withAttributes } from "../../ui/element";
import { aiMarkSvg } from "../../ui/icons/aiMark";
import { chatMark, iconButton, plainButton } from "./chatControls";
import type { ChatScope, QuickAction } from "./chatPanelTypes";

const HEAD_MARK_PX = 18;

export function createHead(switchButton: HTMLElement, onNewChat: () => void, onMinimise?: () => void) {
  const mark = chatMark("pv-chat-mark", { size: HEAD_MARK_PX });
  const el = element(
    "div",
    "pv-chat-head",
    mark,
    switchButton,
    element("span", "pv-chat-spacer"),
    iconButton("plus", "New chat", onNewChat),
  );
  if (onMinimise) el.append(iconButton("chevronDown", "Minimise", onMinimise));
  return {
    el,
    setBusy(isBusy: boolean) {
      // Redraws only the mark's content, at the same size, so its element and the buttons beside
      // it stay in place.
      mark.innerHTML = aiMarkSvg({ size: HEAD_MARK_PX, twoTone: true, animated: isBusy });
    },
  };
}

/** `trySelect` returns false to refuse. */
export function createScopeGroup(
  scopes: readonly ChatScope[],
  trySelect: (id: string) => boolean,
): HTMLElement {
  // Refers to `buttons` before its declaration, which works because the first call comes after the
  // buttons are made.
  const showSelected = (selected: number) => {
    for (const [index, button] of buttons.entries()) button.ariaPressed = String(index === selected);
  };
  // The selection moves only once `trySelect` has accepted the id.
  const buttons = scopes.map(({ id, label }, index) =>
    plainButton("", () => trySelect(id) && showSelected(index), label),
  );
  // Marks the first scope without calling `trySelect`, so the caller must itself start from
  // `scopes[0]`.
  showSelected(0);
  const group = withAttributes(element("div", "pv-chat-seg", ...buttons), {
    role: "group",
    "aria-label": "Scope",
  });
  // With one scope or none there is nothing to choose.
  group.hidden = scopes.length < 2;
  return group;
}

export function createEmptyState(
  title: string,
  actions: readonly QuickAction[],
  onAction: (action: QuickAction) => void,
) {
  const buttons = actions.map((action) =>
    createButton({ size: "sm", label: action.label, onClick: () => onAction(action) }),
  );
  const quick = element("div", "pv-chat-quick", ...buttons);
  quick.hidden = buttons.length === 0;
  return {
    el: element(
      "div",
      "pv-chat-empty",
      chatMark("pv-chat-gate-mark", { size: 28 }),
      element("p", "pv-chat-gate-title", title),
      quick,
    ),
    setBusy(isBusy: boolean) {
      for (const button of buttons) button.disabled = isBusy;
    },
    setBlocked(isBlocked: boolean) {
      // Busy disables the buttons, while blocked makes their row inert. The two are kept apart, so
      // that ending one doesn't lift the other.
      quick.inert = isBlocked;
    },
  };
}
