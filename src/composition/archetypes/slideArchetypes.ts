// The built-in slide layouts, with their frames on the 960 × 540 stage.
import type { Frame, PLACEHOLDER_INTENTS } from "../../deck/model/schemas";

/** The area between the title and the source line. */
export const CONTENT_AREA = { x: 48, y: 132, w: 864, h: 324 } as const satisfies Frame;

export type SlotKind = "text" | "bullets" | "chart" | "table" | "kpis" | "steps";

export interface ArchetypeSlot {
  /** The key of its content, and the name of the main element drawn for it. */
  name: string;
  kind: SlotKind;
  label: string;
  intent: (typeof PLACEHOLDER_INTENTS)[number];
  frame: Frame;
  /** Draws the label as a small heading. */
  header?: true;
  /** Draws a tinted box behind the slot. */
  box?: true;
}

export interface SlideArchetype {
  id: string;
  name: string;
  /** One sentence, for agents. */
  description: string;
  /** Covers and dividers: a title alone, without rules, source and footer. */
  bare: boolean;
  slots: readonly ArchetypeSlot[];
}

/**
 * A slide's content, from agents or samples: "title", "source" and one value for each slot, by its name. Values are
 * texts and lists of lines, chart inputs, tables { rows, header }, or tiles [{ value, label }]. "icons" belong to
 * "items".
 */
export type ArchetypeContent = Readonly<Record<string, unknown>>;

export function getArchetype(id: string): SlideArchetype | undefined {
  return SLIDE_ARCHETYPES.find((archetype) => archetype.id === id);
}

/** The display name of an archetype; "Custom" for any other id. */
export function archetypeLabel(id: string | undefined): string {
  return getArchetype(id ?? "")?.name ?? "Custom";
}

type Box = readonly [x: number, y: number, w: number, h: number];
const WHOLE: Box = [CONTENT_AREA.x, CONTENT_AREA.y, CONTENT_AREA.w, CONTENT_AREA.h];
const TWO_THIRDS: Box = [48, 132, 588, 324];
const LAST_THIRD: Box = [660, 132, 252, 324];

function slot(
  kind: SlotKind,
  name: string,
  label: string,
  [x, y, w, h]: Box,
  more: Partial<ArchetypeSlot> = {},
): ArchetypeSlot {
  const intent = INTENTS[kind];
  return { name, kind, label, intent, frame: { x, y, w, h }, ...more };
}

const INTENTS = {
  text: "text",
  bullets: "text",
  chart: "chart",
  table: "table",
  kpis: "visual",
  steps: "visual",
} as const satisfies Record<SlotKind, ArchetypeSlot["intent"]>;

function boxed(name: string, label: string, frame: Box): ArchetypeSlot {
  return slot("text", name, label, frame, { header: true, box: true });
}

function comments(frame: Box): ArchetypeSlot {
  return slot("bullets", "comments", "Comments", frame, { header: true });
}

export const SLIDE_ARCHETYPES: readonly SlideArchetype[] = [
  {
    id: "title",
    name: "Title",
    description: "Cover: deck title, subtitle and a date or author line.",
    bare: true,
    slots: [
      slot("text", "subtitle", "Subtitle", [48, 322, 640, 60]),
      slot("text", "meta", "Date and author", [48, 440, 500, 20]),
    ],
  },
  {
    id: "divider",
    name: "Section divider",
    description: "Opens a section: the section name as a large title.",
    bare: true,
    slots: [slot("text", "subtitle", "Subtitle", [48, 340, 620, 48])],
  },
  {
    id: "summary3",
    name: "Executive summary",
    description: "Three text blocks, for example the problem, the move and the prize.",
    bare: false,
    slots: [
      boxed("block1", "The problem", [48, 168, 272, 200]),
      boxed("block2", "The move", [344, 168, 272, 200]),
      boxed("block3", "The prize", [640, 168, 272, 200]),
    ],
  },
  {
    id: "chart-full",
    name: "Full-width chart",
    description: "One chart across the whole content area.",
    bare: false,
    slots: [slot("chart", "chart", "Chart", WHOLE)],
  },
  {
    id: "chart-comments",
    name: "Chart and comments",
    description: "Chart on two thirds, three comment bullets on the right.",
    bare: false,
    slots: [slot("chart", "chart", "Chart", TWO_THIRDS), comments(LAST_THIRD)],
  },
  {
    id: "two-charts",
    name: "Two charts",
    description: "Two charts side by side with comments across the foot.",
    bare: false,
    slots: [
      slot("chart", "chartLeft", "Chart left", [48, 132, 420, 240]),
      slot("chart", "chartRight", "Chart right", [492, 132, 420, 240]),
      comments([48, 384, 864, 72]),
    ],
  },
  {
    id: "bridge",
    name: "Bridge",
    description: "Waterfall from one total to another with comments.",
    bare: false,
    slots: [slot("chart", "chart", "Waterfall", TWO_THIRDS), comments(LAST_THIRD)],
  },
  {
    id: "matrix-2x2",
    name: "2x2 matrix",
    description: "Four quadrants with labelled axes.",
    bare: false,
    slots: [
      slot("text", "yAxis", "Vertical axis", [48, 132, 424, 16]),
      boxed("topLeft", "Top left", [48, 152, 424, 140]),
      boxed("topRight", "Top right", [488, 152, 424, 140]),
      boxed("bottomLeft", "Bottom left", [48, 304, 424, 140]),
      boxed("bottomRight", "Bottom right", [488, 304, 424, 140]),
      slot("text", "xAxis", "Horizontal axis", [488, 446, 424, 16]),
    ],
  },
  {
    id: "harvey-matrix",
    name: "Harvey matrix",
    description: "Options scored on criteria with Harvey balls, plus comments.",
    bare: false,
    slots: [slot("chart", "chart", "Harvey balls", TWO_THIRDS, { intent: "harvey" }), comments(LAST_THIRD)],
  },
  {
    id: "options-table",
    name: "Options table",
    description: "Options compared in a table with a recommendation below.",
    bare: false,
    slots: [
      slot("table", "table", "Options table", [48, 132, 864, 230]),
      boxed("callout", "Recommendation", [48, 380, 864, 76]),
    ],
  },
  {
    id: "process",
    name: "Process steps",
    description: "Chevrons for three to six steps, each with a short description.",
    bare: false,
    slots: [slot("steps", "steps", "Process steps", [48, 190, 864, 260])],
  },
  {
    id: "timeline",
    name: "Timeline",
    description: "Gantt chart of phases and milestones.",
    bare: false,
    slots: [slot("chart", "chart", "Gantt", WHOLE)],
  },
  {
    id: "kpis",
    name: "KPI tiles",
    description: "Headline numbers as tiles, with comments on the right.",
    bare: false,
    slots: [slot("kpis", "kpis", "KPI tiles", TWO_THIRDS), comments(LAST_THIRD)],
  },
  {
    id: "icon-list",
    name: "Text and icon list",
    description: "Rows of an icon and a statement, with a takeaway box.",
    bare: false,
    slots: [
      slot("bullets", "items", "Items", [48, 132, 560, 324]),
      boxed("takeaway", "Takeaway", [648, 132, 264, 324]),
    ],
  },
];
