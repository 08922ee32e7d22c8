// Charts that people and agents have made, and then an agent changes: do they say what was asked for? Each wish is sent
// in the forms that a language model would choose after reading the chart.
import type { Random } from "../gallery/sweep/random";
import type { ChartElement } from "../src/deck/model/schemas";
import { elementsOfKind } from "../src/deck/model/slideReads";
import { studioToolsOn } from "../src/testing/studioTools";
import type { Told } from "./agentCharts/calls";
import { type MadeChart, type Meaning, madeChart } from "./agentCharts/charts";
import { type Drawn, drawn } from "./agentCharts/drawn";
import { faults, lookFaults } from "./agentCharts/faults";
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
  const { kind, meaning, element, after = "" } = made;
  const { drawn: before, told } = await opened(element).shown();
  const chart = `${described(meaning)}, told as ${JSON.stringify(told.table.values)} ${told.unit ?? ""}${after}`;
  const untrue = faults(meaning, before, told);
  findings.push({ kind: `${kind}: as it was made`, about: chart, wrong: wrongIn(before, untrue) });
  if (untrue.length > 0) return undefined;

  const right: MadeChart[] = [];
  for (const [name, wish] of Object.entries(wishesFor(meaning, told, random))) {
    if (!wish) continue;
    // Several forms may be the same call.
    for (const call of new Set(wish.calls.map((each) => JSON.stringify(each)))) {
      const about = `${chart}\ncall: ${call}\nmeant: ${described(wish.meant)}`;
      const slide = opened(element);
      if (wish.first) await slide.update(wish.first);
      const refusal = await slide.update(JSON.parse(call)).then(() => "", String);
      findings.push({ kind: `${kind}: calls that are carried out`, about, wrong: refusal });
      if (refusal) continue;
      const now = await slide.shown();
      const found = faults(wish.meant, now.drawn, now.told);
      const wrong = found.length > 0 ? found : lookFaults(wish, now.drawn, meaning, before);
      findings.push({ kind: `${kind}: ${name}`, about, wrong: wrongIn(now.drawn, wrong) });
      // A chart that was sorted again has another order for the next reader.
      const isInOrder = `${now.told.table.categories}` === `${wish.meant.categories}`;
      if (wrong.length === 0 && !wish.look && isInOrder)
        right.push({
          kind: "updated before",
          meaning: wish.meant,
          element: slide.chart(),
          after: `, after ${call}`,
        });
    }
  }
  return random.pick(right);
}

/** A slide with the chart, and an agent's tools. */
function opened(element: ChartElement) {
  const tools = studioToolsOn({ elements: [structuredClone(element)] });
  const chart = () => elementsOfKind(tools.elements(), "chart")[0];
  return {
    chart,
    update: (changes: object) => tools.call("update_chart", { elementId: element.id, ...changes }),
    async shown() {
      const { elements } = await tools.call("get_slide");
      const told: Told = elements[0].chartInput;
      return { drawn: drawn(chart()), told };
    },
  };
}

/** "line of 2024, 2025: Sales 12, 14 %" */
function described({ type, categories, series }: Meaning): string {
  const rows = series.map(({ name, unit, figures }) => `${name} ${figures.join(", ")} ${unit.name}`.trim());
  return `${type} of ${categories.join(", ")}: ${rows.join("; ")}`;
}

function wrongIn({ marks, texts }: Drawn, faults: readonly string[]): string {
  if (faults.length === 0) return "";
  const labels = Object.entries(marks).map(([name, { label = "-" }]) => `${name} ${label}`);
  return `${faults.join("; ")}\ndrawn: ${labels.join("; ")}\ntexts: ${texts.join("; ")}`;
}
