// The form that a value gets from its type alone: a record is a section of its properties, and so on down.
import { fieldsOf, isRecord, listOf } from "../../base/fieldsOf";
import { parseJson } from "../../base/parseJson";
import { donutHolePercent } from "../../chart/marks/donutSlices";
import type { ChartModel } from "../../kernel/model/chartModel";
import { hasNumericXAxis } from "../../kernel/values/categories";
import { isScatterLike } from "../../kernel/values/pointTable";
import { element } from "../../ui/element";
import { createTextArea, renderPrimitiveInput } from "./controls/inputs";
import { renderOptionControl } from "./controls/optionControls";
import { addEditorRow } from "./controls/rows";
import type { Editor, EditorNode, Field } from "./editorContext";
import {
  arrayElementType,
  defaultValueFor,
  isPrimitiveType,
  pathStartsWith,
  recordValueType,
  resolveVariantType,
  siblingPath,
  typeSchema,
  valueAtPath,
} from "./modelTyping";
import type { PropertyOptionSpec } from "./options/optionSpec";
import { findPropertyOptions } from "./options/propertyOptions";
import { CHART_TYPES_WITHOUT_AXES, isHiddenProperty, rowLabel } from "./propertyLabels";
import { overrideItemTitle } from "./sectionTitles";

/**
 * Tries the shape of the type in a fixed order: list, map, record with known properties, type with
 * a set of options, and last a plain input. renderSection and renderArray call back into this for
 * their parts, so the form recurses until it meets values without parts. Options come late because
 * a list or record may have an entry too and must not be taken for a simple choice.
 */
export function renderValue(
  editor: Editor,
  container: HTMLElement,
  declaredType: string,
  field: Field,
): void {
  const { path, parentType, property } = field;
  const value = editor.stored(path);
  const type = resolveVariantType(declaredType, value);
  // NumberFormat is kept out of the lookup, so the branches below draw it without an entry.
  const entry = type === "NumberFormat" ? undefined : findPropertyOptions(type, parentType, property);

  // Either sign is enough: a stored array counts even if the type doesn't say so, and an array
  // type counts while nothing is stored yet.
  if (Array.isArray(value) || arrayElementType(type) !== undefined) {
    if (entry) renderOptionControl(editor, container, entry, field);
    else renderArray(editor, container, type, field);
  } else if (recordValueType(type) !== undefined) {
    if (entry) renderOptionControl(editor, container, entry, field);
    // A map gets its JSON text even beside an option control, whereas a list with an entry gets
    // the control alone.
    renderJsonArea(editor, container, field);
  } else if (typeSchema(type)?.properties) {
    renderSection(editor, container, type, field, entry);
  } else if (entry) {
    renderOptionControl(editor, container, entry, field, {
      // The choice goes through writeChoice, not straight to the editor, because a change of mode
      // has to clear a format that depends on it.
      change: (picked) => writeChoice(editor, field, picked),
    });
  } else {
    // A type that no branch above knows and that isn't primitive is edited as text.
    renderPrimitiveInput(editor, container, isPrimitiveType(type) ? type : "string", field);
  }
}

/** The settings of the chart's type, which follow the panel of any of its parts. */
export function renderChartTypeSection(
  editor: Editor,
  container: HTMLElement,
  { path, type }: EditorNode,
): void {
  const chartType = editor.model().spec.type;
  const section = (block: string, blockType: string) =>
    renderSection(editor, container, blockType, {
      path: ["spec", block],
      parentType: "ChartSpec",
      property: block,
    });
  // These sections belong to nodes of the spec; a path that starts elsewhere gets none.
  if (path[0] !== "spec") return;
  if (chartType === "donut") section("donut", "DonutSpec");
  if (chartType === "mekko") section("mekko", "MekkoSpec");
  if (chartType === "bubble") section("bubble", "BubbleSpec");
  const isUnderMark = pathStartsWith(path, ["spec", "series"]) || pathStartsWith(path, ["spec", "points"]);
  // The panel of a bar has the gap among its own rows.
  if (chartType === "clusteredBar" && isUnderMark && type !== "SeriesSpec" && type !== "PointSpec")
    section("bars", "BarsSpec");
}

/**
 * A missing or empty title gives a section without a header, and so without a first child until a
 * row is added.
 */
export function createSection(title: string | undefined): HTMLElement {
  const header = title ? [element("div", "qd-section-header", element("span", "", title))] : [];
  return element("div", "qd-editor-section", ...header);
}

/** A format for percents doesn't suit a difference, nor the other way round. */
function writeChoice(editor: Editor, { path, parentType, property }: Field, value: unknown): void {
  editor.write(path, value);
  const isChangeMode = property === "mode" && (parentType === "DeltaAnno" || parentType === "LevelAnno");
  // A change of mode is thus two writes: the mode first, then undefined for the format of the
  // label beside it. Other choices end after the first write.
  if (isChangeMode) editor.write(siblingPath(path, "label", "format"), undefined);
}

/**
 * Draws a record as a section, with its properties in schema order. The nested rows get a copy of
 * the editor whose `shown` falls back to the type's defaults: for the record at spec, donut, a row
 * one level down looks up its default by the last key alone. Each such wrapper asks the one
 * outside it first, so the default of an outer record wins over that of an inner one.
 */
