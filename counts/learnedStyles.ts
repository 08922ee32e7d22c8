// Companies whose look is known: is it what is learned from their presentation without an agent, and what new slides
// then show? `companyLook.ts` invents looks, `companyDeck.ts` the slides in them, and `misfits.ts` compares.
import { newStyle } from "../src/deck/style/newStyle";
import { learnStyle } from "../src/learning/pipeline/learnStyle";
import { runOptions } from "../src/testing/houseDecks";
import { inventedCompany } from "./learnedStyles/companyDeck";
import { companyLook } from "./learnedStyles/companyLook";
import { checksOf } from "./learnedStyles/misfits";
import type { Judge } from "./support/finding";

export const CASES = 200;

export const judge: Judge = async (random) => {
  const company = inventedCompany(companyLook(random), random);
  const { look, kinds, file } = company;
  const source = { name: look.name, kind: "pptx", data: file } as const;
  const style = await learnStyle(newStyle(), [source], null, runOptions());
  const about = `${look.kept}, ${look.writes}${look.isDark ? ", dark" : ""}: ${kinds.join(", ")}`;
  const byKind = new Map<string, string[]>();
  for (const [kind, isRight, shown, wanted] of checksOf(style, company)) {
    const wrong = isRight ? [] : [`${JSON.stringify(shown)} in place of ${JSON.stringify(wanted)}`];
    byKind.set(kind, [...(byKind.get(kind) ?? []), ...wrong]);
  }
  return Array.from(byKind, ([kind, wrong]) => ({ kind, about, wrong: wrong.join("\n") }));
};
