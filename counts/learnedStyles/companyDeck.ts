// A company's presentation. Each entry of `SLIDES` draws a kind of slide.
import type { Random } from "../../gallery/sweep/random";
import type { CompanyLook } from "./companyLook";
import {
  chartFrame,
  chartXml,
  type Frame,
  type Ink,
  levelXml,
  placeholder,
  presentationFile,
  shape,
  table,
  textBox,
} from "./presentation";

const TITLES = [
  "Revenue grew by 12% in the past year",
  "The new plant needs a decision before summer",
  "The northern region stays below the plan for the third quarter",
  "The spare parts business carries most of the margin",
  "Energy will cost less from next year on",
  "The order book has doubled since 2022",
  "Staff turnover recovered after a weak start",
];
const POINTS = [
  "Two large customers have renewed their contracts",
  "The south held its share",
  "New depots opened on time",
  "Raw material prices rose again in spring",
  "Delivery takes four days in place of nine",
  "Complaints fell to the lowest level since 2019",
  "The pilot in Leeds convinced all seven branches",
  "Overtime is down by a third",
  "Every second order now comes in online",
  "Returns cost more than the whole advertising budget",
];
const PROSE = [
  "The market has been growing for six years in a row, and there is no sign that it will stop soon.",
  "We suggest keeping both sites open until the new line has run for a full quarter without interruption.",
  "Most of the savings come from fewer transports between the two warehouses, the rest from lower rents.",
  "After the move, all teams will work on one floor, which shortens the way from an idea to a sample.",
];
const REGIONS = ["North", "South", "Export", "Online", "Service"];
/** PowerPoint's theme, under a look that is kept elsewhere. */
const OFFICE = {
  fonts: ["Calibri Light", "Calibri"],
  colors: { dk1: "000000", lt1: "FFFFFF", dk2: "44546A", lt2: "E7E6E6" },
  accents: ["4472C4", "ED7D31", "A5A5A5", "FFC000", "5B9BD5", "70AD47"],
} as const;
/** PowerPoint's "Medium Style 2" and "No Style, Table Grid". */
const MEDIUM_STYLE = "5C22544A-7EE6-4342-B048-85BDC9FD1C3A";
const PLAIN_GRID = "5940675A-B579-460E-94D1-54222C63F5DA";
const LAYOUTS = ["title", "obj", "twoObj", "titleOnly"] as const;

interface DrawnSlide {
  layout: (typeof LAYOUTS)[number];
  shapes: string[];
  chart?: string;
}

export interface Company {
  file: Uint8Array<ArrayBuffer>;
  look: CompanyLook;
  /** Of slides, in their order. */
  kinds: string[];
  /** The sizes of running text, and of captions. */
  textSizes: number[];
  /** Of tables. */
  headFill?: string;
}

export function inventedCompany(look: CompanyLook, random: Random): Company {
  const pen = penOf(look, random);
  const { accents, fonts, ink, ground, isDark } = look;
  const kinds = ["text", "chart", "text"];
  while (kinds.length < look.slideCount - 1) kinds.push(random.pick(Object.keys(SLIDES)));
  const slides = kinds.map((kind) => {
    const { layout, shapes, chart } = SLIDES[kind](pen);
    const all = [titled(pen), ...shapes, ...footers(pen)].join("");
    return { layout: LAYOUTS.indexOf(layout), shapes: all, chart };
  });
  const cover = [
    placeholder("ctrTitle", 0, ["Annual review"], { ink: pen.byHand(pen.inks.cover) }),
    placeholder("subTitle", 1, ["Board meeting, March 2026"], { ink: pen.byHand(pen.inks.coverLine) }),
  ];

  const isInTheme = look.kept === "theme";
  const [dk1, lt1] = isDark ? [ground, ink] : [ink, ground];
  const own = { dk1, lt1, dk2: accents[0], lt2: isDark ? look.muted : "EEEEEE" };
  const themeAccents = (isInTheme ? accents : OFFICE.accents).map((color, i) => [`accent${i + 1}`, color]);
  const file = presentationFile({
    width: look.width,
    colors: { ...(isInTheme ? own : OFFICE.colors), ...Object.fromEntries(themeAccents) },
    fonts: isInTheme ? fonts : OFFICE.fonts,
    isInverted: isInTheme && isDark,
    ...sheets(pen),
    slides: [{ layout: 0, shapes: cover.join("") }, ...slides],
  });
  return { file, look, kinds, textSizes: [...pen.textSizes], headFill: tableLook(pen).headFill };
}

