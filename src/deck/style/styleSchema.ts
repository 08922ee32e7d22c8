// A company's house style: what its slides look like, how it writes, and what was learned from its decks.
import * as z from "zod";
import { agendaLookSchema } from "../components/agendaLook";
import { componentSchema } from "../components/model";
import { formatIssues } from "../model/formatIssues";
import { deckLayoutSchema, slideSchema, textBoxStyleSchema, themeSchema } from "../model/schemas";

/** Stays 1: a stored style of any other version is refused. Former fields are read in `parseStyle`. */
export const STYLE_VERSION = 1;

/** The stages of learning a style, in order. */
export const PIPELINE_STAGES = [
  "mapping",
  "classify",
  "chrome",
  "components",
  "slideTemplates",
  "deckTemplates",
  "writing",
  "elements",
] as const;

const id = z.string().min(1);
const color = z.string();
const share = z.number().min(0).max(1);
const count = z.int().min(0);
const fontSize = z.number().min(5).max(40);
const texts = z.array(z.string());

const ruleSchema = z.object({
  id,
  rule: z.string(),
  /** An example that breaks the rule, and one that keeps it. */
  bad: z.string().optional(),
  good: z.string().optional(),
  /** The rule is applied. */
  on: z.boolean(),
  /** The limit that the rule sets, such as the most words in a title. */
  limit: z.number().positive().optional(),
});

const companySchema = z.object({
  name: z.string(),
  website: z.string(),
  industry: z.string(),
  positioning: z.string(),
  /** Words for how the company writes. */
  tone: texts,
  languages: z.string(),
  /** Currency and scale of figures. */
  units: z.string(),
});

const writingSchema = z.object({
  rules: z.array(ruleSchema),
  titleExamples: texts,
  commentaryExamples: texts,
  summary: z.string(),
  /** Bullets open with a bold lead. */
  boldLeadIns: z.boolean().optional(),
});

const chartLookSchema = z.object({
  seriesColors: z.array(color).min(1),
  highlightColor: color,
  mutedColor: color,
  fontFamily: z.string(),
  fontSize,
  labelColor: color,
  axisColor: color,
  legend: z.enum(["right", "top", "bottom", "none"]),
  valueLabels: z.boolean(),
  gridlines: z.boolean(),
  labelPosition: z.enum(["inside", "outside"]).optional(),
  totals: z.boolean().optional(),
  /** In percent of a bar's width. */
  gapWidth: z.number().min(0).max(500).optional(),
  /** Series beside a highlighted one take the muted colour. */
  muteOthers: z.boolean().optional(),
  valueAxis: z.boolean().optional(),
  categoryAxisLine: z.boolean().optional(),
  numberFormat: z.object({ thousands: z.boolean(), decimals: z.int().min(0).max(4).optional() }).optional(),
  /** Colour of charts with one series, and of lines over bars. */
  singleColor: color.optional(),
  lineColor: color.optional(),
  /** Fixed colours of series and categories, by their name. */
  namedColors: z.record(z.string(), color).optional(),
});

const elementStylesSchema = z.object({
  chart: chartLookSchema,
  table: z.object({
    fontSize,
    headerFill: color,
    headerColor: color,
    ruleColor: color,
    zebra: z.boolean(),
  }),
  /** Keyed by text role. */
  text: z.object({
    title: textBoxStyleSchema.optional(),
    subtitle: textBoxStyleSchema.optional(),
    body: textBoxStyleSchema.optional(),
    bullets: textBoxStyleSchema.optional(),
    tracker: textBoxStyleSchema.optional(),
    source: textBoxStyleSchema.optional(),
    footer: textBoxStyleSchema.optional(),
    label: textBoxStyleSchema.optional(),
    callout: textBoxStyleSchema.optional(),
  }),
  /** Texts in shapes: short labels and cards. */
  shapeText: z
    .object({ label: textBoxStyleSchema.optional(), card: textBoxStyleSchema.optional() })
    .optional(),
});

const slideTemplateSchema = z.object({
  id,
  name: z.string(),
  usage: z.string(),
  archetype: z.string(),
  grid: z.string(),
  slide: slideSchema,
  /** The slides it was learned from. */
  referenceIds: texts,
  titleExample: z.string().optional(),
  titles: texts.optional(),
  /** The median number of words on its slides, without titles and what stands around the content. */
  contentWords: count.optional(),
  kind: z.string().optional(),
  agenda: agendaLookSchema.optional(),
  layoutId: z.string().optional(),
  /** The number of decks and slides on which it was seen. */
  strength: z.object({ decks: count, slides: count }).optional(),
  /** False keeps it out of template matching. */
  pattern: z.boolean().optional(),
  layoutLevel: z.boolean().optional(),
});

