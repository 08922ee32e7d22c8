/*
 * Turns the computed agenda layout into SVG and updates what an earlier call has drawn.
 * `paintAgenda` gets the layout and hands its parts to one painter each, which match data to
 * existing elements by key, so that elements survive a repaint. The stacking order counts:
 * separators lie at the bottom, rows above them, and the groups for editing on top. Positions and
 * font sizes come from the layout; only details such as grips and corner radii are worked out
 * here.
 */
import { type Selection, select } from "d3-selection";
import { type ChartLayer, EDITOR_ONLY_CLASS, ensureLayerGroup } from "../draw/layers";
import { createSvgElement } from "../draw/svgElements";
import { type Attributes, joinByKey, setAttributes, withoutTransitions } from "../draw/transitions";
import { GRAPHIC_ID_ATTRIBUTE, graphicId } from "../graphicId";
import type { RenderModel } from "../layout/renderModel";
import { dashArray } from "../marks/markPaint";
import type {
  AgendaLayout,
  AgendaRowLayout,
  AgendaSeparatorLine,
  AgendaShape,
  AgendaTextLine,
} from "./agendaLayoutTypes";
import { layoutAgenda } from "./layoutAgenda";

/** Draws an agenda, or brings it up to date: nothing glides, as texts are edited where they stand. */
export function paintAgenda(marks: ChartLayer, { table, spec, width, height, ground }: RenderModel) {
  // Removing the one group takes rows, separators and editing handles with it.
  if (!spec.agenda) {
    marks.selectChildren("g.pv-agenda").remove();
    return;
  }
  const layout = layoutAgenda(table, spec, { width, height }, ground);
  const agenda = ensureLayerGroup(marks, "pv-agenda");
  withoutTransitions(() => {
    paintSeparators(agenda, layout.separators);
    paintRows(agenda, layout.rows);
    paintSeparatorHits(agenda, layout.separators);
    paintGrips(agenda, layout);
  });
}

function paintSeparators(agenda: ChartLayer, separators: readonly AgendaSeparatorLine[]) {
  // `lower` puts the lines beneath the rows. They ignore the pointer, which the wider hit lines
  // take instead.
  const group = ensureLayerGroup(agenda, "pv-agenda-separators").attr("pointer-events", "none").lower();
  joinByKey(group, "line.pv-agenda-separator", separators.map(keyedLine), ({ style, ends }) => ({
    ...ends,
    stroke: style.color,
    "stroke-width": style.width ?? 1,
    "stroke-dasharray": dashArray(style),
  }));
}

/** Wider than the lines, so that they are easy to point at. */
function paintSeparatorHits(agenda: ChartLayer, separators: readonly AgendaSeparatorLine[]) {
  // A transparent stroke can't be seen but still catches the pointer, here up to 4 px to either
  // side of the line.
  joinByKey(
    editorGroup(agenda, "pv-agenda-separator-hits"),
    "line.pv-agenda-separator-hit",
    separators.map(keyedLine),
    ({ ends }) => ({
      ...ends,
      stroke: "transparent",
      "stroke-width": 8,
      "pointer-events": "stroke",
      [GRAPHIC_ID_ATTRIBUTE]: graphicId.agendaSeparators,
    }),
  );
}

/**
 * Separators have no id, so their position is the key: when one more is needed, the existing lines
 * move and one is added at the end.
 */
const keyedLine = ({ x1, x2, y, style }: AgendaSeparatorLine, index: number) => ({
  key: String(index),
  ends: { x1, x2, y1: y, y2: y },
  style,
});

/** On top of everything else in the agenda. */
const editorGroup = (agenda: ChartLayer, className: string) =>
  ensureLayerGroup(agenda, className).classed(EDITOR_ONLY_CLASS, true).raise();

/** Handles at the right edge of blocks, to make them wider; editing shows them where they are of use. */
function paintGrips(agenda: ChartLayer, { rows, columnPitch }: AgendaLayout) {
  // A list has no pitch: null removes the attribute that blocks may have left, and the empty
  // `tiles` leaves the group without grips.
  const group = editorGroup(agenda, "pv-agenda-grips").attr("data-pitch", columnPitch ?? null);
  const tiles = columnPitch === undefined ? [] : rows.flatMap(rowTile);
  // The grip is 6 px wide and centred on the right edge of its tile, half of it outside.
  joinByKey(group, "rect.pv-agenda-grip", tiles, ({ key, tile }) => {
    // At least 4 px stay free above and below: a tile of 100 px gets a grip of 28, one of 30 gets
    // 22, and one of 8 or less gets 0.
    const height = Math.max(0, Math.min(28, tile.height - 8));
    return {
      "data-agenda-grip": key,
      x: tile.x + tile.width - 3,
      y: tile.y + (tile.height - height) / 2,
      width: 6,
      height,
      rx: 3,
      fill: "#ffffff",
      stroke: "#2563EB",
      "stroke-width": 1.5,
      opacity: 0,
    };
  });
}

