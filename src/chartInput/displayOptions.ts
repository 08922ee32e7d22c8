import { withoutUnset } from "../kernel/model/specOverrides";
import { LEGEND_INPUTS, type NativeChartInput } from "./chartInputTypes";
import { type Fields, fail, isObjectLike, optionalBoolean } from "./inputChecks";

/** Options with which the sender overrides the company's style. */
export type DisplayOptions = Pick<NativeChartInput, "legend" | "value_labels" | "colors">;

export function validateDisplayOptions(args: Fields): DisplayOptions {
  const legend = LEGEND_INPUTS.find((known) => known === args.legend);
  if (args.legend !== undefined && !legend) fail(`legend must be one of: ${LEGEND_INPUTS.join(", ")}`);
  const value_labels = optionalBoolean(args.value_labels, "value_labels");
  const colors = args.colors === undefined ? undefined : parseColors(args.colors);
  return withoutUnset<DisplayOptions>({ legend, value_labels, colors });
}

const HEX_COLOR = /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i;
const RGB_COLOR = /^rgba?\((?:\s*\d{1,3}\s*,){2}\s*\d{1,3}\s*(?:,\s*(?:0|1|0?\.\d+)\s*)?\)$/i;

function parseColors(colors: unknown): Record<string, string> {
  if (!isObjectLike(colors) || Array.isArray(colors)) {
    fail("colors must be an object of series or category name to colour");
  }
  return Object.fromEntries(
    Object.entries(colors).map(([name, value]) => {
      const color = typeof value === "string" ? value.trim() : "";
      if (HEX_COLOR.test(color) || RGB_COLOR.test(color)) return [name, color];
      return fail(`colors["${name}"]: "${value}" is not a colour; use hex like #1F4E79 or rgb()/rgba()`);
    }),
  );
}
