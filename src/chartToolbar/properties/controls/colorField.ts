// The swatches of one colour of a chart. A fill also has patterns, a colour range and the digit keys.
import { colorText, parseColor, withAlpha } from "../../../base/color";
import { isRecord } from "../../../base/fieldsOf";
import { samePlain } from "../../../base/plainCopy";
import type { ModelPath } from "../../../chartView/chartViewState";
import { FILL_PATTERN_KINDS, type FillPatternKind } from "../../../kernel/model/chartModel";
import { isEmptyRecord } from "../../../kernel/model/specOverrides";
import { element } from "../../../ui/element";
import { showRangePanel } from "../../colors/colorMenu";
import { PATTERN_FILLS, PATTERN_INK, storedPick } from "../../colors/colorOptions";
import { type ColorPickerOptions, openColorPicker } from "../../colors/colorPicker";
import { recordRecentColor, sessionRecentColors } from "../../colors/recentColors";
import { type SwatchEntry, swatchEntries } from "../../colors/swatchEntries";
import { createRangeSwatch, createSwatchGrid, type SwatchGrid, swatchKeys } from "../../colors/swatchGrid";
import { takeOptionKeys } from "../../optionKeys";
import type { Editor, Field } from "../editorContext";
import { pathStartsWith, siblingPath } from "../modelTyping";
import {
  type OptionContext,
  optionChoices,
  optionValue,
  type PropertyOptionSpec,
} from "../options/optionSpec";
import { serializeColorChoice } from "../options/propertyOptions";
import { swatchPreview } from "./dropdown";
import { addEditorRow, addMixedNote } from "./rows";

/**
 * `entry` and `context` go together: they give the row its choices, and turn a picked choice back
 * into the value that is stored.
 */
export interface ColorField extends Field {
  readonly label: string;
  /** The property's name without a layout's own label. */
  readonly ownLabel: string;
  readonly entry: PropertyOptionSpec;
  readonly context: OptionContext;
}

/**
 * The order matters: an index from the option keys is looked up here, so index 0 finds the swatch
 * with the hint "1".
 */
const DIGITS = [..."123456789"];

/**
 * Builds the row once and leaves updates to `show`. The grid is drawn anew only when the swatches
 * on offer change; a new value merely moves the marks and the chip.
 */
