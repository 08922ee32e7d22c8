// The content for a template. It comes from agents, so every value is read leniently.

import { fieldsOf, isRecord } from "../../base/fieldsOf";
import { chunksOf } from "../../base/lists";
import { SLOT_NAMES } from "../../deck/components/kinds";
import type { ComponentContent, ItemContent, SlotContent } from "../../deck/components/model";

/** `templateBrief` describes these forms to agents. A value of another form is ignored. */
export type TemplateContent = Partial<
  Record<
    | "title"
    | "subtitle"
    | "tracker"
    | "topic"
    | "source"
    | "bullets"
    | "comments"
    | "text"
    | "chart"
    | "charts"
    | "table"
    | "components"
    | "current",
    unknown
  >
>;

/** A list's items, or one text, as a list of texts. */
export function textsOf(value: unknown): string[] {
  if (Array.isArray(value)) return value.map(asText);
  return typeof value === "string" && value !== "" ? [value] : [];
}

/** The texts for the free text boxes, in reading order; undefined for a box that stays as it is. */
export function freeTexts({ text }: TemplateContent): (string | undefined)[] {
  return Array.isArray(text) ? text.map((each) => (each === null ? undefined : asText(each))) : textsOf(text);
}

/** One list for each bullets box. A flat list is spread over the boxes, so the last ones may get nothing. */
export function bulletLists({ bullets, comments }: TemplateContent, boxCount: number): string[][] {
  const given = bullets ?? comments;
  if (Array.isArray(given) && given.some(Array.isArray)) return given.map(textsOf);
  const lines = textsOf(given);
  return chunksOf(lines, Math.max(1, Math.ceil(lines.length / Math.max(1, boxCount))));
}

export function chartInputs({ chart, charts }: TemplateContent): unknown[] {
  return [...(chart ? [chart] : []), ...(Array.isArray(charts) ? charts : [])];
}

/** Throws for a row that is no list. */
export function tableRows({ table }: TemplateContent): string[][] {
  const { rows } = fieldsOf(table);
  if (!Array.isArray(rows)) return [];
  return rows.map((row, i) => {
    if (!Array.isArray(row))
      throw new Error(`table.rows[${i}] must be a list of cells, for example ["Region", "Sales"]`);
    return row.map(asText);
  });
}

/** Numbers become texts, and an item that is only a text becomes a title. */
export function parseComponentContent(value: Record<string, unknown>): ComponentContent {
  const { items, current } = value;
  return {
    ...slotContent(value),
    ...(Array.isArray(items) && { items: items.map(itemContent) }),
    ...(typeof current === "number" && { current }),
  };
}

function itemContent(item: unknown): ItemContent {
  if (!isRecord(item)) return { title: asText(item) };
  return { ...slotContent(item), ...(typeof item.color === "string" && { color: item.color }) };
}

function slotContent(fields: Record<string, unknown>): SlotContent {
  const content: SlotContent = {};
  for (const slot of SLOT_NAMES) {
    const text = asText(fields[slot]);
    if (text) content[slot] = text;
  }
  return content;
}

function asText(value: unknown): string {
  if (Array.isArray(value)) return value.map(asText).join("\n");
  return value === undefined || typeof value === "object" ? "" : String(value);
}
