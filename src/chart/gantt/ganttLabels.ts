/*
 * Places and draws the text of a Gantt chart: labels of items, names of shades and captions of the
 * footer's milestones. The painter turns the render model into a scene, collects label data from
 * the three sources and splits it into ordinary labels and ghosts, which go to separate groups.
 * Item labels take the most work: each looks for a free place in the order of the marks, those
 * with a chosen side are then moved apart, and offsets and colors come last. Positions are worked
 * out in layout coordinates, and the caption's height is added once at the end, so boxes can be
 * compared with the layout's edges until then.
 */
import { clamp } from "../../base/clamp";
import { readableTextColor } from "../../base/color";
import { type Rect, rectsOverlap } from "../../base/rect";
import { type Label, type LabelPosition, pointKey, type TextStyle } from "../../kernel/model/chartModel";
import { ellipsize } from "../../kernel/text/ellipsis";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { defaultGanttItemLabel } from "../../models/gantt/ganttLabels";
import { drawGhostLabels } from "../draw/ghostLabels";
import { joinLabelGroups } from "../draw/labels";
import type { ChartLayer } from "../draw/layers";
import { graphicId } from "../graphicId";
import { LINE_INK } from "../inks";
import { separateBoxes } from "../labels/boxSeparation";
import { labelTextColor } from "../labels/labelColors";
import type { LabelDatum } from "../labels/labelDatum";
import { applyLabelOffset, labelFontSize, labelOffset, leaderVector } from "../labels/labelGeometry";
import { isDrawableLabel, isLabelVisible, resolveItemLabel } from "../labels/labelText";
import type { RenderModel } from "../layout/renderModel";
import { lineHeightPx } from "../textDefaults";
import { ganttBracketLabelY, ganttShadeLabelY, keepInside } from "./ganttLanes";
import { ganttRowCenter, ganttRowTop, isCompactGantt } from "./ganttLayoutTypes";
import { barSurface, type GanttMark, ganttMarks } from "./ganttMarks";
import { BODY_TEXT, type GanttScene, ganttScene, styleOnRow } from "./ganttScene";
import {
  fitGanttLabelLines,
  ganttLabelSlot,
  ganttLabelText,
  TEXT_INSET,
  textAnchorForPosition,
} from "./ganttTexts";
import { dateMarkers, rowBracketCaptionBoxes } from "./paintGanttRanges";
import { visibleShades } from "./paintGanttTimeline";

const LABELS_CLASS = "pv-gantt-labels";
const GHOSTS_CLASS = "pv-gantt-ghosts";
/** Labels in the body that name a shade. */
const SHADE_TEXT = "#64748b";

/** Draws the labels of items, shades and date markers, and removes them when the chart is of another type. */
export function paintGanttLabels(overlays: ChartLayer, model: RenderModel) {
  // Without a scene both groups have to go, or the labels of an earlier Gantt chart would stay on
  // the overlay.
  const scene = ganttScene(model);
  if (!scene) {
    overlays.selectAll(`g.${LABELS_CLASS}, g.${GHOSTS_CLASS}`).remove();
    return;
  }
  const labels = ganttLabels(scene);
  // A ghost stands for a label that found no room. It is kept out of the ordinary group, so a
  // label that loses its place moves from one group to the other at the next paint.
  const shown = labels.filter(({ ghost }) => !ghost);
  joinLabelGroups(overlays, LABELS_CLASS, "pv-gantt-label", shown, model.ground);
  const ghosts = labels.filter(({ ghost }) => ghost);
  drawGhostLabels(overlays, GHOSTS_CLASS, "pv-gantt-ghost", ghosts);
}

export const ganttLabels = (scene: GanttScene): LabelDatum[] =>
  [...ganttItemLabels(scene), ...ganttShadeLabels(scene), ...ganttFooterLabels(scene)].filter(
    isDrawableLabel,
  );

interface ItemLabel {
  mark: GanttMark;
  label: Label;
  datum: LabelDatum;
  /** Stands inside its bar. */
  isOnBar: boolean;
}

