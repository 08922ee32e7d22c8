// The kinds of reusable slide parts. Ids are stored in styles; agents choose by name and description.

export const SLOT_NAMES = ["title", "body", "value", "label", "tag", "number", "icon"] as const;
/**
 * The union is read off the array, so a name added there also reaches the keys of `SlotContent`
 * and the enum of `componentSlotSchema`. Without `as const` on the array this would widen to plain
 * `string`. The names matter at run time too: `smallestReducedLabel` recognises a shape's slot by
 * a name that ends in a dot and the slot, such as ".title".
 */
export type SlotName = (typeof SLOT_NAMES)[number];

/** The icon of a component that nobody has chosen one for yet. */
export const SAMPLE_ICON = "tb:circle-dot";

/**
 * The loose shape that the entries of `KINDS` are checked against. `id` has to be a plain string
 * here, because the union of exact ids is derived from `KINDS` and using it at this point would be
 * circular; `ComponentKind` narrows it afterwards.
 */
interface KindFields {
  /**
   * `componentSchema` accepts only ids from this list, so after one is renamed or removed, a
   * stored component that still carries the old id no longer parses. Uniqueness isn't checked by
   * the types: with a duplicate, `getKind` would return the earlier entry.
   */
  id: string;
  /**
   * Plays no part in lookup or validation, which go by `id` alone, so it can be reworded without
   * touching stored components.
   */
  name: string;
  description: string;
  /** The slots that the kind fills. */
  slots: readonly SlotName[];
  /**
   * Every entry below with a value other than "none" also has `items`, and those with "none" leave
   * it out; the types don't enforce this pairing. The words differ from the `axis` of a
   * `ComponentItem`, which is "x", "y" or "grid", so the two can't be compared directly.
   */
  repeat: "none" | "row" | "column" | "grid";
  /** How many items it usually has; only kinds with a repeated item. */
  items?: { min: number; typical: number; max: number };
}

/**
 * `as const` keeps each id as a literal type, while `satisfies` checks the entries without
 * widening them: a misspelt slot fails to compile here, yet the ids stay exact. Annotating the
 * constant as `KindFields[]` instead would turn `ComponentKindId` into `string`. Nothing checks
 * that `min` <= `typical` <= `max`, which holds for all entries, as in 3, 4, 7 for the timeline.
 */
