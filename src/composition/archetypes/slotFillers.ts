// How each kind of slot is drawn from its content. Content of the wrong form leaves a slot empty; only a faulty
// chart input throws.
import { readableInk } from "../../base/color";
import { isRecord, listOf } from "../../base/fieldsOf";
import { chartArgsToModel } from "../../chartInput/chartArgsToModel";
import { parseCreateChartInput } from "../../chartInput/chartInput";
import { HIGHEST_CROWDED_CHEVRON } from "../../deck/components/elementFit";
import { textStyleOf } from "../../deck/components/elementWords";
import { fitTexts } from "../../deck/components/fitTexts";
import type { Frame, ShapeElement } from "../../deck/model/schemas";
import { estimateTextWidth } from "../../kernel/text/textMeasure";
import { makeIconId, parseIconId } from "../../slides/icons/iconIds";
import type { ElementBuilder } from "./elementBuilder";
import type { ArchetypeContent, ArchetypeSlot } from "./slideArchetypes";

const BOX_INSET = 16;
const HEADER_HEIGHT = 22;
const RULED_HEADER_HEIGHT = 28;
const SECOND_LINE_HEIGHT = 18;
const MAX_ITEMS = 6;

export function fillSlot(builder: ElementBuilder, slot: ArchetypeSlot, content: ArchetypeContent): void {
  const value = content[slot.name];
  switch (slot.kind) {
    case "text":
      fillText(builder, slot, asText(value));
      return;
    case "bullets":
      if (slot.name === "items") fillIconList(builder, slot, asLines(value), asLines(content.icons));
      else fillBullets(builder, slot, asLines(value));
      return;
    case "chart":
      fillChart(builder, slot, value);
      return;
    case "table":
      fillTable(builder, slot, isRecord(value) ? value : {});
      return;
    case "kpis":
      fillTiles(builder, slot, listOf(value).filter(isRecord));
      return;
    case "steps":
      fillSteps(builder, slot, asLines(value));
      return;
  }
}

function fillText(builder: ElementBuilder, slot: ArchetypeSlot, text: string): void {
  const { name, box, header } = slot;
  const { colors, bodySize } = builder.theme;
  let { frame } = slot;
  // a recommendation follows its table, however short that is
  if (name === "callout" && builder.tableBottom !== undefined) {
    // The box has room for one line. For a second one, it is extended at the top and the bottom.
    const isLong = text.includes("\n") || estimateTextWidth(text, bodySize + 1) > frame.w - 2 * BOX_INSET;
    const extra = isLong ? SECOND_LINE_HEIGHT : 0;
    frame = { ...frame, y: Math.min(frame.y - extra / 2, builder.tableBottom + 24), h: frame.h + extra };
  }
  if (box) {
    builder.rect(`${name}-box`, frame, builder.tint, colors.rule, "roundRect");
    frame = {
      x: frame.x + BOX_INSET,
      y: frame.y + BOX_INSET,
      w: frame.w - 2 * BOX_INSET,
      h: frame.h - 2 * BOX_INSET,
    };
  }
  if (header) frame = drawHeader(builder, slot, frame, box ? builder.accentInk : colors.muted);

  if (name === "xAxis" || name === "yAxis") {
    builder.text(
      name,
      "body",
      frame,
      text,
      {
        fontSize: 10.5,
        fontWeight: 600,
        color: colors.muted,
        valign: "middle",
        align: name === "xAxis" ? "right" : "left",
      },
      name,
    );
    return;
  }
  const isLarge = name === "subtitle" || name === "takeaway" || name.startsWith("block");
  const fontSize = bodySize + (isLarge ? 4 : 1);
  const isMuted = name === "subtitle" || name === "meta";
  const style = { fontSize, valign: "top", lineHeight: 1.4 } as const;
  builder.text(name, "body", frame, text, isMuted ? { ...style, color: colors.muted } : style, name);
}

/** The slot's label as a heading. Comes back with the room below it. */
function drawHeader(
  builder: ElementBuilder,
  { name, label }: ArchetypeSlot,
  { x, y, w, h }: Frame,
  color: string,
  hasRule = false,
): Frame {
  builder.text(`${name}-label`, "label", { x, y, w, h: 16 }, label, {
    fontSize: 10.5,
    fontWeight: 700,
    color,
    uppercase: true,
    valign: "middle",
  });
  if (hasRule) builder.rect(`${name}-rule`, { x, y: y + 18, w, h: 1 }, builder.theme.colors.rule);
  const height = hasRule ? RULED_HEADER_HEIGHT : HEADER_HEIGHT;
  return { x, y: y + height, w, h: h - height };
}

