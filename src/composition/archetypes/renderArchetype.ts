// Slides made from the built-in layouts: content in, deck elements out.

import { clamp } from "../../base/clamp";
import { isRecord } from "../../base/fieldsOf";
import { type FittedTexts, fitTexts } from "../../deck/components/fitTexts";
import type { RoleLooks } from "../../deck/components/learnedLooks";
import { DEFAULT_THEME } from "../../deck/model/factories";
import { SLIDE_HEIGHT, SLIDE_WIDTH, type SlideElement, type Theme } from "../../deck/model/schemas";
import { type ChartStyleRules, chartPaletteFromTheme } from "../../deck/style/chartRules";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { ARCHETYPE_SAMPLES } from "./archetypeSamples";
import { ElementBuilder } from "./elementBuilder";
import {
  type ArchetypeContent,
  type ArchetypeSlot,
  CONTENT_AREA,
  getArchetype,
  SLIDE_ARCHETYPES,
} from "./slideArchetypes";
import { fillSlot } from "./slotFillers";

export interface RenderArchetypeOptions {
  theme?: Theme;
  /** The look of charts; the theme's by default. */
  palette?: ChartStyleRules;
  textLooks?: RoleLooks;
  /** Fills what the content leaves open with labels and samples. */
  wireframe?: boolean;
  /** The deck's sections, and the one that this slide belongs to. */
  sections?: readonly string[];
  section?: string;
  /** "{page}" follows the slide wherever it is moved. */
  pageNumber?: number | "{page}";
}

/** The source line of a slide whose figures are still to come. */
export const SAMPLE_SOURCE = "Source: sample data";
/** One line with the space after it. */
const COMMENT_HEIGHT = 25;
const SOURCE_WIDTH = 620;

export function renderArchetype(
  id: string,
  content: ArchetypeContent,
  options?: RenderArchetypeOptions,
): SlideElement[] {
  return layOutArchetype(id, content, options).elements;
}

/** Throws for an unknown archetype and, except in wireframes, for a chart input that can't be used. */
export function layOutArchetype(
  id: string,
  content: ArchetypeContent,
  options: RenderArchetypeOptions = {},
): FittedTexts {
  const archetype = getArchetype(id);
  if (!archetype) {
    const known = SLIDE_ARCHETYPES.map((known) => known.id).join(", ");
    throw new Error(`Unknown archetype "${id}". Known: ${known}`);
  }
  const { theme = DEFAULT_THEME, palette = chartPaletteFromTheme(theme), textLooks, wireframe } = options;
  const builder = new ElementBuilder({ theme, palette, textLooks });
  const title = textOr(content.title, "");
  if (archetype.bare) drawBareTitle(builder, title, id === "title");
  else drawChrome(builder, title, sourceLine(archetype.slots, content, wireframe), options);
  const slots =
    id === "two-charts" ? withRoomForComments(archetype.slots, content.comments) : archetype.slots;
  for (const slot of slots) {
    if (wireframe) fillWireframeSlot(builder, slot, content, ARCHETYPE_SAMPLES[id]);
    else fillSlot(builder, slot, content);
  }
  const { elements, overflow } = fitTexts(builder.elements);
  const onSlide = elements.map((element) => ({
    ...element,
    x: Math.max(0, Math.min(element.x, SLIDE_WIDTH - element.w)),
    y: Math.max(0, Math.min(element.y, SLIDE_HEIGHT - element.h)),
  }));
  return { elements: onSlide, overflow };
}

/** Two charts leave room for two comments under them. For up to two more, the charts are made smaller. */
function withRoomForComments(slots: readonly ArchetypeSlot[], comments: unknown): ArchetypeSlot[] {
  const count = Array.isArray(comments) ? comments.length : textOr(comments, "").split("\n").length;
  const extra = clamp(count - 2, 0, 2) * COMMENT_HEIGHT;
  return slots.map((slot) => {
    const { y, h } = slot.frame;
    const moved = slot.kind === "chart" ? { h: h - extra } : { y: y - extra, h: h + extra };
    return { ...slot, frame: { ...slot.frame, ...moved } };
  });
}

