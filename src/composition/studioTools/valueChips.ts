// Value chips are a row of small labels under a chart, one for each of its categories.

import { groupBy } from "../../base/lists";
import { boundingBox, center } from "../../deck/components/geometry";
import type { DeckOp, EditOp } from "../../deck/deckOps";
import {
  type ChartElement,
  type Frame,
  newId,
  type Slide,
  type SlideElement,
} from "../../deck/model/schemas";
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

/**
 * For a chart whose user has changed its figures: chips that showed the old ones show the new ones. With other
 * categories, it gets the chips for these.
 */
export function followingChips(
  slide: Slide,
  before: ChartElement,
  now: Pick<ChartElement, "table" | "spec" | "x" | "w" | "h">,
): EditOp[] {
  const [old, values] = [before, now].map(valueChipValues);
  if (!old || !values) return [];
  const rows = chipRows(slide).filter((row) => isWithinReach(boundingBox(row), before));
  const chips = rows.map(chipsOf).filter((row) => row.length === old.length);
  if (old.length !== values.length) {
    const told = chips.filter((row) => row.some((members, i) => shownUnit(members, old[i]) !== undefined));
    return told.length > 0 ? otherChips(slide.id, told, { before, old, now, values }) : [];
  }
  return chips.flatMap((row) =>
    row.flatMap((members, i) => {
      const unit = shownUnit(members, old[i]);
      if (unit === undefined || old[i] === values[i]) return [];
      const text = valueChipText(values[i], unit);
      return labelsOf(members, old[i]).map(
        ({ id }): EditOp => ({ op: "updateElement", slideId: slide.id, elementId: id, patch: { text } }),
      );
    }),
  );
}

interface ChangedChart {
  before: Pick<ChartElement, "table">;
  old: readonly number[];
  now: Pick<ChartElement, "table" | "spec" | "x" | "w" | "h">;
  values: readonly number[];
}

const CHIP_GAP = 4;

/** A chip stays with its category, whatever it says, and goes with it. A new category gets a copy of its neighbour's. */
function otherChips(
  slideId: string,
  rows: readonly SlideElement[][][],
  { before, old, now, values }: ChangedChart,
): EditOp[] {
  const places = chartCategoryPositions(now.table, now.spec, { width: now.w, height: now.h });
  if (places.length !== values.length) return [];
  const room = places.length > 1 ? Math.abs(places[1] - places[0]) - CHIP_GAP : Number.POSITIVE_INFINITY;
  const free = new Set(before.table.categories.keys());
  const former = now.table.categories.map((name) => {
    const found = [...free].find((i) => before.table.categories[i] === name);
    if (found !== undefined) free.delete(found);
    return found;
  });
  return rows.flatMap((row) => {
    const removed = [...free].flatMap((i) => row[i]);
    const placed = values.flatMap((value, i) => {
      const own = former[i];
      const model = own ?? former.slice(0, i).findLast((each) => each !== undefined) ?? 0;
      const unit = shownUnit(row[model], old[model]) ?? "";
      const labels = labelsOf(row[model], own === undefined ? undefined : old[model]);
      const box = boundingBox(row[model]);
      const share = Math.min(1, Math.max(0, room) / box.w);
      const left = now.x + places[i] - (share * box.w) / 2;
      return row[model].map((member): EditOp => {
        const patch = {
          x: left + share * (member.x - box.x),
          w: share * member.w,
          ...(labels.includes(member) && { text: valueChipText(value, unit) }),
          name: member.name?.replace(ITEM_IN_NAME, `$1${i + 1}.`),
        };
        return own === undefined
          ? { op: "addElement", slideId, element: { ...member, ...patch, id: newId("el") } }
          : { op: "updateElement", slideId, elementId: member.id, patch };
      });
    });
    return [...placed, ...removed.map(({ id }): EditOp => ({ op: "removeElement", slideId, elementId: id }))];
  });
}

/** The item's number in the name of a component's member. */
const ITEM_IN_NAME = /^(cmp:[^:]+:i)\d+\./;

/** The unit with which a chip shows this value; nothing if it says something else. */
const shownUnit = (members: readonly SlideElement[], value: number) =>
  ["", "%"].find((unit) => members.some((member) => textOf(member) === valueChipText(value, unit)));

/** The members that show this value or, without one, any text. */
const labelsOf = (members: readonly SlideElement[], value?: number) =>
  members.filter((member) =>
    value === undefined ? textOf(member)?.trim() : shownUnit([member], value) !== undefined,
  );

const textOf = (member: SlideElement) => ("text" in member ? member.text : undefined);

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