type Pen = ReturnType<typeof penOf>;

/** The look as texts have it in the file, with a note of each size that is used. */
function penOf(look: CompanyLook, random: Random) {
  const { accents, ink, fonts, kept, bodySize, titleSize, isTitleBold: bold } = look;
  const isInTheme = kept === "theme";
  const ref = (color: string) => {
    if (!isInTheme) return color;
    return accents.includes(color) ? `accent${accents.indexOf(color) + 1}` : color === ink ? "tx1" : color;
  };
  const [heading, body] = isInTheme ? ["+mj-lt", "+mn-lt"] : fonts;
  const font = isInTheme ? undefined : body;
  const coverColor = ref(look.coverGround ? look.onAccent : look.titleColor);
  const inks = {
    title: { size: titleSize, bold, color: ref(look.titleColor), font: heading },
    cover: { size: titleSize + 12, bold, color: coverColor, font: heading },
    coverLine: { size: 20, color: coverColor, font: body },
    body: { size: bodySize, color: ref(ink), font: body },
    small: { size: look.smallSize, color: look.muted, font },
    onAccent: { size: 16, bold: true, color: look.onAccent, font },
  };
  const left = look.decoration === "left band" ? 56 : 48;
  const width = 960 - 2 * left;
  const halves: Frame[] = [
    [left, 118, 424 - left, 360],
    [500, 118, 460 - left, 360],
  ];
  const textSizes = new Set<number>();
  const prose = (count: number) => Array.from({ length: count }, () => random.pick(PROSE));
  return {
    look,
    random,
    inks,
    ref,
    left,
    width,
    bodyFrame: [left, 118, width, 360] as Frame,
    halves,
    halfSize: bodySize > 16 ? bodySize - 2 : bodySize,
    textSizes,
    byHand: (own: Ink): Ink => (kept === "hand" ? own : {}),
    caption(frame: Frame, text: string, own: Ink & { size: number }) {
      textSizes.add(own.size);
      return textBox(frame, [text], own);
    },
    /** A placeholder's text. `size` is written only where the layout has another one. */
    written(idx: number, count: number, size: number, isUsualSize = true) {
      textSizes.add(size);
      const own = isUsualSize ? {} : { size };
      const texts = look.writes === "paragraphs" ? prose(2) : random.some(POINTS, count);
      const bullet = look.writes === "paragraphs" && kept === "hand" ? false : undefined;
      return placeholder("", idx, texts, { ink: kept === "hand" ? { ...inks.body, size, bullet } : own });
    },
    /** A text box. New ones have 18 points, in the font and the colour of the theme. */
    boxed(frame: Frame, isList: boolean, size: number) {
      textSizes.add(size);
      const own = isInTheme ? { size: size === 18 ? undefined : size } : { ...inks.body, size };
      return textBox(frame, isList ? random.some(POINTS, 4) : prose(3), { ...own, bullet: isList && "•" });
    },
  };
}

function titled(pen: Pen): string {
  const { look, inks, random, left, width } = pen;
  const title = random.pick(TITLES);
  // Long titles are often made smaller by hand.
  const smaller = look.variesSizes && title.length > 46 ? { size: look.titleSize - 4 } : {};
  const drawn = placeholder("title", 0, [title], { ink: { ...pen.byHand(inks.title), ...smaller } });
  const line = { ...inks.body, size: Math.min(16, look.bodySize), color: inks.title.color };
  return look.hasSubtitles ? drawn + pen.caption([left, 88, width, 26], "What we know today", line) : drawn;
}

const footers = ({ look }: Pen) => [
  look.nameAt === "footer" ? placeholder("ftr", 3, [`${look.name} annual review`]) : "",
  look.hasNumbers ? placeholder("sldNum", 4, ["1"]) : "",
];

const sources = ({ look, inks, left }: Pen) => [
  look.hasSources ? textBox([left, 478, 500, 18], ["Source: company data, 2025"], inks.small) : "",
  look.hasNotes ? textBox([left, 464, 500, 18], ["Figures before tax and one-off effects"], inks.small) : "",
];

