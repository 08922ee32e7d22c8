// The application's keyboard shortcuts, as one table. `match.ts` finds the records for a key event and spells
// their key caps. Only the scope "chart" is bound to keys.

export type ShortcutScope = "menu" | "chart" | "slides" | "sheets";

/**
 * The group has no part in matching, which goes by scope: "Chart actions" and "Label format" are
 * two groups within the scope "chart".
 */
export type ShortcutGroup = "Chart types" | "Menu" | "Chart actions" | "Label format" | "Arrange" | "Sheets";

type TargetPrefix =
  "starter" | "popover" | "panel" | "toggle" | "place" | "command" | "key" | "format" | "arrange" | "sheets";

/** The target of a shortcut. Buttons name the same one to show its key caps. */
export type ShortcutTarget = `${TargetPrefix}:${string}`;

/** "mod" is Command on a Mac and Ctrl elsewhere. */
export type ShortcutModifier = "alt" | "shift" | "mod" | "none";

/** One of `code`, `key` and `keys` is set. */
export interface ShortcutKey {
  /** A physical key, whatever the keyboard's layout. */
  readonly code?: string;
  /**
   * Compared with the event's `key`, the character or name that the press produces, so it depends
   * on the layout and on Shift, as "?" does.
   */
  readonly key?: string;
  /**
   * Any one of these triggers the record, as Delete and Backspace both do for `action.delete`.
   * Without a label, the first names the key cap.
   */
  readonly keys?: readonly string[];
  /** The key cap, where it isn't the key's own name. */
  readonly label?: string;
}

/**
 * One entry of the table, built from a row when the module loads. The same object serves matching,
 * key caps and hints, so treat it as a constant.
 */
export interface ShortcutRecord {
  /**
   * The prefix of the group and the row's name, joined by a dot, as in "action.redo". It must be
   * unique in the table, and DESCRIPTIONS is looked up by it.
   */
  readonly id: string;
  readonly group: ShortcutGroup;
  /**
   * The same keys can serve two records if their scopes differ: Alt+Shift+C is
   * `arrange.alignCenter` in "slides" and `sheets.cycle-colour` in "sheets".
   */
  readonly scope: ShortcutScope;
  /**
   * Either true or absent, never false. In this table the Arrange group carries it.
   */
  readonly experimental?: true;
  readonly title: string;
  /**
   * Set for the chart types and for rows with an entry in DESCRIPTIONS; elsewhere the property is
   * absent, not empty.
   */
  readonly desc?: string;
  /**
   * `mods` is ["none"] for a key pressed alone. The matcher doesn't look for that word: it finds
   * no other modifier, and so requires that Alt, Shift, Ctrl and Command are all up.
   */
  readonly trigger: ShortcutKey & { readonly mods: readonly ShortcutModifier[] };
  /**
   * Records may share a target, as `action.redo` and `action.redoY` do with "command:redo". A hint
   * for that target shows the keys of the first one.
   */
  readonly target: ShortcutTarget;
}

/** `keys` holds the modifiers and the key, joined by "+"; "|" separates keys that do the same. */
type Row = readonly [name: string, title: string, keys: string, target: ShortcutTarget, cap?: string];

/**
 * A row holds the physical key, the word for the description, the starter and the title. The first
 * row becomes the id "type.bar", the target "starter:bar" and the description "New stacked bar
 * chart". Alt is added to each when SHORTCUTS is built, so it isn't written here.
 */
const CHART_TYPES = [
  ["KeyS", "stacked bar", "bar", "Stacked bar"],
  ["KeyP", "100% stacked", "bar100", "100% stacked"],
  ["KeyC", "clustered bar", "clusteredBar", "Clustered bar"],
  ["KeyL", "line", "line", "Line chart"],
  ["KeyX", "scatter", "scatter", "Scatter"],
  ["KeyW", "waterfall", "waterfall", "Waterfall"],
  ["KeyD", "donut / pie", "donut", "Donut / pie"],
  ["KeyK", "mekko", "mekko", "Mekko chart"],
  ["KeyB", "bubble", "bubble", "Bubble chart"],
  ["KeyA", "area", "area", "Area chart"],
  ["KeyH", "Harvey ball", "harveyBall", "Harvey balls"],
  ["KeyG", "gantt", "gantt", "Gantt chart"],
] as const;

/**
 * These rows share the scope "menu" and mostly the Alt key with CHART_TYPES, so a letter taken
 * there must not come back here, or one press would match two records. "shift+?" is found by its
 * character, and its cap leaves out Shift, which the question mark implies.
 */
const MENU: readonly Row[] = [
  ["memory", "Saved charts", "alt+KeyM", "popover:memory"],
  ["templates", "Templates", "alt+KeyT", "popover:templates"],
  ["feedback", "Send feedback", "alt+KeyF", "popover:feedback"],
  ["shortcuts", "Keyboard shortcuts", "shift+?", "panel:shortcuts"],
  ["icons", "Icons", "alt+KeyI", "panel:icons"],
];

