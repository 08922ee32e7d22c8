// Sorting, moving and nudging what is selected. The functions that a key runs return whether they applied.

import { roundToStep } from "../../base/roundToStep";
import { refLineDragInfo } from "../../chartView/drag/refLineDragInfo";
import type { CategoryOrder } from "../../kernel/model/chartModel";
import { moveCategory, setCategoryOrder, supportsCategoryOrder } from "../../kernel/values/categoryOrder";
import type { EditorCore, SelectedPart } from "../core/editorCore";
import { updateSpec } from "../core/edits";
import { focusedAnnotationIndex, onlySelected, selectedPart } from "../core/selectedParts";
import { categoryOf } from "./focusTargets";
import { STACKED_TYPES } from "./range";
import { type SortDirection, sortSeriesAtCategory, swapSeries } from "./seriesOrder";

export function sortCategories(core: EditorCore, order: CategoryOrder): boolean {
  const { table, spec } = core.document.sheet;
  if (!supportsCategoryOrder(spec.type)) return false;
  updateSpec(core, (draft) => setCategoryOrder(table, draft, order));
  return true;
}

/** Sorts by the values in the category of the selected part. */
export function sortSegments({ document, selection }: EditorCore, direction: SortDirection): boolean {
  const { drawn } = document;
  const category = selection.primary && categoryOf(selection.primary.context);
  if (category === undefined || !STACKED_TYPES.includes(drawn.spec.type)) return false;
  const sorted = sortSeriesAtCategory(drawn, category, direction);
  // When the very same chart comes back there is nothing to edit, yet the key counts as applied.
  // The copy keeps the draft from sharing arrays with the sorted table.
  if (sorted !== drawn) document.edit((draft) => Object.assign(draft.table, structuredClone(sorted.table)));
  return true;
}

/** Moves the category or the series of the selected part by one place. It stays selected. */
export function moveFocused(core: EditorCore, what: "category" | "segment", step: number) {
  // Flushing comes before the index is read, because the steps below apply that index to
  // document.drawn.
  core.flush();
  const context = core.selection.primary?.context;
  const index = context && (what === "category" ? categoryOf(context) : context.seriesIndex);
  // Index 0 is a valid place, hence the test for undefined.
  if (index === undefined) return;
  if (what === "category") moveFocusedCategory(core, index, step);
  else moveSeries(core, index, step);
}

/** A line that followed the mean or the median becomes a fixed one. */
export function nudgeFocusedRefLine(core: EditorCore, direction: 1 | -1): boolean {
  const { selection, stage } = core;
  const index = onlySelected(selection) && !selection.typing ? focusedAnnotationIndex(selection) : undefined;
  if (index === undefined) return false;
  core.flush();
  const drawn = refLineDragInfo(stage.chart.view, index);
  if (!drawn) return false;
  const { value, nudgeStep } = drawn;
  updateSpec(core, ({ annotations }) => {
    const line = annotations?.[index];
    if (line?.type !== "refLine") return;
    // Rounding first puts the line on the grid of steps: from 46 with a step of 5, up gives 45 + 5
    // = 50. Rounding the sum again clears float residue such as 0.1 + 0.2 = 0.30000000000000004.
    line.y = roundToStep(roundToStep(value, nudgeStep) + direction * nudgeStep, nudgeStep);
    delete line.source;
  });
  return true;
}

function moveFocusedCategory(core: EditorCore, index: number, step: number) {
  const { document, selection } = core;
  const moved = moveCategory(document.drawn, index, step);
  if (!moved) return;
  // Kept from before the document changes: the new selection is derived from these, whatever the
  // flush does to the current one.
  const { focused, primary } = selection;
  document.replace(moved);
  core.flush();
  const follow = (part: SelectedPart): SelectedPart[] => {
    const category = categoryOf(part.context);
    // The two categories trade places: with index 2 and step 1, parts of 2 go to 3, parts of 3 go
    // to 2, and the others stay.
    const place = category === index ? index + step : category === index + step ? index : undefined;
    // The category is the number at the end of an id, so bar:S1:2 becomes bar:S1:3. A part whose
    // new id is not in the chart drops out of the selection.
    const id = place === undefined ? part.id : part.id.replace(/\d+$/, String(place));
    const context = selection.parts.get(id)?.context;
    return context ? [{ ...selectedPart(id, context), level: part.level }] : [];
  };
  // The primary part gets its new id the same way, and the lookup below then hands over the very
  // object from the new list.
  const primaryId = primary && follow(primary)[0]?.id;
  const followed = focused.flatMap(follow);
  selection.set(
    followed,
    followed.find(({ id }) => id === primaryId),
  );
}

function moveSeries(core: EditorCore, index: number, step: number) {
  const { document } = core;
  const moved = swapSeries(document.drawn, index, step);
  if (!moved) return;
  // A donut sorts its series, and would sort them back.
  const { categoryOrder: _, ...unsorted } = moved.spec;
  // For other types only the table is written. A donut needs its spec replaced as well, to be rid
  // of the category order.
  if (moved.spec.type === "donut") document.replace({ table: moved.table, spec: unsorted });
  else document.edit((draft) => Object.assign(draft.table, structuredClone(moved.table)));
  core.flush();
}