const SLIDES: Record<string, (pen: Pen) => DrawnSlide> = {
  text(pen) {
    const { look, random } = pen;
    if (look.writes === "boxes")
      return { layout: "titleOnly", shapes: [pen.boxed(pen.bodyFrame, random.chance(0.5), look.bodySize)] };
    const size = look.bodySize + (look.variesSizes ? random.pick([-2, 0, 0, 2]) : 0);
    return { layout: "obj", shapes: [pen.written(1, random.whole(3, 6), size, size === look.bodySize)] };
  },
  "two texts"(pen) {
    const { look, halves, halfSize } = pen;
    return look.writes === "boxes"
      ? { layout: "titleOnly", shapes: halves.map((frame) => pen.boxed(frame, false, halfSize)) }
      : { layout: "twoObj", shapes: [1, 2].map((idx) => pen.written(idx, 4, halfSize)) };
  },
  chart: (pen) => ({ layout: "titleOnly", ...charted(pen, [pen.left, 126, pen.width, 290]) }),
  "chart with comments"(pen) {
    const { look, halves, halfSize } = pen;
    const { shapes, chart } = charted(pen, halves[0]);
    return look.writes === "boxes" || look.writes === "mixed"
      ? { layout: "titleOnly", shapes: [...shapes, pen.boxed(halves[1], true, halfSize)], chart }
      : { layout: "twoObj", shapes: [...shapes, pen.written(2, 3, halfSize)], chart };
  },
  table(pen) {
    const { left, width, random } = pen;
    const figures = () => [1, 2, 3].map(() => `${random.whole(10, 90)}`);
    const rows = [["", "2024", "2025", "2026"], ...REGIONS.map((name) => [name, ...figures()])];
    const drawn = table([left, 130, width, 34 * rows.length], rows, tableLook(pen));
    return { layout: "titleOnly", shapes: [drawn, ...sources(pen)] };
  },
  steps(pen) {
    const { look, inks, ref, random } = pen;
    const shapes = columns(pen, 4).flatMap(([x, y, w]) => [
      shape([x, y, w, 70], ref(look.accents[0]), ["Deliver"], inks.onAccent),
      pen.caption([x, y + 90, w, 120], random.pick(POINTS), { ...inks.body, size: 12 }),
    ]);
    return { layout: "titleOnly", shapes };
  },
  "key figures"(pen) {
    const { look, inks, ref, random } = pen;
    const figure: Ink = { ...inks.title, size: 48, bold: true, color: ref(look.accents[0]), align: "ctr" };
    const shapes = columns(pen, 3).flatMap(([x, y, w]) => [
      textBox([x, y, w, 70], [`${random.whole(10, 95)}%`], figure),
      pen.caption([x, y + 80, w, 60], random.pick(POINTS), { ...inks.body, size: 14, align: "ctr" }),
    ]);
    return { layout: "titleOnly", shapes };
  },
  cards(pen) {
    const { look, inks, random } = pen;
    const line = look.cardFill === "FFFFFF" ? look.muted : undefined;
    const shapes = columns(pen, 3).map((frame) => {
      const lines = [{ text: "Support", bold: true, color: inks.title.color }, ...random.some(POINTS, 2)];
      return shape(frame, look.cardFill, lines, { ...inks.body, size: 14, align: "l" }, line);
    });
    return { layout: "titleOnly", shapes };
  },
};

const columns = ({ left, width }: Pen, count: number) =>
  Array.from(
    { length: count },
    (_, i): Frame => [left + (i * (width + 16)) / count, 150, width / count - 16, 220],
  );

function charted(pen: Pen, frame: Frame): Pick<DrawnSlide, "shapes" | "chart"> {
  const { look, inks, random, ref } = pen;
  const kind = random.pick(look.chartKinds);
  const categories =
    kind === "doughnut" ? REGIONS.slice(0, look.seriesCount + 1) : ["2022", "2023", "2024", "2025"];
  const names = REGIONS.slice(0, kind === "doughnut" || kind === "focus" ? 1 : look.seriesCount);
  const rows = names.map((name) => ({ name, values: categories.map(() => random.whole(5, 60)) }));
  const ink = { size: look.chartSize, color: inks.body.color };
  const colors = look.accents.map(ref);
  const chart = chartXml({ kind, categories, rows, colors, ink, hasLabels: random.chance(0.7) });
  const [x, y, w] = frame;
  const heading = { ...inks.body, size: 12, bold: true };
  const headings = look.hasChartHeadings
    ? [pen.caption([x, y - 22, w, 22], "Revenue in EUR m", heading)]
    : [];
  return { shapes: [chartFrame(frame), ...headings, ...sources(pen)], chart };
}