function fillBullets(builder: ElementBuilder, slot: ArchetypeSlot, lines: readonly string[]): void {
  const { name, header, frame } = slot;
  const { colors, bodySize } = builder.theme;
  const room = header ? drawHeader(builder, slot, frame, colors.muted, true) : frame;
  const style = { fontSize: bodySize, bullets: true, valign: "top", lineHeight: 1.45 } as const;
  builder.text(name, "bullets", room, lines.join("\n"), style, name);
}

function fillIconList(
  builder: ElementBuilder,
  { name, frame: { x, y, w, h } }: ArchetypeSlot,
  items: readonly string[],
  icons: readonly string[],
): void {
  const { colors, bodySize } = builder.theme;
  const shown = items.slice(0, MAX_ITEMS);
  // Three or four rows fill the frame too, which is as high as the takeaway beside it.
  const highest = shown.length < 5 ? h / 3 : 64;
  const rowHeight = Math.min(highest, h / Math.max(1, shown.length));
  for (const [i, item] of shown.entries()) {
    const top = y + i * rowHeight;
    builder.elements.push({
      id: builder.id(`${name}-icon`),
      kind: "icon",
      x,
      y: top + (rowHeight - 28) / 2,
      w: 28,
      h: 28,
      iconId: knownIconId(icons[i]),
      color: builder.accentInk,
    });
    const text = { x: x + 46, y: top, w: w - 46, h: rowHeight };
    const style = { fontSize: bodySize + 1, valign: "middle", lineHeight: 1.35 } as const;
    builder.text(`${name}-text`, "body", text, item, style, `${name}-${i + 1}`);
    if (i < shown.length - 1) {
      builder.rect(`${name}-sep`, { x: x + 46, y: top + rowHeight - 0.5, w: w - 46, h: 1 }, colors.rule);
    }
  }
}

/** Agents may leave out the library, or name one that isn't here. */
function knownIconId(id = ""): string {
  if (id === "") return "tb:check";
  return parseIconId(id) ? id : makeIconId("tb", id.slice(id.indexOf(":") + 1));
}

const TABLE_FONT_SIZE = 13;
const TABLE_HEADER_HEIGHT = 34;

function fillTable(builder: ElementBuilder, { name, frame }: ArchetypeSlot, table: ArchetypeContent): void {
  const rows = listOf(table.rows)
    .map(asLines)
    .filter((cells) => cells.length > 0);
  const { muted, rule } = builder.theme.colors;
  const height = TABLE_HEADER_HEIGHT + Math.max(rows.length - 1, 1) * TABLE_FONT_SIZE * 2.4;
  const h = Math.min(frame.h, height);
  builder.tableBottom = frame.y + h;
  builder.elements.push({
    id: builder.id(name),
    kind: "table",
    name,
    ...frame,
    h,
    rows: rows.length > 0 ? rows : [[""]],
    header: table.header !== false,
    style: { fontSize: TABLE_FONT_SIZE, headerColor: muted, ruleColor: rule },
  });
}

const TILE_GAP = 16;

function fillTiles(
  builder: ElementBuilder,
  { name, frame: { x, y, w, h } }: ArchetypeSlot,
  tiles: readonly ArchetypeContent[],
): void {
  const { colors, bodySize } = builder.theme;
  const shown = tiles.slice(0, MAX_ITEMS);
  const columns = Math.max(1, Math.min(2, shown.length));
  const rows = Math.max(1, Math.ceil(shown.length / columns));
  const tileWidth = (w - TILE_GAP * (columns - 1)) / columns;
  const tileHeight = Math.min(150, (h - TILE_GAP * (rows - 1)) / rows);
  for (const [i, { value, label }] of shown.entries()) {
    const left = x + (i % columns) * (tileWidth + TILE_GAP);
    const top = y + Math.floor(i / columns) * (tileHeight + TILE_GAP);
    const tile = { x: left, y: top, w: tileWidth, h: tileHeight };
    builder.rect(`${name}-tile`, tile, builder.tint, colors.rule, "roundRect");
    const text = { x: left + 16, y: top + 14, w: tileWidth - 32, h: tileHeight * 0.5 };
    builder.text(
      `${name}-value`,
      "body",
      text,
      asText(value),
      { fontSize: 34, fontWeight: 700, color: builder.accentInk, valign: "bottom" },
      `${name}-value-${i + 1}`,
    );
    builder.text(
      `${name}-label`,
      "label",
      { ...text, y: text.y + text.h + 4, h: tileHeight * 0.5 - 22 },
      asText(label),
      { fontSize: bodySize, color: colors.muted, valign: "top" },
      `${name}-label-${i + 1}`,
    );
  }
}

