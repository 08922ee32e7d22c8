// Charts are often pasted into slides as pictures. The agent describes a template's large pictures, and the
// placeholders of those that are charts become chart placeholders.

import { fieldsOf, isRecord, listOf } from "../../base/fieldsOf";
import { maxBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import { frameArea, frameOverlap, SLIDE_AREA } from "../../deck/components/geometry";
import type { Slide } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { replyText } from "../pipeline/agentQuestions";
import { LEAST_BOX_MATCH } from "./similarity";
import { HORIZONTAL_BARS_NOTE } from "./visualPlaceholders";

/**
 * The question spells out this list and chartReading matches replies against it, so a type added
 * here is both offered and accepted. It still needs a case in pictureChartLabel if its name is not
 * what the chart builder should read.
 */
const PICTURE_CHART_TYPES = [
  "stackedBar",
  "stackedBar100",
  "clusteredBar",
  "barHorizontal",
  "line",
  "combo",
  "waterfall",
  "mekko",
  "donut",
  "scatter",
  "other",
] as const;

export interface PictureReading {
  /**
   * Decides what applyPictureReadings does: "chart" turns the placeholder into a chart, "other"
   * only renames it.
   */
  kind: "chart" | "other";
  /** One of `PICTURE_CHART_TYPES` for a chart, else what the agent called it. */
  label: string;
  /**
   * At most 6 notes of up to 100 characters each; empty for a picture that is no chart.
   */
  notes: string[];
  /**
   * At most 6, as lowercase #rrggbb, in the order the agent gave them.
   */
  colors: string[];
  /** Colours by their label in the chart. */
  named: Record<string, string>;
}

export interface PictureToRead {
  /** Id of the picture's placeholder. */
  id: string;
  /**
   * A PNG or JPEG data URL, the only forms that picturesToRead lets through.
   */
  src: string;
}

/**
 * One twentieth of the slide. A box of exactly this area still counts as large.
 */
const LEAST_AREA = 0.05 * SLIDE_AREA;
/** The limit of one question. */
const MOST_PICTURES = 4;

/** The pictures of `source` that belong to the template's large image placeholders, the largest first. */
export function picturesToRead(template: Slide, source: Slide): PictureToRead[] {
  // Only embedded PNG and JPEG data can go to the agent; an SVG or a linked picture is left out
  // here, before boxes are matched.
  const pictures = elementsOfKind(source.elements, "image").filter(({ src }) =>
    /^data:image\/(png|jpe?g);/.test(src),
  );
  // Elements of the master layer are left out. The filter makes a new array, so sorting by area
  // leaves the template's own element order as it was.
  return elementsOfKind(template.elements, "placeholder")
    .filter((box) => box.intent === "image" && box.layer !== "master" && frameArea(box) >= LEAST_AREA)
    .sort((a, b) => frameArea(b) - frameArea(a))
    .flatMap((box) => {
      const picture = maxBy(pictures, (other) => frameOverlap(box, other));
      // The best overlap alone is not enough: under 0.3 the picture is taken to be a different
      // part of the slide. Two boxes can get the same picture. The cut to four comes after this
      // step, so a box without a picture takes no place from a smaller one that has one.
      return picture && frameOverlap(box, picture) >= LEAST_BOX_MATCH ? { id: box.id, src: picture.src } : [];
    })
    .slice(0, MOST_PICTURES);
}

/**
 * The 1-based numbers asked for here are what parsePictureReadings turns back into positions. The
 * wording "100% stacked bars plus a line" matters too, as pictureChartLabel looks for it in the
 * notes of a combo.
 */
export function picturesQuestion(count: number): string {
  return [
    `Each of the ${count} images is a large picture pasted into a company's slides, numbered in the order given. Say what each one is.`,
    'Reply with one JSON object and nothing else: {"pictures": [{"n": 1, "class": "chart" | "photo" | "logo" | "map" | "screenshot" | "icon" | "diagram", "chart": {"type": string, "notes": string[], "colors": string[], "named": {"<legend or label text>": "#rrggbb"}}}]}',
    `chart (only when class is "chart"): type is one of ${PICTURE_CHART_TYPES.join(", ")} ("combo" = bars plus a line on a second axis, and then say the bar kind in notes: "100% stacked bars plus a line"; "stackedBar100" = every column fills to 100%; "barHorizontal" = horizontal bars; "mekko" = a marimekko: columns of DIFFERENT WIDTHS that each fill to 100% in stacked segments, the width showing the column's size, often with a segment legend or labels; never call it a bar chart, and for a mekko give notes "columns: <labels in order>" and "segments: <labels top to bottom>"). notes: short facts a chart builder needs, such as "value labels inside the segments", "legend at the bottom", "average line", "totals above the bars", "value chips above the categories". colors: the series fill colours as #rrggbb, in stack or legend order, at most 6, no greys or white. named: each legend entry or category label that has its own colour, as the text shown and its #rrggbb (e.g. {"Promoter": "#4cb28d"}), at most 8, no greys or white. Line series and their markers count (the legend entry "Average" drawn as a navy line: {"Average": "#1b2a5c"}); colour them by the line, not by the bars. For a donut with a headline number in the hole, add a note like "donut centre: 33 over N = 128".`,
  ].join("\n");
}

/** One entry for each picture; undefined if the reply has no usable one. */
export function parsePictureReadings(reply: unknown, count: number): (PictureReading | undefined)[] {
  // One slot for each picture from the start, so readings[i] belongs to pictures[i] even when the
  // agent skips some.
  const readings = Array.from<PictureReading | undefined>({ length: count });
  for (const [i, entry] of listOf(fieldsOf(reply).pictures).map(fieldsOf).entries()) {
    // An entry without a number counts by its place in the reply: a lone {"class": "chart"}
    // describes picture 1.
    const number = typeof entry.n === "number" ? Math.round(entry.n) : i + 1;
    // Numbers outside 1 to count would write beyond the slots. If two usable entries share a
    // number, the later one wins.
    if (number < 1 || number > count || typeof entry.class !== "string") continue;
    const sort = entry.class.trim().toLowerCase();
    readings[number - 1] =
      sort === "chart"
        ? chartReading(fieldsOf(entry.chart))
        : { kind: "other", label: sort.slice(0, 24) || "picture", notes: [], colors: [], named: {} };
  }
  return readings;
}

/** Returns a changed copy, and how many of the pictures were charts. */
export function applyPictureReadings(
  original: Slide,
  pictures: readonly PictureToRead[],
  readings: readonly (PictureReading | undefined)[],
): { slide: Slide; charts: number } {
  const slide = plainCopy(original);
  let charts = 0;
  for (const placeholder of elementsOfKind(slide.elements, "placeholder")) {
    // A placeholder that was not asked about gives index -1, where there is no reading, so it
    // stays as it is. This needs both lists in the same order.
    const reading = readings[pictures.findIndex(({ id }) => id === placeholder.id)];
    // The intent stays "image"; only the label tells what the picture is.
    if (reading?.kind === "other") placeholder.label = `Image: ${reading.label}`;
    if (reading?.kind !== "chart") continue;
    const { label, notes } = pictureChartLabel(reading.label, reading.notes);
    placeholder.intent = "chart";
    placeholder.label = label;
    // The placeholder's earlier notes are replaced. The advice on how to build the chart comes
    // first, then what the agent saw, then the colours.
    placeholder.notes = [
      ...notes,
      ...reading.notes,
      ...colourNotes(reading),
      "the source shows this chart as a picture",
    ];
    charts++;
  }
  return { slide, charts };
}

/** The chart type that draws what the picture shows, with what else is needed for that. */
function pictureChartLabel(type: string, notes: readonly string[]): { label: string; notes: string[] } {
  switch (type) {
    case "combo":
      // A combo has no chart label of its own, so its bars choose the label and a note asks for
      // the line. "100% stacked bars plus a line" gives stackedBar100; "stacked bars plus a line"
      // lacks the 100% and gives clusteredBar.
      return notes.some((note) => /100\s*%\s*stack/i.test(note))
        ? {
            label: "Chart: stackedBar100",
            notes: ["combo: 100% stacked bars plus a line on a secondary axis (line_series)"],
          }
        : {
            label: "Chart: clusteredBar",
            notes: ["combo: bars plus a line on a secondary axis (line_series)"],
          };
    // Drawn as a clusteredBar, with a note that carries the direction.
    case "barHorizontal":
      return { label: "Chart: clusteredBar", notes: [HORIZONTAL_BARS_NOTE] };
    case "mekko":
      return {
        label: "Chart: mekko",
        notes: [
          "mekko: table categories = the columns, series = the segments stacked to 100%; each column's width is the sum of its values, so give the real column sizes",
        ],
      };
    default:
      // "waterfall" becomes "Chart: waterfall", while "other" leaves a bare "Chart" that names no
      // type.
      return { label: type === "other" ? "Chart" : `Chart: ${type}`, notes: [] };
  }
}

function chartReading({ type, notes, colors, named }: Record<string, unknown>): PictureReading {
  // The first 8 entries are taken before they are checked, so an unusable one still uses up a
  // place.
  const pairs = Object.entries(isRecord(named) ? named : {})
    .slice(0, 8)
    .flatMap(([text, value]) => {
      const [label, [color]] = [text.trim(), hexColors(value)];
      // Labels with "=" or "," are dropped because colourNotes uses these signs as separators, and
      // an empty label fails the same test. Labels that become equal when cut to 40 characters end
      // as one entry with the last colour.
      return color && /^[^=,]+$/.test(label) ? [[label.slice(0, 40), color] as const] : [];
    });
  return {
    kind: "chart",
    label: PICTURE_CHART_TYPES.find((known) => known === type) ?? "other",
    notes: listOf(notes)
      .map((note) => replyText(note).slice(0, 100))
      .filter((note) => note !== "")
      .slice(0, 6),
    colors: listOf(colors).flatMap(hexColors).slice(0, 6),
    named: Object.fromEntries(pairs),
  };
}

/**
 * Finds each colour in a text, so "#AA2200, #0044CC" gives two, in lowercase. Short forms such as
 * "#abc" are not found, and text without a colour gives an empty list.
 */
function hexColors(value: unknown): string[] {
  return (
    replyText(value)
      .toLowerCase()
      .match(/#[0-9a-f]{6}/g) ?? []
  );
}

/** `looks/pictureColors` reads these notes back. */
function colourNotes({ colors, named }: PictureReading): string[] {
  // Joined with ", " below, so that two entries read "Promoter=#4cb28d, Average=#1b2a5c". A kind
  // of colour that is missing adds no note at all.
  const pairs = Object.entries(named).map(([label, color]) => `${label}=${color}`);
  return [
    ...(colors.length > 0 ? [`series colours ${colors.join(" ")}`] : []),
    ...(pairs.length > 0 ? [`named colours ${pairs.join(", ")}`] : []),
  ];
}