/** Labels beside their items make room for each other and for the bars. */
function ganttItemLabels(scene: GanttScene): LabelDatum[] {
  const { layout, captionTop, model } = scene;
  // A compact chart gets no item labels at all; shades and footer milestones are still labelled by
  // the other two sources.
  if (isCompactGantt(layout)) return [];
  const marks = ganttMarks(scene);
  // Holds the drawn part of each item and the bracket captions at first, and grows while labels
  // are placed. A mark without a visible part adds nothing.
  const obstacles: Rect[] = [
    ...marks.flatMap(({ visible }) => visible ?? []),
    ...rowBracketCaptionBoxes(scene, marks),
  ];
  // The order counts: each placed label becomes an obstacle for the marks after it, so earlier
  // items get the first choice of places. Ghosts take up no room here.
  const labels = marks.flatMap((mark) => {
    const label = itemLabel(scene, mark, obstacles);
    if (!label) return [];
    // As high as its letters: in tight plans, whole lines of neighbouring rows would overlap.
    if (!label.datum.ghost) obstacles.push(textBox(label.datum, labelFontSize(label.datum.style)));
    return [label];
  });
  // A label on a side that the user has chosen makes room for bars and for the others.
  const chosen = labels.filter(({ label, isOnBar }) => !isAutomatic(label) && !isOnBar);
  // Only bars push chosen labels away here; milestones are left out.
  const bars = marks.flatMap(({ item, visible }) => (item.kind === "bar" && visible ? [visible] : []));
  const others = labels.filter(({ label }) => isAutomatic(label)).map(({ datum }) => textBox(datum));
  // Chosen labels move only up or down, by at most one row's height. The shifts come back in the
  // order of the chosen labels.
  const shifts = separateBoxes(
    chosen.map(({ datum }) => textBox(datum)),
    [...bars, ...others],
    "y",
    { maxShift: layout.rowHeight },
  );
  const bounds = { left: 0, top: 0, right: model.width, bottom: model.height };
  return labels.map(({ mark, label, datum, isOnBar }) => {
    // Finds the shift by the identity of the datum, so the data must not be copied between placing
    // and this step. For a label that isn't among the chosen ones the index is -1, the lookup
    // gives undefined, and the shift becomes 0.
    const shift = shifts[chosen.findIndex((each) => each.datum === datum)] || 0;
    // Making room never pushes a label up into the calendar's header.
    const nudge = Math.max(shift, Math.min(0, layout.bodyTop - textBox(datum).y));
    // With the body's top at 40, a text whose top is at 45 and a shift of -12, the nudge is
    // limited to -5 and the text ends at 40. A shift downwards passes unchanged. The caption's
    // height is added here, after all comparisons with the layout.
    const anchor = { x: datum.x, y: datum.y + nudge + captionTop };
    const { dx, dy, leader } = applyLabelOffset(label, anchor, datum, bounds);
    const isMoved = dx !== 0 || dy !== 0;
    // Once the user has dragged a label off its place, the bar's color says nothing about what
    // lies behind it, so it gets the body's text color instead.
    const surface = isOnBar && !isMoved ? barSurface(mark, textMiddle(datum)) : undefined;
    const color = surface
      ? labelTextColor(label.style, readableTextColor(surface), surface)
      : labelTextColor(styleOnRow(scene, mark.item.seriesId, label.style ?? {}), BODY_TEXT);
    const halo = !isOnBar && isOnPaper(scene, mark, datum);
    return { ...datum, x: anchor.x + dx, y: anchor.y + dy, leader, color, halo };
  });
}

/** Whether a white outline around a text only hides the lines that cross it. */
function isOnPaper({ gantt, layout }: GanttScene, { item }: GanttMark, datum: LabelDatum): boolean {
  // Only the horizontal extent is compared with the shades, and a shade that merely touches the
  // edge of the text doesn't count.
  const box = textBox(datum);
  return (
    !gantt.rows?.[item.seriesId]?.shade &&
    gantt.calendar?.weekends !== "shaded" &&
    !visibleShades(gantt.shades, layout).some(({ x0, x1 }) => x0 < box.x + box.width && x1 > box.x)
  );
}