export function renderColorField(editor: Editor, container: HTMLElement, field: ColorField): void {
  const { path, entry, context, label } = field;
  // Besides paths that end in "fill", a series' own colour counts: ["spec", "series", key,
  // "color"] has four parts. A "color" nested deeper is a plain colour, without patterns or digit
  // keys.
  const isFill =
    path.at(-1) === "fill" ||
    (path.length === 4 && pathStartsWith(path, ["spec", "series"]) && path[3] === "color");
  const choices = optionChoices(entry, context);
  const colorChoices = choices.flatMap((choice) =>
    choice.swatch?.type === "color" ? [{ choice, color: choice.swatch.color }] : [],
  );
  const hasPatterns = isFill && choices.some(({ swatch }) => swatch?.type === "pattern");
  const patternPath = siblingPath(path, "pattern");
  // A fill's colour and pattern are treated as one setting: the mixed note gets both paths, and
  // Revert clears both.
  const paths = isFill ? [path, patternPath] : [path];

  const row = addEditorRow(editor, container, label, "block");
  const mixedNote = addMixedNote(editor, row, ...paths);
  const chip = element("span", "qd-editor-current");
  mixedNote.after(chip);
  addOverrideBanner(editor, row.body, paths, field.ownLabel);
  const swatches = row.body.appendChild(element("div", "qd-editor-swatches"));
  swatches.role = "listbox";
  swatches.setAttribute("aria-labelledby", row.labelId);

  const currentColor = () => serializeColorChoice(editor.shown(path));
  // A stored value that isn't a known kind counts as no pattern.
  const currentPattern = () =>
    FILL_PATTERN_KINDS.find((kind) => hasPatterns && kind === editor.shown(patternPath));
  // Picking a colour removes the pattern. `writePattern` leaves the colour alone, so a pattern is
  // drawn in the colour already set.
  const writeColor = (value: unknown) => {
    if (hasPatterns) editor.write(patternPath, undefined);
    editor.write(path, storedPick(value));
  };
  const writePattern = (pattern: FillPatternKind) => editor.write(patternPath, pattern);
  const isShade = field.parentType === "GanttShade" && field.property === "fill";
  // Used for picking and for marking alike. With a shade at opacity 0.3, each swatch is compared
  // at 0.3 too, so the one it was picked from is still marked.
  const colorOfSwatch = (color: string) => (isShade ? withOpacityOf(currentColor(), color) : color);
  const pickColor = (picked: string) => {
    const color = colorOfSwatch(picked);
    // The match is by exact text. A colour found among the choices is stored as that choice's
    // value, any other as the colour itself.
    const choice = colorChoices.find((each) => each.color === color)?.choice;
    rememberColor(editor, color);
    writeColor(choice ? optionValue(choice, context) : color);
  };

  let drawn: { grid: SwatchGrid; offer: unknown; keys: AbortController } | undefined;
  let entries: readonly SwatchEntry[] = [];
  // The grid's callbacks read this when they are called, so it has to be set before the grid is
  // drawn or refreshed.
  let selected: { color?: string; pattern?: FillPatternKind } = {};
  const drawGrid = (hasRange: boolean) => {
    const grid = createSwatchGrid(entries, {
      isSelected: (color) => isSameValue(colorOfSwatch(color), selected.color),
      isPatternSelected: (pattern) => pattern === selected.pattern,
      onPick: pickColor,
      onPickPattern: writePattern,
      // Custom colours go straight to `writeColor`: they are stored as picked, without taking over
      // a shade's opacity.
      onPickCustom: (anchor) =>
        pickCustomColor(editor, {
          anchor,
          initialColor: currentColor(),
          onConfirm: writeColor,
          onClosed: show,
          ...(hasPatterns && { patterns: PATTERN_FILLS, onPickPattern: writePattern }),
        }),
    });
    if (hasRange) grid.el.lastElementChild?.before(rangeCell(editor, currentColor));
    // The keys listen on `swatches`, which outlives each grid. Without this, every redraw would
    // leave the handlers of the previous grid at work.
    drawn?.keys.abort();
    drawn = { grid, offer: [entries, hasRange], keys: new AbortController() };
    replaceKeepingFocus(swatches, grid.el);
    swatchKeys(swatches, drawn.keys.signal);
  };
  const show = () => {
    const before = selected;
    // With differing parts no swatch is marked and the chip is empty. This relies on the note
    // being up to date, so the note is added before `show` is registered.
    selected = mixedNote.hidden ? { color: currentColor(), pattern: currentPattern() } : {};
    entries = swatchEntries({
      patterns: hasPatterns,
      hints: isFill ? DIGITS : [],
      deck: editor.host.getDocumentColors?.(),
      recents: editor.host.getRecentColors?.(),
    });
    const hasRange = isFill && editor.host.canColorRange?.() === true;
    // `drawn` is still undefined on the first run, which differs from any offer, so the grid gets
    // drawn.
    if (!samePlain(drawn?.offer, [entries, hasRange])) drawGrid(hasRange);
    if (samePlain(before, selected)) return;
    drawn?.grid.refresh();
    showChip(chip, selected);
  };
  editor.watch(show);
  if (isFill) {
    const pick = (index: number) => {
      // Not every entry has a hint or a colour. A digit without a matching colour swatch does
      // nothing.
      const entry = entries.find((each) => "hint" in each && each.hint === DIGITS[index]);
      if (entry && "color" in entry) pickColor(entry.color);
    };
    takeOptionKeys({ el: swatches, pick }, editor.signal);
  }
}

/**
 * The colour picker, with the recent colours of the session and the chart. It closes with its row. All that is picked
 * until then is one undo step.
 */
export function pickCustomColor(editor: Editor, options: ColorPickerOptions): void {
  // Ends the listener on the editor's signal once the picker has closed, so that a long-lived row
  // doesn't gather one for each picker opened.
  const open = new AbortController();
  // `onClosed` reads `step`, which is declared after this call, so it must not run before
  // `openColorPicker` returns.
  const close = openColorPicker({
    ...options,
    recentColors: [...sessionRecentColors(), ...(editor.host.getRecentColors?.() ?? [])],
    onClosed: (color) => {
      open.abort();
      if (color) rememberColor(editor, color);
      step?.commit();
      options.onClosed?.(color);
    },
  });
  // Another picker that this one replaces has ended its own step by now.
  const step = editor.host.beginStep?.();
  editor.signal.addEventListener("abort", close, { signal: open.signal });
}

