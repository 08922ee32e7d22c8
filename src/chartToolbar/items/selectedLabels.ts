import type { Label, LabelFamily, LabelItemKey } from "../../kernel/model/chartModel";
import { labelItem } from "../../kernel/model/labelItems";
import type { BarContext, SelectionKind } from "./itemTypes";
import { valueLabelKey } from "./valueLabels";

const FAMILIES: Partial<Record<SelectionKind, LabelFamily>> = {
  totalLabel: "totals",
  segLabel: "segments",
  pointLabel: "points",
};

/** The first selected value label, whose settings the items show. */
export interface SelectedLabel {
  key: LabelItemKey;
  family: LabelFamily;
  /** Settings of this label alone. */
  own: Label;
  /** Settings of all labels of its kind. */
  shared: Label;
}

export function focusedLabelKeys({ kind, targets }: BarContext): LabelItemKey[] {
  const family = FAMILIES[kind];
  return family
    ? targets.map(({ seriesId, categoryIndex = 0 }) => valueLabelKey(family, seriesId, categoryIndex))
    : [];
}

/** Then what is set is also meant for labels that have no room at the moment, and for those of later figures. */
export const isWholeKindSelected = ({ targets, chart }: BarContext) =>
  targets.length > 1 && chart.selectAllScope() === undefined;

export function firstLabel({
  kind,
  spec,
  seriesId,
  categoryIndex = 0,
}: BarContext): SelectedLabel | undefined {
  const family = FAMILIES[kind];
  if (!family) return undefined;
  const key = valueLabelKey(family, seriesId, categoryIndex);
  return { key, family, own: labelItem(spec, key) ?? {}, shared: spec.labels?.[family] ?? {} };
}