/**
 * Resolves the label's text and settles where it stands: at a regular position, squeezed close to
 * the item, or as a ghost when neither works. Gives undefined when the item isn't visible, the
 * label is hidden or the text is empty.
 */
function itemLabel(scene: GanttScene, mark: GanttMark, obstacles: readonly Rect[]): ItemLabel | undefined {
  const { gantt, model, styles } = scene;
  const { item, visible } = mark;
  // The default position is dropped, so that a position found on the resolved label isn't this
  // default and the label otherwise counts as automatic.
  const { position: _, ...base } = defaultGanttItemLabel(item, styles.labels);
  const label = resolveItemLabel(model, base, "points", item.seriesId, item.categoryIndex);
  const text = visible && isLabelVisible(label) ? ganttLabelText(gantt, label, item) : "";
  if (!text) return undefined;

  // Builds the datum for any position on demand, so that the search can measure several candidates
  // with the same text and style.
  const datumAt = (position: LabelPosition) => datumBesideItem(scene, mark, text, position, label.style);
  const position = labelPosition(scene, mark, label, datumAt, obstacles);
  if (!position) {
    const squeezed = squeezedDatum(scene, mark, datumAt, obstacles);
    const restoreKey = `points:${pointKey(item.seriesId, item.categoryIndex)}`;
    // A pinned label is shown even on a bar.
    const ghost = { ...datumAt("right"), ghost: !label.offset, restoreKey };
    return { mark, label, datum: squeezed ?? ghost, isOnBar: false };
  }
  const datum = datumAt(position);
  if (position !== "middle") return { mark, label, datum, isOnBar: false };
  // An automatic label stands here only if it fits, but one that the user has put in the middle
  // may be wider than the bar and is shortened.
  const fitted = ellipsize(text, widthOnBar(mark), labelFontSize(label.style));
  return { mark, label, datum: { ...datum, text: fitted }, isOnBar: true };
}

/**
 * Turns a position into an anchor point beside or on the item, in layout coordinates without the
 * caption's height.
 */
function datumBesideItem(
  { layout, model }: GanttScene,
  { item, box, visible }: GanttMark,
  text: string,
  position: LabelPosition,
  style: TextStyle | undefined,
): LabelDatum {
  const id = graphicId.pointLabel(item.seriesId, item.categoryIndex);
  const fontSize = labelFontSize(style);
  // A bar cut off by the timeline is labelled beside the part that shows; other items use their
  // whole box.
  const area = item.kind === "bar" ? (visible ?? box) : box;
  const slot = ganttLabelSlot(area, ganttRowCenter(layout, item.seriesIndex), position, fontSize);
  const textAnchor = textAnchorForPosition(position);
  const width = estimateTextWidth(text, fontSize);
  // Only a centred text is kept within the chart's width here. For the other anchors x is an edge
  // that has to stay at the item.
  const x = textAnchor === "middle" ? keepInside(slot.x, width, 0, model.width) : slot.x;
  return { key: id, graphicId: id, text, x, y: slot.y, textAnchor, style };
}

const isAutomatic = ({ position }: Label) => position === undefined || position === "auto";

/** Positions to try for a label without one of its own; the first with room is taken. */
const BAR_LABEL_PLACES: readonly LabelPosition[] = ["middle", "right", "left"];
/**
 * The order is the preference. A place below or above still has to lie within the item's row,
 * which needs a row of some height.
 */
const MILESTONE_LABEL_PLACES: readonly LabelPosition[] = ["below", "right", "left", "above"];

