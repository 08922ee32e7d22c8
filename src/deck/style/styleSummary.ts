import type { CompanyFacts, DeckTemplate, SlideTemplate, Style } from "./styleSchema";

/** A style in the few words that agents are given. Empty fields are left out. */
export interface StyleSummary {
  style: Partial<Pick<Style, "id" | "name" | "description">>;
  company: Partial<CompanyFacts>;
  writing: { rules?: string[]; summary?: string; titleExamples?: string[] };
  elements: {
    chart: { series: string[]; highlight: string; font: string; legend: string; valueLabels: boolean };
    table: { fontSize: number; zebra: boolean };
  };
  slideTemplates: Pick<SlideTemplate, "id" | "name" | "usage" | "archetype">[];
  deckTemplates: (Pick<DeckTemplate, "id" | "name" | "usage" | "sections"> & { sequence: string[] })[];
}

export function styleSummary(style: Style): StyleSummary {
  const { id, name, description, company, writing, elements } = style;
  const { chart, table } = elements;
  return {
    style: withoutEmpty({ id, name, description }),
    company: withoutEmpty(company),
    writing: withoutEmpty({
      rules: writing.rules.filter(({ on }) => on).map(({ rule }) => rule),
      summary: writing.summary,
      titleExamples: writing.titleExamples.slice(0, 8),
    }),
    elements: {
      chart: {
        series: chart.seriesColors.slice(0, 6),
        highlight: chart.highlightColor,
        font: chart.fontFamily,
        legend: chart.legend,
        valueLabels: chart.valueLabels,
      },
      table: { fontSize: table.fontSize, zebra: table.zebra },
    },
    slideTemplates: style.slideTemplates.map(({ id, name, usage, archetype }) => ({
      id,
      name,
      usage,
      archetype,
    })),
    deckTemplates: style.deckTemplates.map(({ id, name, usage, sections, sequence }) => ({
      id,
      name,
      usage,
      sections,
      sequence: sequence.map(({ templateId }) => templateId),
    })),
  };
}

function withoutEmpty<Fields extends object>(fields: Fields): Partial<Fields> {
  const kept: Partial<Fields> = { ...fields };
  for (const key in kept) {
    const value = kept[key];
    if (!value || (Array.isArray(value) && value.length === 0)) delete kept[key];
  }
  return kept;
}
