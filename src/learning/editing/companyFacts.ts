// Shared by the wizard's company form and a style's Overview.
import { TONE_CHOICES } from "../../deck/profile";
import type { CompanyFacts } from "../../deck/style/styleSchema";

export const WEBSITE_EXAMPLE = "www.example.com";
export const UNITS_EXAMPLE = "EUR m";

/** Takes over the facts that a website gave; those it left empty stay as they are. */
export function applySiteFacts(company: CompanyFacts, found: Partial<CompanyFacts>): void {
  for (const field of ["name", "industry", "positioning", "languages", "units"] as const) {
    company[field] = found[field] || company[field];
  }
  if (found.tone?.length) company.tone = [...found.tone];
}

/** The usual tone words, then the company's own. */
export function offeredTones({ tone }: CompanyFacts): string[] {
  return [...new Set([...TONE_CHOICES, ...tone])];
}

export function toggleTone(company: CompanyFacts, word: string): void {
  const { tone } = company;
  company.tone = tone.includes(word) ? tone.filter((other) => other !== word) : [...tone, word];
}
