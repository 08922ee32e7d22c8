import type { TextBoxStyle } from "../../deck/model/schemas";
import { type XmlNode, xmlAttr, xmlChild, xmlChildren, xmlLocalName, xmlNumAttr } from "../geometry/ooxmlXml";
import { clampValue } from "../geometry/shapePath";
import type { XmlElement } from "../geometry/xmlTree";
import { type OoxmlPalette, resolveOoxmlColor } from "./colors";
import { isSymbolFont, symbolGlyph } from "./symbolFonts";
import { inherited } from "./textChains";

export type BulletKind = "none" | "char" | "auto";

/** The bullet of one paragraph. */
export interface Bullet {
  kind: Exclude<BulletKind, "none">;
  char?: string;
  font?: string;
  color?: string;
  /** Relative to the text's size. */
  size?: number;
  /** How the file counts, for the kind "auto". */
  numbering?: { type: string; start: number };
}

/** Undefined when the element leaves it to those it inherits from. */
function bulletKindOf(properties: XmlNode): BulletKind | undefined {
  for (const child of xmlChildren(properties)) {
    switch (xmlLocalName(child)) {
      case "buNone":
        return "none";
      case "buAutoNum":
        return "auto";
      case "buBlip":
        return "char";
      case "buChar":
        return isBlank(xmlAttr(child, "char") ?? "") ? "none" : "char";
    }
  }
  return undefined;
}

/** The bullet that a paragraph gets from its chain of properties; undefined when it has none. */
export function readBullet(chain: readonly XmlElement[], palette: OoxmlPalette): Bullet | undefined {
  const kind = inherited(chain, bulletKindOf) ?? "none";
  if (kind === "none") return undefined;
  const typeface = inherited(chain, (each) => xmlAttr(xmlChild(each, "buFont"), "typeface"));
  const written = inherited(chain, (each) => xmlAttr(xmlChild(each, "buChar"), "char"));
  const percent = inherited(chain, (each) => xmlNumAttr(xmlChild(each, "buSzPct"), "val"));
  const isSymbol = isSymbolFont(typeface);
  const char = isSymbol ? symbolGlyph(written, typeface) : written;
  const counter = kind === "auto" ? inherited(chain, (each) => xmlChild(each, "buAutoNum")) : undefined;
  return {
    kind,
    numbering: counter && {
      type: xmlAttr(counter, "type") ?? "arabicPeriod",
      start: clampValue(1, Math.round(xmlNumAttr(counter, "startAt") ?? 1), 9999),
    },
    // Deck styles hold one character.
    char: kind === "char" && char ? [...char][0] : undefined,
    font: isSymbol || !typeface || typeface.startsWith("+") ? undefined : typeface,
    color: inherited(chain, (each) => resolveOoxmlColor(xmlChild(each, "buClr"), palette)),
    size: percent === undefined ? undefined : percent / 100_000,
  };
}

export function bulletStyleOf({
  char = "",
  kind,
}: Pick<Bullet, "char" | "kind">): TextBoxStyle["bulletStyle"] {
  if (kind === "auto") return "number";
  if (/^[-–—−]$/.test(char)) return "dash";
  return /^[▪■□§n]$/.test(char) ? "square" : "circle";
}

function isBlank(text: string): boolean {
  return text.replace(/[\s\u200B-\u200D\u2060\uFEFF]/g, "") === "";
}