/** If two rows share a key, the editor runs the first that applies to the chart. */
const CHART_ACTIONS: readonly Row[] = [
  ["values", "Toggle values", "KeyV", "toggle:values"],
  ["totals", "Toggle totals", "KeyT", "toggle:totals"],
  ["legend", "Toggle legend", "KeyL", "toggle:legend"],
  ["xaxis", "Toggle x-axis", "KeyX", "toggle:xaxis"],
  ["yaxis", "Toggle y-axis", "KeyY", "toggle:yaxis"],
  ["title", "Toggle title", "shift+KeyT", "toggle:title"],
  ["subtitle", "Toggle subtitle", "KeyS", "toggle:subtitle"],
  ["footnote", "Toggle footnote", "KeyF", "toggle:footnote"],
  ["xAxisTitle", "Toggle x-axis title", "shift+KeyX", "toggle:xAxisTitle"],
  ["yAxisTitle", "Toggle y-axis title", "shift+KeyY", "toggle:yAxisTitle"],
  ["cagr", "Add CAGR", "KeyC", "place:cagr"],
  ["delta", "Add delta", "KeyD", "place:delta"],
  ["level", "Add level", "KeyE", "place:level"],
  ["refLine", "Add reference line", "KeyR", "place:ref-line"],
  ["connector", "Add connector", "KeyN", "place:connector"],
  ["break", "Add bar break", "KeyB", "place:break"],
  ["rotate", "Rotate orientation", "KeyO", "command:rotate"],
  ["sortCategories", "Categories descending", "KeyA", "command:sortCategories"],
  ["selectAll", "Select series / all marks", "mod+KeyA", "command:selectAll"],
  ["sortCategoriesAsc", "Categories ascending", "shift+KeyA", "command:sortCategoriesAsc"],
  ["sortSeries", "Sort segments high → low", "KeyG", "command:sortSeries"],
  ["sortSeriesAsc", "Sort segments low → high", "shift+KeyG", "command:sortSeriesAsc"],
  ["bold", "Bold labels", "mod+KeyB", "command:bold"],
  ["harveyAddRow", "Add ball row", "KeyR", "command:harvey-add-row"],
  ["harveyRemoveRow", "Remove ball row", "shift+KeyR", "command:harvey-remove-row"],
  ["harveyAddColumn", "Add ball column", "KeyC", "command:harvey-add-column"],
  ["harveyRemoveColumn", "Remove ball column", "shift+KeyC", "command:harvey-remove-column"],
  ["delete", "Delete selected element", "Delete|Backspace", "command:delete", "Del"],
  ["ganttDuplicateRowUp", "Duplicate row up", "mod+alt+ArrowUp", "command:gantt-duplicate-row", "⌘⌥↑"],
  ["ganttDuplicateRowDown", "Duplicate row down", "mod+alt+ArrowDown", "command:gantt-duplicate-row", "⌘⌥↓"],
  ["agendaInsertItem", "Insert item", "mod+alt+ArrowDown", "command:agenda-insert-item", "⌘⌥↓"],
  ["ganttMoveRowUp", "Move row up", "shift+alt+ArrowUp", "command:gantt-move-row-up", "⇧⌥↑"],
  ["ganttMoveRowDown", "Move row down", "shift+alt+ArrowDown", "command:gantt-move-row-down", "⇧⌥↓"],
  ["ganttDateNudgeLeft", "Move gantt item earlier", "ArrowLeft", "command:gantt-nudge-left", "←"],
  [
    "ganttDateNudgeLeftBig",
    "Move gantt item earlier (big step)",
    "shift+ArrowLeft",
    "command:gantt-nudge-left",
    "⇧←",
  ],
  ["ganttDateNudgeRight", "Move gantt item later", "ArrowRight", "command:gantt-nudge-right", "→"],
  [
    "ganttDateNudgeRightBig",
    "Move gantt item later (big step)",
    "shift+ArrowRight",
    "command:gantt-nudge-right",
    "⇧→",
  ],
  ["ganttDateNudgeRowUp", "Move gantt item to the row above", "ArrowUp", "command:gantt-nudge-row-up", "↑"],
  [
    "ganttDateNudgeRowDown",
    "Move gantt item to the row below",
    "ArrowDown",
    "command:gantt-nudge-row-down",
    "↓",
  ],
  ["apply", "Save chart", "Enter", "key:apply", "↵"],
  ["applyMod", "Save chart from a text field", "mod+Enter", "key:apply", "⌘↵"],
  ["undo", "Undo", "mod+KeyZ", "command:undo"],
  ["redo", "Redo", "mod+shift+KeyZ", "command:redo"],
  ["redoY", "Redo (alternative)", "mod+KeyY", "command:redo"],
];

