/*
 * Lists the components an agent can draw on a slide, and draws one of them. Both tools build the
 * same catalogue, so an id or kind from the listing is found again when drawing. Drawing settles
 * component, words and frame first, makes the elements in memory, and only then applies one list
 * of operations that takes out the old drawing, makes room and adds the new elements. What can't
 * be drawn is refused by throwing before that write, while what merely looks poor comes back as
 * notes.
 */
import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { unlessEmpty } from "../../base/lists";
import { fail } from "../../chartInput/inputChecks";
import { hasWords, textStyleOf } from "../../deck/components/elementWords";
import { componentTemplate } from "../../deck/components/fromElements";
import { boundingBox, frameOverlap } from "../../deck/components/geometry";
import { instantiateComponent } from "../../deck/components/instantiate";
import { getKind, SLOT_NAMES } from "../../deck/components/kinds";
import { type Component, type ComponentContent, hasBoldLead } from "../../deck/components/model";
import type { DeckOp } from "../../deck/deckOps";
import type { Frame, Slide, SlideElement } from "../../deck/model/schemas";
import type { Style } from "../../deck/style/styleSchema";
import { isBuiltinComponent } from "../components/builtinComponent";
import { styleComponents } from "../components/styleComponents";
import { parseComponentContent } from "../templates/templateContent";
import { componentInstances, parseMemberName } from "../templates/templateParts";
import { coverNotes, freeContentArea } from "./freeContentArea";
import { iconCheck } from "./knownIcons";
import { roomForComponentOps } from "./roomForComponent";
import { givenText, parseContent, parseFrame } from "./toolArguments";
import type { ToolCall } from "./toolCall";

/** If a frame overlaps the existing drawing by at least this share, it refers to that drawing. */
const OWN_DRAWING_OVERLAP = 0.3;
/** Words at less than this share of the size in which a component draws them look small. */
const SMALL_WORDS = 0.85;

export async function listComponents(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  return textResult({ style: style?.name, components: catalogueOf(call, style).map(componentSummary) });
}

export async function addComponent(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const withKnownIcons = await iconCheck(call);
  // The slide is read after both awaits. From here to the write nothing yields, so no other call
  // can change the deck between looking for the old drawing and replacing it.
  const slide = call.slide();
  const component = chosenComponent(call, style);
  const { id: componentId, kind } = component;
  const content = parseComponentContent(parseContent(call.args.content));
  const given = parseFrame(call.args.frame);
  const own = ownDrawing(slide, kind, given);
  // A template made from the old drawing keeps its look for the new words. If none can be made,
  // the component from the catalogue is drawn in the old one's place.
  const relaid = own && componentTemplate(kind, own);
  // A given frame wins, then the place of the old drawing, and only without either is free space
  // looked for.
  const frame = given ?? (own ? boundingBox(own) : naturalFrame(component, freeContentArea(slide)));
  const drawn = instantiateComponent(relaid ?? component, frame, content, {
    theme: call.deck.theme,
    textStyles: style?.elements.text,
    shapeTextStyles: style?.elements.shapeText,
  });
  const { elements, notes: iconNotes } = withKnownIcons(drawn);

  // The new one takes the old one's place, also where no item could be read from that.
  const replaced = own ?? [];
  // Room is made for the box that the drawn elements really cover, which need not equal the frame
  // asked for.
  call.apply([
    ...replaced.map(({ id }): DeckOp => ({ op: "removeElement", slideId: slide.id, elementId: id })),
    ...roomForComponentOps(slide, kind, boundingBox(elements)),
    ...elements.map((element): DeckOp => ({ op: "addElement", slideId: slide.id, element })),
  ]);
  const count = content.items?.length ?? 0;
  const notes = [
    ...(given || own ? [] : coverNotes("component", boundingBox(elements), slide.elements)),
    ...iconNotes,
    ...itemCountNotes(component, count),
    ...lostWordsNotes(relaid ?? component, content),
    ...smallWordsNotes(relaid ?? component, elements),
  ];
  if (relaid) {
    notes.push(
      `the slide's own ${kind} was re-laid with ${count} item(s) in the drawing it had, replacing it.`,
    );
  } else if (own) notes.push(`the slide's own ${kind} was replaced.`);
  else {
    // Searching again without the frame finds the single drawing that the given frame missed. Two
    // or more drawings of this kind give no note, as `ownDrawing` answers only when there is
    // exactly one.
    const others = (ownDrawing(slide, kind, undefined) ?? []).map(({ id }) => id);
    if (others.length > 0)
      notes.push(`the slide has another ${kind}: remove ${others.join(", ")} if this one takes its place.`);
  }
  return textResult({
    componentId,
    kind,
    frame,
    elements: elements.map(({ id }) => id),
    notes: unlessEmpty(notes),
  });
}

function catalogueOf({ deck }: ToolCall, style: Style | undefined): Component[] {
  return styleComponents({ components: style?.components ?? [], theme: deck.theme });
}

