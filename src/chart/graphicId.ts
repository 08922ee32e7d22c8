/*
 * Turns parts of a drawn chart into string ids, and such strings back into typed parts.
 * `graphicId` only joins text; `parseGraphicId` looks in a module-wide cache, then lets
 * `readGraphicId` try the regular expressions of `PATTERNS` in turn, whose readers build the part.
 * Gantt and agenda ids are matched there by prefix and told apart in `parseGanttPart` and
 * `parseAgendaPart`. Nothing in the types ties a builder to its pattern, so a new or changed id
 * format has to be edited on both sides.
 */
import type { AxisName, LabelFamily, LabelItemKey } from "../kernel/model/chartModel";

/**
 * Names an editable part of a drawn chart: a kind, then arguments separated by ":". All elements with the
 * same id form one part. Ids of series and other entities may hold ":" themselves, so arguments are read
 * from the end.
 */
export type GraphicId = string;

export const GRAPHIC_ID_ATTRIBUTE = "data-qd-graphic-id";

/**
 * These words are repeated in the first pattern of `PATTERNS`, whose reader casts to this type. A
 * kind added only here compiles, but its ids read as undefined.
 */
export type MarkKind = "bar" | "waterfall" | "point" | "scatter" | "bubble" | "pie";
export type CaptionKind = "title" | "subtitle" | "footnote";
export type AnnotationGraphic = "delta" | "cagr" | "level" | "connector";
/**
 * A name added here needs its case in `parseGanttPart` too; without one its ids end in the default
 * branch and read as undefined.
 */
export type GanttEntityPart =
  "row" | "scaleLabel" | "shade" | "shadeLabel" | "bracket" | "footer" | "footerLine" | "footerLabel";
/**
 * The column of "text" and "span" is read as a whole number; "bar" and "ms" may stand at a
 * fraction such as 2.5.
 */
export type GanttCellPart = "text" | "span" | "bar" | "ms";
export type GanttEdgePart = "shadeEdge" | "bracketEdge";
export type GanttSinglePart = "corner" | "separators" | "divider" | "cell";

