// The inline markup of deck texts: **bold**, *italic*, {#2563eb,14,f=Georgia,^:attributes}, and a backslash
// before a character that stands for itself. "{page}" and "{pages}" are texts here: a slide fills them in when it is
// drawn. Readers are given one paragraph at a time.

export interface RichTextRun {
  text: string;
  bold?: true;
  italic?: true;
  /** "#rrggbb" in lower case. */
  color?: string;
  sup?: true;
  sub?: true;
  /** In points. */
  size?: number;
  font?: string;
}

export type RichTextAttributes = Omit<RichTextRun, "text" | "bold" | "italic">;

export type RichTextToken =
  | { kind: "text"; raw: string }
  | { kind: "bold"; raw: "**" }
  | { kind: "italic"; raw: "*" }
  | { kind: "open"; raw: string; attrs: RichTextAttributes }
  | { kind: "close"; raw: "}" };

/** One attribute: a colour, "^" or "_" for superscript and subscript, a size, or "f=" and a font name. */
const ATTR = /#[0-9a-fA-F]{6}|\^|_|\d+(?:\.\d+)?|f=[^,:{}]+/;
/** A brace that opens a run with attributes. */
export const OPEN = new RegExp(`\\{((?:${ATTR.source})(?:,(?:${ATTR.source}))*):`, "y");

const PAGE_TOKEN = /\{pages?\}/y;

const SPECIAL = /[\\*{}]/;
const HEX_COLOR = /^#[0-9a-fA-F]{6}$/;

/** The runs of one paragraph; never an empty list. */
export function parseRichText(text: string): RichTextRun[] {
  if (!SPECIAL.test(text)) return [{ text }];
  const tokens = tokenizeRichText(text);
  const paired = pairedTokens(tokens);
  const runs: RichTextRun[] = [];
  const attributes: RichTextAttributes[] = [];
  let bold = false;
  let italic = false;
  for (const [i, token] of tokens.entries()) {
    if (!paired.has(i)) appendRun(runs, styledRun(token.raw, bold, italic, attributes));
    else if (token.kind === "bold") bold = !bold;
    else if (token.kind === "italic") italic = !italic;
    else if (token.kind === "open") attributes.push(token.attrs);
    else attributes.pop();
  }
  return runs.length > 0 ? runs : [{ text: "" }];
}

/** Runs written as markup that `parseRichText` reads back as the same runs. */
export function serializeRichText(runs: readonly RichTextRun[]): string {
  const only = runs[0];
  if (runs.length === 1 && isPlainRun(only)) {
    const readsAsItself = !SPECIAL.test(only.text) || richTextPlain(only.text) === only.text;
    return readsAsItself ? only.text : escapeRun(only.text);
  }
  // Bold and italic are written where they change. Markers around each single run would meet those of the
  // next one and read as something else: "*a**b*" isn't two italic runs.
  let markup = "";
  let bold = false;
  let italic = false;
  for (const run of runs) {
    if (run.text === "") continue;
    markup += changeMarkers(bold !== Boolean(run.bold), italic !== Boolean(run.italic));
    bold = Boolean(run.bold);
    italic = Boolean(run.italic);
    const attributes = attributeList(run).join(",");
    const text = escapeRun(run.text);
    markup += attributes ? `{${attributes}:${text}}` : text;
  }
  return markup + changeMarkers(bold, italic);
}

/** A text without its markup; paragraphs stay apart. */
export function richTextPlain(text: string): string {
  if (!SPECIAL.test(text)) return text;
  return text
    .split("\n")
    .map((line) =>
      parseRichText(line)
        .map((run) => run.text)
        .join(""),
    )
    .join("\n");
}

/** A text that reads back literally. */
export function escapeRichText(text: string): string {
  return text.replace(/[\\*{}]/g, "\\$&");
}

/** Page numbers stay what they are. */
function escapeRun(text: string): string {
  return escapeRichText(text).replace(/\\\{(pages?)\\\}/g, "{$1}");
}

export function isPlainRun(run: RichTextRun): boolean {
  return !(run.bold || run.italic || run.color || run.sup || run.sub || run.size || run.font);
}

