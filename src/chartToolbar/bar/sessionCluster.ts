// The small toolbar under the chart, with what concerns the whole session: undo, cancel, apply.
import { element, withAttributes } from "../../ui/element";
import type { ChartCommands } from "../commands/chartCommands";
import type { ApplyState } from "../commands/commitRoutes";
import type { FloatingBarHost } from "../host";
import type { BarMenuOption } from "../items/itemTypes";
import {
  createSeparator,
  createToolbarButton,
  type ForcedState,
  isKeyboardClick,
  setButtonTitle,
  setText,
  showForcedState,
  type ToolbarButtonOptions,
} from "./button";
import { checkIcon, closeIcon, copyIcon, moreIcon, redoIcon, undoIcon } from "./icons";
import type { BarMenus } from "./menus";

export interface SessionCluster {
  readonly el: HTMLElement;
  /**
   * Reads everything anew from the host and its commands. Nothing here listens to them, so it must
   * be called after a change made elsewhere.
   */
  update(): void;
  setForced(forced: ForcedState): void;
}

const MORE_MENU = "cluster-more";

export function createSessionCluster(
  host: FloatingBarHost,
  layer: HTMLElement,
  menus: BarMenus,
): SessionCluster {
  const { commands } = host;
  // Kept between updates, because each update has to show it again.
  let forced: ForcedState = {};

  // Returns all parts of the button, as Apply's text and title change later; the other buttons
  // need just the element.
  const button = (options: ToolbarButtonOptions, onClick: (event: MouseEvent) => void) => {
    const parts = createToolbarButton(options);
    parts.btn.addEventListener("click", onClick);
    return parts;
  };
  const undo = button({ key: "undo", title: "Undo", icon: undoIcon, shortcut: "command:undo" }, () => {
    host.undo();
    update();
  }).btn;
  const redo = button({ key: "redo", title: "Redo", icon: redoIcon, shortcut: "command:redo" }, () => {
    host.redo();
    update();
  }).btn;
  const remove = button({ key: "delete", title: "Delete chart", icon: "trash" }, commands.deleteChart).btn;
  const cancel = button(
    { key: "cancel", title: "Cancel", text: "Cancel", icon: closeIcon },
    commands.cancel,
  ).btn;
  const apply = button(
    { key: "apply", title: "Apply", text: "Apply", icon: checkIcon, className: "pv-tb-btn--primary" },
    commands.apply,
  );
  // A second press closes the menu. The entries are gathered at each opening, so they fit the
  // state at that moment. The handler may refer to `more` because it runs on a click, after the
  // constant is set.
  const more = button({ key: "more", title: "More actions", icon: moreIcon }, (event) => {
    if (menus.openKey() === MORE_MENU) menus.close();
    else
      menus.open(MORE_MENU, more, { entries: moreEntries(commands) }, { focusFirst: isKeyboardClick(event) });
  }).btn;
  more.ariaHasPopup = "menu";

  const showNotes = addApplyNotes(apply.btn, commands);
  // These two separators have names because they are hidden together with the button they set
  // apart.
  const [afterRemove, beforeMore] = [createSeparator(), createSeparator()];
  const el = withAttributes(element("div", "pv-fcluster"), {
    role: "toolbar",
    "aria-label": "Session actions",
  });
  el.append(undo, redo, createSeparator(), remove, afterRemove, cancel, apply.btn, beforeMore, more);
  layer.append(el);

  function update() {
    const state = commands.applyState();
    undo.toggleAttribute("disabled", !host.canUndo());
    redo.toggleAttribute("disabled", !host.canRedo());
    for (const part of [remove, afterRemove]) part.toggleAttribute("hidden", !commands.canDeleteChart());
    // An empty menu would be of no use, so the button goes when there are no entries.
    const hasMore = moreEntries(commands).length > 0;
    for (const part of [beforeMore, more]) part.toggleAttribute("hidden", !hasMore);
    cancel.toggleAttribute("disabled", !commands.canCancel());
    apply.btn.toggleAttribute("disabled", state.disabled);
    setText(apply.textEl, state.label);
    setButtonTitle(apply, state.title);
    apply.btn.classList.toggle("pv-tb-btn--blocked", state.blocked);
    apply.btn.classList.toggle("pv-tb-btn--danger", state.fixable);
    apply.btn.classList.toggle("pv-tb-btn--success", state.success);
    showNotes(state);
    // Comes last, over the attributes and classes that were set above from the real state.
    for (const each of [undo, redo, remove, cancel, apply.btn, more]) showForcedState(each, forced);
  }

  return {
    el,
    update,
    setForced(next) {
      forced = next;
      // Goes through the button's own click handler, so a forced menu opens in the same way as one
      // the user opens.
      if (forced.state === "menu" && forced.key === "more") more.click();
      update();
    },
  };
}

