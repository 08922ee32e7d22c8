// Value chips are a row of small labels under a chart, one for each of its categories.

import { groupBy } from "../../base/lists";
import { boundingBox, center } from "../../deck/components/geometry";
import type { DeckOp, EditOp } from "../../deck/deckOps";
import type { ChartElement, Frame, Slide, SlideElement } from "../../deck/model/schemas";
import { cellNumber, isNumericCell } from "../../kernel/model/chartModel";
import { chartCategoryPositions } from "../../slides/render/categoryPositions";
import { parseMemberName } from "../templates/templateParts";

/** How far above or below a chart, in points, a row of chips still belongs to it. */
const VALUE_CHIP_REACH = 60;
const SMALLEST_SHIFT = 0.5;
const MOVED_NOTE = "value chips moved under their categories";
const WRITTEN_NOTE = `${MOVED_NOTE} and set to the chart's values; overwrite them if they should show something else (a growth rate, a multiple)`;

/**
 * Centres each chip on its category and, where the chart has one value for each, writes that into it. Chips under a
 * chart whose figures are the old ones keep their words.
 */
export function alignValueChips(
  slide: Slide,
  chart: ChartElement,
  unit: string | undefined,
  hasNewFigures = true,
): { ops: DeckOp[]; note?: string } {
  const rows = chipRows(slide).filter((row) => isWithinReach(boundingBox(row), chart));
  if (rows.length === 0) return { ops: [] };
  const positions = chartCategoryPositions(chart.table, chart.spec, { width: chart.w, height: chart.h });
  const values = hasNewFigures ? valueChipValues(chart) : undefined;
  const texts = values?.map((value) => valueChipText(value, unit));
  const fitting = rows.map(chipsOf).filter((chips) => chips.length === positions.length);
  const ops = fitting.flatMap((chips) =>
    chips.flatMap((members, i) => chipOps(slide.id, members, chart.x + positions[i], texts?.[i])),
  );
  return ops.length > 0 ? { ops, note: texts ? WRITTEN_NOTE : MOVED_NOTE } : { ops };
}

/** For a chart whose user has changed its figures: chips that showed the old ones show the new ones. */
export function followingChips(
  slide: Slide,
  before: ChartElement,
  now: Pick<ChartElement, "table" | "spec">,
) {
  const [old, values] = [before, now].map(valueChipValues);
  if (!old || old.length !== values?.length) return [];
  const rows = chipRows(slide).filter((row) => isWithinReach(boundingBox(row), before));
  const chips = rows.map(chipsOf).filter((row) => row.length === old.length);
  return chips.flatMap((row) =>
    row.flatMap((members, i) =>
      members.flatMap((member): EditOp[] => {
        const text = "text" in member ? member.text : undefined;
        const shown = ["", "%"].find((unit) => text === valueChipText(old[i], unit));
        if (shown === undefined || old[i] === values[i]) return [];
        const patch = { text: valueChipText(values[i], shown) };
        return [{ op: "updateElement", slideId: slide.id, elementId: member.id, patch }];
      }),
    ),
  );
}

export function valueChipText(value: number, unit: string | undefined): string {
  const maximumFractionDigits = Math.abs(value) >= 100 ? 0 : 1;
  const digits = value.toLocaleString("en-US", { maximumFractionDigits, signDisplay: "negative" });
  return unit === "%" ? `${digits}%` : digits;
}

/** Each placing is a row of its own, although all placings of a component share their group. */
function chipRows({ elements }: Slide): SlideElement[][] {
  const members = elements.filter(
    ({ groupName, groupId, layer }) => groupName === "value-chips" && groupId && layer !== "master",
  );
  return [
    ...groupBy(members, (member) => `${member.groupId} ${parseMemberName(member)?.instanceId}`).values(),
  ];
}

function isWithinReach(row: Frame, chart: Frame): boolean {
  const sharedWidth = Math.min(row.x + row.w, chart.x + chart.w) - Math.max(row.x, chart.x);
  const gap = Math.max(chart.y - (row.y + row.h), row.y - (chart.y + chart.h));
  return sharedWidth >= Math.max(1, row.w) / 2 && gap <= VALUE_CHIP_REACH;
}

/** The members of each chip, from the first to the last. */
function chipsOf(row: readonly SlideElement[]): SlideElement[][] {
  return [...groupBy(row, (member) => parseMemberName(member)?.item ?? -1)]
    .filter(([item]) => item >= 0)
    .sort(([a], [b]) => a - b)
    .map(([, members]) => members);
}

/** The values of the first line or, without lines, the totals of the stacks. */
function valueChipValues({ table, spec }: Pick<ChartElement, "table" | "spec">): number[] | undefined {
  const line = table.values[table.series.findIndex(({ id }) => spec.series?.[id]?.shape === "line")];
  if (line) return line.every(isNumericCell) ? line.map(Number) : undefined;
  if (spec.type !== "stackedBar") return undefined;
  return table.categories.map((_, i) => table.values.reduce((total, row) => total + cellNumber(row[i]), 0));
}

function chipOps(
  slideId: string,
  members: readonly SlideElement[],
  centerX: number,
  text?: string,
): DeckOp[] {
  const shift = centerX - center(boundingBox(members)).x;
  if (Math.abs(shift) < SMALLEST_SHIFT && text === undefined) return [];
  const label = members.find((member) => "text" in member && member.text?.trim());
  return members.map((member) => ({
    op: "updateElement",
    slideId,
    elementId: member.id,
    patch: { x: member.x + shift, ...(member === label && text !== undefined && { text }) },
  }));
}