/**
 * These rows are in the scope "chart" as well and come after CHART_ACTIONS, so a combination used
 * in both would match the earlier row first. Period and Comma are matched as physical keys,
 * because Shift changes the character: on a US layout the press for more decimals reports ">".
 * They name their caps in the fifth entry, since keyCap would otherwise show the word "Period".
 */
const LABEL_FORMAT: readonly Row[] = [
  ["decimalsUp", "More decimals", "mod+shift+Period", "format:decimals:up", "."],
  ["decimalsDown", "Fewer decimals", "mod+shift+Comma", "format:decimals:down", ","],
  ["tokenValue", "Toggle Value", "mod+shift+Digit1", "format:token:value"],
  ["tokenSeries", "Toggle Series", "mod+shift+Digit2", "format:token:series"],
  ["tokenCategory", "Toggle Category", "mod+shift+Digit3", "format:token:category"],
  ["scale", "Cycle scale factor", "mod+shift+KeyK", "format:scale:cycle"],
  ["prefix", "Edit prefix", "mod+shift+KeyP", "format:focus:prefix"],
  ["suffix", "Edit suffix", "mod+shift+KeyS", "format:focus:suffix"],
];

/**
 * With Alt and Shift the same in each row, the letter alone tells the rows apart and may occur
 * only once here. Matching by physical key matters for these, as Option on a Mac changes the
 * character that a letter key produces.
 */
const ARRANGE: readonly Row[] = [
  ["alignLeft", "Align left", "alt+shift+KeyL", "arrange:align-left"],
  ["alignCenter", "Align center", "alt+shift+KeyC", "arrange:align-center"],
  ["alignRight", "Align right", "alt+shift+KeyR", "arrange:align-right"],
  ["alignTop", "Align top", "alt+shift+KeyT", "arrange:align-top"],
  ["alignMiddle", "Align middle", "alt+shift+KeyM", "arrange:align-middle"],
  ["alignBottom", "Align bottom", "alt+shift+KeyB", "arrange:align-bottom"],
  ["distributeH", "Distribute horizontally", "alt+shift+KeyH", "arrange:distribute-horizontal"],
  ["distributeV", "Distribute vertically", "alt+shift+KeyV", "arrange:distribute-vertical"],
  ["textAlignJustify", "Justify text", "alt+shift+KeyJ", "arrange:text-align-justify"],
  ["swap", "Swap positions", "alt+shift+KeyS", "arrange:swap"],
  ["distributeCircle", "Distribute in circle", "alt+shift+KeyO", "arrange:distribute-circle"],
  ["distributeMatrix", "Distribute in matrix", "alt+shift+KeyG", "arrange:distribute-matrix"],
  ["textAlignLeft", "Align text left", "alt+shift+KeyA", "arrange:text-align-left"],
  ["textAlignCenter", "Align text center", "alt+shift+KeyE", "arrange:text-align-center"],
  ["textAlignRight", "Align text right", "alt+shift+KeyD", "arrange:text-align-right"],
];

/**
 * Letters from ARRANGE come back here, such as C, R and S, without a clash, because the scope
 * differs. The name "cagr" is also used in CHART_ACTIONS; the prefix keeps the ids apart. The
 * bracket rows give a cap because keyCap strips only "Key" and "Digit" from a code and would show
 * "BracketLeft" in full.
 */
const SHEETS: readonly Row[] = [
  ["cycle-colour", "Cycle font color", "alt+shift+KeyC", "sheets:cycle-colour"],
  ["cycle-number", "Cycle number format", "alt+shift+Digit1", "sheets:cycle-number"],
  ["cycle-negative", "Cycle negative style", "alt+shift+Digit2", "sheets:cycle-negative"],
  ["auto-colour", "Color cells by type", "alt+shift+KeyP", "sheets:auto-colour"],
  ["color-scale", "Color scale", "alt+shift+KeyG", "sheets:color-scale"],
  ["fill-right", "Fill formula right", "alt+shift+KeyR", "sheets:fill-right"],
  ["fill-down", "Fill formula down", "alt+shift+KeyJ", "sheets:fill-down"],
  ["iferror", "Wrap in IFERROR", "alt+shift+KeyW", "sheets:iferror"],
  ["cagr", "Insert CAGR", "alt+shift+KeyQ", "sheets:cagr"],
  ["sparkline", "Insert sparkline", "alt+shift+KeyS", "sheets:sparkline"],
  ["trace-precedents", "Trace precedents", "alt+shift+BracketLeft", "sheets:trace-precedents", "["],
  ["trace-dependents", "Trace dependents", "alt+shift+BracketRight", "sheets:trace-dependents", "]"],
  ["model-check", "Check model", "alt+shift+KeyM", "sheets:model-check"],
  ["merge-values", "Merge values", "alt+shift+KeyN", "sheets:merge-values"],
  ["remove-duplicates", "Remove duplicate rows", "alt+shift+KeyU", "sheets:remove-duplicates"],
  ["compare-lists", "Compare lists", "alt+shift+KeyL", "sheets:compare-lists"],
  ["remove-blanks", "Remove blank rows", "alt+shift+Digit3", "sheets:remove-blanks"],
  ["clean-text", "Trim and clean text", "alt+shift+KeyY", "sheets:clean-text"],
  ["cycle-case", "Cycle text case", "alt+shift+Digit4", "sheets:cycle-case"],
];