/** Nothing for a label without a place in its row. */
function labelPosition(
  scene: GanttScene,
  mark: GanttMark,
  label: Label,
  datumAt: (position: LabelPosition) => LabelDatum,
  obstacles: readonly Rect[],
): LabelPosition | undefined {
  const { layout } = scene;
  const { timelineLeft, timelineRight, bodyTop, rowHeight } = layout;
  const rowTop = ganttRowTop(layout, mark.item.seriesIndex);
  const isBar = mark.item.kind === "bar";
  const fontSize = labelFontSize(label.style);
  // A bar lower than the letters can't carry text, whether the place is found automatically or
  // chosen.
  const canBeOnBar = isBar && mark.box.height >= fontSize;
  const isFree = (position: LabelPosition) => {
    const box = textBox(datumAt(position), fontSize);
    const right = box.x + box.width;
    // The middle skips the obstacle test, because the item's own bar is among the obstacles and
    // would rule it out.
    if (position === "middle") {
      // Half on the part that is done, a text could be read on neither.
      const isOnOneColor = barSurface(mark, box.x) === barSurface(mark, right);
      return canBeOnBar && isOnOneColor && box.width <= widthOnBar(mark);
    }
    // In the next row, a date would be read as belonging to the bar beside it.
    const isInRow = box.y >= rowTop - 1 && box.y + box.height <= rowTop + rowHeight + 1;
    const isOnTimeline = box.x >= timelineLeft && right <= timelineRight;
    return isInRow && isOnTimeline && !obstacles.some((obstacle) => rectsOverlap(obstacle, box));
  };
  // Among the free places, one that no date marker crosses wins, even over an earlier one. If
  // markers cross them all, the first free place is taken; if none is free, the result is
  // undefined.
  if (isAutomatic(label)) {
    const free = (isBar ? BAR_LABEL_PLACES : MILESTONE_LABEL_PLACES).filter(isFree);
    const isOnDateLine = (position: LabelPosition) => {
      const { x, width } = textBox(datumAt(position));
      return dateMarkers(scene).some((line) => line.x >= x && line.x <= x + width);
    };
    return free.find((position) => !isOnDateLine(position)) ?? free[0];
  }

  // A chosen side is kept without looking at obstacles, since overlaps are resolved later by
  // shifting. It gives way to the right side only where the text would reach into the header or
  // the bar is too low to carry it.
  let position = label.position ?? "right";
  const isInHeader = position === "above" && textBox(datumAt(position), fontSize).y < bodyTop;
  if (isInHeader || (position === "middle" && !canBeOnBar)) position = "right";
  // With the timeline ending at 800, a label from 770 that is 50 wide would end at 820, so the
  // left side is tried.
  const { x, width } = textBox(datumAt("right"));
  if (position !== "right" || x + width <= timelineRight) return position;
  // Further left it would cover the activity's name. Where the user has moved it, it stays.
  return label.offset || textBox(datumAt("left")).x >= timelineLeft ? "left" : undefined;
}

/** Height of a line of digits. */
const DIGIT_HEIGHT_EM = 0.75;

/** In a full row, places a label close above or below its item, where other rows leave room. */
function squeezedDatum(
  { layout }: GanttScene,
  { item, box }: GanttMark,
  datumAt: (position: LabelPosition) => LabelDatum,
  obstacles: readonly Rect[],
): LabelDatum | undefined {
  // Measures the text by the height of digits instead of a full line, which lets it fit into gaps
  // that the regular places reject.
  const height = DIGIT_HEIGHT_EM * labelFontSize(datumAt("right").style);
  const itemHeight = Math.max(layout.barHeight, box.height);
  const room = (layout.rowHeight - itemHeight) / 2 - height;
  // Distance between the centres of row and text. For a row of 30, an item of 16 and a text height
  // of 9, the room is 7 - 9 = -2, the gap is raised to 1, and the distance is 12.5 + 1 = 13.5. The
  // text then ends 18 from the row's centre, 3 beyond the row's edge.
  const distance = (itemHeight + height) / 2 + clamp(room / 2, 1, 4);
  const centre = ganttRowCenter(layout, item.seriesIndex);
  for (const [side, y] of [
    ["above", centre - distance],
    ["below", centre + distance],
  ] as const) {
    const wanted = datumAt(side);
    const { width } = textBox(wanted);
    const x = keepInside(wanted.x, width, layout.timelineLeft, layout.timelineRight);
    const datum = { ...wanted, x, y };
    const text = textBox(datum, height);
    // The text may reach into a neighbouring row, but not into the header or the footer.
    const isInBody = text.y >= layout.bodyTop && text.y + height <= layout.footerTop;
    if (isInBody && !obstacles.some((obstacle) => rectsOverlap(obstacle, text))) return datum;
  }
  return undefined;
}

