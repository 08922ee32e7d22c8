import type { Theme } from "../../deck/model/schemas";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { XmlNode } from "../geometry/ooxmlXml";
import type { OoxmlPalette } from "./colors";

/**
 * The chart of a PowerPoint chart part, for a frame of this size in points. Nothing for kinds of charts that
 * aren't read; throws where the data makes no chart.
 */
export function chartFromXml(
  chartPart: XmlNode,
  palette: OoxmlPalette,
  theme: Theme,
  frame: { w: number; h: number },
): ChartModel | undefined {
  throw new Error(`Not read yet: ${chartPart} ${palette} ${theme.fontBody} ${frame}`);
}

/** The title of a chart part, also of one that `chartFromXml` doesn't read; an empty text without one. */
export function chartTitleFromXml(chartPart: XmlNode): string {
  throw new Error(`Not read yet: ${chartPart}`);
}
