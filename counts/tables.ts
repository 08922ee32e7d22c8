// Tables as people paste them from reports and spreadsheets, and the next month's tables over them: does the chart then
// say what they say? Each entry of the lists that are imported here invents the cases of one kind.
import { chartStarters } from "../src/kernel/factory/chartStarters";
import { openSheet } from "../src/testing/openSheet";
import type { Judge } from "./support/finding";
import { NEXT_TABLES } from "./tables/nextTables";
import { PASTED_TABLES } from "./tables/pastedTables";
import { PLANS } from "./tables/plans";
import { described, perform, type TableCase } from "./tables/tableCase";
import { TYPED_FIGURES } from "./tables/typedFigures";

export const CASES = 6000;

const KINDS = Object.entries({ ...PASTED_TABLES, ...NEXT_TABLES, ...PLANS, ...TYPED_FIGURES });

export const judge: Judge = (random, index) => {
  const [kind, invent] = KINDS[index % KINDS.length];
  let made: TableCase | undefined;
  while (!made) made = invent(random);
  const { means, acts } = made;
  const said = outcome(made);
  const [wrong, missing] = [without(said, means), without(means, said)];
  const about = acts.map(described).join("\n–\n");
  if (wrong.length + missing.length === 0) return [{ kind, about }];
  return [{ kind, about, wrong: `${listed(wrong)}\nin place of ${listed(missing)}` }];
};

const RealDate = Date;

/** What the chart says after the acts of a case. */
function outcome({ chart, acts, read, today }: TableCase): string[] {
  const now = today ?? RealDate.UTC(2026, 4, 12);
  globalThis.Date = new Proxy(RealDate, {
    construct: (_, given) => Reflect.construct(RealDate, given.length > 0 ? given : [now]),
  });
  try {
    const sheet = openSheet(chartStarters.find(({ id }) => id === chart)!.build());
    for (const act of acts) perform(sheet, act);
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