function componentSummary({ id, kind, name, usage, example, slots, item, box }: Component) {
  const slotNames = (itemScoped: boolean) => [
    ...new Set(slots.filter((slot) => slot.itemScoped === itemScoped).map(({ slot }) => slot)),
  ];
  // False flags and empty examples become undefined, so that they drop out of the JSON the agent
  // reads.
  return {
    id,
    kind,
    name,
    usage,
    learned: !isBuiltinComponent(id) || undefined,
    example: example || undefined,
    slots: slotNames(false),
    ...(item && { itemSlots: slotNames(true), items: getKind(kind)?.items }),
    size: { w: Math.round(box.w), h: Math.round(box.h) },
  };
}

/**
 * An id takes precedence: if it is unknown, the kind isn't tried. By kind, the first match in the
 * catalogue is taken. With neither given, the kind is "" and the call is refused.
 */
function chosenComponent(call: ToolCall, style: Style | undefined): Component {
  const id = givenText(call.args.componentId);
  const kind = givenText(call.args.kind) ?? "";
  const found = catalogueOf(call, style).find((component) =>
    id ? component.id === id : component.kind === kind,
  );
  return found ?? fail(`no component ${id ? `"${id}"` : `of kind "${kind}"`}. Call list_components for ids`);
}

/** The members of the slide's only component of this kind, unless the frame is elsewhere. */
function ownDrawing(slide: Slide, kind: string, frame: Frame | undefined): SlideElement[] | undefined {
  // Members whose names carry different instance ids come from several placings, and such a group
  // isn't taken for one drawing.
  const isOnePlacing = (members: readonly SlideElement[]) =>
    new Set(members.map((member) => parseMemberName(member)?.instanceId)).size === 1;
  const drawings = componentInstances(slide.elements.filter(({ layer }) => layer !== "master")).filter(
    (instance) => instance.kind === kind && isOnePlacing(instance.elements),
  );
  // With two drawings it is unclear which one is meant, so neither is replaced.
  if (drawings.length !== 1) return undefined;
  const [{ elements }] = drawings;
  return !frame || frameOverlap(frame, boundingBox(elements)) >= OWN_DRAWING_OVERLAP ? elements : undefined;
}

/** The frame at the area's top left, never enlarged; a row of items spans the area. */
function naturalFrame({ box, item }: Component, area: Frame): Frame {
  // A box of 400 × 300 in an area of 800 × 150 is scaled by min(1, 2, 0.5) = 0.5 to 200 × 150. If
  // its items run along x, it becomes 800 × 150.
  const scale = Math.min(1, area.w / box.w, area.h / box.h);
  return { x: area.x, y: area.y, w: item?.axis === "x" ? area.w : box.w * scale, h: box.h * scale };
}

/** Words for which the drawing has no box are on no slide, and the agent must know. */
function lostWordsNotes({ fixed, item, slots }: Component, content: ComponentContent): string[] {
  const places = new Set(slots.map(({ slot }) => slot));
  const hasLeads = [...fixed, ...(item?.elements ?? [])].some(
    (element) => element.kind === "text" && hasBoldLead(element.text),
  );
  // A text with a bold lead holds title and body in one element, so both have a place even if no
  // slot is named after them.
  if (hasLeads) places.add("title").add("body");
  const given = [content, ...(content.items ?? [])];
  const lost = SLOT_NAMES.filter((slot) => !places.has(slot) && given.some((words) => words[slot]));
  return lost.length > 0
    ? [
        `this component has no place for ${lost.join(" and ")}: put these words elsewhere, or take another component.`,
      ]
    : [];
}

/** Words are made smaller to fit, which the agent can mend: it has chosen them, and the frame. */
function smallWordsNotes({ fixed, item }: Component, drawn: readonly SlideElement[]): string[] {
  const sizesOf = (elements: readonly SlideElement[]) =>
    elements.filter(hasWords).flatMap((element) => textStyleOf(element)?.fontSize ?? []);
  const usual = Math.min(...sizesOf([...fixed, ...(item?.elements ?? [])]));
  const smallest = Math.min(...sizesOf(drawn));
  // With a usual size of 20 pt the limit is 17: words at 16 are reported, words at 18 aren't. A
  // drawing without sizes has Infinity as its smallest, which is never below the limit.
  return smallest < SMALL_WORDS * usual
    ? [
        `words are set at ${smallest} pt to fit: shorter ones, fewer items or a larger frame let them be larger.`,
      ]
    : [];
}

/**
 * For 3 to 6 items, 7 is called crowded and 2 too few, while 0 gives no note. A missing bound
 * isn't checked.
 */
function itemCountNotes({ item, minItems, maxItems }: Component, count: number): string[] {
  if (maxItems !== undefined && count > maxItems) {
    return [
      `${count} items is more than the ${maxItems} this component is made for; it is crowded, consider fewer or two components.`,
    ];
  }
  return item && minItems !== undefined && count > 0 && count < minItems
    ? [`${count} items is fewer than the usual ${minItems}.`]
    : [];
}