function rememberColor(editor: Editor, color: string): void {
  recordRecentColor(color);
  editor.host.onRecordRecentColor?.(color);
}

/** "#000" and "rgba(0,0,0,1)" are the same. */
function isSameValue(a: string, b = ""): boolean {
  // Text that can't be parsed as a colour is compared as it is. Without a selected colour, `b` is
  // "", which no parsed swatch equals.
  const [first, second] = [parseColor(a), parseColor(b)];
  return first && second ? colorText(first) === colorText(second) : a === b;
}

/** A shade lies over the plan, and stays as translucent as it was. */
function withOpacityOf(current: string, picked: string): string {
  const opacity = parseColor(current)?.alpha ?? 1;
  // With a current alpha of 0.3, an opaque pick becomes 0.3 as well. A pick with its own alpha
  // keeps it, and a current alpha of 0 isn't taken over, as the pick would be invisible.
  return opacity > 0 && opacity < 1 && parseColor(picked)?.alpha === 1 ? withAlpha(picked, opacity) : picked;
}

/** The colour in force needn't be one of the swatches, so it stands beside the label. */
function showChip(
  chip: HTMLElement,
  { color, pattern }: { color?: string; pattern?: FillPatternKind },
): void {
  chip.title = color ?? "";
  // `||` rather than `??`, because the colour may be an empty string; the pattern is then drawn in
  // the default ink.
  if (pattern) chip.replaceChildren(swatchPreview({ type: "pattern", pattern, color: color || PATTERN_INK }));
  else chip.replaceChildren(...(color ? [swatchPreview({ type: "color", color })] : []));
}

function replaceKeepingFocus(holder: HTMLElement, grid: HTMLElement): void {
  // Has to be read before the swap, since removing the focused button drops the focus. The cell
  // with the same label gets it back; if there is none, the focus is lost.
  const focusedName = holder.querySelector(":focus")?.ariaLabel;
  holder.replaceChildren(grid);
  const cells = focusedName ? [...grid.querySelectorAll("button")] : [];
  cells.find(({ ariaLabel }) => ariaLabel === focusedName)?.focus({ preventScroll: true });
}

/** Tells that a point has a colour of its own, and takes it back. `paths` are those of the colour and its pattern. */
function addOverrideBanner(
  editor: Editor,
  body: HTMLElement,
  paths: readonly ModelPath[],
  label: string,
): void {
  const [path] = paths;
  // Only for settings of a single point, whose key ends in a colon and digits: ["spec", "points",
  // "A:2", "fill"] passes, a key of "A" doesn't.
  if (!pathStartsWith(path, ["spec", "points"]) || !/:\d+$/.test(String(path[2])) || path.length < 4) return;
  const name = label.toLowerCase();
  const revert = element("button", "", "Revert");
  revert.type = "button";
  revert.title = `Revert to series ${name}`;
  revert.addEventListener("click", () => {
    // Only these keys are written: all other settings of the selected points stay.
    for (const each of paths) editor.write(each, undefined);
    // Removes the holders that the revert has emptied, from the inside out. For ["spec", "points",
    // "A:2", "style", "fill"] these are "style" and then "A:2"; "points" itself is never touched.
    // It stops at the first holder that still has settings or differs between the selected points.
    for (let length = path.length - 1; length >= 3; length--) {
      const holder = path.slice(0, length);
      const rest = editor.stored(holder);
      if (!isRecord(rest) || !isEmptyRecord(rest) || editor.isMixed(holder)) break;
      editor.write(holder, undefined);
    }
  });
  const banner = element("div", "qd-editor-override", element("span", "", `Bar-specific ${name}`), revert);
  body.before(banner);
  editor.watch(() => {
    // Either one is enough: a point with just a pattern of its own shows the banner too.
    banner.hidden = paths.every((each) => editor.stored(each) === undefined);
  });
}

function rangeCell({ host }: Editor, currentColor: () => string): HTMLElement {
  // The host is told of the session before the panel opens and again when it closes, so the two
  // calls come in pairs.
  const cell = createRangeSwatch(() => {
    host.onColorRangeSession?.(true);
    showRangePanel({
      anchor: cell.closest(".qd-popup") ?? cell,
      initialColor: currentColor() || undefined,
      ...host.colorRangeEnds?.(),
      onChange: (low, high) => host.onColorRange?.(low, high),
      onClose: () => host.onColorRangeSession?.(false),
    });
  });
  return cell;
}
