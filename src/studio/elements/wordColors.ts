// Words stay readable when something under them is filled, and when their deck gets another theme or style, which reaches
// slides that the user doesn't see. Where their own colour can't be read any more, another takes its place until a later
// fill or theme lets it be read again. Words that are moved, or lose what is under them, keep their colours.
import { contrastRatio, LEAST_CONTRAST, LOST_CONTRAST, readableTextColor } from "../../base/color";
import { samePlain } from "../../base/plainCopy";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import type { ColorSource, Deck, Slide, SlideElement, TableElement, Theme } from "../../deck/model/schemas";
import { type ColorMap, themeColorMap } from "../../deck/themeOps";
import { bodyTextColor, textElementLook } from "../../slides/pptxWrite/textLooks";
import { groundOf } from "../../slides/render/chartColors";
import { isLine } from "../../slides/render/shapeSvg";

/** From this contrast on, small words can be read well. */
const GOOD_CONTRAST = 4.5;
/** The share of their contrast that words keep at least, or else they change their colour. */
const LEAST_KEPT = 0.8;

/** The colour for words on this ground; undefined where the usual one can be read well. */
export function textColorOn(ground: string, usual: string): string | undefined {
  return contrastRatio(usual, ground) >= GOOD_CONTRAST ? undefined : readableTextColor(ground);
}

/** A copy as it is, but where its words can't be read on this slide. `former` is the ground that they stood on. */
export function readableCopy(copy: SlideElement, slide: Slide, theme: Theme, former?: string): SlideElement {
  const ground = groundOf(slide, theme, copy);
  if (!ground) return copy;
  if (copy.kind === "table") {
    const then = former ?? readableTextColor(copy.style.color ?? bodyTextColor(theme));
    const themes = { before: theme, after: theme, map: new Map() };
    const patch = tablePatch(
      { element: copy, theme, ground },
      { element: copy, theme, ground: then },
      themes,
    );
    return { ...copy, ...patch, style: { ...copy.style, ...patch?.style } };
  }
  if (copy.kind !== "text") return copy;
  const color = textElementLook(copy, theme).style.color ?? theme.colors.text;
  const least = former ? leastContrast(contrastRatio(color, former), true) : LOST_CONTRAST;
  if (contrastRatio(color, ground) >= least) return copy;
  const { text } = theme.colors;
  return {
    ...copy,
    style: { ...copy.style, color: textColorOn(ground, text) ?? text, colorSource: undefined },
  };
}

/** What these operations change about the words, if they set another theme or fill something. */
export function wordColorOps(before: Deck, ops: readonly DeckOp[]): DeckOp[] {
  if (!ops.some(bringsColors)) return [];
  const { slides, theme } = applyOps(before, ops).deck;
  const themes = { before: before.theme, after: theme, map: themeColorMap(before.theme, theme, "words") };
  return slides.flatMap((slide) => {
    const former = before.slides.find(({ id }) => id === slide.id);
    if (!former || (former === slide && before.theme === theme)) return [];
    return slide.elements.flatMap((element): DeckOp[] => {
      const old = former.elements.find(({ id }) => id === element.id);
      const ground = groundOf(slide, theme, element);
      const oldGround = old && groundOf(former, before.theme, old);
      if (!ground || !oldGround) return [];
      const patch = wordsPatch(
        { element, theme, ground },
        { element: old, theme: before.theme, ground: oldGround },
        themes,
      );
      return patch ? [{ op: "updateElement", slideId: slide.id, elementId: element.id, patch }] : [];
    });
  });
}

function bringsColors(op: DeckOp): boolean {
  if (op.op !== "updateElement") return op.op === "setTheme";
  // With their rows, cells have only moved.
  return "fill" in op.patch || ("cells" in op.patch && !("rows" in op.patch));
}

interface Placed<Element = SlideElement> {
  element: Element;
  theme: Theme;
  ground: string;
}

function wordsPatch(now: Placed, then: Placed, themes: ThemeChange): Record<string, unknown> | undefined {
  const { element } = now;
  if (element.kind === "table" && then.element.kind === "table") {
    return tablePatch({ ...now, element }, { ...then, element: then.element }, themes);
  }
  const [words, former] = [wordsOf(now), wordsOf(then)];
  const ink = words && former && inkAfter(words, former, themes);
  return ink && { [element.kind === "text" ? "style" : "textStyle"]: ink };
}

function wordsOf({ element, theme, ground }: Placed): Words | undefined {
  if (element.kind === "shape" && !isLine(element)) {
    return { ...element.textStyle, usual: theme.colors.text, ground };
  }
  if (element.kind !== "text") return undefined;
  const { style } = textElementLook({ ...element, style: {} }, theme);
  return { ...element.style, usual: style.color ?? theme.colors.text, ground };
}

