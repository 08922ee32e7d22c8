// The purposes of slides in a deck. Slides, templates, judges and prompts share this vocabulary.

export interface SlideKind {
  /** The value that slides and templates store. */
  id: SlideKindId;
  /**
   * The label for readers, which can differ from the id: "end" is shown as "Thank you".
   */
  name: string;
  /**
   * Decides more than grouping: isFrameKind treats every family but "content" as a frame, and
   * kindTemplates falls back on templates of the same family. Moving a kind to another family
   * therefore changes which templates are offered and accepted for it.
   */
  family: "front" | "divider" | "content" | "back";
  /** Sent as it is to judges and agents, who hold a slide against it. */
  criterion: string;
}

/**
 * Taken from the first entry of each row, so adding a row to KINDS extends the type by itself.
 * This relies on the `as const` there; without it the ids would widen to plain strings and the
 * type would no longer catch a misspelt one.
 */
export type SlideKindId = (typeof KINDS)[number][0];

/** Questions and prompts list the kinds in this order. */
const KINDS = [
  [
    "cover",
    "Cover",
    "front",
    "The title page that opens the deck: the deck's title, often with a subtitle, date, author or company, and a logo or a large picture. It carries almost nothing else.",
  ],
  [
    "agenda",
    "Agenda",
    "front",
    "A contents or agenda list of the deck's sections, numbered or bulleted, sometimes with the current section highlighted and the others dimmed. The list is most of the slide.",
  ],
  [
    "section-divider",
    "Section divider",
    "divider",
    "Only opens a section: one short section title, often a number and a name, on a plain, coloured or photo background, with little or nothing else. It has no cards, columns, lists, charts or tables.",
  ],
  [
    "executive-summary",
    "Executive summary",
    "content",
    "Sums up the whole deck or its conclusions in several short key points or one block of conclusions, often on a shaded panel. It has no real chart.",
  ],
  [
    "chart-with-comments",
    "Chart with comments",
    "content",
    "An action title above a chart, a table or a picture of a chart or data on one side, and a column of commentary bullets or takeaways, often headed Comments, on the other.",
  ],
  [
    "two-column",
    "Two columns",
    "content",
    "Two content columns side by side, each with its own heading and bullets or a visual. Neither column merely comments on a chart in the other.",
  ],
  [
    "three-column",
    "Three columns or cards",
    "content",
    "Three or more parallel columns, cards or tiles side by side, each with a tag or heading and a short text, an icon or a number. The repeated items are the slide, and they are no sequence of steps.",
  ],
  [
    "full-width-chart",
    "Full-width chart",
    "content",
    "One chart, graph, map or diagram fills most of the slide under an action title, with little commentary and no column of comments beside it.",
  ],
  [
    "table",
    "Table",
    "content",
    "A table of rows and columns, such as prices, requirements, a comparison or a plan, is the main content. Its cells hold words or figures rather than ticks or dots.",
  ],
  [
    "process",
    "Process",
    "content",
    "A sequence of steps, phases or chevrons read from left to right or from top to bottom, each with a short description. It shows an order, not dates along an axis.",
  ],
  [
    "timeline",
    "Timeline or roadmap",
    "content",
    "Events, milestones, phases or a Gantt plan set along a time axis or in columns of years or quarters.",
  ],
  [
    "org-chart",
    "Org chart",
    "content",
    "Boxes joined by lines into a hierarchy: an organisation, an ownership structure or a governance chart.",
  ],
  [
    "matrix",
    "Matrix",
    "content",
    "A two-by-two or grid matrix, a positioning map, or a comparison of rows against columns that is scored with ticks, dots or Harvey balls.",
  ],
  [
    "kpi-dashboard",
    "KPI dashboard",
    "content",
    "Several headline numbers or KPI tiles with their labels, perhaps with small charts: figures to be read at a glance.",
  ],
  [
    "product-feature",
    "Product or feature page",
    "content",
    "Presents a product or capability: a feature heading with its explanation, next to interface visuals, icons or benefits.",
  ],
  [
    "screenshot",
    "Screenshot or image page",
    "content",
    "A product screenshot, a photograph or an illustration is the main content, with a heading and little text.",
  ],
  [
    "team",
    "Team",
    "content",
    "Shows people: portraits or avatars with names and roles, as on a team or customer-team page. No lines join them into a hierarchy.",
  ],
  [
    "quote",
    "Quote or testimonial",
    "content",
    "The words of a customer or an executive, as a quote or testimonial in large type or in cards, with the speaker's name and company.",
  ],
  [
    "statement",
    "Statement",
    "content",
    "One large statement, question or message in big type, with a short supporting text at most. It has no chart, table, picture, cards or columns.",
  ],
  [
    "text-page",
    "Text page",
    "content",
    "Reads like a page of a document: a heading above running text or dense bullets. It has no chart, table or diagram.",
  ],
  [
    "diagram",
    "Diagram",
    "content",
    "A conceptual diagram built from shapes and labels, such as a flywheel, a hub with spokes, a funnel or layers. It shows an idea rather than data.",
  ],
  ["disclaimer", "Disclaimer", "back", "A legal disclaimer or confidentiality notice in small print."],
  [
    "end",
    "Thank you",
    "back",
    "The closing slide: a thank-you, an invitation to ask questions or a closing message, on a background like the cover's.",
  ],
  [
    "contact",
    "Contact",
    "back",
    "Gives contact details: names, e-mail addresses, phone numbers, postal addresses or a website.",
  ],
  [
    "appendix-divider",
    "Appendix divider",
    "divider",
    "A divider that opens the appendix or backup part of the deck, often titled Appendix or Backup, perhaps with a list of what follows.",
  ],
  ["other", "Other", "content", "None of the other kinds fits the slide."],
] as const;