const KINDS = [
  {
    id: "tracker-breadcrumb",
    name: "Tracker breadcrumb",
    description:
      "Small chevron or home-plate tabs at the top of a slide that name the chapter and section the slide belongs to.",
    slots: ["label"],
    repeat: "row",
    items: { min: 2, typical: 3, max: 4 },
  },
  {
    id: "kicker",
    name: "Kicker",
    description: "A small label or question set above the action title, framing what the slide answers.",
    slots: ["label"],
    repeat: "none",
  },
  {
    id: "section-header",
    name: "Section header",
    description:
      "A bold column lead-in heading with an underline rule, introducing the block of content below it.",
    slots: ["title"],
    repeat: "none",
  },
  {
    id: "so-what-arrow",
    name: "So-what arrow",
    description:
      "A vertical divider between two columns with a circular chevron badge pointing left to right, meaning the analysis on the left leads to the conclusion on the right.",
    slots: [],
    repeat: "none",
  },
  {
    id: "process-chevrons",
    name: "Process chevrons",
    description:
      "Chevrons in a left-to-right row, each a step with a short description below, for a process, phases or a sequence of actions.",
    slots: ["title", "body"],
    repeat: "row",
    items: { min: 3, typical: 4, max: 6 },
  },
  {
    id: "numbered-list",
    name: "Numbered list",
    description:
      "Rows led by a numbered badge with a bold lead and a line of text, for ranked or ordered points.",
    slots: ["number", "title", "body"],
    repeat: "column",
    items: { min: 3, typical: 4, max: 6 },
  },
  {
    id: "icon-list",
    name: "Icon list",
    description:
      "Rows led by an icon in a disc with a bold lead and a line of text, for a set of drivers, benefits or capabilities.",
    slots: ["icon", "title", "body"],
    repeat: "column",
    items: { min: 3, typical: 4, max: 6 },
  },
  {
    id: "callout-panel",
    name: "Callout panel",
    description:
      "A shaded box with a heading and bullets, set beside the main content for a takeaway or recommendation.",
    slots: ["title", "body"],
    repeat: "none",
  },
  {
    id: "card-row",
    name: "Card row",
    description:
      "Bordered cards side by side, each with a tag, a heading and text, for options, segments or pillars.",
    slots: ["tag", "title", "body"],
    repeat: "row",
    items: { min: 2, typical: 3, max: 4 },
  },
  {
    id: "tag-pill",
    name: "Tag pill",
    description: "A small rounded label or chip that marks a status, category or phase.",
    slots: ["label"],
    repeat: "none",
  },
  {
    id: "kpi-tiles",
    name: "KPI tiles",
    description: "Tiles each with a big number and a label beneath, for headline figures.",
    slots: ["value", "label"],
    repeat: "row",
    items: { min: 2, typical: 3, max: 4 },
  },
  {
    id: "value-chips",
    name: "Value chips",
    description:
      "A row of outlined metric chips lined up under the categories of a chart, for a total, growth rate or multiple per column.",
    slots: ["value"],
    repeat: "row",
    items: { min: 3, typical: 5, max: 8 },
  },
  {
    id: "legend",
    name: "Legend",
    description:
      "Small colour chips each with a label, explaining the series or categories of a chart or diagram.",
    slots: ["label"],
    repeat: "row",
    items: { min: 2, typical: 4, max: 6 },
  },
  {
    id: "timeline",
    name: "Timeline",
    description:
      "Dots on a horizontal line, each with a date, a milestone and a note, for a roadmap or history.",
    slots: ["label", "title", "body"],
    repeat: "row",
    items: { min: 3, typical: 4, max: 7 },
  },
  {
    id: "org-chart",
    name: "Org chart",
    description:
      "A top box connected to a row of boxes below by elbow connectors, for a structure or hierarchy.",
    slots: ["title", "body"],
    repeat: "row",
    items: { min: 2, typical: 3, max: 5 },
  },
  {
    id: "matrix-2x2",
    name: "2x2 matrix",
    description: "Four quadrant boxes with a label on each axis, for positioning options on two dimensions.",
    slots: ["title", "body", "label", "tag"],
    repeat: "grid",
    items: { min: 4, typical: 4, max: 4 },
  },
  {
    id: "agenda-list",
    name: "Agenda list",
    description:
      "Numbered sections in a column with the current one highlighted and the others dimmed, repeated at each section break.",
    slots: ["number", "title"],
    repeat: "column",
    items: { min: 3, typical: 5, max: 8 },
  },
  {
    id: "divider-panel",
    name: "Divider panel",
    description: "A coloured side panel carrying the section title, used on divider and cover slides.",
    slots: ["title", "body"],
    repeat: "none",
  },
  {
    id: "banner",
    name: "Banner",
    description: "A full-width statement bar in the accent colour, for a key message or conclusion.",
    slots: ["title"],
    repeat: "none",
  },
  {
    id: "quote",
    name: "Quote",
    description:
      "A quotation with a mark and an attribution line, for a customer, expert or management statement.",
    slots: ["body", "title"],
    repeat: "none",
  },
  {
    id: "estimate-box",
    name: "Estimate box",
    description: "A dashed box that marks a figure or area as an estimate.",
    slots: ["label"],
    repeat: "none",
  },
  {
    id: "highlight-frame",
    name: "Highlight frame",
    description: "A dashed frame drawn around part of a chart or table to draw the eye to it.",
    slots: ["label"],
    repeat: "none",
  },
  {
    id: "annotation-arrow",
    name: "Annotation arrow",
    description: "A short callout note with an arrow pointing at the thing it explains.",
    slots: ["body"],
    repeat: "none",
  },
  {
    id: "logo-row",
    name: "Logo row",
    description: "A row of logo slots, for customers, partners or references.",
    slots: ["label"],
    repeat: "row",
    items: { min: 3, typical: 5, max: 6 },
  },
  {
    id: "image-frame",
    name: "Image frame",
    description: "A framed area that holds a photo or screenshot.",
    slots: ["label"],
    repeat: "none",
  },
  {
    id: "footer-chrome",
    name: "Footer chrome",
    description: "The footer strip of a slide: confidentiality tag, source line, logo text and page number.",
    slots: ["tag", "body", "label", "number"],
    repeat: "none",
  },
  {
    id: "decoration",
    name: "Decoration",
    description: "A non-semantic graphic such as an accent bar or flourish that carries no content.",
    slots: [],
    repeat: "none",
  },
  {
    id: "none",
    name: "None",
    description: "Not a reusable component: a one-off graphic or text that belongs to the slide itself.",
    slots: [],
    repeat: "none",
  },
] as const satisfies readonly KindFields[];

/**
 * Indexing by `number` gives the union of all entries, and `["id"]` the union of their ids, so a
 * new entry extends this type by itself.
 */
export type ComponentKindId = (typeof KINDS)[number]["id"];
/**
 * The intersection narrows `id` from `string` to the known ids. It also lets `items` be read from
 * any kind as possibly undefined, whereas the literal types of `KINDS` lack that property on
 * entries without it.
 */
export type ComponentKind = KindFields & { id: ComponentKindId };

/**
 * The same array as `KINDS` under a wider type, not a copy. `readonly` holds at compile time only;
 * the entries aren't frozen.
 */
export const COMPONENT_KINDS: readonly ComponentKind[] = KINDS;
/**
 * Built once when the module loads, in the order of `KINDS`. The annotation keeps the element type
 * exact, and `componentSchema` passes the list to `z.enum`, so its `kind` is inferred as
 * `ComponentKindId`.
 */
export const COMPONENT_KIND_IDS: readonly ComponentKindId[] = KINDS.map(({ id }) => id);

/**
 * Takes any string, so an id of unknown origin can be looked up without a cast; the caller has to
 * handle undefined. The match is exact: "kpi-tiles" finds its entry, but the display name "KPI
 * tiles" doesn't. "none" is an entry of its own and returns a kind, not undefined.
 */
export function getKind(id: string): ComponentKind | undefined {
  return COMPONENT_KINDS.find((kind) => kind.id === id);
}