/** Builds the id of every drawn part. Series, category and point arguments are positions in the drawn table. */
export const graphicId = {
  /** A bar segment, a line point, a bubble …; `index` is the category, or the point in a point table. */
  mark: (kind: MarkKind, seriesId: string, index: number): GraphicId => `${kind}:${seriesId}:${index}`,
  // The series id must not be empty: the pattern for lines and areas wants at least one character
  // after the colon.
  line: (seriesId: string): GraphicId => `line:${seriesId}`,
  area: (seriesId: string): GraphicId => `area:${seriesId}`,

  segmentLabel: (seriesId: string, index: number): GraphicId => `label:segments:${seriesId}:${index}`,
  pointLabel: (seriesId: string, index: number): GraphicId => `label:points:${seriesId}:${index}`,
  // Totals have no series, so one colon is enough. `labelItem` shortens "totals::4" to the same
  // "label:totals:4", so that both builders name one part.
  totalLabel: (categoryIndex: number): GraphicId => `label:totals:${categoryIndex}`,
  /** The value label or total with this item key. */
  labelItem: (key: LabelItemKey): GraphicId => `label:${key.replace(/^totals::/, "totals:")}`,
  /** `position` counts slices in drawing order. */
  sliceName: (position: number): GraphicId => `label:categories::${position}`,
  seriesLabel: (seriesId: string): GraphicId => `series-label:${seriesId}`,

  legendGroup: (groupId: string): GraphicId => `legend:${groupId}`,
  legendEntry: (seriesId: string): GraphicId => `legend-attached-label:${seriesId}`,
  caption: (kind: CaptionKind): GraphicId => kind,

  axis: (axis: AxisName): GraphicId => `axis:${axis}`,
  axisTitle: (axis: AxisName): GraphicId => `axisTitle:${axis}`,
  /** A tick's text: the category's index on a category axis, the tick's position on a value axis. */
  axisTick: (axis: AxisName, index: number): GraphicId => `axis:${axis}:cat:${index}`,
  // Has no index, so all grid lines of an axis share one id and form one part.
  gridLine: (axis: AxisName): GraphicId => `axis:${axis}:grid`,
  /** `breakIndex` counts the axis breaks of both axes in annotation order; `piece` names what is cut. */
  axisBreak: (breakIndex: number, piece: string): GraphicId => `axis-break:${breakIndex}:${piece}`,
  // No pattern matches these ids, as the one for axis breaks wants a colon where they go on with
  // "-handle"; `parseGraphicId` returns undefined for them.
  axisBreakHandle: (edge: string, part?: "line"): GraphicId =>
    part ? `axis-break-handle:${edge}:${part}` : `axis-break-handle:${edge}`,

  annotation: (index: number, kind: AnnotationGraphic, part?: "bubble" | "text"): GraphicId =>
    part ? `annotation:${index}:${kind}:${part}` : `annotation:${index}:${kind}`,
  // Shares its prefix with `annotation`, so both are read as kind "annotation"; only `piece`
  // ("line", "label" or "") tells them apart.
  trendline: (index: number, part?: "line" | "label"): GraphicId =>
    part ? `annotation:${index}:${part}` : `annotation:${index}`,
  refLine: (index: number, part?: "line" | "label" | "label-arrow" | "label-shaft"): GraphicId =>
    part ? `refLine:${index}:${part}` : `refLine:${index}`,
  /** The automatic connector from this category to the next. */
  waterfallConnector: (categoryIndex: number): GraphicId => `waterfall-connector:auto:${categoryIndex}`,

  harveyBall: (row: number, column: number): GraphicId => `harveyBall:${row}:${column}`,
  harveyBallRowLabel: (row: number): GraphicId => `harveyBall-rowLabel:${row}`,
  harveyBallColumnLabel: (column: number): GraphicId => `harveyBall-colLabel:${column}`,

  /** A part that belongs to one row, shade, bracket, footer milestone or calendar scale. */
  gantt: (part: GanttEntityPart, entityId: string): GraphicId => `gantt-${part}:${entityId}`,
  ganttCell: (part: GanttCellPart, seriesId: string, column: number): GraphicId =>
    `gantt-${part}:${seriesId}:${column}`,
  ganttColumnHead: (column: number): GraphicId => `gantt-colHead:${column}`,
  /** A whole row of the calendar header, or one cell of it. */
  ganttScale: (scale: string, cell?: number): GraphicId =>
    cell === undefined ? `gantt-scale:${scale}` : `gantt-scale:${scale}:${cell}`,
  // The edge comes last because the shade's id may hold colons: "gantt-shadeEdge:s:1:end" splits
  // into "s:1" and "end".
  ganttShadeEdge: (shadeId: string, edge: "start" | "end"): GraphicId => `gantt-shadeEdge:${shadeId}:${edge}`,
  ganttBracketEdge: (bracketId: string, edge: "l" | "r"): GraphicId =>
    `gantt-bracketEdge:${bracketId}:${edge}`,
  ganttHorizon: (edge: "start" | "end"): GraphicId => `gantt-horizon:${edge}`,
  ganttSingle: (part: GanttSinglePart): GraphicId => `gantt-${part}`,

  agendaItem: (seriesId: string): GraphicId => `agenda-item:${seriesId}`,
  agendaNumber: (seriesId: string): GraphicId => `agenda-number:${seriesId}`,
  agendaCell: (seriesId: string, column: number): GraphicId => `agenda-cell:${seriesId}:${column}`,
  agendaSeparators: "agenda-separators" as GraphicId,
} as const;

/** A parsed id. Whether the chart has such a part isn't checked. */
export type GraphicPart =
  | { kind: "mark"; mark: MarkKind; seriesId: string; index: number }
  | { kind: "seriesShape"; shape: "line" | "area"; seriesId: string }
  /** Totals have the series id "". */
  | { kind: "valueLabel"; family: LabelFamily; seriesId: string; index: number }
  | { kind: "sliceName"; position: number }
  | { kind: "seriesLabel"; seriesId: string }
  | { kind: "legendGroup"; groupId: string }
  | { kind: "legendEntry"; seriesId: string }
  | { kind: "caption"; caption: CaptionKind }
  | { kind: "axisTitle"; axis: AxisName }
  | { kind: "axis"; axis: AxisName; tick?: number; isGrid: boolean }
  | { kind: "axisBreak"; breakIndex: number; piece: string }
  /** `piece` is the rest of the id: "delta", "delta:text", "label" … or "" for a whole annotation. */
  | { kind: "annotation"; index: number; piece: string; isRefLine: boolean }
  | { kind: "waterfallConnector"; categoryIndex: number }
  | { kind: "harveyBall"; row: number; column: number }
  | { kind: "harveyBallLabel"; side: "row" | "column"; index: number }
  | GanttGraphicPart
  | AgendaGraphicPart;

/**
 * `kind` is the same throughout, so `part` is what narrows this union.
 */
export type GanttGraphicPart =
  | { kind: "gantt"; part: GanttEntityPart; entityId: string }
  | { kind: "gantt"; part: GanttCellPart; seriesId: string; column: number }
  | { kind: "gantt"; part: "colHead"; column: number }
  | { kind: "gantt"; part: "scale"; scale: string; cell?: number }
  | { kind: "gantt"; part: GanttEdgePart; entityId: string; edge: string }
  | { kind: "gantt"; part: "horizon"; edge: string }
  | { kind: "gantt"; part: GanttSinglePart };

