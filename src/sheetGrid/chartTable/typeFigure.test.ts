import { expect, test, vi } from "vitest";
import type { ChartType, NumberFormat } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { typeFigure } from "./typeFigure";

const percent: NumberFormat = { magnitude: -2, suffix: "%" };

test.each<[string, ChartType, number, NumberFormat, string, number, tenThousand?: string]>([
  ["a small percentage", "line", 0.011, percent, "0.8", 0.008],
  ["a share", "line", 0.11, percent, "0.14", 0.14],
  ["a loss whose label has no minus", "waterfall", -9, { sign: "never" }, "12", -12],
  ["a loss that becomes a gain", "waterfall", -9, { sign: "never" }, "+12", 12],
  ["thousands", "clusteredBar", 15_300, { magnitude: 3 }, "16", 16_000],
  ["the full number where thousands show", "clusteredBar", 15_300, { magnitude: 3 }, "15,900", 15_900],
  ["German thousands", "clusteredBar", 980_000, {}, "990.000", 990_000],
  ["German thousands on a German system", "line", 4, {}, "1.204", 1204, "10.000"],
  ["three decimals beside others on a German system", "line", 1.0852, {}, "1.102", 1.102, "10.000"],
  ["three decimals of billions", "clusteredBar", 1_230_000_000, { magnitude: 9 }, "1.234", 1_234_000_000],
  ["three decimals beside none", "line", 100, {}, "98.125", 98.125],
  ["three German decimals beside others", "line", 1.0852, {}, "1,102", 1.102],
  ["its unit", "clusteredBar", 934_800_000, { magnitude: 6, suffix: "m" }, "£905.5m", 905_500_000],
  ["part of its unit", "line", 412_600_000, { magnitude: 6, suffix: " Mio. €" }, "409,3 Mio.", 409_300_000],
  ["its unit, which cells know", "line", 15_300, { magnitude: 3, suffix: "k" }, "16k", 16_000],
  ["its unit, which cells don't know", "line", 12_300, { magnitude: 3, suffix: " GWh" }, "14.5 GWh", 14_500],
  ["a loss in millions", "waterfall", -9e6, { magnitude: 6, suffix: "m", sign: "never" }, "12m", -12e6],
  ["another unit", "clusteredBar", 934_800_000, { magnitude: 6, suffix: "m" }, "1.2bn", 1_200_000_000],
])(
  "a number typed on a label is meant like the one that it shows: %s",
  (_, type, value, label, text, typed, tenThousand = "10,000") => {
    vi.spyOn(Number.prototype, "toLocaleString").mockReturnValue(tenThousand);
    const draft = chartOf(type, [[100, value]]);
    typeFigure(draft, [{ row: 0, column: 1 }], text, label);
    expect(draft.table.values).toEqual([[100, typed]]);
  },
);
