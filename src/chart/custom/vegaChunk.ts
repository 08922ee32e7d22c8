// The compiler of custom charts, a bundle of its own that pages load on demand.
import { type Loader, logger, parse, View } from "vega";
import { expressionInterpreter } from "vega-interpreter";
import { compile, type TopLevelSpec } from "vega-lite";
import type { Palette } from "../../kernel/model/palette";
import type { VegaRow } from "../../models/custom/customRows";
import { categoricalPalette } from "./customColors";
import { hasLevelNames, withSize } from "./facetSizes";
import { type CustomTextStyle, houseVegaConfig, mergeConfig } from "./houseLook";
import { prepareSpec } from "./prepareSpec";

export interface CompileOptions {
  rows: readonly VegaRow[];
  palette: Palette;
  /** Size of the plot in px. */
  width: number;
  height: number;
  text: CustomTextStyle;
  /** Colour under the chart. */
  ground: string;
}

const LAST_RESORT_PALETTE = ["#1e6fff"];

/** Draws a Vega-Lite specification over the rows of the data set "table", in the look of the house. */
export async function compileToSvg(
  specification: Readonly<Record<string, unknown>>,
  { rows, palette, width, height, text, ground }: CompileOptions,
): Promise<string> {
  const colors = palette.length > 0 ? palette : LAST_RESORT_PALETTE;
  const categorical = categoricalPalette(colors);
  // The chart's own title stands above the plot.
  const { title: _, config, ...spec } = prepareSpec(specification, { colors: categorical, ground }, rows);
  const plot = withSize(spec, rows, width, height);
  const house = houseVegaConfig(colors, categorical, text, ground);
  const axisXDiscrete = hasLevelNames(plot, rows, text.fontSize) ? { labelAngle: 0 } : {};
  const sized = { ...plot, config: mergeConfig(config, { ...house, axisXDiscrete }) };
  const vega = compile(sized as unknown as TopLevelSpec).spec;
  const failures: unknown[] = [];
  const view = new View(parse(vega, undefined, { ast: true }), {
    // Walks the expressions instead of turning them into code, which the page's security policy forbids.
    expr: expressionInterpreter,
    loader: refusingLoader,
    // After a failure the view continues and only logs it.
    logger: logger(1, undefined, (_method, _level, input) => failures.push(...input)),
    renderer: "none",
  });
  try {
    await view
      .data(
        "table",
        rows.map((row) => ({ ...row })),
      )
      .runAsync();
    const svg = await view.toSVG();
    if (failures.length > 0) throw failures[0];
    return svg;
  } finally {
    view.finalize();
  }
}

const refuse = async () => {
  throw new Error("A custom chart can't load anything.");
};
const refusingLoader: Loader = { load: refuse, sanitize: refuse, http: refuse, file: refuse };