const deckTemplateSchema = z.object({
  id,
  name: z.string(),
  usage: z.string(),
  sections: texts,
  sequence: z.array(
    z.object({
      templateId: z.string(),
      purpose: z.string(),
      kind: z.string().optional(),
      section: z.string().optional(),
      optional: z.boolean().optional(),
      level: z.int().min(1).optional(),
      titleWords: z.int().min(1).optional(),
    }),
  ),
  agendaRepeats: z.boolean().optional(),
  dividers: z.boolean().optional(),
  sources: texts.optional(),
});

const styleSourceSchema = z.object({
  id: z.string(),
  name: z.string(),
  kind: z.enum(["pptx", "deck"]),
  slideCount: count,
  addedAt: z.string(),
});

/** The parts that were recognised on one slide of a source deck. */
const slideMappingSchema = z.object({
  sourceId: z.string(),
  slideNo: z.int().min(1),
  ref: z.string(),
  kind: z.string(),
  kindConfidence: share,
  templateId: z.string().optional(),
  components: z.array(
    z.object({
      componentId: z.string(),
      kind: z.string(),
      frame: z.object({ x: z.number(), y: z.number(), w: z.number(), h: z.number() }),
      elementIds: texts.optional(),
    }),
  ),
});

const styleLayoutSchema = deckLayoutSchema.omit({ masterId: true }).extend({
  fontHeading: z.string().optional(),
  fontBody: z.string().optional(),
  /** How often each source deck used it. */
  uses: z.record(z.string(), z.number()),
});

const pipelineStateSchema = z.object({
  status: z.enum(["idle", "running", "paused", "done", "error"]),
  stages: z.array(z.object({ id: z.enum(PIPELINE_STAGES), progress: share, result: z.string().optional() })),
  log: texts,
  error: z.string().optional(),
  updatedAt: z.string(),
});

export const styleSchema = z.object({
  version: z.literal(STYLE_VERSION),
  id,
  name: z.string(),
  description: z.string(),
  company: companySchema,
  theme: themeSchema,
  writing: writingSchema,
  elements: elementStylesSchema,
  slideTemplates: z.array(slideTemplateSchema),
  deckTemplates: z.array(deckTemplateSchema),
  components: z.array(componentSchema),
  /** The decks it was learned from. */
  sources: z.array(styleSourceSchema),
  mapping: z.array(slideMappingSchema).optional(),
  layouts: z.array(styleLayoutSchema).optional(),
  /** The text looks of the source decks' masters. */
  textDefaults: z
    .object({
      title: textBoxStyleSchema.optional(),
      body: textBoxStyleSchema.optional(),
      other: textBoxStyleSchema.optional(),
    })
    .optional(),
  /** The look as it was learned, without later corrections, and the themes of the PowerPoint files that it came from. */
  learned: z
    .object({ sourceThemes: z.array(themeSchema), theme: themeSchema, elements: elementStylesSchema })
    .optional(),
  pipeline: pipelineStateSchema.optional(),
  createdAt: z.string(),
  updatedAt: z.string(),
});

export type WritingRule = z.infer<typeof ruleSchema>;
export type CompanyFacts = z.infer<typeof companySchema>;
export type ElementStyles = z.infer<typeof elementStylesSchema>;
export type SlideTemplate = z.infer<typeof slideTemplateSchema>;
export type DeckTemplate = z.infer<typeof deckTemplateSchema>;
export type SlideMapping = z.infer<typeof slideMappingSchema>;
export type StyleLayout = z.infer<typeof styleLayoutSchema>;
export type PipelineStage = (typeof PIPELINE_STAGES)[number];
export type PipelineState = z.infer<typeof pipelineStateSchema>;
export type Style = z.infer<typeof styleSchema>;

/** A stored or received style, checked. Throws when it isn't one. */
export function parseStyle(value: unknown): Style {
  const { success, data, error } = styleSchema.safeParse(value);
  if (!success) throw new Error(`Invalid style: ${formatIssues(error.issues)}`);
  return data;
}

/** Whether template matching may choose it. */
export function isPatternTemplate({ pattern }: Pick<SlideTemplate, "pattern">): boolean {
  return pattern !== false;
}