export type AgendaGraphicPart =
  | { kind: "agenda"; part: "item" | "number"; seriesId: string }
  | { kind: "agenda"; part: "cell"; seriesId: string; column: number }
  | { kind: "agenda"; part: "separators" };

/** Reads an id; nothing for ids that no editable part carries. */
export function parseGraphicId(id: GraphicId): Readonly<GraphicPart> | undefined {
  // A repeated id gets the same object back, so callers share it and must not change it;
  // `Readonly` guards this at compile time only.
  const known = parsedIds.get(id);
  if (known) return known;
  // A full cache is dropped as a whole: with 10,000 ids stored, the next new one empties it first.
  // Parts handed out before stay usable, but their ids then give new objects, so compare parts by
  // content.
  if (parsedIds.size >= MOST_PARSED_IDS) parsedIds.clear();
  const part = readGraphicId(id);
  // Ids that can't be read aren't stored, so each request for one runs through the patterns again.
  if (part) parsedIds.set(id, part);
  return part;
}

/** Cached, as every paint asks for the same ids again. */
const parsedIds = new Map<GraphicId, GraphicPart>();
const MOST_PARSED_IDS = 10_000;

/**
 * The first match ends the search even if its reader refuses: "gantt-colHead:1.5" fits the Gantt
 * pattern, the reader returns undefined, and no later pattern is tried.
 */
function readGraphicId(id: GraphicId): GraphicPart | undefined {
  for (const [pattern, read] of PATTERNS) {
    const match = pattern.exec(id);
    if (match) return read(match.slice(1));
  }
  return undefined;
}

/**
 * A group that took no part in the match arrives as undefined in spite of `string[]`, which is why
 * some readers use `??` or compare with undefined.
 */
type Reader = (args: string[]) => GraphicPart | undefined;

/** In order: the first pattern that matches decides. */
const PATTERNS: readonly (readonly [RegExp, Reader])[] = [
  [
    /^(bar|waterfall|point|scatter|bubble|pie):(.*):(\d+)$/s,
    ([mark, seriesId, index]) => ({ kind: "mark", mark: mark as MarkKind, seriesId, index: Number(index) }),
  ],
  [
    /^(line|area):(.+)$/s,
    ([shape, seriesId]) => ({ kind: "seriesShape", shape: shape as "line" | "area", seriesId }),
  ],
  [
    /^label:(totals|segments|points):(?:(.*):)?(\d+)$/s,
    ([family, seriesId, index]) => ({
      kind: "valueLabel",
      family: family as LabelFamily,
      seriesId: seriesId ?? "",
      index: Number(index),
    }),
  ],
  [/^label:categories::(\d+)$/, ([position]) => ({ kind: "sliceName", position: Number(position) })],
  [/^series-label:(.+)$/s, ([seriesId]) => ({ kind: "seriesLabel", seriesId })],
  [/^legend-attached-label:(.+)$/s, ([seriesId]) => ({ kind: "legendEntry", seriesId })],
  [/^legend:(.*)$/s, ([groupId]) => ({ kind: "legendGroup", groupId })],
  [/^(title|subtitle|footnote)$/, ([caption]) => ({ kind: "caption", caption: caption as CaptionKind })],
  [/^axisTitle:(x|y2?)$/, ([axis]) => ({ kind: "axisTitle", axis: axis as AxisName })],
  [
    /^axis:(x|y2?)(?::(?:cat:(\d+)|(.*)))?$/s,
    ([axis, tick, rest]) => ({
      kind: "axis",
      axis: axis as AxisName,
      ...(tick !== undefined && { tick: Number(tick) }),
      isGrid: rest === "grid",
    }),
  ],
  [/^axis-break:(\d+)(?::(.*))?$/s, ([breakIndex, piece]) => axisBreakPart(breakIndex, piece)],
  [
    /^(annotation|refLine):(\d+)(?::(.*))?$/s,
    ([kind, index, piece]) => ({
      kind: "annotation",
      index: Number(index),
      piece: piece ?? "",
      isRefLine: kind === "refLine",
    }),
  ],
  [
    /^waterfall-connector:auto:(\d+)$/,
    ([index]) => ({ kind: "waterfallConnector", categoryIndex: Number(index) }),
  ],
  [
    /^harveyBall:(\d+):(\d+)$/,
    ([row, column]) => ({ kind: "harveyBall", row: Number(row), column: Number(column) }),
  ],
  [
    /^harveyBall-(row|col)Label:(\d+)$/,
    ([side, index]) => ({
      kind: "harveyBallLabel",
      side: side === "row" ? "row" : "column",
      index: Number(index),
    }),
  ],
  [/^gantt-([a-zA-Z]+)(?::(.*))?$/s, ([part, argument]) => parseGanttPart(part, argument)],
  [/^agenda-([a-z]+)(?::(.*))?$/s, ([part, argument]) => parseAgendaPart(part, argument)],
];