/**
 * Room for text between the insets at both ends. Without a visible part the result is negative, so
 * no text fits.
 */
const widthOnBar = ({ visible }: GanttMark) => (visible?.width ?? 0) - 2 * TEXT_INSET;

/**
 * The box around a text whose y is its vertical centre. For a width of 40 and x at 100, the box
 * begins at 100 for "start", 80 for "middle" and 60 for "end"; a missing anchor counts as
 * "middle". Callers pass a smaller height where only the letters have to be free of others.
 */
function textBox(datum: LabelDatum, height = lineHeightPx(labelFontSize(datum.style))): Rect {
  const { text, x, y, textAnchor, style } = datum;
  const width = estimateTextWidth(text, labelFontSize(style));
  const left = { start: 0, middle: width / 2, end: width }[textAnchor ?? "middle"];
  return { x: x - left, y: y - height / 2, width, height };
}

/**
 * Needed because x is the middle of the text only for a centred anchor.
 */
function textMiddle(datum: LabelDatum): number {
  const { x, width } = textBox(datum);
  return x + width / 2;
}

/** A shade is named on its bracket under the timeline, or inside the body at the top. */
function ganttShadeLabels(scene: GanttScene): LabelDatum[] {
  const { gantt, layout, styles } = scene;
  return visibleShades(gantt.shades, layout).flatMap(({ shade, start, end, x0, x1 }) => {
    const { id, label = {} } = shade;
    if (!isLabelVisible(label)) return [];
    const lane = layout.shadeLanes.get(id);
    const style = label.style ?? (lane ? styles.footer : styles.labels);
    const place = (text: string, x: number, y: number, color: string) => [
      placedLabel(scene, { id: graphicId.gantt("shadeLabel", id), label, text, x, y, style, color }),
    ];
    // A shade with a lane takes the text and the x that the layout has already fitted to its
    // bracket. One without a lane is named only if its position is "above", and only if its lines
    // fit between its edges.
    if (lane) return place(lane.text, lane.textX, ganttBracketLabelY(layout, id) ?? 0, LINE_INK);
    if (label.position !== "above") return [];
    const fontSize = labelFontSize(style);
    const text = ganttLabelText(gantt, label, { start, end });
    const lines = text ? fitGanttLabelLines(text, x1 - x0, fontSize) : undefined;
    if (!lines) return [];
    const y = ganttShadeLabelY(layout, "above", lines.length, fontSize);
    return place(lines.join("\n"), (x0 + x1) / 2, y, SHADE_TEXT);
  });
}

function ganttFooterLabels(scene: GanttScene): LabelDatum[] {
  const { gantt, layout, styles } = scene;
  return (gantt.footer?.milestones ?? []).flatMap(({ id, label = {} }) => {
    // The layout decides which milestones get a caption; one without an entry there is skipped.
    const place = layout.footerLabels.get(id);
    if (!place) return [];
    const datum = placedLabel(scene, {
      id: graphicId.gantt("footerLabel", id),
      label,
      text: place.lines.join("\n"),
      x: place.x,
      y: layout.footerTop + place.top,
      style: label.style ?? styles.footer,
      color: BODY_TEXT,
    });
    // Replaces the centred vertical anchor, because y is the top of the first line here and
    // captions of several lines have to grow downwards.
    return [{ ...datum, verticalAnchor: "top" as const }];
  });
}

interface LabelPlace {
  id: string;
  label: Label;
  text: string;
  x: number;
  y: number;
  style: TextStyle | undefined;
  color: string;
}

/** A label where the user has dragged it to, with a line back to its place. */
function placedLabel(
  { captionTop }: GanttScene,
  { id, label, text, x, y, style, color }: LabelPlace,
): LabelDatum {
  // The offset is added as it is, without the chart's bounds that item labels are given. The
  // caption's height is added here too, so callers must pass y without it.
  const offset = labelOffset(label);
  return {
    key: id,
    graphicId: id,
    text,
    x: x + offset.dx,
    y: y + offset.dy + captionTop,
    textAnchor: "middle",
    verticalAnchor: "middle",
    leader: leaderVector(label, offset),
    color: labelTextColor(style, color),
    style,
  };
}
