// The state of a slide that was laid out from a template: what an agent still has to write or replace.

import { groupBy } from "../../base/lists";
import { samePlain } from "../../base/plainCopy";
import { cutText } from "../../base/words";
import { isSymbolOnly } from "../../deck/components/fromElements";
import { frameOverlap, roundedFrame } from "../../deck/components/geometry";
import { SAMPLE_ICON } from "../../deck/components/kinds";
import { textCapacity } from "../../deck/components/textFit";
import type {
  PlaceholderElement,
  Slide,
  SlideElement,
  TextElement,
  TextRole,
} from "../../deck/model/schemas";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { iconItemText } from "../archetypes/iconContext";
import {
  contentTexts,
  dataSlotOf,
  isComponentElement,
  parseMemberName,
  staysAsWritten,
} from "./templateParts";
import {
  shrunkTexts,
  type TextBudget,
  textBudgetOf,
  type WordTarget,
  withTemplateFontSize,
} from "./textBudgets";

/**
 * A placeholder appears under either charts or pictures, depending on whether dataSlotOf finds a
 * slot for it. Texts of components are listed with their component, not under texts.
 */
export interface FillState {
  texts: TextState[];
  components: ComponentState[];
  /** Charts, tables and the placeholders of both. */
  charts: ChartState[];
  /** Placeholders of photos and drawings. */
  pictures: { id: string; label: string }[];
  /** The icons that are still to be chosen, with the words beside them. */
  icons: { id: string; near: string }[];
}

export interface TextState {
  id: string;
  role: TextRole;
  /**
   * Cut to 90 characters at most by cutText, so it serves for reading and not for comparison with
   * the slide's text.
   */
  text: string;
  /** The text is still the template's. */
  sample: boolean;
  /** The text is too long at the template's size. */
  overflow: boolean;
  budget: TextBudget;
  target?: WordTarget;
}

export interface ComponentState {
  kind: string;
  /**
   * The highest item number among the members, or 0 where none has a number.
   */
  items: number;
  /** The drawing belongs to the slide itself, not to a placed component. */
  own?: true;
  /**
   * The budget is there for text boxes and for shapes of loose drawings, but not for shapes within
   * a component.
   */
  texts: { id: string; part: string; text: string; budget?: TextBudget; target?: WordTarget }[];
}

export interface ChartState {
  id: string;
  /** A chart type, "chart" or "table". */
  kind: string;
  /**
   * Set for placeholders only; an actual chart or table goes without it.
   */
  sample?: true;
  hint?: string;
}

/**
 * Reads the slide without changing it. Without a template no text counts as a sample, and none is
 * left out for staying as written.
 */
export function slideFillState(slide: Slide, template?: SlideTemplate): FillState {
  // Master and locked elements are left out of every list below, though the helpers that receive
  // the whole slide still see them.
  const elements = slide.elements.filter(({ layer, locked }) => layer !== "master" && !locked);
  const members = groupBy(elements.filter(instanceKey), instanceKey);
  const shrunk = new Set(shrunkTexts(slide, template).map(({ id }) => id));
  // A text that is meant to stay as written is left out only while it is still the template's.
  // Once its words, role or place change, it is listed like the others.
  return {
    texts: elementsOfKind(elements, "text")
      .filter((text) => !instanceKey(text) && isWritable(text))
      .filter((text) => !template || !isSample(text, template) || !staysAsWritten(text, template))
      .map((text) => ({
        id: text.id,
        role: text.role,
        text: cutText(text.text, 90),
        sample: template !== undefined && isSample(text, template),
        overflow: shrunk.has(text.id),
        ...textBudgetOf(text, template, withTemplateFontSize(text, template)),
      })),
    components: [
      ...[...members.values()].map((group) => componentState(group, template)),
      ...drawingStates(elements.filter((element) => !instanceKey(element))),
    ],
    charts: elements.flatMap(chartStates),
    pictures: elementsOfKind(elements, "placeholder")
      .filter((place) => !dataSlotOf(place))
      .map(({ id, label }) => ({ id, label })),
    icons: elementsOfKind(elements, "icon")
      .filter(({ iconId }) => iconId === SAMPLE_ICON)
      .map((icon) => ({ id: icon.id, near: iconItemText(icon, slide).title })),
  };
}

