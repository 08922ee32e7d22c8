// The deck document: its records, the schemas that check them, and the measures of the slide stage.
// Frames and sizes are points on the stage; one point is one pixel when a slide is drawn at scale 1.
//
// A new field is optional, as stored decks lack it. Its line here is enough for it to be stored and undone, and
// for those of slides and elements to be set by agents, whose manual is `agent/tools/studioTools.ts`. Which fields of
// the deck itself they may set stands in `deckOpSchema`.
// To rename or move a field, read the old one in `parseDeck.ts` before the deck is checked, as `withOutlineAsSlides`
// does: fields that no schema declares are dropped without an error. Styles and library entries hold slides too, and
// are read by `parseStyle` and `libraryEntry.ts`.
import * as z from "zod";
import type { ChartSpec, Table } from "../../kernel/model/chartModel";

/** Stays 1: a stored deck of any other version is refused. Former fields are read in `parseDeck`. */
export const DECK_VERSION = 1;
export const SLIDE_WIDTH = 960;
export const SLIDE_HEIGHT = 540;
/** Distance of the default content area from the slide's edges; layouts and snapping guides keep to it. */
export const SLIDE_MARGINS = { left: 48, right: 48, top: 26, bottom: 22 } as const;

/** How far the guided deck flow has come, in order; finished and free decks are at "deck". */
export const DECK_PHASES = ["storyline", "outline", "wireframe", "deck"] as const;
const SLIDE_STATUSES = ["empty", "outline", "wireframe", "generating", "built", "edited"] as const;
export const TEXT_ROLES = [
  "title",
  "subtitle",
  "body",
  "bullets",
  "tracker",
  "source",
  "footer",
  "label",
  "callout",
] as const;
export const SHAPE_TYPES = [
  "rect",
  "roundRect",
  "ellipse",
  "triangle",
  "chevron",
  "arrowRight",
  "line",
  "arrow",
] as const;
export const LINE_ENDS = ["triangle", "arrow", "oval", "diamond"] as const;
export const DASH_STYLES = ["dash", "dot", "dashDot"] as const;
export const PLACEHOLDER_INTENTS = ["chart", "table", "text", "image", "harvey", "visual"] as const;

/** A fresh id: the prefix, a hyphen and 8 hexadecimal digits. */
export function newId(prefix: string): string {
  const random =
    typeof crypto !== "undefined" && typeof crypto.randomUUID === "function"
      ? crypto.randomUUID().replaceAll("-", "")
      : Math.random().toString(36).slice(2).padEnd(8, "0");
  return `${prefix}-${random.slice(0, 8)}`;
}

const id = z.string().min(1);
const color = z.string();
/** Text with the inline markup of `richText`. */
const richText = z.string();
const wholeNumber = z.int().min(0);
const inset = z.tuple([z.number(), z.number(), z.number(), z.number()]);
const author = z.enum(["user", "ai"]);

// ---- Text styles

/** What the colour of words was chosen from: see `studio/elements/wordColors.ts`. */
const colorSourceSchema = z.object({
  /** Their own colour, or "text", "accent", "muted" or "series 1" for that of the theme. Absent for words without one. */
  color: color.optional(),
  /** The colour that was chosen. Words that have another by now have nothing to do with this source. */
  shown: color,
  /** The contrast with which they were last shown in their own colour. */
  contrast: z.number(),
});

/** One bullet level below the first. `indent` is where the bullet stands, `hang` the way to its text. */
const textLevelSchema = z.object({
  indent: z.number().min(0).max(400).optional(),
  hang: z.number().min(0).max(200).optional(),
  fontSize: z.number().min(4).max(200).optional(),
  /** The text's colour. */
  color: color.optional(),
  bulletChar: z.string().max(4).optional(),
  bulletColor: z.string().optional(),
  bulletFont: z.string().optional(),
  bulletSize: z.number().min(0.2).max(3).optional(),
});