/**
 * Keyed by the full id, not by the row's name alone. A key that fits no record is passed over
 * silently, so a row that is renamed needs its key changed here too. The chart types don't use
 * this, as they build their description from their own row.
 */
const DESCRIPTIONS: Readonly<Record<string, string>> = {
  "action.selectAll":
    "With a cell selected, selects its whole series; pressing again selects every mark. With a label selected, selects every label of its type",
  "action.bold": "Bold/unbold the selected labels, axis labels or annotations",
  "action.harveyAddRow": "Harvey ball only — a new row of balls",
  "action.harveyRemoveRow": "Harvey ball only — drops the last row",
  "action.harveyAddColumn": "Harvey ball only — a new ball in every row",
  "action.harveyRemoveColumn": "Harvey ball only — drops the last column",
  "action.agendaInsertItem": "Agenda only — a new item after the selected chapter",
};

/**
 * The order is part of the behaviour, because matchShortcuts keeps it and the caller runs the
 * first record that applies. A plain R gives `action.refLine` before `action.harveyAddRow`, and a
 * chart that has no use for the one can take the other. The row tables and DESCRIPTIONS are
 * constants that are read while this is built, so they must stay above it; the functions below are
 * hoisted.
 */
export const SHORTCUTS: readonly ShortcutRecord[] = [
  ...CHART_TYPES.map(
    ([code, word, starter, title]): ShortcutRecord => ({
      id: `type.${starter}`,
      group: "Chart types",
      scope: "menu",
      title,
      desc: `New ${word} chart`,
      trigger: { mods: ["alt"], code },
      target: `starter:${starter}`,
    }),
  ),
  ...records("menu", MENU, { group: "Menu", scope: "menu" }),
  ...records("action", CHART_ACTIONS, { group: "Chart actions", scope: "chart" }),
  ...records("format", LABEL_FORMAT, { group: "Label format", scope: "chart" }),
  ...records("arrange", ARRANGE, { group: "Arrange", scope: "slides", experimental: true }),
  ...records("sheets", SHEETS, { group: "Sheets", scope: "sheets" }),
];

/**
 * Turns the rows of one group into records. `shared` is spread in whole, so `experimental` exists
 * only on records of a group that gives it.
 */
function records(
  prefix: string,
  rows: readonly Row[],
  shared: Pick<ShortcutRecord, "group" | "scope" | "experimental">,
): ShortcutRecord[] {
  return rows.map(([name, title, keys, target, label]) => {
    const id = `${prefix}.${name}`;
    // Undefined for an id without a description. Spreading that below adds nothing, so the record
    // has no `desc` property at all.
    const desc = DESCRIPTIONS[id];
    // The row's fifth entry is laid over the parsed keys: `action.delete` keeps both Delete and
    // Backspace but shows "Del".
    const trigger = { ...parseTrigger(keys), ...(label && { label }) };
    return { id, ...shared, title, ...(desc && { desc }), trigger, target };
  });
}

/**
 * The key must be the last word, and can't be a plus sign, since the text is split there.
 * "mod+shift+Period" gives the modifiers mod and shift with the code Period, while
 * "Delete|Backspace" gives ["none"] and two keys.
 */
function parseTrigger(text: string): ShortcutRecord["trigger"] {
  const words = text.split("+");
  // The modifiers may be written in any order, as the matcher only asks whether each is included,
  // but they must be spelled exactly like this.
  const held = words.filter((word) => word === "alt" || word === "shift" || word === "mod");
  const mods = held.length > 0 ? held : (["none"] as const);
  const key = words[words.length - 1];
  if (key.includes("|")) return { mods, keys: key.split("|") };
  // A name that begins like one of these codes is compared with the event's `code`, and the rest
  // with its `key`: "KeyA" and "Digit1" go the first way, "Enter", "?" and "ArrowUp" the second.
  // To bind another physical key, such as Slash, add its name to this pattern.
  return /^(Key|Digit|Bracket|Period|Comma)/.test(key) ? { mods, code: key } : { mods, key };
}
