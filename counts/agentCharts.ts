// Charts that people and agents have made, and then an agent changes: do they say what was asked for? Each wish is sent
// in the forms that a language model would choose after reading the chart.
import type { Random } from "../gallery/sweep/random";
import type { ChartElement } from "../src/deck/model/schemas";
import { elementsOfKind } from "../src/deck/model/slideReads";
import { studioToolsOn } from "../src/testing/studioTools";
import type { Told } from "./agentCharts/calls";
import { type MadeChart, type Meaning, madeChart, type Series } from "./agentCharts/charts";
import { type Drawn, drawn, markKey } from "./agentCharts/drawn";
import { faults, lookFaults, type Shown } from "./agentCharts/faults";
import { numberIn } from "./agentCharts/figures";
import { wishesFor } from "./agentCharts/wishes";
import type { Finding, Judge } from "./support/finding";

export const CASES = 100;

export const judge: Judge = async (random, index) => {
  const findings: Finding[] = [];
  const next = await changed(await madeChart(random, index), random, findings);
  if (next && index % 3 === 0) await changed(next, random, findings);
  return findings;
};

/** Tries all wishes on a chart. Returns one of the charts that then said what was meant. */
async function changed(made: MadeChart, random: Random, findings: Finding[]): Promise<MadeChart | undefined> {
  const { kind, meaning, element, after } = made;
  const before = await opened(element).shown();
  const { table, unit = "" } = before.told;
  const chart = `${described(meaning)}, told as ${JSON.stringify(table.values)} ${unit}${after ? `, after ${after}` : ""}`;
  const untrue = faults(meaning, before);
  findings.push({ kind: `${kind}: as it was made`, about: chart, wrong: wrongIn(before.drawn, untrue) });
  if (untrue.length > 0) return undefined;

  const right: MadeChart[] = [];
  for (const wish of wishesFor(meaning, before.told, firstNumber(meaning, before.drawn), random)) {
    const meant = `${described(wish.meant)} ${wish.asked ? JSON.stringify(wish.asked) : ""}`;
    // Several forms may be the same call.
    for (const changes of new Set(wish.calls.map((call) => JSON.stringify(call)))) {
      const about = `${chart}\ncall: ${changes}\nmeant: ${meant}`;
      const { chart: current, shown, update } = opened(element);
      const refusal = await update(JSON.parse(changes)).then(() => "", String);
      findings.push({ kind: `${kind}: calls that are carried out`, about, wrong: refusal });
      if (refusal) continue;
      const now = await shown();
      const found = faults(wish.meant, now);
      const wrong = found.length > 0 ? found : lookFaults(wish, now, before, meaning);
      findings.push({ kind: `${kind}: ${wish.kind}`, about, wrong: wrongIn(now.drawn, wrong) });
      // The subtitle of columns says nothing of a margin that is left alone.
      if (wrong.length === 0 && !wish.asked && wish.kind !== "a series less")
        right.push({
          kind: "updated before",
          meaning: inToldOrder(wish.meant, now.told),
          element: current(),
          after: changes,
        });
    }
  }
  return right.length > 0 ? random.pick(right) : undefined;
}

function opened(element: ChartElement) {
  const tools = studioToolsOn({ elements: [structuredClone(element)] });
  const chart = () => elementsOfKind(tools.elements(), "chart")[0];
  const shown = async (): Promise<Shown> => {
    const { elements } = await tools.call("get_slide");
    return { drawn: drawn(chart()), told: elements[0].chartInput };
  };
  const update = (changes: object) => tools.call("update_chart", { elementId: element.id, ...changes });
  return { chart, shown, update };
}

/** "line of 2024, 2025: Sales 12, 14 %" */
function described({ type, categories, series }: Meaning): string {
  const rows = series.map(({ name, unit, figures }) => `${name} ${figures.join(", ")} ${unit.name}`.trim());
  return `${type} of ${categories.join(", ")}: ${rows.join("; ")}`;
}

function wrongIn({ marks, totals, captions, arrows }: Drawn, faults: readonly string[]): string {
  if (faults.length === 0) return "";
  const labels = Object.entries(marks).map(([name, { label = "-" }]) => `${name} ${label}`);
  const sums = Object.entries(totals).map((total) => total.join(" "));
  const texts = [
    ...labels,
    ...sums,
    ...Object.values(captions),
    ...arrows.map(({ text }) => `arrow ${text}`),
  ];
  return `${faults.join("; ")}\ndrawn: ${texts.join("; ")}`;
}

/** What the first figure's label prints, unless that is a share. */
function firstNumber({ type, categories, series }: Meaning, { marks }: Drawn): number | undefined {
  const [{ name, figures }] = series;
  const { label = "%" } =
    marks[markKey(type === "donut" ? "" : name, categories[figures.findIndex(Number)])] ?? {};
  return label.includes("%") ? undefined : numberIn(label);
}

/** A chart that was sorted again has another order for the next reader. */
function inToldOrder({ categories, series, ...meaning }: Meaning, { table }: Told): Meaning {
  const places = table.categories.map((name) => categories.indexOf(name));
  const figures = (own: Series) => places.map((place) => own.figures[place]);
  return {
    ...meaning,
    categories: table.categories,
    series: series.map((own) => ({ ...own, figures: figures(own) })),
  };
}
