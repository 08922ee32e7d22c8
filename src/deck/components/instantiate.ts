// Places a component on a slide and fills it with content.

import { plainCopy } from "../../base/plainCopy";
import { roundToStep } from "../../base/roundToStep";
import { DEFAULT_THEME } from "../model/factories";
import { type Frame, newId, type ShapeElement, type SlideElement, type Theme } from "../model/schemas";
import { parseRichText, serializeRichText } from "../richText";
import { type Dim, dimElementColors, dimOverlays } from "./dimming";
import { fitIconsInDiscs, placeScaled, withLowChevron } from "./elementFit";
import { textStyleOf, withFontSize } from "./elementWords";
import { fitTexts } from "./fitTexts";
import { frameOverlap } from "./geometry";
import { itemFrames } from "./itemFrames";
import { getKind, type SlotName } from "./kinds";
import { type RoleLooks, type ShapeTextLooks, withRoleTextStyle, withShapeTextStyle } from "./learnedLooks";
import {
  type Component,
  type ComponentContent,
  type ComponentItem,
  type ComponentSlot,
  hasBoldLead,
  type ItemContent,
  type SlotContent,
} from "./model";

export interface InstantiateOptions {
  theme?: Theme;
  /** Texts without content keep their sample text. */
  wireframe?: boolean;
  /** Learned looks of text boxes, by role, and of texts in shapes. */
  textStyles?: RoleLooks;
  shapeTextStyles?: ShapeTextLooks;
  /** Covers what isn't current instead of making it paler. */
  dim?: Dim;
}

/** Share of the background that is mixed into items that aren't current. */
const FADE = 0.6;
/**
 * Rows of steps, cards or figures fall apart when they are drawn out further than this many times their height. They
 * are only where that lets their words be larger.
 */
const MOST_ROW_STRETCH = 1.5;
/** At this share of a size, words look as large. */
const ALIKE_WORDS = 0.95;
/** "EUR 1,338 m"; longer ones would be too small on one line. */
const LONGEST_FIGURE = 12;

/** The elements of one placed component, as one group. */
export function instantiateComponent(
  component: Component,
  frame: Frame,
  content: ComponentContent = {},
  options: InstantiateOptions = {},
): SlideElement[] {
  const { item, box } = component;
  const drawAtHeight = (h: number) =>
    draw(component, { ...frame, y: frame.y + (frame.h - h) / 2, h }, content, options);
  const isTextRow = item?.axis === "x" && item.elements.some(({ kind }) => kind === "text");
  const whole = drawAtHeight(frame.h);
  let h = MOST_ROW_STRETCH * box.h;
  if (!isTextRow || h >= frame.h) return whole.elements;
  let row = drawAtHeight(h);
  while (row.wordScales.some((scale, i) => scale < ALIKE_WORDS * whole.wordScales[i])) {
    h = Math.min(frame.h, 1.2 * h);
    row = drawAtHeight(h);
  }
  return row.elements;
}

/** `wordScales` tells how much smaller each text was made to fit; 0 where it is still too long. */
function draw(component: Component, frame: Frame, content: ComponentContent, options: InstantiateOptions) {
  const placing = new Placing(component, content, options);
  const scaleX = frame.w / component.box.w;
  const scaleY = frame.h / component.box.h;
  for (const element of component.fixed) {
    placing.place(placeScaled(element, frame.x, frame.y, scaleX, scaleY));
  }
  if (component.item) placeItems(placing, component.item, frame, scaleX, scaleY);
  const { elements, overflow } = fitTexts(placing.placed);
  const sizeOf = (element: SlideElement) => textStyleOf(element)?.fontSize ?? 1;
  const wordScales = elements.map((element, i) =>
    overflow.includes(element.id) ? 0 : sizeOf(element) / sizeOf(placing.placed[i]),
  );
  return { elements: fitIconsInDiscs(elements), wordScales };
}

function placeItems(placing: Placing, drawn: ComponentItem, frame: Frame, scaleX: number, scaleY: number) {
  const { component, content, options, theme } = placing;
  const items = content.items ?? [];
  const hasTags = options.wireframe || items.length === 0 || items.some(({ tag }) => tag);
  const item = hasTags ? drawn : withoutTags(drawn, component.slots);
  const count = items.length || (getKind(component.kind)?.items?.typical ?? 3);
  const region: Frame = {
    x: frame.x + item.region.x * scaleX,
    y: frame.y + item.region.y * scaleY,
    w: item.region.w * scaleX,
    h: item.region.h * scaleY,
  };
  const frames = itemFrames(item, region, count, scaleX, scaleY);
  for (const [i, place] of frames.entries()) {
    const own = items[i] ?? {};
    const { series } = theme.colors;
    const scope: ItemScope = {
      content: own,
      number: i + 1,
      isDimmed: content.current !== undefined && content.current !== i + 1 && !options.dim,
      chip: own.color ?? (component.kind === "legend" ? series[i % series.length] : undefined),
    };
    const [wider, higher] = [place.w / item.w, place.h / item.h];
    const parts = item.elements.map((element) => {
      const part = placeScaled(element, place.x, place.y, wider, higher);
      return placing.isBuiltin ? part : withGrownWords(part, Math.min(wider, higher), theme.bodySize);
    });
    for (const scaled of withLowChevron(parts, item.elements, placing.isBuiltin && count > 4)) {
      if (i === count - 1 && item.between?.includes(scaled.id)) continue;
      const part = item.halfBars?.includes(scaled.id) ? barPart(scaled, item.axis, i, count) : scaled;
      if (part) placing.place(part, scope);
    }
  }
  if (options.dim && content.current !== undefined) {
    const rules = placing.placed.filter(
      (element) => element.kind === "shape" && Math.min(element.w, element.h) <= 2.5 && !element.text,
    );
    placing.placed.push(...dimOverlays(frames, content.current, rules, options.dim));
  }
}