/** What the host can do; often nothing. */
function moreEntries(commands: ChartCommands): BarMenuOption[] {
  // The second way to apply is offered only when it has a label.
  const { altLabel } = commands.applyState();
  const entries: BarMenuOption[] = [];
  if (altLabel) entries.push({ label: altLabel, icon: checkIcon, run: commands.altRoute });
  if (commands.canCopyImage())
    entries.push({ label: "Copy image to clipboard", icon: copyIcon, run: commands.copyImage });
  return entries;
}

/** The notes above Apply that say why it looks as it does. Returns the function that updates them. */
function addApplyNotes(apply: HTMLElement, commands: ChartCommands): (state: ApplyState) => void {
  const failure = element("span", "pv-tb-fail-hint", "Couldn't save the chart — Apply pastes it instead");
  const reason = element("span", "pv-tb-block-pill");
  const prompt = element("span");
  const action = innerButton("pv-tb-connect__action", "Allow", commands.authorize);
  const dismiss = innerButton("pv-tb-connect__dismiss", "×", commands.dismissConnect);
  dismiss.ariaLabel = "Dismiss";
  const grant = element("span", "pv-tb-connect", prompt, action, dismiss);
  onOwnClick(reason, commands.fixBlocked);
  // The notes are children of the Apply button, so a click on one bubbles to Apply unless it is
  // stopped. That is why those with an action of their own use onOwnClick.
  apply.append(failure, reason, grant);

  return ({ failed, blockReason, fixable, connect }) => {
    failure.classList.toggle("is-visible", failed);
    // A note keeps its text while it fades out.
    if (blockReason) setText(reason, blockReason);
    // The conversion to a boolean matters: toggle with undefined as its second argument would flip
    // the class at each update instead of removing it. The comparisons for the grant below serve
    // the same end.
    reason.classList.toggle("is-visible", !!blockReason);
    reason.classList.toggle("is-clickable", fixable);
    grant.classList.toggle("is-visible", connect !== undefined);
    // Leaves the old prompt and its buttons as they are, so that they too can fade out unchanged.
    if (!connect) return;
    setText(prompt, connect.text);
    setText(action, connect.action ?? "Allow");
    // A button without a callback is hidden, so a prompt can be purely informative.
    action.toggleAttribute("hidden", !connect.onAuthorize);
    dismiss.toggleAttribute("hidden", !connect.onDismiss);
    grant.classList.toggle("is-emphasis", connect.emphasis === true);
    grant.classList.toggle("is-warn", connect.tone === "warn");
    grant.classList.toggle("is-good", connect.tone === "good");
  };
}

/** A button element can't stand inside another. */
function innerButton(className: string, text: string, run: () => void): HTMLElement {
  const button = withAttributes(element("span", className, text), { role: "button", tabindex: "0" });
  onOwnClick(button, run);
  // A span gets no click from the keyboard as a real button does, so Enter and Space are turned
  // into one here. Going through click() keeps a single path to `run`.
  button.addEventListener("keydown", (event) => {
    if (event.key !== "Enter" && event.key !== " ") return;
    // Stops the key's default, such as scrolling on Space, and keeps the key from handlers further
    // up, which could act on it as well.
    event.preventDefault();
    event.stopPropagation();
    button.click();
  });
  return button;
}

/**
 * Runs the action without letting the click reach the elements around it. Inside Apply, a bubbling
 * click on "Dismiss" would also apply the chart.
 */
function onOwnClick(target: HTMLElement, run: () => void) {
  target.addEventListener("click", (event) => {
    event.stopPropagation();
    run();
  });
}
