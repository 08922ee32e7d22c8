import { plainCopy } from "../../base/plainCopy";
import { DEFAULT_THEME, newDeck } from "../model/factories";
import { type Deck, newId, type Theme } from "../model/schemas";
import {
  type CompanyFacts,
  type ElementStyles,
  STYLE_VERSION,
  type Style,
  type WritingRule,
} from "./styleSchema";

/** The rules that every new style and profile starts with. */
export const DEFAULT_WRITING_RULES: readonly WritingRule[] = [
  {
    id: "verb-first",
    rule: "Action titles start with a verb and fit two lines",
    bad: "Market overview",
    good: "Grow the Nordic fleet 12% by 2028",
    on: true,
  },
  {
    id: "one-number",
    rule: "One number per title",
    bad: "Revenue up 12% to EUR 48m on 9% volume growth",
    good: "Revenue grew 12% to EUR 48m",
    on: true,
  },
  {
    id: "no-filler-titles",
    rule: 'No "Overview", "Update" or "Summary" titles',
    bad: "Q3 update",
    good: "Q3 margin recovered to 14% after fuel hedging",
    on: true,
  },
  {
    id: "sources",
    rule: "A source line on every data slide",
    bad: "Chart without a footnote",
    good: "Source: Company data, 2025",
    on: true,
  },
  {
    id: "short-bullets",
    rule: "Bullets are fragments of at most 12 words, no trailing periods",
    bad: "We should consider expanding into the Asian market.",
    good: "Expand into Asia in 2027",
    on: true,
  },
];

export function newStyle(fields: Partial<Style> = {}): Style {
  const theme = fields.theme ?? plainCopy(DEFAULT_THEME);
  const now = new Date().toISOString();
  return {
    version: STYLE_VERSION,
    id: newId("style"),
    name: "Untitled style",
    description: "",
    company: unknownCompany(),
    theme,
    writing: {
      rules: [...plainCopy(DEFAULT_WRITING_RULES)],
      titleExamples: [],
      commentaryExamples: [],
      summary: "",
    },
    elements: defaultElementStyles(theme),
    slideTemplates: [],
    deckTemplates: [],
    components: [],
    sources: [],
    createdAt: now,
    updatedAt: now,
    ...fields,
  };
}

/** Empty facts about a company. */
export function unknownCompany(): CompanyFacts {
  return {
    name: "",
    website: "",
    industry: "",
    positioning: "",
    tone: [],
    languages: "English",
    units: "",
  };
}

/** The look of charts, tables and texts when only the theme is known. */
export function defaultElementStyles(theme: Theme = DEFAULT_THEME): ElementStyles {
  const { colors, fontBody } = theme;
  return {
    chart: {
      seriesColors: [...colors.series],
      highlightColor: colors.accent,
      mutedColor: "#cbd5e1",
      fontFamily: fontBody,
      fontSize: 10,
      labelColor: colors.text,
      axisColor: colors.rule,
      legend: "right",
      valueLabels: true,
      gridlines: false,
    },
    table: {
      fontSize: 11,
      headerFill: "transparent",
      headerColor: colors.muted,
      ruleColor: colors.rule,
      zebra: false,
    },
    text: {},
  };
}

/** An empty deck that follows the style. */
export function deckFromStyle(style: Style): Deck {
  return newDeck({ theme: plainCopy(style.theme), styleId: style.id });
}