export const textBoxStyleSchema = z.object({
  fontSize: z.number().min(4).max(200).optional(),
  fontWeight: z.union([z.literal(400), z.literal(500), z.literal(600), z.literal(700)]).optional(),
  italic: z.boolean().optional(),
  color: color.optional(),
  colorSource: colorSourceSchema.optional(),
  fontFamily: z.string().optional(),
  align: z.enum(["left", "center", "right", "justify"]).optional(),
  valign: z.enum(["top", "middle", "bottom"]).optional(),
  /** A multiple of the font size. */
  lineHeight: z.number().min(0.8).max(3).optional(),
  /** The way from a bullet to its text. */
  indent: z.number().min(0).max(200).optional(),
  /** How far the first line of a paragraph without a bullet stands before its other lines. */
  hanging: z.number().min(0).max(200).optional(),
  bullets: z.boolean().optional(),
  bulletStyle: z.enum(["circle", "square", "dash", "number", "none"]).optional(),
  /** "text", "accent", "muted" or a colour. */
  bulletColor: z.string().optional(),
  /** Where a numbered list doesn't begin with 1. */
  firstNumber: z.number().int().min(1).max(9999).optional(),
  bulletChar: z.string().max(4).optional(),
  bulletFont: z.string().optional(),
  /** Relative to the text's size. */
  bulletSize: z.number().min(0.2).max(3).optional(),
  /** Where the bullets of the first level stand. */
  bulletIndent: z.number().min(0).max(400).optional(),
  /** Entry n − 1 describes bullet level n; level 0 is described by the style itself. */
  levels: z.array(textLevelSchema).max(9).optional(),
  /** "shrink" fits the text to the box, "resize" the box to its text. */
  autofit: z.enum(["none", "shrink", "resize"]).optional(),
  fill: color.optional(),
  /** False keeps the text as typed even in roles that are drawn in capitals. */
  uppercase: z.boolean().optional(),
  /** Inner margins: left, top, right, bottom. */
  inset: inset.optional(),
  letterSpacing: z.number().optional(),
  /** Space after a paragraph. */
  paraSpacing: z.number().optional(),
  /** Space before a paragraph. */
  spaceBefore: z.number().optional(),
  wrap: z.boolean().optional(),
  /** "down" reads top to bottom, "up" is the same turned by 180 degrees. */
  vertical: z.enum(["down", "up"]).optional(),
});

// ---- Elements

/** The frame that every element has. `rotation` is in degrees. */
const frameShape = {
  x: z.number(),
  y: z.number(),
  w: z.number().min(1),
  h: z.number().min(1),
  rotation: z.number().optional(),
};

const elementShape = {
  id,
  name: z.string().optional(),
  locked: z.boolean().optional(),
  /** Chrome, copied from a master, layout or template; the pointer passes through it. */
  layer: z.literal("master").optional(),
  /** "cmp:…" for a placed component, "grp:…" for any other group. */
  groupId: z.string().optional(),
  groupName: z.string().optional(),
  /** The user changed it by hand: agents keep its words and frame. */
  edited: z.boolean().optional(),
  ...frameShape,
};

const textElementSchema = z.object({
  kind: z.literal("text"),
  ...elementShape,
  role: z.enum(TEXT_ROLES),
  text: richText,
  style: textBoxStyleSchema,
  /** The presentation placeholder the box came from. */
  ph: z.object({ type: z.string(), idx: z.int().optional() }).optional(),
});

const shapeElementSchema = z.object({
  kind: z.literal("shape"),
  ...elementShape,
  shape: z.enum(SHAPE_TYPES),
  fill: color,
  stroke: color,
  strokeWidth: z.number().min(0).max(40),
  /** Custom geometry in the element's own box. */
  path: z.string().optional(),
  /** A PowerPoint preset shape, used with shape "rect". */
  preset: z.string().optional(),
  /** The preset's adjust values. */
  adj: z.record(z.string(), z.number()).optional(),
  radius: z.number().min(0).optional(),
  gradient: z
    .object({
      kind: z.enum(["linear", "radial"]),
      angle: z.number(),
      stops: z.array(z.object({ at: z.number(), color })).min(2),
    })
    .optional(),
  fillImage: z.string().optional(),
  dash: z.enum(DASH_STYLES).optional(),
  shadow: z.object({ dx: z.number(), dy: z.number(), blur: z.number(), color }).optional(),
  headEnd: z.enum(LINE_ENDS).optional(),
  tailEnd: z.enum(LINE_ENDS).optional(),
  text: richText.optional(),
  textStyle: textBoxStyleSchema.optional(),
});