function tablePatch(now: Placed<TableElement>, then: Placed<TableElement>, themes: ThemeChange) {
  const { element } = now;
  const header = inkAfter(headerWords(now), headerWords(then), themes);
  const style = {
    ...inkAfter(bodyWords(now), bodyWords(then), themes),
    ...(header && { headerColor: header.color, headerColorSource: header.colorSource }),
  };
  const restyled = { ...now, element: { ...element, style: { ...element.style, ...style } } };
  const cells = Object.fromEntries(
    Object.entries(element.cells ?? {}).map(([key, cell]) => {
      return [key, { ...cell, ...inkAfter(cellWords(restyled, key), cellWords(then, key), themes) }];
    }),
  );
  const patch = {
    ...(Object.keys(style).length > 0 && { style }),
    ...(!samePlain(cells, element.cells ?? {}) && { cells }),
  };
  return Object.keys(patch).length > 0 ? patch : undefined;
}

const bodyWords = ({ element: { style }, theme, ground }: Placed<TableElement>): Words => ({
  ...style,
  usual: bodyTextColor(theme),
  ground,
});

const headerWords = ({ element: { style }, theme, ground }: Placed<TableElement>): Words => ({
  color: style.headerColor,
  colorSource: style.headerColorSource,
  usual: theme.colors.muted,
  ground,
});

/** `key` is "row,column". */
function cellWords(table: Placed<TableElement>, key: string): Words {
  const { cells, header, style } = table.element;
  const { color, colorSource, fill } = cells?.[key] ?? {};
  const line = header && !style.raw && key.startsWith("0,") ? headerWords(table) : bodyWords(table);
  return { color, colorSource, usual: line.color ?? line.usual, ground: fill ?? table.ground };
}

interface Ink {
  color?: string;
  colorSource?: ColorSource;
}

interface Words extends Ink {
  /** The colour that they have without one of their own. */
  usual: string;
  ground: string;
}

interface ThemeChange {
  before: Theme;
  after: Theme;
  map: ColorMap;
}

/** Undefined if the words stay as they are. */
function inkAfter(now: Words, then: Words, { before, after, map }: ThemeChange): Ink | undefined {
  if (before === after && now.ground === then.ground) return undefined;
  const followed = then.color && (map.get(then.color.toLowerCase()) ?? then.color);
  // A style that brings a colour removes the source of the former one, though both may be the theme's accent.
  const isReplaced = then.colorSource !== undefined && now.colorSource === undefined;
  const isFollowing = now.color === followed && !isReplaced;
  const source = isFollowing && then.colorSource?.shown === then.color ? then.colorSource : undefined;
  let own = now.color;
  let place: string | undefined;
  let contrast: number;
  if (source) {
    place = source.color && themeColors(before).has(source.color) ? source.color : undefined;
    own = source.color;
    contrast = source.contrast;
  } else if (isFollowing) {
    place = themePlace(then.color, before);
    contrast = contrastRatio(then.color ?? then.usual, then.ground);
    // Words that couldn't be seen, as they were moved off a dark shape, come back with a fill.
    if (before === after && contrast < LOST_CONTRAST) contrast = GOOD_CONTRAST;
  } else {
    // The change itself has given the words another colour, which is meant for the slide's background.
    contrast = contrastRatio(now.color ?? now.usual, after.colors.background);
    // Or for a band that this slide may not have, like a company's white titles.
    if (contrast < LOST_CONTRAST) contrast = GOOD_CONTRAST;
  }
  if (place) own = themeColors(after).get(place) ?? now.color;

  const isReadable =
    contrastRatio(own ?? now.usual, now.ground) >= leastContrast(contrast, own !== undefined);
  const color = isReadable ? own : (textColorOn(now.ground, after.colors.text) ?? after.colors.text);
  const isClear = color === own && themePlace(own, after) === place;
  const ink: Ink = { color };
  if (!isClear && color) {
    ink.colorSource = { color: place ?? own, shown: color, contrast: Math.round(10 * contrast) / 10 };
  }
  const isSame = samePlain(ink, { color: now.color, colorSource: now.colorSource });
  return isSame ? undefined : { colorSource: undefined, ...ink };
}

/** The theme's colours that words may have, by their places. */
function themeColors({ colors: { text, accent, muted, series } }: Theme): Map<string, string> {
  return new Map([
    ...Object.entries({ text, accent, muted }),
    ...series.map((color, i) => [`series ${i + 1}`, color] as const),
  ]);
}

/** The first place in the theme with this colour. */
function themePlace(color: string | undefined, theme: Theme): string | undefined {
  const places = [...themeColors(theme)];
  return color && places.find(([, own]) => own.toLowerCase() === color.toLowerCase())?.[0];
}

/** Words in a colour of their own may have less, and those that had little contrast before are meant to have it. */
function leastContrast(former: number, hasOwnColor: boolean): number {
  const kept = LEAST_KEPT * former;
  if (former < LEAST_CONTRAST) return kept;
  return Math.min(hasOwnColor ? LEAST_CONTRAST : GOOD_CONTRAST, Math.max(LEAST_CONTRAST, kept));
}
