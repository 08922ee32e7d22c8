import { agendaItemItems } from "./agenda";
import { ANNOTATION_ITEMS } from "./annotations";
import { axisTitleItems, categoryAxisItems, valueAxisItems } from "./axes";
import { captionItems } from "./captions";
import { frameItems } from "./frame";
import { ganttItemItems, ganttScaleItems } from "./gantt";
import { harveyBallItems } from "./harvey";
import type { BarContext, FormatBarItem, SelectionKind } from "./itemTypes";
import { labelItems } from "./labels";
import { lineItems, mixedItems, pointItems, segmentItems, sliceItems, sliceNameItems } from "./marks";
import { legendItems } from "./series";
import { addLabelItem, dataItem, moreItem, selectAllItem } from "./shared";

const FORMAT_BAR_ITEMS: Readonly<Record<SelectionKind, () => FormatBarItem[]>> = {
  frame: frameItems,
  mixed: mixedItems,
  other: () => [moreItem(0)],
  caption: captionItems,
  axisTitle: axisTitleItems,
  catAxis: categoryAxisItems,
  valAxis: valueAxisItems,
  legend: legendItems,
  segment: segmentItems,
  line: lineItems,
  slice: sliceItems,
  point: pointItems,
  sliceName: sliceNameItems,
  totalLabel: labelItems,
  segLabel: labelItems,
  pointLabel: labelItems,
  harvey: harveyBallItems,
  gantt: ganttItemItems,
  ganttScale: ganttScaleItems,
  agendaItem: agendaItemItems,
  ...ANNOTATION_ITEMS,
};

/** The items for a selection, of which the bar shows those whose `when` holds. */
export function formatBarItems({ kind, type, count }: BarContext): FormatBarItem[] {
  const offersSelectAll = !(type === "donut" && kind === "segLabel");
  const items = FORMAT_BAR_ITEMS[kind]().flatMap((item) =>
    item.key === "more"
      ? [addLabelItem(item.group), ...(offersSelectAll ? [selectAllItem(item.group)] : []), item]
      : [item],
  );
  return [dataItem, ...items].filter(({ single }) => !single || count <= 1);
}
