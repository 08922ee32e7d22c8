/** A typical deck: its sections, and the archetypes of its slides in order. */
export interface DeckArchetype {
  /**
   * Unique within the list below.
   */
  id: string;
  name: string;
  /**
   * Not tied to `sequence`: the first deck has four sections for nine slides, and nothing here
   * says which slide belongs to which section.
   */
  sections: readonly string[];
  /**
   * Ids of slide archetypes, the same as the keys of the samples. They are plain strings, so the
   * type checker doesn't notice a misspelt one.
   */
  sequence: readonly string[];
}

/**
 * Every sequence opens with "title" and "summary3", and none names an archetype twice. Only the
 * due diligence deck has a "divider".
 */
export const DECK_ARCHETYPES: readonly DeckArchetype[] = [
  {
    id: "steerco",
    name: "Steering committee",
    sections: ["Situation", "Diagnosis", "Options", "Plan"],
    sequence: [
      "title",
      "summary3",
      "chart-comments",
      "bridge",
      "two-charts",
      "options-table",
      "harvey-matrix",
      "process",
      "timeline",
    ],
  },
  {
    id: "vdd",
    name: "Vendor due diligence",
    sections: ["Summary", "Market", "Business", "Financials", "Risks"],
    sequence: [
      "title",
      "summary3",
      "divider",
      "chart-comments",
      "matrix-2x2",
      "kpis",
      "two-charts",
      "bridge",
      "options-table",
      "icon-list",
    ],
  },
  {
    id: "equity-story",
    name: "Equity story",
    sections: ["Company", "Market", "Track record", "Plan", "Ask"],
    sequence: [
      "title",
      "summary3",
      "kpis",
      "chart-comments",
      "chart-full",
      "icon-list",
      "timeline",
      "process",
    ],
  },
  {
    id: "board-update",
    name: "Board update",
    sections: ["Highlights", "Performance", "Risks", "Decisions"],
    sequence: [
      "title",
      "summary3",
      "kpis",
      "chart-comments",
      "bridge",
      "matrix-2x2",
      "options-table",
      "process",
    ],
  },
];
