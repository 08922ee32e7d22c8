// The functions behind the chart's shortcuts. Their keys are in the toolbar's table.

import type { HarveyGridAction } from "../../chartToolbar/commands/chartCommands";
import { isChartToggleId } from "../../chartToolbar/commands/featureToggles";
import { isTypingKeyEvent, isTypingTarget, matchShortcuts } from "../../chartToolbar/shortcuts/match";
import type { ShortcutRecord } from "../../chartToolbar/shortcuts/records";
import type { Editor } from "../editor";
import { nudgeGanttItemRow } from "../gantt/items";
import { nudgeFocusedRefLine, sortCategories, sortSegments } from "../selection/moves";
import { selectAllStep } from "../selection/selectAll";
import { toggleFocusedBold } from "../text/bold";
import { insertAgendaChapter } from "./agenda";
import { deleteFocusedElement } from "./deletions";
import { GANTT_SHORTCUT_COMMANDS } from "./gantt";
import { endTyping } from "./outlyingParts";
import { consume, type Rule } from "./rules";

/** Keyed by the name after "command:". A command that doesn't apply returns false, and the key is handled elsewhere. */
const SHORTCUT_COMMANDS: Readonly<Record<string, Rule<KeyboardEvent>>> = {
  undo: ({ core: { history } }) => runIf(history.canUndo, () => history.undo()),
  redo: ({ core: { history } }) => runIf(history.canRedo, () => history.redo()),
  delete: deleteFocusedElement,
  selectAll: ({ core }) => selectAllStep(core.selection),
  bold: ({ core }) => toggleFocusedBold(core),
  rotate: ({ commands }) => commands.cycleOrientation(),
  sortCategories: ({ core }) => sortCategories(core, "descending"),
  sortCategoriesAsc: ({ core }) => sortCategories(core, "ascending"),
  sortSeries: ({ core }) => sortSegments(core, "desc"),
  sortSeriesAsc: ({ core }) => sortSegments(core, "asc"),
  "harvey-add-row": (editor) => changeHarveyGrid(editor, "add-row"),
  "harvey-remove-row": (editor) => changeHarveyGrid(editor, "remove-row"),
  "harvey-add-column": (editor) => changeHarveyGrid(editor, "add-column"),
  "harvey-remove-column": (editor) => changeHarveyGrid(editor, "remove-column"),
  "gantt-nudge-row-up": ({ core }) => nudgeFocusedRefLine(core, 1) || nudgeGanttItemRow(core, -1),
  "gantt-nudge-row-down": ({ core }) => nudgeFocusedRefLine(core, -1) || nudgeGanttItemRow(core, 1),
  ...GANTT_SHORTCUT_COMMANDS,
  "agenda-insert-item": insertAgendaChapter,
};

/** Text fields handle these keys themselves. Elsewhere they run before the page's own handlers. */
const EARLY_TARGETS: readonly string[] = [
  "command:undo",
  "command:redo",
  "command:delete",
  "command:selectAll",
];
/** The page would delete or select something of its own. */
const WITHHELD_TARGETS: readonly string[] = ["command:delete", "command:selectAll"];

export function handleUndoRedoCapture(editor: Editor, event: KeyboardEvent): boolean {
  if (event.repeat || isTypingTarget(event.target)) return false;
  const record = matchShortcuts(event, "chart").find(isEarly);
  if (!record) return false;
  if (runChartShortcut(editor, record, event)) return true;
  return runIf(WITHHELD_TARGETS.includes(record.target), () => consume(event));
}

/** If two shortcuts share a key, the first that applies to this chart runs. */
export function handleChartShortcut(editor: Editor, event: KeyboardEvent): boolean {
  if (event.repeat || event.defaultPrevented || isTypingKeyEvent(event) || isMeantForSheet(editor, event))
    return false;
  return matchShortcuts(event, "chart").some(
    (record) => !isEarly(record) && runChartShortcut(editor, record, event),
  );
}

/**
 * While the datasheet is open, letters are shortcuts on the chart alone: after a press on the bar, they are typed for a
 * cell. Arrows still move what is selected.
 */
function isMeantForSheet({ core, sheet }: Editor, { target, key, ctrlKey, metaKey }: KeyboardEvent): boolean {
  const { root } = core.stage;
  const isArrowOnBar = key.startsWith("Arrow") && target instanceof Node && root.contains(target);
  return sheet?.isOpen() === true && target !== root && !isArrowOnBar && !ctrlKey && !metaKey;
}

const isEarly = ({ target }: ShortcutRecord) => EARLY_TARGETS.includes(target);

function runChartShortcut(editor: Editor, record: ShortcutRecord, event: KeyboardEvent): boolean {
  return runIf(runTarget(editor, record, event), () => {
    consume(event);
    editor.options.onShortcut?.(record.id);
  });
}

function runTarget(editor: Editor, { target }: ShortcutRecord, event: KeyboardEvent): boolean {
  const { commands, bar } = editor;
  const [prefix, name] = target.split(":");
  const runItem = ({ shown, disabled }: { shown: boolean; disabled: boolean }, run: () => void) =>
    runIf(shown && !disabled, () => {
      run();
      bar.activated(name);
    });
  switch (prefix) {
    case "command":
      return SHORTCUT_COMMANDS[name]?.(editor, event) ?? false;
    case "toggle":
      return isChartToggleId(name) && runItem(commands.toggleState(name), () => commands.toggle(name));
    case "place":
      return runItem(commands.placeState(name), () => commands.place(name));
    case "key":
      return runIf(name === "apply" && !commands.applyState().disabled, () => {
        endTyping(editor);
        commands.apply();
      });
    default:
      return false;
  }
}

const changeHarveyGrid = ({ core, commands }: Editor, action: HarveyGridAction) =>
  runIf(core.document.drawn.spec.type === "harveyBall", () => commands.harveyGrid(action));

function runIf(applies: boolean, run: () => void): boolean {
  if (applies) run();
  return applies;
}
