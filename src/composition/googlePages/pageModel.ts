// Google Slides pages as the web service keeps them: layouts, components and library slides. This file parses them,
// `pageElements` turns them into deck elements and `pageText` lists their text. Lengths are in EMU.
import * as z from "zod";
import { fieldsOf } from "../../base/fieldsOf";

const number = (fallback: number) => z.number().default(fallback);
const text = z.string().nullish();

const color = z.object({
  rgbColor: z.object({ red: number(0), green: number(0), blue: number(0) }).nullish(),
  themeColor: text,
});
const fill = z.object({
  propertyState: text,
  solidFill: z.object({ color: color.nullish(), alpha: number(1) }).nullish(),
});
const dimension = z.object({ magnitude: z.number().nullish(), unit: text });

const runStyle = z.object({
  fontSize: dimension.nullish(),
  bold: z.boolean().nullish(),
  italic: z.boolean().nullish(),
  fontFamily: text,
  foregroundColor: z.object({ opaqueColor: color.nullish() }).nullish(),
});
const shapeText = z.object({
  text,
  runs: z.array(z.object({ style: runStyle.nullish() })).nullish(),
  paragraphs: z.array(z.object({ style: z.object({ alignment: text }).nullish() })).nullish(),
});

const placed = {
  id: z.string().default(""),
  transform: z
    .object({
      scaleX: number(0),
      scaleY: number(0),
      shearX: number(0),
      shearY: number(0),
      translateX: number(0),
      translateY: number(0),
    })
    .prefault({ scaleX: 1, scaleY: 1 }),
  size: z.object({ width: number(0), height: number(0) }).prefault({}),
};

const pageObject = z.discriminatedUnion("kind", [
  z.object({
    kind: z.literal("shape"),
    ...placed,
    shapeType: text,
    role: text,
    shapeProperties: z
      .object({
        shapeBackgroundFill: fill.nullish(),
        outline: z.object({ outlineFill: fill.nullish(), weight: dimension.nullish() }).nullish(),
        contentAlignment: text,
      })
      .nullish(),
    text: shapeText.nullish(),
  }),
  z.object({
    kind: z.literal("line"),
    ...placed,
    lineProperties: z
      .object({ lineFill: fill.nullish(), weight: dimension.nullish(), endArrow: text })
      .nullish(),
  }),
  z.object({
    kind: z.literal("table"),
    ...placed,
    rows: z.int().min(1),
    columns: z.int().min(1),
    cells: z
      .array(z.object({ row: number(0), col: number(0), text: z.object({ text }).nullish() }))
      .default([]),
    columnWidths: z.array(z.number()).nullish(),
    minRowHeights: z.array(z.number()).nullish(),
  }),
  z.object({
    kind: z.literal("image"),
    ...placed,
    alt: z.object({ title: text, description: text }).nullish(),
  }),
  z.object({ kind: z.literal("chart"), ...placed, remoteChartId: text, text }),
  z.object({ kind: z.literal("icon"), ...placed, iconAlt: text }),
]);

const pageObjects = z.array(z.unknown()).transform(readObjects);

const slidesPage = z.object({
  page: z.object({ widthEmu: z.number().positive(), heightEmu: z.number().positive() }),
  elements: pageObjects,
  backgroundFill: fill.nullish(),
  library: z.object({ notes: text }).nullish(),
});

const componentModel = z.object({
  width: z.number().min(0),
  height: z.number().min(0),
  elements: pageObjects,
});

/** Groups are replaced by their children, whose transforms are relative to the page already. */
export type SlidesPage = z.infer<typeof slidesPage>;
export type ComponentModel = z.infer<typeof componentModel>;
export type PageObject<Kind = unknown> = Extract<z.infer<typeof pageObject>, { kind: Kind }>;
export type PageColor = z.infer<typeof color>;
export type PageFill = z.infer<typeof fill>;
export type PageDimension = z.infer<typeof dimension>;

/** Returns undefined for a value that is no page. Objects of other kinds, and unreadable ones, are left out. */
export function parseSlidesPage(value: unknown): SlidesPage | undefined {
  return slidesPage.safeParse(value).data;
}

export function parseComponentModel(value: unknown): ComponentModel | undefined {
  return componentModel.safeParse(value).data;
}

/** The hosted charts to fetch for a page, each once, in order of appearance. */
export function pageChartIds({ elements }: SlidesPage): string[] {
  const ids = elements.flatMap((object) => (object.kind === "chart" && object.remoteChartId) || []);
  return [...new Set(ids)];
}

/** The table's texts by row and column, each on one line. */
export function tableTexts({ rows, columns, cells }: PageObject<"table">): string[][] {
  const grid = Array.from({ length: rows }, () => Array<string>(columns).fill(""));
  for (const { row, col, text } of cells) {
    if (grid[row]?.[col] !== undefined) grid[row][col] = (text?.text ?? "").replace(/[\r\n\v]+/g, " ").trim();
  }
  return grid;
}

function readObjects(values: readonly unknown[]): PageObject[] {
  return values.flatMap((value) => {
    const { kind, children } = fieldsOf(value);
    if (kind === "group") return Array.isArray(children) ? readObjects(children) : [];
    return pageObject.safeParse(value).data ?? [];
  });
}