/**
 * Returns a list so that `flatMap` skips rows without a tile of their own.
 */
function rowTile({ id, shapes }: AgendaRowLayout) {
  const tile = shapes.find(({ kind }) => kind === "tile");
  return tile ? [{ key: id, tile }] : [];
}

function paintRows(agenda: ChartLayer, rows: readonly AgendaRowLayout[]) {
  // Keyed by row id, a row's element follows it to a new position.
  joinByKey(
    agenda,
    "g.pv-agenda-row",
    rows.map((row) => ({ key: row.id, row })),
    ({ row }) => ({ "data-agenda-item": row.id, "data-pv-link": row.link }),
  ).each(function ({ row }) {
    // Shapes come first, since later elements cover earlier ones and texts must stay visible;
    // `order` below keeps to this sequence in the document.
    const parts = [...row.shapes.map(shapePart), ...row.lines.map(textPart)];
    const drawn: Selection<SVGElement, RowPart, SVGGElement, unknown> = select(this).selectChildren();
    // For existing children the key is read from the part bound at the last paint, for new parts
    // from the part itself. Each child of a row must therefore carry a `RowPart`.
    drawn
      .data(parts, ({ key }) => key)
      .join((added) => added.append(({ tag, className }) => createSvgElement(tag, { class: className })))
      .order()
      .each(function ({ attributes, text }) {
        setAttributes(this, attributes);
        // Writing only changed texts spares the text node, which setting `textContent` would
        // replace.
        if (text !== undefined && this.textContent !== text) this.textContent = text;
      });
  });
}

/** One element of a row. Those with the same key have the same tag and class. */
interface RowPart {
  key: string;
  tag: "circle" | "rect" | "text";
  className: string;
  attributes: Attributes;
  /**
   * Left out for shapes, whose content is then not touched.
   */
  text?: string;
}

function shapePart(shape: AgendaShape, index: number): RowPart {
  const { kind, x, y, width, height, outline } = shape;
  // Half a pixel of difference still counts as round; beyond that a circle is drawn as a rectangle
  // with round ends.
  const isRound = kind === "circle" && Math.abs(width - height) <= 0.5;
  const tag = isRound ? "circle" : "rect";
  // SVG doesn't allow negative sizes, hence the lower limit of 0. A corner radius of 0 becomes
  // null.
  const place = isRound
    ? { cx: x + width / 2, cy: y + height / 2, r: width / 2 }
    : { x, y, width: Math.max(0, width), height: Math.max(0, height), rx: cornerRadius(shape) || null };
  // The tag belongs to the key because an element can't change its tag: a circle that becomes a
  // pill needs a new element.
  return {
    key: `${tag}:${kind}:${index}`,
    tag,
    className: `pv-agenda-${kind}`,
    attributes: {
      ...place,
      fill: shape.fill,
      stroke: outline?.color,
      "stroke-width": outline?.width,
      "stroke-dasharray": dashArray(outline),
      [GRAPHIC_ID_ATTRIBUTE]: shape.graphicId,
    },
  };
}

/** A circle around a wide number becomes a pill. */
const cornerRadius = ({ kind, height, radius }: AgendaShape): number =>
  radius ?? { square: 3, tile: 4, circle: height / 2, hit: 0 }[kind];

/**
 * The index counts all lines of the row, not those of one role. If the line before a title goes,
 * the title gets another key and a new element.
 */
const textPart = (line: AgendaTextLine, index: number): RowPart => ({
  key: `text:${line.role}:${index}`,
  tag: "text",
  className: `pv-agenda-${line.role}`,
  attributes: {
    x: line.x,
    y: line.y,
    "font-family": line.style.family,
    "font-size": line.style.size,
    "font-weight": line.style.weight,
    fill: line.style.color,
    "dominant-baseline": "middle",
    "text-anchor": line.anchor,
    [GRAPHIC_ID_ATTRIBUTE]: line.graphicId,
  },
  text: line.text,
});
