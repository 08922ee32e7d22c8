// XML as a tree of plain objects. A presentation has hundreds of parts that are only read: the browser's own
// documents take several times as long to make, to walk and to collect.

export interface XmlElement {
  /** Without its prefix. */
  readonly localName: string;
  /** Keyed by their names as written, with prefixes. */
  readonly attributes: ReadonlyMap<string, string>;
  readonly children: readonly XmlElement[];
  readonly parentElement: XmlElement | null;
  /** The outermost element of the text. */
  readonly root: XmlElement;
  /** All text inside, that of its descendants too. */
  readonly textContent: string;
}

/** The root element. Readers find nothing in that of a malformed text, or of one with a document type. */
export function parseXml(text: string): XmlElement {
  const root = FORBIDDEN_CHARACTER.test(text) ? undefined : readTree(text.replace(/\r\n?/g, "\n"));
  return root ?? new ParsedElement("malformed", null, [], 0);
}

const MAX_DEPTH = 1000;
const FORBIDDEN_CHARACTER = /[^\t\n\r\u0020-\ufffd]/;
const TAG_NAME = /[^\s<>/="'&!?]+/y;
const ATTRIBUTE = /\s+([^\s<>/="'&]+)\s*=\s*(?:"([^"<]*)"|'([^'<]*)')/y;
const TAG_END = /\s*\/?>/y;
const NO_ATTRIBUTES: ReadonlyMap<string, string> = new Map();

class ParsedElement implements XmlElement {
  readonly localName: string;
  readonly root: XmlElement;
  readonly children: ParsedElement[] = [];
  attributes = NO_ATTRIBUTES;
  textsEnd: number;

  /** `texts` are those of the whole tree, in their order. The element's own begin at `textsStart`. */
  constructor(
    readonly name: string,
    readonly parentElement: ParsedElement | null,
    private readonly texts: readonly string[],
    private readonly textsStart: number,
  ) {
    this.localName = name.slice(name.indexOf(":") + 1);
    this.root = parentElement?.root ?? this;
    this.textsEnd = textsStart;
  }

  get textContent(): string {
    return this.texts.slice(this.textsStart, this.textsEnd).join("");
  }
}

/** Undefined at the first fault. */
function readTree(xml: string): XmlElement | undefined {
  const texts: string[] = [];
  let root: ParsedElement | undefined;
  let open: ParsedElement | null = null;
  let depth = 0;
  let at = 0;
  for (let start = xml.indexOf("<"); start >= 0; start = xml.indexOf("<", at)) {
    if (start > at) {
      const text = decodeEntities(xml.slice(at, start));
      if (text === undefined || (!open && text.trim())) return undefined;
      texts.push(text);
    }
    const kind = xml[start + 1];
    if (kind === "/") {
      if (!open || !xml.startsWith(open.name, start + 2)) return undefined;
      at = matchEnd(TAG_END, xml, start + 2 + open.name.length);
      open.textsEnd = texts.length;
      open = open.parentElement;
      depth -= 1;
    } else if (kind === "?" || kind === "!") {
      at = readSection(xml, start, texts);
    } else {
      const nameEnd = matchEnd(TAG_NAME, xml, start + 1);
      if (nameEnd < 0 || (root && !open) || depth >= MAX_DEPTH) return undefined;
      const element: ParsedElement = new ParsedElement(
        xml.slice(start + 1, nameEnd),
        open,
        texts,
        texts.length,
      );
      at = readAttributes(xml, nameEnd, element);
      root ??= element;
      open?.children.push(element);
      if (xml[at - 2] !== "/") {
        open = element;
        depth += 1;
      }
    }
    if (at < 0) return undefined;
  }
  return open || xml.slice(at).trim() ? undefined : root;
}

/** The end of a match that begins at `at`; −1 without one. */
function matchEnd(pattern: RegExp, xml: string, at: number): number {
  pattern.lastIndex = at;
  return pattern.test(xml) ? pattern.lastIndex : -1;
}

const CDATA_START = "<![CDATA[";
const SECTIONS = [
  ["<?", "?>"],
  ["<!--", "-->"],
  [CDATA_START, "]]>"],
];

/** Reads an instruction, a comment or literal text, and returns where it ends; −1 for anything else. */
function readSection(xml: string, at: number, texts: string[]): number {
  const section = SECTIONS.find(([opening]) => xml.startsWith(opening, at));
  if (!section) return -1;
  const [opening, closing] = section;
  const end = xml.indexOf(closing, at + opening.length);
  if (end < 0) return -1;
  if (opening === CDATA_START) texts.push(xml.slice(at + opening.length, end));
  return end + closing.length;
}

/** Returns where the tag ends; −1 at a fault. */
function readAttributes(xml: string, from: number, element: ParsedElement): number {
  let attributes: Map<string, string> | undefined;
  for (let at = from; ; at = ATTRIBUTE.lastIndex) {
    ATTRIBUTE.lastIndex = at;
    const match = ATTRIBUTE.exec(xml);
    if (!match) return matchEnd(TAG_END, xml, at);
    const value = decodeEntities((match[2] ?? match[3]).replace(/[\t\n]/g, " "));
    if (value === undefined || attributes?.has(match[1])) return -1;
    attributes ??= new Map();
    element.attributes = attributes.set(match[1], value);
  }
}

const ENTITY = /&(?:(amp|lt|gt|quot|apos);|#(\d+|x[\da-fA-F]+);)?/g;
const NAMED: Record<string, string> = { amp: "&", lt: "<", gt: ">", quot: '"', apos: "'" };

/** Undefined if an ampersand doesn't begin a valid entity. */
function decodeEntities(text: string): string | undefined {
  if (!text.includes("&")) return text;
  const decoded = text.replace(ENTITY, (_, name?: string, number?: string) => {
    if (name) return NAMED[name];
    const code = Number(`0${number ?? ""}`);
    const isCharacter = code <= 0x10ffff && (code < 0xd800 || code > 0xdfff);
    return isCharacter ? String.fromCodePoint(code) : "\0";
  });
  return FORBIDDEN_CHARACTER.test(decoded) ? undefined : decoded;
}