/**
 * Rows are read by position: id, name, family, criterion. Name and criterion are both strings, so
 * swapping them in a row would still compile, and the long text would then turn up as the label.
 */
export const SLIDE_KINDS: readonly SlideKind[] = KINDS.map(([id, name, family, criterion]) => ({
  id,
  name,
  family,
  criterion,
}));

/**
 * Keeps the order of KINDS, which kindCriteria passes on when it is called without ids.
 */
export const SLIDE_KIND_IDS: readonly SlideKindId[] = SLIDE_KINDS.map(({ id }) => id);

/**
 * Takes any string rather than a SlideKindId, because callers also pass kinds that are not in the
 * vocabulary. The match is exact, so "Cover" finds nothing where "cover" does, and callers must
 * handle undefined.
 */
export function slideKindById(id: string | undefined): SlideKind | undefined {
  return SLIDE_KINDS.find((kind) => kind.id === id);
}

/**
 * Narrows a value of unknown type to a kind's id. Values that are not strings simply give false.
 */
export function isSlideKind(value: unknown): value is SlideKindId {
  // `includes` on this array would accept only a SlideKindId as its argument; comparing inside
  // `some` lets an unknown value through the type check.
  return SLIDE_KIND_IDS.some((id) => id === value);
}

export function slideKindName(id: string | undefined): string {
  // A missing id and an unknown one both read "Slide", whereas the real kind "other" reads
  // "Other".
  return slideKindById(id)?.name ?? "Slide";
}

/** Whether a slide frames the deck's content, as covers, dividers and closing pages do. So do unknown kinds, like "storyline". */
export function isFrameKind(id: string | undefined): boolean {
  // The two halves treat absence differently. No id at all gives false, but an id that is not
  // found has an undefined family, which is not "content", and so gives true. Thus "disclaimer"
  // (back) and "storyline" (unknown) are frames, while "table" and "other" (both content) are not.
  // A misspelt content kind would count as a frame too.
  return Boolean(id) && slideKindById(id)?.family !== "content";
}

/** The options of a question about a slide's kind. */
export function kindCriteria(ids: readonly string[] = SLIDE_KIND_IDS): Record<string, string> {
  // An id that is not found becomes an empty array, which flatMap removes. Of "end", "content",
  // "Cover" and "disclaimer" only the first and last remain, since "content" is a family and
  // "Cover" a name.
  const kinds = ids.flatMap((id) => slideKindById(id) ?? []);
  // The keys stay in the order asked for, as none of the ids looks like an integer, which
  // JavaScript objects would move to the front. An id given twice yields one option, at its first
  // place.
  return Object.fromEntries(kinds.map(({ id, criterion }) => [id, criterion]));
}
