import { type FieldTokenKind, isFieldToken, type Label, type LabelPart } from "../model/chartModel";

/** Formatted texts for the number tokens, and the content of a label that has none of its own. */
export interface LabelFields {
  defaults: LabelPart[];
  fields: Partial<Record<FieldTokenKind, string>>;
}

/** A fixed text, even an empty one, comes before a template. */
export function labelParts(label: Label | undefined, { defaults }: LabelFields): LabelPart[] {
  if (label?.text !== undefined) return [{ kind: "text", text: label.text }];
  return label?.template ?? defaults;
}

export function annotationLabelText(label: Label | undefined, fields: LabelFields): string {
  return labelParts(label, fields)
    .map((part) => {
      if (part.kind === "text") return part.text;
      return isFieldToken(part.kind) ? (fields.fields[part.kind] ?? "") : "";
    })
    .join("");
}

/** A character or a token. */
type TemplateItem = string | LabelPart;

/** Texts fall apart into characters, tokens stay whole. */
export function flattenLabelParts(parts: readonly LabelPart[]): TemplateItem[] {
  return parts.flatMap((part): TemplateItem[] => (part.kind === "text" ? [...part.text] : [part]));
}

export function joinTextParts(items: readonly TemplateItem[]): LabelPart[] {
  const parts: LabelPart[] = [];
  for (const item of items) {
    const last = parts.at(-1);
    if (typeof item !== "string") parts.push({ ...item });
    else if (last?.kind === "text") last.text += item;
    else parts.push({ kind: "text", text: item });
  }
  return parts;
}

/**
 * Replaces the preset in a template, and keeps the user's own words around it. `knownDefaults` are the presets that
 * may be there now: their words are removed with their tokens.
 */
export function mergeLabelTemplate(
  template: readonly LabelPart[],
  defaults: readonly LabelPart[],
  knownDefaults: readonly (readonly LabelPart[])[] = [],
): LabelPart[] {
  const items = flattenLabelParts(template);
  const preset = flattenLabelParts(defaults);
  const firstToken = items.findIndex((item) => typeof item !== "string");
  if (firstToken < 0) return joinTextParts(items.length > 0 ? [...preset, "\n", ...items] : preset);
  const afterTokens = items.findLastIndex((item) => typeof item !== "string") + 1;

  let run = { start: firstToken, end: afterTokens };
  let longest = 0;
  for (const known of knownDefaults.map(flattenLabelParts)) {
    if (known.length <= longest) continue;
    const start = findAround(items, known, firstToken, afterTokens);
    if (start === undefined) continue;
    longest = known.length;
    run = { start, end: start + known.length };
  }
  return joinTextParts([...items.slice(0, run.start), ...preset, ...items.slice(run.end)]);
}

/** Where a sequence stands in the template so that it holds all tokens. */
function findAround(
  items: readonly TemplateItem[],
  sequence: readonly TemplateItem[],
  firstToken: number,
  afterTokens: number,
): number | undefined {
  const last = Math.min(firstToken, items.length - sequence.length);
  for (let start = Math.max(0, afterTokens - sequence.length); start <= last; start++) {
    if (sequence.every((item, i) => samePartKind(item, items[start + i]))) return start;
  }
  return undefined;
}

function samePartKind(a: TemplateItem, b: TemplateItem): boolean {
  return typeof a === "string" || typeof b === "string" ? a === b : a.kind === b.kind;
}

/**
 * What a label's content becomes with each of the presets, keeping the words around its fields. A preset without
 * parts stands for the defaults.
 */
export function templatesForPresets(
  current: readonly LabelPart[],
  defaults: readonly LabelPart[],
  presets: readonly (readonly LabelPart[] | undefined)[],
): LabelPart[][] {
  const known = presets.map((preset) => preset ?? defaults);
  const hasToken = current.some(({ kind }) => kind !== "text");
  return known.map((preset) => {
    const isBareRate = !hasToken && preset.length === 1 && preset[0].kind === "cagr";
    return mergeLabelTemplate(current, isBareRate ? defaults : preset, known);
  });
}
