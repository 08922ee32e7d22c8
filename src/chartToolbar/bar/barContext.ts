/*
 * Turns the chart's current model and focus into the one object that the bar's items read from and
 * act through. Model and selection are read when the context is created, the list of actions at
 * the first `act`.
 */
import type { FloatingBarHost, FocusedAction } from "../host";
import type { BarContext } from "../items/itemTypes";
import { classifySelection } from "../items/selectionKinds";
import { attempt } from "./attempt";

/** `onMove` is called before an item moves the selected category or series. */
export function createBarContext(
  chart: FloatingBarHost,
  onMove?: (what: "category" | "segment") => void,
): BarContext {
  const { spec, table } = chart.getModel();
  const selection = classifySelection(spec, chart.focused());
  let actions: readonly FocusedAction[] | undefined;
  return {
    ...selection,
    chart,
    cmd: chart.commands,
    spec,
    table,
    type: spec.type,
    count: selection.targets.length,
    anno: spec.annotations?.[selection.annoIndex ?? -1],
    act(wanted) {
      // The list is kept after the first call. A failed read leaves an empty list, so `act` then
      // finds nothing and does not ask again.
      actions ??= attempt(() => chart.focusedActions(), []);
      return actions.find(({ id }) => id === wanted);
    },
    write: (change) => chart.updateSpec(change),
    del: () => chart.deleteFocused(),
    more: () => chart.editFocused(),
    move:
      chart.moveFocused &&
      ((what, step) => {
        onMove?.(what);
        chart.moveFocused?.(what, step);
      }),
  };
}
