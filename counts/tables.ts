// Tables as people paste them from reports and spreadsheets, and the next month's tables over them: does the chart then
// say what they say? Each entry of the lists that are imported here invents the cases of one kind.
import { SHEET_CHARTS } from "../src/testing/decoratedCharts";
import { openSheet } from "../src/testing/openSheet";
import type { Judge } from "./support/finding";
import { LANGUAGES } from "./tables/languages";
import { NEXT_TABLES } from "./tables/nextTables";
import { PASTED_TABLES } from "./tables/pastedTables";
import { PLANS } from "./tables/plans";
import type { TableCase } from "./tables/tableCase";
import { TYPED_FIGURES } from "./tables/typedFigures";

export const CASES = 6000;

const KINDS = Object.entries({ ...PASTED_TABLES, ...NEXT_TABLES, ...PLANS, ...TYPED_FIGURES });

export const judge: Judge = (random, index) => {
  const [kind, invent] = KINDS[index % KINDS.length];
  let made: TableCase | undefined;
  while (!made) made = invent(random, random.pick(Object.values(LANGUAGES)));
  const { acts, means } = made;
  const said = outcome(made);
  const [wrong, missing] = [without(said, means), without(means, said)];
  const about = acts.map((act) => act.about).join("\n–\n");
  if (wrong.length + missing.length === 0) return [{ kind, about }];
  return [{ kind, about, wrong: `${listed(wrong)}\nin place of ${listed(missing)}` }];
};

const RealDate = Date;

/** What the chart says after the acts of a case. */
function outcome({ chart, acts, read, today = RealDate.UTC(2026, 4, 12) }: TableCase): string[] {
  globalThis.Date = new Proxy(RealDate, {
    construct: (_, given) => Reflect.construct(RealDate, given.length > 0 ? given : [today]),
  });
  try {
    const sheet = openSheet(SHEET_CHARTS[chart]());
    for (const act of acts) act.perform(sheet);
    return read(sheet.document.sheet);
  } catch (error) {
    return [`${error}`];
  } finally {
    globalThis.Date = RealDate;
  }
}

/** The lines that the others lack. */
function without(lines: readonly string[], others: readonly string[]): string[] {
  const left = [...others];
  return lines.filter((line) => !left.includes(line) || !left.splice(left.indexOf(line), 1));
}

const listed = (lines: readonly string[]) =>
  [...lines.slice(0, 6), ...(lines.length > 6 ? ["…"] : [])].join(" · ") || "nothing";