/**
 * Its reader calls it through an arrow function, so it may stand below `PATTERNS`: it is looked up
 * when an id is read, not while the table is built. "axis-break:1:bar:2:0" gives break 1 and the
 * piece "bar:2:0".
 */
const axisBreakPart = (breakIndex: string, piece: string | undefined): GraphicPart => ({
  kind: "axisBreak",
  breakIndex: Number(breakIndex),
  piece: piece ?? "",
});

/**
 * The default makes "gantt-row" and "gantt-row:" alike: both have an empty argument, which is
 * refused where an entity is needed. The literal cases also narrow `part`, so the returned objects
 * need no cast.
 */
function parseGanttPart(part: string, argument = ""): GanttGraphicPart | undefined {
  switch (part) {
    case "corner":
    case "separators":
    case "divider":
    case "cell":
      return { kind: "gantt", part };
    case "row":
    case "scaleLabel":
    case "shade":
    case "shadeLabel":
    case "bracket":
    case "footer":
    case "footerLine":
    case "footerLabel":
      // The whole argument is the id, colons included: "gantt-row:r:1" gives "r:1".
      return argument ? { kind: "gantt", part, entityId: argument } : undefined;
    case "colHead":
      return isPosition(argument) ? { kind: "gantt", part, column: Number(argument) } : undefined;
    case "text":
    case "span": {
      // Without a colon `column` is undefined, and `isPosition` then refuses the id.
      const [seriesId, column] = splitAtLastColon(argument);
      return isPosition(column) ? { kind: "gantt", part, seriesId, column: Number(column) } : undefined;
    }
    case "bar":
    case "ms": {
      const [seriesId, column] = splitAtLastColon(argument);
      // "gantt-bar:r1:2.5" gives column 2.5, where "gantt-text:r1:2.5" gives undefined. Negative
      // columns pass here as well.
      return isFiniteNumber(column) ? { kind: "gantt", part, seriesId, column: Number(column) } : undefined;
    }
    case "scale": {
      const [scale, cell] = splitAtLastColon(argument);
      // No colon means a whole header row, as in "week"; "week:3" is cell 3 of it. After a colon
      // there has to be a whole number, so "week:x" is refused rather than taken for a scale's
      // name.
      if (cell === undefined) return argument ? { kind: "gantt", part, scale: argument } : undefined;
      return isPosition(cell) ? { kind: "gantt", part, scale, cell: Number(cell) } : undefined;
    }
    case "shadeEdge":
    case "bracketEdge": {
      const [entityId, edge] = splitAtLastColon(argument);
      // Only the presence of an edge is checked, not its word, which is why the part types it as a
      // plain string.
      return edge === undefined ? undefined : { kind: "gantt", part, entityId, edge };
    }
    case "horizon":
      // Not checked either: "gantt-horizon" without an argument gives the edge "".
      return { kind: "gantt", part, edge: argument };
    default:
      return undefined;
  }
}

function parseAgendaPart(part: string, argument = ""): AgendaGraphicPart | undefined {
  if (part === "separators") return { kind: "agenda", part };
  if (part === "item" || part === "number") {
    return argument ? { kind: "agenda", part, seriesId: argument } : undefined;
  }
  if (part !== "cell") return undefined;
  const [seriesId, column] = splitAtLastColon(argument);
  // "agenda-cell:i:1:2" gives the series "i:1" and column 2.
  return isPosition(column) ? { kind: "agenda", part, seriesId, column: Number(column) } : undefined;
}

/**
 * "r:1:2" gives "r:1" and "2". Text without a colon has undefined as its second piece, while "r:"
 * has "", so callers can tell a missing argument from an empty one.
 */
function splitAtLastColon(text: string): [string, string | undefined] {
  const at = text.lastIndexOf(":");
  return at < 0 ? [text, undefined] : [text.slice(0, at), text.slice(at + 1)];
}

/**
 * Digits only: a sign, a fraction or an empty text is refused.
 */
const isPosition = (text: string | undefined): text is string => text !== undefined && /^\d+$/.test(text);

/**
 * `Number("")` is 0, so without the `trim` check a missing column would be read as column 0.
 */
const isFiniteNumber = (text: string | undefined): text is string =>
  text !== undefined && text.trim() !== "" && Number.isFinite(Number(text));