const CHEVRON_HEIGHT = 72;
const CHEVRON_OVERLAP = 12;

/** Between the lines of a step. Agents may write a line break as they have read it: a backslash and an n. */
const STEP_BREAK = /\n|\\n/;

/** The first line of a step stands in its chevron, the others below, in no larger letters. */
function fillSteps(
  builder: ElementBuilder,
  { name, frame: { x, y, w, h } }: ArchetypeSlot,
  steps: readonly string[],
): void {
  const { colors, bodySize, fontBody } = builder.theme;
  const shown = steps.slice(0, MAX_ITEMS);
  const count = Math.max(1, shown.length);
  const width = (w + (count - 1) * CHEVRON_OVERLAP) / count;
  const height = count > 4 ? HIGHEST_CROWDED_CHEVRON * width : CHEVRON_HEIGHT;
  const fill = colors.series[0] ?? colors.accent;
  const chevrons = shown.map(
    (step, i): ShapeElement => ({
      id: builder.id(`${name}-chevron`),
      kind: "shape",
      name: `${name}-${i + 1}`,
      shape: "chevron",
      x: x + i * (width - CHEVRON_OVERLAP),
      y,
      w: width,
      h: height,
      fill,
      stroke: "transparent",
      strokeWidth: 0,
      text: step.split(STEP_BREAK)[0],
      textStyle: {
        fontSize: bodySize + 1,
        fontWeight: 600,
        color: readableInk(fill, ["#ffffff", colors.text]),
        align: "center",
        valign: "middle",
        fontFamily: fontBody,
      },
    }),
  );
  const sizes = fitTexts(chevrons).elements.map((chevron) => textStyleOf(chevron)?.fontSize ?? bodySize);
  for (const [i, chevron] of chevrons.entries()) {
    builder.elements.push(chevron);
    const [, ...detail] = shown[i].split(STEP_BREAK);
    if (detail.length === 0) continue;
    builder.text(
      `${name}-detail`,
      "body",
      { x: chevron.x + 8, y: y + height + 16, w: width - 20, h: h - height - 16 },
      detail.join("\n"),
      { fontSize: Math.min(...sizes), valign: "top", lineHeight: 1.4 },
      `${name}-detail-${i + 1}`,
    );
  }
}

function fillChart(builder: ElementBuilder, slot: ArchetypeSlot, value: unknown): void {
  const { name, label, intent, frame } = slot;
  if (value === undefined || value === null) {
    const tone = intent === "text" || intent === "visual" ? "ghost" : "blue";
    const id = builder.id(name);
    builder.elements.push({ id, kind: "placeholder", name, ...frame, intent, label, notes: [], tone });
    return;
  }
  if (!isRecord(value))
    throw new Error(`content.${name} must be a chart: an object with chart_type and table`);
  // the slide has a title and a source line of its own
  const { title: _, footnote: __, ...input } = parseCreateChartInput(value);
  const { table, spec } = chartArgsToModel(input, builder.palette, frame);
  spec.size = { widthPx: frame.w, heightPx: frame.h };
  // By its unit, a later update can tell a subtitle that only says this from the user's own words.
  const chartInput = { unit: value.unit };
  builder.elements.push({ id: builder.id(name), kind: "chart", name, ...frame, table, spec, chartInput });
}

function asText(value: unknown): string {
  if (Array.isArray(value)) return value.map(asText).join("\n");
  return value === undefined || value === null ? "" : String(value);
}

function asLines(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(asText);
  const text = asText(value);
  return text === "" ? [] : text.split("\n");
}