function renderSection(
  editor: Editor,
  container: HTMLElement,
  type: string,
  field: Field,
  entry?: PropertyOptionSpec,
): void {
  const { path, parentType, property } = field;
  const model = editor.model();
  // An item of a list has a number as its property and gets no title of its own. For a string,
  // overrideItemTitle gives undefined unless the path is an entry of an override map, and rowLabel
  // then names it.
  const ownTitle =
    typeof property === "string"
      ? (overrideItemTitle(model, path) ?? rowLabel(parentType, property))
      : undefined;
  const section = container.appendChild(createSection(field.label ?? ownTitle));
  if (entry) renderOptionControl(editor, section, entry, { path, parentType, property });
  // An entry's control stands for the whole record unless the entry asks for the children as well.
  if (entry && !entry.renderChildren) return;

  // Until the document has the record, its rows show the default of its type.
  const shown: Editor["shown"] = (at) =>
    editor.shown(at) ??
    (pathStartsWith(at, path) && editor.stored(path) === undefined
      ? valueAtPath(defaultValueFor(type), at.slice(path.length))
      : undefined);
  // Holds for the x-axis itself and for parts nested in it, as in spec, axes, x, labels.
  const isUnderXAxis = path.some((key, i) => key === "axes" && path[i + 1] === "x");
  for (const [name, schema] of Object.entries(typeSchema(type)?.properties ?? {})) {
    if (isHiddenProperty(type, name) || isWithoutEffect(model, `${type}.${name}`, isUnderXAxis)) continue;
    renderValue({ ...editor, shown }, section, schema.type, {
      path: [...path, name],
      parentType: type,
      property: name,
    });
    // This must directly follow renderValue, since it takes the section's last child for the row
    // just added.
    if (type === "DonutSpec" && name === "centerText") hideWithoutHole(editor, section.lastElementChild);
  }
  // A header or an option control counts as a child too, so the message appears only in a section
  // that has neither these nor rows.
  if (!section.firstChild) section.append(element("div", "qd-empty-state", "No editable fields"));
}

function hideWithoutHole(editor: Editor, row: Element | null): void {
  // The hole is read inside the watcher, so the row's visibility follows later changes of the
  // chart and isn't fixed when the form is drawn.
  editor.watch(() => row?.toggleAttribute("hidden", donutHolePercent(editor.model().spec) === 0));
}

/**
 * Keys have the form that renderSection builds, the type and the property joined by a dot. They
 * matter only on an axis with a numeric scale.
 */
const OF_VALUE_AXES = [
  "AxisSpec.min",
  "AxisSpec.max",
  "AxisTicks.count",
  "AxisTicks.step",
  "AxisLabels.format",
];

/**
 * Tells renderSection which properties to leave out because they wouldn't change this chart. The
 * first three keys are settled by the chart's type. The others go only if all four conditions
 * hold: `AxisSpec.min` is left out under the x-axis of a line chart over text categories, but kept
 * for a scatter chart, for numeric categories and under the y-axis.
 */
function isWithoutEffect({ table, spec }: ChartModel, key: string, isUnderXAxis: boolean): boolean {
  if (key === "ChartSpec.bars") return spec.type === "line";
  if (key === "ChartSpec.axes") return CHART_TYPES_WITHOUT_AXES.includes(spec.type);
  if (key === "BarsSpec.seriesGap") return spec.type !== "clusteredBar";
  return (
    isUnderXAxis &&
    OF_VALUE_AXES.includes(key) &&
    !isScatterLike(spec.type) &&
    !hasNumericXAxis(spec, table.categories)
  );
}

function renderArray(editor: Editor, container: HTMLElement, type: string, field: Field): void {
  const { path, parentType, property, label = rowLabel(parentType, property) } = field;
  const list = element("div", "qd-editor-array");
  addEditorRow(editor, container, label, "block").body.append(list);
  const stored = editor.stored(path);
  const entries = listOf(stored);
  if (entries.length === 0) list.append(element("div", "qd-empty-state", "No items"));
  // Without a declared element type, the first entry decides for the whole list. In an empty list
  // the result isn't used, as the loop doesn't run.
  const entryType = arrayElementType(type) ?? kindOf(entries[0]);
  for (const index of entries.keys()) {
    const item = list.appendChild(element("div", "qd-editor-array-item"));
    renderValue(editor, item, entryType, { path: [...path, index], parentType, property: index });
  }
}

/**
 * Finds a type name for a bare value: 3 gives "number", true gives "boolean", and an object gives
 * its own `type` if that is a string with text in it. Whatever is left counts as "string".
 */
function kindOf(value: unknown): string {
  if (Array.isArray(value)) return "string[]";
  if (typeof value === "number" || typeof value === "boolean") return typeof value;
  const { type } = fieldsOf(value);
  return typeof type === "string" && type !== "" ? type : "string";
}

function renderJsonArea(editor: Editor, container: HTMLElement, field: Field): void {
  const { path, parentType, property, label = rowLabel(parentType, property) } = field;
  const { body, labelId } = addEditorRow(editor, container, label, "block");
  const area = createTextArea(labelId, 6);
  body.append(element("div", "qd-editor-textarea", area));
  area.addEventListener("change", () => {
    // Blank text stands for an empty record, so clearing the area empties the map. A result that
    // isn't a record marks the area as faulty and leaves the stored value alone.
    const record = parseJson(area.value.trim() || "{}");
    area.classList.toggle("error", !isRecord(record));
    if (isRecord(record)) editor.write(path, record);
  });
  editor.watch(() => {
    // A refresh skips an area that has the focus or holds faulty text, as it would wipe out what
    // the user is still working on.
    if (!area.matches(":focus, .error")) area.value = JSON.stringify(editor.stored(path) ?? {}, null, 2);
  });
}