function tokenizeRichText(text: string): RichTextToken[] {
  const tokens: RichTextToken[] = [];
  let literal = "";
  const push = (token: RichTextToken) => {
    if (literal) tokens.push({ kind: "text", raw: literal });
    literal = "";
    tokens.push(token);
  };
  for (let i = 0; i < text.length; i++) {
    const char = text[i];
    if (char === "\\" && i + 1 < text.length) {
      literal += text[++i];
    } else if (char === "*" && text[i + 1] === "*") {
      push({ kind: "bold", raw: "**" });
      i++;
    } else if (char === "*") {
      push({ kind: "italic", raw: "*" });
    } else if (char === "}") {
      push({ kind: "close", raw: "}" });
    } else if (char === "{") {
      PAGE_TOKEN.lastIndex = i;
      OPEN.lastIndex = i;
      const page = PAGE_TOKEN.exec(text)?.[0];
      const match = OPEN.exec(text);
      if (page) {
        literal += page;
        i += page.length - 1;
      } else if (match) {
        push({ kind: "open", raw: match[0], attrs: readAttributes(match[1]) });
        i += match[0].length - 1;
      } else {
        literal += char;
      }
    } else {
      literal += char;
    }
  }
  if (literal) tokens.push({ kind: "text", raw: literal });
  return tokens;
}

/** Reads the list between an opening brace and its colon. */
export function readAttributes(list: string): RichTextAttributes {
  const attributes: RichTextAttributes = {};
  for (const item of list.split(",")) {
    if (item.startsWith("#")) attributes.color = item.toLowerCase();
    else if (item === "^") attributes.sup = true;
    else if (item === "_") attributes.sub = true;
    else if (item.startsWith("f=")) attributes.font = item.slice(2);
    else attributes.size = Number(item);
  }
  return attributes;
}

/** The indexes of the markers that take effect. Every other token is literal text. */
function pairedTokens(tokens: readonly RichTextToken[]): Set<number> {
  const paired = new Set<number>();
  const openBraces: number[] = [];
  const waiting = new Map<"bold" | "italic", number>();
  for (const [i, { kind }] of tokens.entries()) {
    if (kind === "open") {
      openBraces.push(i);
    } else if (kind === "close") {
      const open = openBraces.pop();
      if (open !== undefined) paired.add(open).add(i);
    } else if (kind !== "text") {
      const first = waiting.get(kind);
      if (first === undefined) {
        waiting.set(kind, i);
      } else {
        paired.add(first).add(i);
        waiting.delete(kind);
      }
    }
  }
  return paired;
}

function styledRun(
  text: string,
  bold: boolean,
  italic: boolean,
  attributes: readonly RichTextAttributes[],
): RichTextRun {
  const run: RichTextRun = { text };
  if (bold) run.bold = true;
  if (italic) run.italic = true;
  return Object.assign(run, ...attributes);
}

function appendRun(runs: RichTextRun[], run: RichTextRun) {
  const last = runs.at(-1);
  if (last && looksLike(last, run)) last.text += run.text;
  else if (run.text) runs.push(run);
}

export function looksLike(a: RichTextRun, b: RichTextRun): boolean {
  return (
    a.bold === b.bold &&
    a.italic === b.italic &&
    a.color === b.color &&
    a.sup === b.sup &&
    a.sub === b.sub &&
    a.size === b.size &&
    a.font === b.font
  );
}

function changeMarkers(bold: boolean, italic: boolean): string {
  return (bold ? "**" : "") + (italic ? "*" : "");
}

function attributeList(run: RichTextRun): string[] {
  const list: string[] = [];
  if (run.color && HEX_COLOR.test(run.color)) list.push(run.color.toLowerCase());
  const size = Math.round((run.size ?? 0) * 10) / 10;
  if (size > 0) list.push(String(size));
  if (run.font) list.push(`f=${run.font.replace(/[,:{}]/g, " ")}`);
  if (run.sup) list.push("^");
  if (run.sub) list.push("_");
  return list;
}
