// Reads a presentation's masters and layouts as far as decks store them: the theme, and the positions and text styles
// for new slides.

import { contrastRatio } from "../../base/color";
import { plainCopy } from "../../base/plainCopy";
import { DEFAULT_THEME } from "../../deck/model/factories";
import type { DeckLayout, DeckMaster, LayoutPlaceholder, Theme } from "../../deck/model/schemas";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { xmlAttr, xmlChild, xmlNumAttr } from "../geometry/ooxmlXml";
import { clampValue } from "../geometry/shapePath";
import type { XmlElement } from "../geometry/xmlTree";
import { backgroundColor } from "./backgrounds";
import { blendHex, type OoxmlPalette } from "./colors";
import { firstFill } from "./fills";
import { placeFrame } from "./frames";
import type { ImportContext } from "./importContext";
import type { PackagePart } from "./packageReader";
import {
  findMasterPlaceholder,
  inheritedBox,
  type Placeholder,
  placeholderRef,
  placeholderShapes,
  roleOf,
  textClassOf,
} from "./placeholders";
import type { StagePlacement } from "./stagePlacement";
import { placeholderTextStyle } from "./textBody";

/** Placeholders of pictures, charts and the like have no text that a slide could start from. */
const TEXT_PLACEHOLDERS = ["title", "ctrTitle", "subTitle", "body", "obj", "sldNum", "ftr", "dt"];
/** Some themes have an accent in the colour of their slides. */
const LEAST_ACCENT_CONTRAST = 1.2;

export function convertLayout(
  layout: PackagePart,
  { id, masterId }: Pick<DeckLayout, "id" | "masterId">,
  context: ImportContext,
): DeckLayout {
  const color = backgroundColor([layout, context.master], context);
  return withoutUnset({
    id,
    name: xmlAttr(xmlChild(layout.root, "cSld"), "name") ?? "Layout",
    masterId,
    background: color,
    placeholders: placeholderShapes(layout)
      .filter(([, { type }]) => TEXT_PLACEHOLDERS.includes(type))
      .flatMap(([shape, placeholder]) => layoutPlaceholder(shape, placeholder, context) ?? []),
  });
}

function layoutPlaceholder(
  shape: XmlElement,
  placeholder: Placeholder,
  context: ImportContext,
): LayoutPlaceholder | undefined {
  const masterShape = findMasterPlaceholder(context.master, placeholder);
  const inherited = masterShape ? [masterShape] : [];
  const box = inheritedBox(shape, inherited);
  if (!box) return undefined;
  const { x, y, w, h } = placeFrame(box, new DOMMatrix(), context.stage).frame;
  return {
    ...placeholderRef(placeholder),
    role: roleOf(placeholder),
    frame: { x, y, w, h },
    style: placeholderTextStyle(shape, inherited, textClassOf(placeholder), context),
  };
}

export function convertMaster(master: PackagePart, id: string, context: ImportContext): DeckMaster {
  const shape = (wanted: string) =>
    placeholderShapes(master).find(([, { type }]) => type === wanted)?.[0] ?? null;
  const { major, minor } = context.palette.fonts;
  return withoutUnset({
    id,
    fontHeading: major,
    fontBody: minor,
    text: {
      title: placeholderTextStyle(shape("title"), [], "title", context),
      body: placeholderTextStyle(shape("body"), [], "body", context),
      other: placeholderTextStyle(null, [], "other", context),
    },
  });
}

/** Colours, fonts and text sizes for a deck that looks like this master. */
export function themeFromPackage(
  theme: PackagePart | undefined,
  master: PackagePart | undefined,
  palette: OoxmlPalette,
  { pointFactor }: Pick<StagePlacement, "pointFactor">,
): Theme {
  const result = plainCopy(DEFAULT_THEME);
  if (!theme) return result;
  const { scheme, clrMap, fonts } = palette;
  const color = (name: string) => scheme.get(clrMap.get(name) ?? name)?.toLowerCase();
  const { colors } = result;
  colors.background = masterBackground(master, palette) ?? color("lt1") ?? colors.background;
  colors.text = color("tx1") ?? color("dk1") ?? colors.text;
  colors.muted = blendHex(colors.text, colors.background, 0.4);
  colors.rule = blendHex(colors.text, colors.background, 0.8);
  colors.accent = color("accent1") ?? colors.accent;
  // New series take these in turn, and must be seen. Imported ones in such a colour keep it.
  const isVisible = (accent: string) => contrastRatio(accent, colors.background) >= LEAST_ACCENT_CONTRAST;
  const accents = [1, 2, 3, 4, 5, 6]
    .flatMap((n) => color(`accent${n}`) ?? [])
    .map((accent) => (isVisible(accent) ? accent : colors.muted));
  if (accents.length > 0) colors.series = accents;
  result.fontHeading = fonts.major ?? result.fontHeading;
  result.fontBody = fonts.minor ?? result.fontBody;

  const size = (style: string) =>
    xmlNumAttr(xmlChild(master?.root, "txStyles", style, "lvl1pPr", "defRPr"), "sz");
  const points = (hundredths: number) => Math.round((hundredths / 100) * pointFactor);
  const [title, body] = [size("titleStyle"), size("bodyStyle")];
  if (title) result.titleSize = clampValue(8, points(title), 80);
  if (body) result.bodySize = clampValue(6, points(body), 40);
  return result;
}

function masterBackground(master: PackagePart | undefined, palette: OoxmlPalette): string | undefined {
  const background = xmlChild(master?.root, "cSld", "bg");
  const own = firstFill(xmlChild(background, "bgPr"), palette);
  if (own && !own.gradient && own.fill.startsWith("#")) return own.fill;
  const name = xmlAttr(xmlChild(background, "bgRef", "schemeClr"), "val") ?? "bg1";
  return palette.scheme.get(palette.clrMap.get(name) ?? name)?.toLowerCase();
}