function tableLook({ look, inks, ref }: Pen) {
  const { accents, muted, onAccent, kept, isDark } = look;
  // A new table has 18 points.
  const size = look.tableSize === 18 ? undefined : look.tableSize;
  const cell = { ...inks.body, size };
  const body = { ...cell, rule: muted };
  const head = { ...cell, bold: true };
  const [headFill] = accents;
  if (look.tables === "ruled") return { head: { ...head, rule: ref(headFill) }, body };
  // PowerPoint's own table styles take the theme's colours, which nobody would leave there beside others.
  if (look.tables === "style" && kept === "theme" && !isDark)
    return { styleId: MEDIUM_STYLE, head: { size }, body: { size }, headFill };
  return { styleId: PLAIN_GRID, head: { ...head, color: onAccent, fill: ref(headFill) }, body, headFill };
}

/** The master and the layouts. Where people format by hand, these are still as PowerPoint made them. */
function sheets(pen: Pen) {
  const { look, inks, ref, left, width, bodyFrame, halves, halfSize } = pen;
  const isByHand = look.kept === "hand";
  const bands: Record<string, [Frame, string]> = {
    "left band": [[0, 0, 18, 540], look.accents[0]],
    "top band": [[0, 0, 960, 26], look.accents[0]],
    "bottom band": [[0, 528, 960, 12], look.accents[1]],
    line: [[left, 100, width, 1.5], look.accents[0]],
  };
  const [band, color] = bands[look.decoration] ?? [];
  const levels = (ink: Ink & { size: number }) =>
    [0, 1].map((level) => levelXml(level, { ...ink, size: ink.size - 2 * level })).join("");
  const small = (align: Ink["align"]) => levelXml(0, { ...inks.small, align });
  const master = [
    band ? shape(band, ref(color)) : "",
    look.nameAt === "master" ? textBox([left, 500, 300, 20], [`© ${look.name} 2026`], inks.small) : "",
    look.hasLegalLine ? textBox([560, 500, 240, 20], ["Confidential, for internal use"], inks.small) : "",
    placeholder("title", 0, ["Title"], { frame: [left, 30, width, 62] }),
    placeholder("body", 1, ["Text"], { frame: bodyFrame }),
    placeholder("ftr", 3, [""], { frame: [318, 500, 324, 20], levels: small("ctr") }),
    placeholder("sldNum", 4, ["‹#›"], { frame: [800, 500, 112, 20], levels: small("r") }),
  ];
  const title = placeholder("title", 0, ["Title"]);
  const half = isByHand ? "" : levels({ size: halfSize });
  const layouts: Record<(typeof LAYOUTS)[number], string[]> = {
    title: [
      placeholder("ctrTitle", 0, ["Title"], { frame: [96, 170, 768, 110], levels: levelXml(0, inks.cover) }),
      placeholder("subTitle", 1, ["Line"], {
        frame: [96, 290, 768, 60],
        levels: levelXml(0, inks.coverLine),
      }),
    ],
    obj: [title, placeholder("", 1, ["Text"]), ...footers(pen)],
    twoObj: [
      title,
      ...halves.map((frame, i) => placeholder("", i + 1, ["Text"], { frame, levels: half })),
      ...footers(pen),
    ],
    titleOnly: [title, ...footers(pen)],
  };
  return {
    master: {
      shapes: master.join(""),
      ground: look.kept === "theme" ? "bg1" : look.ground,
      titleLevels: levelXml(0, isByHand ? { size: 44, color: "tx1", font: "+mj-lt" } : inks.title),
      bodyLevels: isByHand
        ? levels({ size: 28, color: "tx1", font: "+mn-lt", bullet: "•" })
        : levels({ ...inks.body, bullet: look.writes !== "paragraphs" && look.bullet }),
    },
    layouts: LAYOUTS.map((type) => ({
      type,
      shapes: layouts[type].join(""),
      ground: type === "title" && look.coverGround ? ref(look.coverGround) : undefined,
    })),
  };
}