/**
 * A part of a chart document. Only the fields that decks use are checked; all others pass unchanged, as the chart's
 * own migrations check them.
 */
function chartPart<Part>(reliedOn: z.ZodType): z.ZodType<Part> {
  return z.custom<Part>().check((context) => {
    const { error } = reliedOn.safeParse(context.value);
    for (const { path, message } of error?.issues ?? []) {
      context.issues.push({ code: "custom", path: [...path], message, input: context.value });
    }
  });
}

const tableSchema = chartPart<Table>(
  z.object({
    categories: z.array(z.string()),
    series: z.array(z.object({ id: z.string(), name: z.string() })),
    values: z.array(z.array(z.union([z.number(), z.string()]))),
  }),
);

const specSchema = chartPart<ChartSpec>(z.object({ type: z.string(), version: z.string() }));

const chartElementSchema = z.object({
  kind: z.literal("chart"),
  ...elementShape,
  table: tableSchema,
  spec: specSchema,
  /** The arguments an agent made the chart from. */
  chartInput: z.record(z.string(), z.unknown()).optional(),
  /** The chart kept on the web service. */
  hostedId: z.string().optional(),
  /** Ids of the image elements that show the symbols of legend groups, by group id. */
  legendElementIds: z.record(z.string(), z.string()).optional(),
});

/** A cell border; null draws none. */
const tableBorderSchema = z
  .object({ color, width: z.number(), dash: z.enum(DASH_STYLES).optional() })
  .nullable();

export const tableCellSchema = z.object({
  fill: color.optional(),
  color: color.optional(),
  colorSource: colorSourceSchema.optional(),
  bold: z.boolean().optional(),
  italic: z.boolean().optional(),
  fontSize: z.number().optional(),
  align: z.enum(["left", "center", "right"]).optional(),
  valign: z.enum(["top", "middle", "bottom"]).optional(),
  /** As in text boxes; `align` and `valign` turn along. */
  vertical: z.enum(["down", "up"]).optional(),
  /** Bullets are part of a cell's text. This is the way from one to the words after it. */
  hang: z.number().min(0).max(200).optional(),
  inset: inset.optional(),
  borders: z
    .object({
      t: tableBorderSchema.optional(),
      r: tableBorderSchema.optional(),
      b: tableBorderSchema.optional(),
      l: tableBorderSchema.optional(),
    })
    .optional(),
  /** Rows and columns that the cell spans. */
  span: z.tuple([z.int(), z.int()]).optional(),
  /** Lies under a spanning cell and isn't drawn. */
  covered: z.boolean().optional(),
});

const tableElementSchema = z.object({
  kind: z.literal("table"),
  ...elementShape,
  rows: z.array(z.array(richText)).min(1),
  /** The first row is a header. */
  header: z.boolean(),
  style: z.object({
    fontSize: z.number().optional(),
    headerColor: color.optional(),
    headerColorSource: colorSourceSchema.optional(),
    ruleColor: color.optional(),
    highlightRows: z.array(z.int()).optional(),
    /** A plain grid: no header styling, no alignment of numbers. */
    raw: z.boolean().optional(),
    color: color.optional(),
    colorSource: colorSourceSchema.optional(),
    fontFamily: z.string().optional(),
  }),
  /** Used only when there is one for each column. */
  colWidths: z.array(z.number()).optional(),
  rowHeights: z.array(z.number()).optional(),
  /** Keyed by "row,column", both counted from 0. */
  cells: z.record(z.string(), tableCellSchema).optional(),
});

const iconElementSchema = z.object({
  kind: z.literal("icon"),
  ...elementShape,
  /** Library and name, joined by a colon. */
  iconId: id,
  color,
  iconStyle: z.enum(["outline", "filled"]).optional(),
});

