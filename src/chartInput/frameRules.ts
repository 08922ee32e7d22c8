import type { ChartCaptionSpec, ChartSpec, Table, TextStyle } from "../kernel/model/chartModel";
import { seriesLabelPlace, setSeriesLabelPlace } from "../kernel/model/seriesSettings";
import { isStyledType } from "./chartStyleRules";
import { hideAxis } from "./valueAxisRules";

/** The size of a chart on its slide, in points. */
export interface ChartFrame {
  w: number;
  h: number;
}

const SMALL_AREA = 300 * 190;
const FLAT_HEIGHT = 180;
const FOOTNOTE_SIZE = 9;
/** The usual width of a character, as a share of the font size. */
const CHARACTER_WIDTH = 0.55;

export function isSmallFrame({ w, h }: ChartFrame): boolean {
  return w * h < SMALL_AREA;
}

/** Changes the spec in place: a chart shows what its frame has room for. Comes back with what was left out. */
export function applyFrameRules(spec: ChartSpec, table: Table, frame: ChartFrame): string[] {
  const notes = isSmallFrame(frame) ? applySmallFrameRules(spec, table, frame) : [];
  const { subtitle, footnote } = spec;
  if (frame.h < FLAT_HEIGHT && subtitle?.text) {
    delete spec.subtitle;
    notes.push(
      `subtitle "${subtitle.text}" dropped: the ${Math.round(frame.h)} pt frame is too flat for a caption band, state the unit in the slide's text`,
    );
  }
  const footnoteWidth =
    (footnote?.text ?? "").length * (footnote?.fontSize ?? FOOTNOTE_SIZE) * CHARACTER_WIDTH;
  if (footnoteWidth > frame.w) {
    delete spec.footnote;
    notes.push(
      `footnote dropped: wider than the ${Math.round(frame.w)} pt frame, put it in the slide's source line`,
    );
  }
  return notes;
}

function applySmallFrameRules(spec: ChartSpec, table: Table, { w, h }: ChartFrame): string[] {
  capFontSizes(spec, Math.max(7, Math.min(10, Math.round(Math.min(w / 22, h / 12)))));
  const notes: string[] = [];
  const ids = table.series.map(({ id }) => id);
  const hasNames = ids.length > 1 && ids.some((id) => seriesLabelPlace(spec, id) !== "hidden");
  if (hasNames && isStyledType(spec.type, "legend") && spec.type !== "bubble") {
    setSeriesLabelPlace(spec, ids, "hidden");
    notes.push(
      `frame is small (${Math.round(w)}x${Math.round(h)}): legend dropped, name the series in the title or subtitle`,
    );
  }
  if (isStyledType(spec.type, "hiddenAxis")) hideAxis(spec, "y");
  thinOutLabels(spec, ids.length);
  return notes;
}

function thinOutLabels(spec: ChartSpec, seriesCount: number): void {
  const { totals, segments, points } = spec.labels ?? {};
  const hidden = { visible: false };
  if (spec.type === "stackedBar" && seriesCount > 1) {
    spec.labels = {
      ...spec.labels,
      ...(segments && { segments: { ...segments, ...hidden } }),
      ...(totals && { totals: { ...totals, visible: true } }),
    };
  } else if (spec.type === "stackedBar100" && seriesCount > 2 && segments) {
    spec.labels = { ...spec.labels, segments: { ...segments, ...hidden } };
  } else if ((spec.type === "line" || spec.type === "scatter") && points) {
    spec.labels = { ...spec.labels, points: { ...points, ...hidden } };
  } else if (spec.type === "donut") {
    spec.donut = { ...spec.donut, sliceLabels: "off" };
  }
}

function capFontSizes(spec: ChartSpec, cap: number): void {
  const capped = <T extends TextStyle | ChartCaptionSpec>(style: T | undefined): T =>
    ({ ...style, fontSize: Math.min(style?.fontSize ?? cap, cap) }) as T;
  const { totals, segments, points, categories } = spec.labels ?? {};
  const { x, y, y2 } = spec.axes ?? {};
  if (spec.legend) spec.legend.label ??= {};
  for (const label of [
    totals,
    segments,
    points,
    categories,
    x?.labels,
    y?.labels,
    y2?.labels,
    spec.legend?.label,
  ]) {
    if (label) label.style = capped(label.style);
  }
  for (const name of ["title", "subtitle", "footnote"] as const) {
    const caption = spec[name];
    if (caption) spec[name] = capped(caption);
  }
}
