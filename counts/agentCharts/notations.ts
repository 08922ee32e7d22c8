// Units, and how people type figures in them and what they set beside them.
import type { Random } from "../../gallery/sweep/random";
import type { NumberFormat } from "../../src/kernel/model/chartModel";
import { rounded, type Unit, written } from "./figures";

const unit = (name: string, sign: string, factor: number, texts: string): Unit => {
  return { name, sign, factor, texts: texts.split(", ") };
};

export const COUNT = unit("", "", 1, "#");
export const PERCENT = unit("%", "%", 1, "#%, # %");
const THOUSANDS = unit("thousands", "", 1e3, "#k");
const EUR_M = unit("EUR m", "€", 1e6, "€#M, €#m, EUR #m, €# million");
const USD_BN = unit("USD bn", "$", 1e9, "$#bn, $#B");
const CHF_M = unit("CHF m", "CHF", 1e6, "CHF #m, CHF #M, CHF # million");
const GWH = unit("GWh", "GWh", 1, "# GWh");
export const PEOPLE = unit("people", "people", 1, "# people");
/** Without a name: an agent's "m" may also be millions. */
const METRES = unit("", "m", 1, "# m");
export const AMOUNTS: readonly Unit[] = [
  EUR_M,
  unit("EUR k", "€", 1e3, "€#k, €#K, EUR #k"),
  unit("EUR bn", "€", 1e9, "€#bn, €#B, €# billion"),
  unit("USD m", "$", 1e6, "$#M, $#m, USD #m, $# million"),
  USD_BN,
  unit("GBP k", "£", 1e3, "£#k, £#K, GBP #k"),
  unit("GBP m", "£", 1e6, "£#m, £#M, GBP #m"),
  CHF_M,
  unit("CHF k", "CHF", 1e3, "CHF #k"),
  unit("SEK", "kr", 1, "# kr, SEK #"),
  unit("PLN", "zł", 1, "# zł, PLN #"),
];
export const MEASURES: readonly Unit[] = [
  ...["km", "t", "hours", "FTE", "points", "bps"].map((name) => unit(name, name, 1, `# ${name}`)),
  unit("x", "x", 1, "#x"),
  unit("k units", "units", 1e3, "#k units"),
];
/** The other units of the same currency, or of counts. */
export const magnitudesOf = (own: Unit) =>
  [THOUSANDS, unit("millions", "", 1e6, "#m"), ...AMOUNTS].filter(
    ({ sign, factor }) => sign === own.sign && factor !== own.factor,
  );

interface Notation {
  kind: string;
  unit: Unit;
  /** Two figures of the usual size. */
  like: readonly number[];
  /** With a decimal comma. */
  isGerman?: true;
  /** Of the labels. The figures are typed in full. */
  format?: NumberFormat;
  /** Names the unit of plain figures. */
  caption?: Partial<Record<"title" | "subtitle" | "axisTitle", string>>;
  /** Of a line over the columns. */
  lineUnit?: Unit;
}

export const WHOLE = [16, 32];
const SMALL = [1.6, 3.9];
const LARGE = [171, 343];
export const FINE = [1.571, 3.929];
export const HUGE = [1_714_286, 3_428_571];
const EXACT = [15.7, 32.1];
export const SIZES = [WHOLE, SMALL, LARGE];

const inMillions = { magnitude: 6, decimals: 1, prefix: "€", suffix: "M" };
const IN_SUBTITLE = { subtitle: "EUR m" };
const inBillions = { magnitude: 9, decimals: 1, prefix: "$", suffix: "bn" };

export const notations = (random: Random): Notation[] => [
  { kind: "plain figures", unit: COUNT, like: LARGE },
  { kind: "thousands", unit: COUNT, like: [1714, 3429] },
  { kind: "millions in full", unit: COUNT, like: HUGE },
  { kind: "small fractions", unit: COUNT, like: [0.016, 0.068] },
  { kind: "index values", unit: COUNT, like: [100.1, 135.7] },
  { kind: "percentages", unit: PERCENT, like: WHOLE },
  { kind: "percentages", unit: PERCENT, like: SMALL },
  { kind: "three decimals", unit: PERCENT, like: FINE },
  { kind: "€1.2M", unit: EUR_M, like: SMALL },
  { kind: "metres", unit: METRES, like: LARGE },
  { kind: "German figures", unit: COUNT, like: EXACT, isGerman: true },
  { kind: "German figures", unit: PERCENT, like: EXACT, isGerman: true },
  { kind: "labels in percent", unit: PERCENT, like: WHOLE, format: { magnitude: -2, suffix: "%" } },
  { kind: "labels in thousands", unit: THOUSANDS, like: LARGE, format: { magnitude: 3, suffix: "k" } },
  { kind: "labels in millions", unit: EUR_M, like: SMALL, format: inMillions },
  { kind: "labels in billions", unit: USD_BN, like: SMALL, format: inBillions },
  { kind: "line over columns", unit: COUNT, like: LARGE, lineUnit: COUNT },
  { kind: "line over columns", unit: PERCENT, like: SMALL, lineUnit: COUNT },
  { kind: "line over columns", unit: EUR_M, like: EXACT, lineUnit: PERCENT, caption: IN_SUBTITLE },
  { kind: "subtitle EUR m", unit: EUR_M, like: EXACT, caption: IN_SUBTITLE },
  { kind: "subtitle CHF m", unit: CHF_M, like: EXACT, caption: { subtitle: "Revenue, CHF m" } },
  { kind: "subtitle GWh", unit: GWH, like: LARGE, caption: { subtitle: "Output in GWh" } },
  { kind: "title EUR m", unit: EUR_M, like: LARGE, caption: { title: "Revenue by business, €m" } },
  { kind: "axis title CHF m", unit: CHF_M, like: EXACT, caption: { axisTitle: "CHF m" } },
  ...SIZES.map((like) => ({ kind: "amounts", unit: random.pick(AMOUNTS), like })),
  ...SIZES.map((like) => ({ kind: "measures", unit: random.pick(MEASURES), like })),
];

export function typed(figure: number, { unit, format, caption, isGerman }: Notation): string {
  if (format?.magnitude) return `${rounded(figure * 10 ** format.magnitude)}`;
  const text = written(figure, caption ? "#" : unit.texts[0]);
  return isGerman ? text.replace(/[.,]/g, (mark) => (mark === "." ? "," : ".")) : text;
}