function drawBareTitle(builder: ElementBuilder, title: string, isCover: boolean): void {
  const top = isCover ? 190 : 250;
  const { x } = CONTENT_AREA;
  builder.rect("accent-bar", { x, y: top, w: 96, h: 3 }, builder.theme.colors.accent);
  const frame = isCover ? { x, y: 204, w: 720, h: 108 } : { x, y: 262, w: 640, h: 76 };
  const style = { fontSize: isCover ? 36 : 28, fontWeight: 700, valign: "top", lineHeight: 1.2 } as const;
  builder.text("title", "title", frame, title, style, "title");
}

function drawChrome(
  builder: ElementBuilder,
  title: string,
  source: string,
  { section, sections = section ? [section] : [], pageNumber }: RenderArchetypeOptions,
): void {
  const { colors, titleSize, footer } = builder.theme;
  const { x, w } = CONTENT_AREA;
  let left: number = x;
  for (const label of sections) {
    const width = Math.ceil(7.8 * label.length) + 6;
    const isCurrent = label === section;
    builder.text(`tracker-${label}`, "tracker", { x: left, y: 26, w: width, h: 16 }, label, {
      fontSize: 10.5,
      fontWeight: 600,
      uppercase: true,
      color: isCurrent ? builder.accentInk : colors.muted,
      valign: "middle",
    });
    if (isCurrent) builder.rect("tracker-on", { x: left, y: 42, w: width, h: 2 }, colors.accent);
    left += width + 14;
  }
  const titleStyle = { fontSize: titleSize, fontWeight: 600, valign: "top", lineHeight: 1.25 } as const;
  builder.text("title", "title", { x, y: 52, w, h: 58 }, title, titleStyle, "title");
  builder.rect("rule", { x, y: 118, w, h: 1 }, colors.rule);

  const small = { fontSize: 9.5, color: colors.muted, valign: "middle" } as const;
  const hasTwoLines = source.includes("\n") || estimateTextWidth(source, small.fontSize) > SOURCE_WIDTH;
  const line = hasTwoLines ? { y: 463, h: 28 } : { y: 468, h: 14 };
  builder.text("source", "source", { x, w: SOURCE_WIDTH, ...line }, source, small, "source");
  builder.rect("footer-rule", { x, y: 494, w, h: 1 }, colors.rule);
  builder.text("footer", "footer", { x, y: 496, w: 700, h: 20 }, footer, small, "footer");
  if (pageNumber === undefined) return;
  const page = { x: 852, y: 496, w: 60, h: 20 };
  builder.text("page", "footer", page, String(pageNumber), { ...small, align: "right" }, "page");
}

/** A chart's footnote stands in the slide's source line. */
function sourceLine(slots: readonly ArchetypeSlot[], content: ArchetypeContent, wireframe = false): string {
  if (content.source) return textOr(content.source, "");
  const values = slots.map(({ name }) => content[name]).filter(isRecord);
  const footnote = values.map((value) => value.footnote).find((text) => typeof text === "string");
  return textOr(footnote, wireframe ? SAMPLE_SOURCE : "");
}

function fillWireframeSlot(
  builder: ElementBuilder,
  slot: ArchetypeSlot,
  content: ArchetypeContent,
  sample: ArchetypeContent = {},
): void {
  const { name, kind, label } = slot;
  const value = content[name];
  const withValue = (shown: unknown) => ({ ...content, [name]: shown });
  if (kind === "text") {
    fillSlot(builder, slot, withValue(textOr(value, label)));
  } else if (kind === "bullets") {
    fillSlot(builder, slot, isFilledList(value) ? content : withValue([textOr(value, label)]));
  } else if (kind === "table") {
    const isFilled = isRecord(value) && isFilledList(value.rows);
    fillSlot(builder, slot, isFilled ? content : withValue(sample[name]));
  } else if (kind === "chart") {
    const hasData = isRecord(value) && (value.table || value.gantt);
    try {
      fillSlot(builder, slot, hasData ? content : withValue(sample[name]));
    } catch {
      // what is planned for the chart can't be drawn yet
      fillSlot(builder, slot, withValue(sample[name]));
    }
  } else fillSlot(builder, slot, isFilledList(value) ? content : withValue(sample[name]));
}

function isFilledList(value: unknown): value is readonly unknown[] {
  return Array.isArray(value) && value.length > 0;
}

function textOr(value: unknown, fallback: string): string {
  const text = value === undefined || value === null ? "" : String(value);
  return text.trim() === "" ? fallback : text;
}