const imageElementSchema = z.object({
  kind: z.literal("image"),
  ...elementShape,
  /** A data URL in memory; storage may put a reference in its place. */
  src: id,
  fit: z.enum(["contain", "cover"]),
});

/** The look of one series or item of a chart that is still to be drawn. */
const seriesLookSchema = z.object({
  name: z.string(),
  fill: color.optional(),
  outline: z
    .object({
      color: color.optional(),
      width: z.number().optional(),
      dash: z.array(z.number()).optional(),
    })
    .optional(),
  pattern: z.string().optional(),
});

const placeholderElementSchema = z.object({
  kind: z.literal("placeholder"),
  ...elementShape,
  intent: z.enum(PLACEHOLDER_INTENTS),
  label: z.string(),
  /** A list of what the placeholder will contain. */
  notes: z.array(z.string()),
  tone: z.enum(["blue", "dark", "ghost"]),
  chartLook: z.array(seriesLookSchema).optional(),
  chartItems: z
    .object({
      categories: z.array(z.string()),
      items: z.array(seriesLookSchema.extend({ category: wholeNumber })),
    })
    .optional(),
});

export const elementSchemas = {
  text: textElementSchema,
  shape: shapeElementSchema,
  chart: chartElementSchema,
  table: tableElementSchema,
  icon: iconElementSchema,
  image: imageElementSchema,
  placeholder: placeholderElementSchema,
} satisfies Record<ElementKind, z.ZodType>;

export const elementSchema = z.discriminatedUnion("kind", [
  textElementSchema,
  shapeElementSchema,
  chartElementSchema,
  tableElementSchema,
  iconElementSchema,
  imageElementSchema,
  placeholderElementSchema,
]);

// ---- Stickers, themes, layouts

export const stickerReplySchema = z.object({ id, author, text: z.string(), createdAt: z.string() });

/** A review note pinned to a slide. */
export const stickerSchema = z.object({
  id,
  x: z.number(),
  y: z.number(),
  text: z.string(),
  author,
  /** Handed to the agent. */
  include: z.boolean(),
  resolved: z.boolean(),
  /** The element the note is about. */
  anchorId: z.string().optional(),
  replies: z.array(stickerReplySchema).optional(),
  createdAt: z.string(),
});

export const themeSchema = z.object({
  fontHeading: z.string(),
  fontBody: z.string(),
  colors: z.object({
    background: color,
    text: color,
    muted: color,
    accent: color,
    rule: color,
    series: z.array(color).min(1),
  }),
  titleSize: z.number().min(8).max(80),
  bodySize: z.number().min(6).max(40),
  /** Written into the text elements of role "footer". */
  footer: z.string(),
});

const layoutPlaceholderSchema = z.object({
  type: z.string(),
  idx: z.int().optional(),
  role: z.enum(TEXT_ROLES),
  frame: z.object({ x: z.number(), y: z.number(), w: z.number(), h: z.number() }),
  style: textBoxStyleSchema,
  levels: z.array(textBoxStyleSchema).optional(),
});

/** A slide layout of an imported presentation. */
export const deckLayoutSchema = z.object({
  id,
  name: z.string(),
  masterId: z.string(),
  background: color.optional(),
  placeholders: z.array(layoutPlaceholderSchema),
});

/** A slide master of an imported presentation. */
const deckMasterSchema = z.object({
  id,
  fontHeading: z.string().optional(),
  fontBody: z.string().optional(),
  text: z.object({ title: textBoxStyleSchema, body: textBoxStyleSchema, other: textBoxStyleSchema }),
});

// ---- Slides and decks

