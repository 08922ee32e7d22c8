// A candidate as the judge and the agent see it. They get no picture, so the record spells out how it is built.

import { maxBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import type { Point } from "../../base/rect";
import { roundToStep } from "../../base/roundToStep";
import { textStyleOf } from "../../deck/components/elementWords";
import {
  center,
  frameArea,
  inReadingOrder,
  roundedFrame,
  SLIDE_AREA,
  sharedArea,
} from "../../deck/components/geometry";
import type { Repeat } from "../../deck/components/repeats";
import {
  type Frame,
  type ShapeElement,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type SlideElement,
} from "../../deck/model/schemas";
import { isTitleText, plainText } from "../chrome/chromeTraits";
import {
  elementFontSize,
  firstText,
  hasOutline,
  isBoldText,
  isHairlineRule,
  paintKey,
  rotatedBounds,
  rotationOf,
} from "./elementTraits";
import type { ComponentCandidate } from "./findCandidates";
import { AXES } from "./groupings";

export type Description = Record<string, unknown>;

/**
 * The cut comes after all listed elements have been compared with each other. With 30 of them, 24
 * are described and `moreElements` is 6.
 */
const MAX_DESCRIBED_ELEMENTS = 24;
const LONGEST_TEXT = 60;

/** `slides` is the number of slides that its class is on. */
export function describeCandidate(candidate: ComponentCandidate, slides: number): Description {
  const { title, box, els, rep } = candidate;
  // `members[0]` rather than `item.elements`: those are measured from the item's corner, while
  // `describeElements` subtracts the corner of the whole candidate and so needs places on the
  // slide. The order made here also fixes the indices `i` that elements use to refer to each
  // other.
  const listed = rep ? inReadingOrder([...rep.rest, ...rep.members[0]]) : els;
  const { x, y } = center(box);
  return plainCopy({
    slideTitle: title.slice(0, 90),
    position: {
      horizontal: thirdOf(x, SLIDE_WIDTH, ["left", "centre", "right"]),
      vertical: thirdOf(y, SLIDE_HEIGHT, ["top", "middle", "bottom"]),
      shareOfSlideArea: `${Math.round((100 * frameArea(box)) / SLIDE_AREA)}%`,
    },
    size: { w: Math.round(box.w), h: Math.round(box.h) },
    slidesWithCongruentCandidate: slides,
    elementCount: els.length,
    repeats: rep ? describeRepeat(rep) : undefined,
    relativeToTitle: relativeToTitle(candidate),
    elements: describeElements(listed, box).slice(0, MAX_DESCRIBED_ELEMENTS),
    moreElements: Math.max(0, listed.length - MAX_DESCRIBED_ELEMENTS) || undefined,
  });
}

export function describeCandidateElement(element: SlideElement, origin: Point): Description {
  const bounds = rotatedBounds(element);
  // Quarter turns are left out because the upright bounds already show them. A rotation of -330 is
  // reported as 30, one of 450 not at all.
  const rotation = rotationOf(element);
  return plainCopy({
    kind: element.kind === "image" ? "picture" : element.kind,
    ...roundedFrame({ ...bounds, x: bounds.x - origin.x, y: bounds.y - origin.y }),
    rotation: rotation % 90 === 0 ? undefined : Math.round(rotation),
    ...(element.kind === "shape" && describeShape(element, bounds)),
    icon: element.kind === "icon" ? element.iconId : undefined,
    ...describeText(element),
  });
}

function thirdOf(position: number, length: number, [first, middle, last]: readonly string[]): string {
  // Both borders belong to the middle: with a length of 900, the positions 300 and 600 are in the
  // middle third.
  if (position < length / 3) return first;
  return position > (2 * length) / 3 ? last : middle;
}

function describeRepeat({ axis, count, members, pitch }: Repeat): Description {
  // As the elements of just one item are listed, the texts of up to eight items, 30 characters
  // each, show how the items differ.
  return {
    axis: axis === "x" ? "row" : "column",
    items: count,
    elementsPerItem: members[0].length,
    itemPitch: Math.round(pitch),
    itemTexts: members.slice(0, 8).map((item) => firstText(item).slice(0, 30)),
    note: "`elements` lists the part outside the repeat plus the first item once",
  };
}

function relativeToTitle({ slide, box }: ComponentCandidate): string | undefined {
  // A title on the master layer is passed over, so the position is told relative to a title of the
  // slide itself.
  const title = slide.elements.find((element) => isTitleText(element) && element.layer !== "master");
  if (!title) return undefined;
  const above = title.y - (box.y + box.h);
  // An overlap of up to 4 points still counts as above or below, and then the clearance is
  // negative or zero. For a title from y 40 to 100 and a candidate from 150 to 270, this is 40 -
  // 270 = -230, so the next test decides: 150 - 100 gives "below the title, 50pt clear".
  if (above >= -4) return `above the title, ${Math.round(above)}pt clear`;
  const below = box.y - (title.y + title.h);
  return below >= -4 ? `below the title, ${Math.round(below)}pt clear` : "beside or overlapping the title";
}

function describeElements(elements: readonly SlideElement[], origin: Point): Description[] {
  const placed = elements.map((element, i) => ({
    i,
    box: rotatedBounds(element),
    isRule: isHairlineRule(element),
  }));
  return placed.map(({ i, box, isRule }) => {
    const area = frameArea(box);
    // Containers must be strictly larger, which rules out the element itself and twins of its
    // size, and must hold at least 80% of it. Of several, the smallest is reported below, so a
    // label on a card on a panel refers to the card.
    const around = placed.filter(
      (other) => frameArea(other.box) > area && sharedArea(box, other.box) >= 0.8 * area,
    );
    const length = Math.round(Math.max(box.w, box.h));
    // A rule gets its direction and length; other elements get the index of the first rule they
    // are centred on. A rule therefore never refers to itself.
    return {
      i,
      ...describeCandidateElement(elements[i], origin),
      insideElement: maxBy(around, (other) => -frameArea(other.box))?.i,
      ...(isRule
        ? { line: `${box.h > box.w ? "vertical" : "horizontal"}, ${length}pt long` }
        : { centredOnLineElement: placed.find((other) => other.isRule && isCentredOn(box, other.box))?.i }),
    };
  });
}

function isCentredOn(box: Frame, rule: Frame): boolean {
  // The longer side tells which way the rule runs. Across it, the middles may differ by 3 points;
  // along it, the box may stick out by 2 at either end.
  const axis = rule.h > rule.w ? "y" : "x";
  const { length, cross } = AXES[axis];
  return (
    Math.abs(center(box)[cross] - center(rule)[cross]) <= 3 &&
    box[axis] >= rule[axis] - 2 &&
    box[axis] + box[length] <= rule[axis] + rule[length] + 2
  );
}

function describeShape(shape: ShapeElement, { w, h }: Frame): Description {
  const { radius, dash } = shape;
  const lineEnds = [shape.headEnd, shape.tailEnd].filter(Boolean);
  // Rounding is told as a share of the largest possible radius, so it doesn't depend on size: in
  // bounds of 100 by 40, a radius of 10 gives 10 / 20 = 0.5. Larger radii are capped at 1, and the
  // check of `halfSide` prevents a division by zero.
  const halfSide = Math.min(w, h) / 2;
  const isRounded = shape.shape === "roundRect" && radius && halfSide > 0;
  return {
    shape: shape.path ? "custom path" : shape.shape,
    fill: colourText(shape.fill),
    stroke: hasOutline(shape)
      ? `${colourText(shape.stroke)} ${roundToStep(shape.strokeWidth, 0.1)}pt${dash ? " dashed" : ""}`
      : undefined,
    lineEnds: lineEnds.length > 0 ? lineEnds : undefined,
    rounded: isRounded ? roundToStep(Math.min(1, radius / halfSide), 0.01) : undefined,
  };
}

function describeText(element: SlideElement): Description {
  const text = plainText(element);
  // Without text, the style says nothing visible, so size, weight and colour are left out as well.
  if (text === "") return {};
  const isCut = text.length > LONGEST_TEXT;
  const color = textStyleOf(element)?.color;
  // The three dots count towards the limit: a text of 61 characters keeps 57, and `textChars` then
  // gives the full length. A font size of 0 means none is known and is omitted.
  return {
    text: isCut ? `${text.slice(0, LONGEST_TEXT - 3)}...` : text,
    textChars: isCut ? text.length : undefined,
    textSize: Math.round(elementFontSize(element)) || undefined,
    bold: isBoldText(element) || undefined,
    textColor: color ? colourText(color) : undefined,
    textRole: element.kind === "text" ? element.role : undefined,
  };
}

function colourText(color: string): string {
  // An explicit "none" tells the judge that a shape has no fill, where an empty string could be
  // overlooked.
  return paintKey(color) || "none";
}
