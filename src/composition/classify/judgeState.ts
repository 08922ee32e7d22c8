// A slide in few words, for a judge that can't see it.

import { clamp } from "../../base/clamp";
import { unlessEmpty } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import { collapseSpaces, cutText } from "../../base/words";
import { byTopThenLeft } from "../../deck/components/geometry";
import {
  type Frame,
  type ShapeElement,
  SLIDE_HEIGHT,
  SLIDE_WIDTH,
  type SlideElement,
  type TextElement,
} from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import {
  type SlideContent,
  type SlideDescription,
  slideBackgroundTone,
  slideContent,
  wordsIn,
} from "./describeSlide";

const BRIEF = { texts: 14, textLength: 60, shapeTexts: 10, shapeTextLength: 40 };
const FULL = { texts: 40, textLength: 120, shapeTexts: 24, shapeTextLength: 80 };

/** `previous` and `next` are its neighbours in its deck. Members without a value are left out. */
export function judgeState(
  record: SlideDescription,
  previous?: SlideDescription,
  next?: SlideDescription,
  full = false,
): Record<string, unknown> {
  // A `deckSlides` of 0 means that the length isn't known, so `of` and `last` are left out instead
  // of claiming a wrong end.
  const { slide, theme, index, deckSlides, title } = record;
  const content = slideContent(slide);
  const { texts, labelledShapes, shapes, charts, tables, pictures } = content;
  // The lists below are sorted before they are cut to these limits, so what gets lost is what
  // stands last on the slide.
  const limits = full ? FULL : BRIEF;
  // `pictureShare` is a rounded percentage, 0.347 giving 35. Overlapping pictures are simply added
  // up, so it can pass 100.
  return plainCopy({
    position: {
      number: index + 1,
      of: deckSlides || undefined,
      first: index === 0,
      last: deckSlides ? index === deckSlides - 1 : undefined,
    },
    layout: slide.layoutName,
    title: title || undefined,
    background: slideBackgroundTone(slide, theme),
    counts: countsOf(content),
    shapeKinds: shapes.length > 0 ? shapeCounts(shapes) : undefined,
    charts: unlessEmpty(charts.map((chart) => `${chart.spec.type} ${frameText(chart)}`)),
    tables: unlessEmpty(
      tables.map((table) => `${table.rows.length}x${table.rows[0]?.length ?? 0} ${frameText(table)}`),
    ),
    pictures: unlessEmpty(pictures.slice(0, 8).map((picture) => `picture ${frameText(picture)}`)),
    pictureShare: pictures.length > 0 ? Math.round(content.pictureShare * 100) : undefined,
    text: texts
      .toSorted(byTopThenLeft)
      .slice(0, limits.texts)
      .map((text) => textLine(text, limits.textLength)),
    shapeText: unlessEmpty(
      labelledShapes
        .toSorted(byTopThenLeft)
        .slice(0, limits.shapeTexts)
        .map((shape) => `${frameText(shape)} ${shape.shape} ${shortText(shape, limits.shapeTextLength)}`),
    ),
    prevTitle: previous?.title ? cutText(previous.title, 60) : undefined,
    nextTitle: next?.title ? cutText(next.title, 60) : undefined,
    shapes: full ? shapeLines(shapes) : undefined,
  });
}

function countsOf({
  texts,
  labelledShapes,
  shapes,
  charts,
  tables,
  pictures,
  icons,
  placeholders,
}: SlideContent) {
  // These count the whole content, even what the limits cut from the lists, so the judge can tell
  // a full slide from its sample. `shapes` includes lines, `labelledShapes` doesn't.
  return {
    text: texts.length,
    labelledShapes: labelledShapes.length,
    words: wordsIn([...texts, ...labelledShapes]),
    shapes: shapes.length,
    charts: charts.length,
    tables: tables.length,
    pictures: pictures.length,
    icons: icons.length,
    placeholders: placeholders.length,
  };
}

function shapeCounts(shapes: readonly ShapeElement[]): Record<string, number> {
  const counts: Record<string, number> = {};
  // The first shape of a sort starts from 0, so three lines give `{ line: 3 }`.
  for (const { shape } of shapes) counts[shape] = (counts[shape] ?? 0) + 1;
  return counts;
}

/** "left-right,top-bottom" in percent of the slide. */
function frameText({ x, y, w, h }: Frame): string {
  // A frame from a quarter to three quarters of the width gives "25-75". One that starts a tenth
  // of the width left of the slide and ends at 40% is clamped to "0-40".
  const span = (start: number, length: number, whole: number) =>
    [start, start + length].map((edge) => clamp(Math.round((100 * edge) / whole), 0, 100)).join("-");
  return `${span(x, w, SLIDE_WIDTH)},${span(y, h, SLIDE_HEIGHT)}`;
}

function textLine(text: TextElement, length: number): string {
  // A text without a weight counts as 400 and so isn't bold. Size 18.4 with weight 700 gives "18pt
  // bold "; without a size and a weight nothing is added.
  const { fontSize, fontWeight = 400 } = text.style;
  const look = `${fontSize ? `${Math.round(fontSize)}pt ` : ""}${fontWeight >= 600 ? "bold " : ""}`;
  return `${frameText(text)} ${look}${shortText(text, length)}`;
}

function shapeLines(shapes: readonly ShapeElement[]): string[] {
  // Lines are dropped before the cut to 24, so they take no places from other shapes. An
  // unlabelled shape has nothing after its frame, hence the `trimEnd`.
  return shapes
    .filter(({ shape }) => shape !== "line")
    .slice(0, 24)
    .map((shape) => `${shape.shape} ${frameText(shape)} ${shortText(shape, 30)}`.trimEnd());
}

function shortText(element: SlideElement, length: number): string {
  // Collapsing first keeps line breaks and runs of spaces from using up the length.
  return cutText(collapseSpaces(elementPlainText(element)), length);
}