export const slideSchema = z.object({
  id,
  status: z.enum(SLIDE_STATUSES),
  archetype: z.string().optional(),
  section: z.string().optional(),
  topic: z.string().optional(),
  /** The outline's points, from when the slide is laid out until it is built: a layout may have no box for them. */
  points: z.array(z.string()).optional(),
  /** The slide template of the company style that the slide follows. */
  templateId: z.string().optional(),
  /** "storyline" for the flow's brief slide, else cover, agenda, a divider … */
  kind: z.string().optional(),
  level: z.int().min(1).optional(),
  templateConfidence: z.number().min(0).max(1).optional(),
  exemplarRef: z.string().optional(),
  exemplarConfidence: z.number().min(0).max(1).optional(),
  layoutName: z.string().optional(),
  layoutId: z.string().optional(),
  /** The last style check: fixes made and problems still open. */
  styleChecked: z.object({ fixes: wholeNumber, open: wholeNumber }).optional(),
  /** Left out when presenting. */
  hidden: z.boolean().optional(),
  /** Speaker notes. */
  notes: z.string(),
  background: color.optional(),
  /** In drawing order, the first at the back. */
  elements: z.array(elementSchema),
  stickers: z.array(stickerSchema),
});

export const deckSchema = z.object({
  version: z.literal(DECK_VERSION),
  id,
  title: z.string(),
  /** Free editing, or the guided flow from brief to deck. */
  mode: z.enum(["playground", "flow"]),
  phase: z.enum(DECK_PHASES),
  /** Read through `deckBrief`: a storyline slide's text comes first. */
  brief: z.string(),
  archetype: z.string().optional(),
  styleId: z.string().optional(),
  deckTemplateId: z.string().optional(),
  label: z.string().optional(),
  theme: themeSchema,
  layouts: z.array(deckLayoutSchema).optional(),
  masters: z.array(deckMasterSchema).optional(),
  slides: z.array(slideSchema),
  createdAt: z.string(),
  updatedAt: z.string(),
});

/** The outline that early decks kept beside their slides. */
export const legacyOutlineSchema = z.array(
  z.object({
    title: z.string(),
    bullets: z.array(z.string()),
    archetype: z.string().optional(),
    section: z.string().optional(),
    note: z.string().optional(),
  }),
);

export type DeckPhase = (typeof DECK_PHASES)[number];
export type SlideStatus = (typeof SLIDE_STATUSES)[number];
export type TextRole = (typeof TEXT_ROLES)[number];
export type ShapeType = (typeof SHAPE_TYPES)[number];
export type LineEnd = (typeof LINE_ENDS)[number];
export type DashStyle = (typeof DASH_STYLES)[number];
export type PlaceholderIntent = (typeof PLACEHOLDER_INTENTS)[number];

/** A rectangle on the slide stage, in points. */
export type Frame = { x: number; y: number; w: number; h: number };

export type ColorSource = z.infer<typeof colorSourceSchema>;
export type TextLevel = z.infer<typeof textLevelSchema>;
export type TextBoxStyle = z.infer<typeof textBoxStyleSchema>;
export type TextElement = z.infer<typeof textElementSchema>;
export type ShapeElement = z.infer<typeof shapeElementSchema>;
export type ChartElement = z.infer<typeof chartElementSchema>;
export type TableElement = z.infer<typeof tableElementSchema>;
export type IconElement = z.infer<typeof iconElementSchema>;
export type ImageElement = z.infer<typeof imageElementSchema>;
export type PlaceholderElement = z.infer<typeof placeholderElementSchema>;
export type SlideElement = z.infer<typeof elementSchema>;
export type ElementKind = SlideElement["kind"];
export type TableBorder = z.infer<typeof tableBorderSchema>;
export type TableCell = z.infer<typeof tableCellSchema>;
export type SeriesLook = z.infer<typeof seriesLookSchema>;
export type Sticker = z.infer<typeof stickerSchema>;
export type StickerReply = z.infer<typeof stickerReplySchema>;
export type Theme = z.infer<typeof themeSchema>;
export type LayoutPlaceholder = z.infer<typeof layoutPlaceholderSchema>;
export type DeckLayout = z.infer<typeof deckLayoutSchema>;
export type DeckMaster = z.infer<typeof deckMasterSchema>;
export type Slide = z.infer<typeof slideSchema>;
export type Deck = z.infer<typeof deckSchema>;