/** Equal for the members of one component on the slide; undefined for other elements. */
function instanceKey(element: SlideElement): string | undefined {
  // The instance id in the member's name comes first; the group id serves only for component
  // elements without such a name.
  return parseMemberName(element)?.instanceId ?? (isComponentElement(element) ? element.groupId : undefined);
}

function isWritable(text: TextElement): boolean {
  const words = elementPlainText(text);
  return text.role !== "source" && text.role !== "footer" && words.trim() !== "" && !isSymbolOnly(words);
}

/**
 * Role, words and rounded frame must all agree with one box of the template. A text that was moved
 * therefore no longer counts as a sample, even with its words unchanged.
 */
function isSample(text: TextElement, template: SlideTemplate): boolean {
  return contentTexts(template).some(
    (box) =>
      box.role === text.role && box.text === text.text && samePlain(roundedFrame(box), roundedFrame(text)),
  );
}

function componentState(
  members: readonly SlideElement[],
  template: SlideTemplate | undefined,
): ComponentState {
  // The first member speaks for the whole group, which is never empty as it comes from groupBy.
  const isOwn = !parseMemberName(members[0]);
  const texts = members.flatMap((member): ComponentState["texts"] => {
    if (member.kind !== "text" && member.kind !== "shape") return [];
    const { id, text = "" } = member;
    // Members without words are skipped, except shapes with a text style in the slide's own
    // drawings: these are still waiting for their words.
    if (!text && !(isOwn && member.kind === "shape" && member.textStyle)) return [];
    const part = parseMemberName(member)?.part ?? (member.kind === "text" ? member.role : "label");
    return [
      { id, part, text: cutText(text, 70), ...(member.kind === "text" && textBudgetOf(member, template)) },
    ];
  });
  // Members without an item number count as 0, so a heading beside items 1, 2 and 3 gives 3. The
  // number is a maximum, not a count: items 1 and 3 alone also give 3.
  return {
    kind: members[0].groupName ?? "component",
    items: Math.max(...members.map((member) => parseMemberName(member)?.item ?? 0)),
    ...(isOwn && { own: true }),
    texts,
  };
}

/** Shapes outside components that are meant to carry words. Those with a text box on top leave the words to that. */
function drawingStates(elements: readonly SlideElement[]): ComponentState[] {
  const texts = elementsOfKind(elements, "text");
  // A text style marks even an empty shape as one for words. The shape is passed over when a free
  // text box overlaps it by more than 0.5, or the same label would be asked for twice.
  const labelled = elementsOfKind(elements, "shape").filter(
    (shape) => (shape.text || shape.textStyle) && !texts.some((text) => frameOverlap(text, shape) > 0.5),
  );
  // Without this, a slide that has no such shapes would report an empty drawing.
  if (labelled.length === 0) return [];
  const parts = labelled.map((shape) => ({
    id: shape.id,
    part: "label",
    text: cutText(shape.text ?? "", 70),
    budget: textCapacity(shape),
  }));
  // All loose shapes share one entry, as no group tells which of them belong together.
  return [{ kind: "drawing", items: 0, own: true, texts: parts }];
}

function chartStates(element: SlideElement): ChartState[] {
  const { id } = element;
  // A chart reports its own type, such as its spec states; other elements report the slot that
  // dataSlotOf finds, and those without one yield no entry.
  const kind = element.kind === "chart" ? element.spec.type : dataSlotOf(element);
  if (!kind) return [];
  if (element.kind !== "placeholder") return [{ id, kind }];
  // Only a chart's placeholder gives a hint; for a table, or when the hint is empty, the field is
  // left out.
  const hint = kind === "chart" ? chartHint(element) : "";
  return [{ id, kind, sample: true, ...(hint && { hint }) }];
}

/**
 * The label "Chart: bar" with the note "two series" gives "chart_type bar; two series". A label of
 * just "Chart" leaves only the notes.
 */
function chartHint({ label, notes }: PlaceholderElement): string {
  const type = label.replace(/^Chart:?\s*/, "");
  return [...(type ? [`chart_type ${type}`] : []), ...notes].join("; ");
}
