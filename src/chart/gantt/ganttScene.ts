import { mixColor, parseColor, withAlpha } from "../../base/color";
import type { LineStyle, TextStyle } from "../../kernel/model/chartModel";
import { isDarkGround, LINE_INK, readableInk } from "../inks";
import type { RenderModel } from "../layout/renderModel";
import { footerFontSize, type GanttTextKind } from "./ganttLayoutTypes";
import { type GanttChart, ganttLayoutForModel, ganttTextStyles } from "./layoutGantt";

/** The data from which all parts of a Gantt drawing are drawn. */
export interface GanttScene extends GanttChart {
  model: RenderModel;
  /** Text styles with the font sizes that the layout has chosen. */
  styles: Record<GanttTextKind | "footer", TextStyle>;
  /** Rules, markers and brackets. */
  ink: string;
}

/** Row names, cells and labels. */
export const BODY_TEXT = "#334155";
/** The corner, column headers and the names of scales. */
export const HEAD_TEXT = "#020617";
/** Weekends and shades. */
export const SHADE_FILL = "rgba(0,0,0,0.09)";
export const THIN_RULE = 0.25;
export const FRAME_RULE = 0.75;

/** A rule in the colour that it is stored with, else in the chart's ink. */
export const inkedRule = <Rule extends LineStyle>({ model, ink }: GanttScene, rule: Rule): Rule => ({
  ...rule,
  color: rule.color ? readableInk("line", model.ground, rule.color, LINE_INK) : ink,
});

/** A style for texts on a row, which may have a shade of the other kind than the chart's ground. */
export function styleOnRow(scene: GanttScene, rowId: string, style: TextStyle): TextStyle {
  const surface = shadedSurface(scene, rowId);
  return surface ? { ...style, color: readableInk("text", surface, style.color, BODY_TEXT) } : style;
}

/** The scene for checkboxes and Harvey balls. On a dark row of a light chart, an empty ball would look full. */
export function glyphScene(scene: GanttScene, rowId: string): GanttScene {
  const { model } = scene;
  const ground = shadedSurface(scene, rowId);
  if (!ground || isDarkGround(ground) === isDarkGround(model.ground)) return scene;
  return { ...scene, model: { ...model, ground }, ink: readableInk("line", ground, undefined, LINE_INK) };
}

function shadedSurface({ gantt, model }: GanttScene, rowId: string): string | undefined {
  const shade = gantt.rows?.[rowId]?.shade;
  const alpha = parseColor(shade ?? "transparent")?.alpha;
  return shade && alpha ? mixColor(model.ground, withAlpha(shade, 1), alpha) : undefined;
}

export const shadeFill = ({ model }: GanttScene, stored?: string) =>
  readableInk("line", model.ground, stored, SHADE_FILL);

/** Nothing for other charts. */
export function ganttScene(model: RenderModel): GanttScene | undefined {
  const chart = ganttLayoutForModel(model);
  if (!chart) return undefined;
  const stored = ganttTextStyles(model.spec);
  const { fonts } = chart.layout;
  const styles = {
    rows: { ...stored.rows, fontSize: fonts.rows },
    scales: { ...stored.scales, fontSize: fonts.scales },
    labels: { ...stored.labels, fontSize: fonts.labels },
    footer: { ...stored.labels, fontSize: footerFontSize(fonts) },
  };
  return { ...chart, model, styles, ink: styles.scales.color || LINE_INK };
}