/** In boxes that are larger than the company drew them, small words grow along, up to the size of its text. */
function withGrownWords(element: SlideElement, scale: number, largest: number): SlideElement {
  const { fontSize } = textStyleOf(element) ?? {};
  if (!fontSize || scale <= 1 || fontSize >= largest) return element;
  return withFontSize(element, Math.min(largest, roundToStep(fontSize * scale, 0.5)));
}

/** Tags are optional, and most drawings have one above the title: without it, what stands below moves up. */
function withoutTags(item: ComponentItem, slots: readonly ComponentSlot[]): ComponentItem {
  const isTag = ({ id }: SlideElement) =>
    slots.some(({ elementId, slot }) => elementId === id && slot === "tag");
  const tag = item.elements.find(isTag);
  if (!tag) return item;
  const elements = item.elements.filter((element) => !isTag(element));
  const below = elements.filter(({ y }) => y >= tag.y + tag.h);
  if (below.length === 0) return { ...item, elements };
  const rise = Math.min(...below.map(({ y }) => y)) - tag.y;
  const lowest = Math.max(...below.map(({ y }) => y));
  return {
    ...item,
    elements: elements.map((element) => {
      if (!below.includes(element)) return element;
      const grows = element.kind === "text" && element.y === lowest;
      return { ...element, y: element.y - rise, h: grows ? element.h + rise : element.h };
    }),
  };
}

/** A line through the items starts in the middle of the first, ends in the middle of the last and joins no single one. */
function barPart(
  bar: SlideElement,
  axis: ComponentItem["axis"],
  index: number,
  count: number,
): SlideElement | undefined {
  if (count === 1) return undefined;
  if (index > 0 && index < count - 1) return bar;
  const isFirst = index === 0;
  if (axis === "y") return { ...bar, y: isFirst ? bar.y + bar.h / 2 : bar.y, h: bar.h / 2 };
  return { ...bar, x: isFirst ? bar.x + bar.w / 2 : bar.x, w: bar.w / 2 };
}

interface ItemScope {
  content: ItemContent;
  /** Counted from 1. */
  number: number;
  isDimmed: boolean;
  /** The colour that the item's colour chip is still to take. */
  chip?: string;
}

/** The elements placed so far, and what all of them have in common. */
class Placing {
  readonly placed: SlideElement[] = [];
  readonly theme: Theme;
  private readonly instanceId = newId("c");
  private readonly bindings: ReadonlyMap<string, ComponentSlot>;
  /** The text that stands on a box of its own size, by the id of the box. */
  private readonly textsOnBoxes: ReadonlyMap<string, SlideElement>;

  constructor(
    readonly component: Component,
    readonly content: ComponentContent,
    readonly options: InstantiateOptions,
  ) {
    this.theme = options.theme ?? DEFAULT_THEME;
    this.bindings = new Map(component.slots.map((binding) => [binding.elementId, binding]));
    const drawn = [component.fixed, component.item?.elements ?? []];
    this.textsOnBoxes = new Map(drawn.flatMap((elements) => textsOnBoxes(elements, this.bindings)));
  }

  place(scaled: SlideElement, item?: ItemScope): void {
    const binding = this.bindings.get(scaled.id);
    const filled = binding ? this.fill(scaled, binding, item) : scaled;
    const words = this.textsOnBoxes.get(scaled.id);
    const wordsBinding = words && this.bindings.get(words.id);
    if (!filled || (wordsBinding && !this.fill(words, wordsBinding, item))) return;
    let element = this.withLearnedLook(filled);
    if (item?.chip && !binding && element.kind === "shape" && !element.text?.trim()) {
      element = { ...element, fill: item.chip };
      item.chip = undefined;
    }
    if (item?.isDimmed) element = dimElementColors(element, this.theme.colors.background, FADE);
    const part = (binding?.slot ?? (scaled.name || scaled.id)).replace(/[:\s]/g, "-");
    this.placed.push({
      ...plainCopy(element),
      w: Math.max(1, element.w),
      h: Math.max(1, element.h),
      id: newId(element.kind.slice(0, 2)),
      name: `cmp:${this.instanceId}:${item ? `i${item.number}.` : ""}${part}`,
      groupId: `cmp:${this.component.id}`,
      groupName: this.component.kind,
    });
  }

