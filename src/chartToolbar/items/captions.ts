// The items for a chart's title, subtitle and footnote.
import { readableInk } from "../../chart/inks";
import type { ChartCaptionSpec, ChartSpec } from "../../kernel/model/chartModel";
import { alignCenterIcon, alignLeftIcon, alignRightIcon } from "../bar/icons";
import { swatchItem } from "./colors";
import type { BarContext, FormatBarItem } from "./itemTypes";
import { selectedValues } from "./selectionKinds";
import { choices, hideItem, menuItem, moreItem, numberChoices } from "./shared";

/**
 * Text, value and icon; the button looks up the icon by the value.
 */
const ALIGNMENTS = [
  ["Left", "left", alignLeftIcon],
  ["Center", "center", alignCenterIcon],
  ["Right", "right", alignRightIcon],
] as const;
const FONT_SIZES = [12, 14, 16, 20, 24];
/**
 * Only a fallback for the colour that the swatch shows. It isn't written to the spec.
 */
const DEFAULT_COLOR = "#0f172a";

/**
 * The items show the state of the caption in the context, but a change goes to all selected
 * captions in one write.
 */
export function captionItems(): FormatBarItem[] {
  // A caption without an alignment counts as left.
  const alignOf = (context: BarContext) => captionOf(context).align ?? "left";
  const write = (context: BarContext, patch: ChartCaptionSpec) =>
    context.write((spec) => merge(spec, context, patch));
  return [
    {
      ...menuItem("align", "Alignment", alignLeftIcon, 0, (context) => ({
        entries: choices(ALIGNMENTS, alignOf(context), (align) => write(context, { align })),
      })),
      iconOf: (context) => ALIGNMENTS.find(([, align]) => align === alignOf(context))?.[2],
    },
    {
      ...menuItem("size", "Size", undefined, 0, (context) =>
        numberChoices(FONT_SIZES, captionOf(context).fontSize, (fontSize) => write(context, { fontSize })),
      ),
      text: (context) => String(captionOf(context).fontSize ?? "Auto"),
    },
    swatchItem(
      "color",
      "Colour",
      0,
      (context) => readableInk("text", context.chart.ground(), captionOf(context).color, DEFAULT_COLOR),
      (context) => ({ apply: (spec, color) => merge(spec, context, { color }) }),
    ),
    {
      ...hideItem(1),
      run(context) {
        for (const caption of selectedValues(context, "caption")) context.cmd.toggle(caption);
      },
    },
    moreItem(2),
  ];
}

/**
 * Without a caption the empty object lets the callers' defaults apply: "left" for the alignment,
 * "Auto" for the size.
 */
function captionOf({ spec, caption }: BarContext): ChartCaptionSpec {
  return (caption && spec[caption]) ?? {};
}

function merge(spec: ChartSpec, context: BarContext, patch: ChartCaptionSpec) {
  for (const caption of selectedValues(context, "caption")) {
    // A caption that the chart lacks isn't created by a style. For the others the patch wins over
    // what was set, so a size of 20 replaces 14 and leaves text and colour as they are.
    if (spec[caption]) spec[caption] = { ...spec[caption], ...patch };
  }
}