  /** The element with its content; nothing when it is a text or a tag without any. */
  private fill(element: SlideElement, binding: ComponentSlot, item?: ItemScope): SlideElement | undefined {
    const { slot, itemScoped, index = 0 } = binding;
    const source = itemScoped ? (item?.content ?? this.content.items?.[index] ?? {}) : this.content;
    const ownNumber = itemScoped && slot === "number" ? String(item?.number ?? index + 1) : undefined;
    const value = this.shareOf(slotText(source, slot), binding) ?? ownNumber;
    const keepsSample = this.options.wireframe === true;
    if (element.kind === "icon") {
      const { rotation, ...icon } = element;
      return value ? { ...icon, iconId: /^\w+:/.test(value) ? value : `tb:${value}` } : icon;
    }
    if (element.kind === "text") {
      const isLead = hasBoldLead(element.text) && (slot === "title" || slot === "body");
      const text = isLead ? leadText(source) : slot === "value" ? onOneLine(value) : value;
      if (text) return { ...element, text };
      return keepsSample ? element : undefined;
    }
    if (element.kind === "shape") {
      if (!value && keepsSample) return element;
      return value || slot !== "tag" ? { ...element, text: value } : undefined;
    }
    return element.kind === "placeholder" && value ? { ...element, label: value } : element;
  }

  /** If a drawing has several boxes for one slot, each gets a line and the last box all remaining ones. */
  private shareOf(value: string | undefined, binding: ComponentSlot): string | undefined {
    const boxes = this.component.slots.filter(
      ({ slot, itemScoped, index }) =>
        slot === binding.slot && itemScoped === binding.itemScoped && index === binding.index,
    );
    if (!value || boxes.length === 1 || binding.slot === "icon") return value;
    const [place, last] = [boxes.indexOf(binding), boxes.length - 1];
    const lines = value.split("\n");
    return (place < last ? lines.at(place) : lines.slice(last).join("\n")) || undefined;
  }

  get isBuiltin(): boolean {
    return this.component.source?.count === 0;
  }

  private isOnBox({ id }: SlideElement): boolean {
    return this.isBuiltin && [...this.textsOnBoxes.values()].some((words) => words.id === id);
  }

  private withLearnedLook(element: SlideElement): SlideElement {
    const { textStyles, shapeTextStyles } = this.options;
    if (element.kind === "text" && textStyles) {
      const style = withRoleTextStyle(element.style, element.role, textStyles);
      // Words that fill a box are set like those in the company's own boxes.
      const { align, fontWeight } = this.isOnBox(element) ? (shapeTextStyles?.label ?? {}) : {};
      return { ...element, style: { ...style, ...(align && { align }), ...(fontWeight && { fontWeight }) } };
    }
    if (element.kind !== "shape" || !element.text?.trim()) return element;
    const textStyle = withShapeTextStyle(element.textStyle, element, shapeTextStyles);
    if (!textStyle) return element;
    const { inset } = textStyle;
    return {
      ...element,
      textStyle: inset ? { ...textStyle, inset: cappedInset(element, inset) } : textStyle,
    };
  }
}

function textsOnBoxes(
  elements: readonly SlideElement[],
  bindings: ReadonlyMap<string, ComponentSlot>,
): [string, SlideElement][] {
  const texts = elements.filter(({ id, kind }) => kind === "text" && bindings.has(id));
  return elements.flatMap((box): [string, SlideElement][] => {
    const text =
      box.kind === "shape" && !bindings.has(box.id) && texts.find((each) => frameOverlap(each, box) > 0.8);
    return text ? [[box.id, text]] : [];
  });
}

type Inset = [number, number, number, number];

/** Insets of a large drawing would leave a small shape without room for its text. */
function cappedInset({ w, h }: ShapeElement, [left, top, right, bottom]: Inset): Inset {
  const [wide, high] = [0.15 * w, 0.15 * h];
  return [Math.min(left, wide), Math.min(top, high), Math.min(right, wide), Math.min(bottom, high)];
}

function slotText(content: SlotContent, slot: SlotName): string | undefined {
  const value = content[slot];
  return (typeof value === "string" ? value : value?.join("\n")) || undefined;
}

/** A figure stays with its unit, and is set smaller where both are too wide. */
function onOneLine(figure: string | undefined): string | undefined {
  return figure && figure.length <= LONGEST_FIGURE ? figure.replaceAll(" ", "\u00a0") : figure;
}

/** A bold title on a line of its own, and the body below. */
function leadText(content: SlotContent): string | undefined {
  const title = slotText(content, "title");
  const body = slotText(content, "body");
  if (!title) return body;
  const lead = serializeRichText(parseRichText(title).map((run) => ({ ...run, bold: true })));
  return body ? `${lead}\n${body}` : lead;
}
