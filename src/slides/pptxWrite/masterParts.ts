// The master and the layout of a file: slides that users add in PowerPoint begin with a title and a text where the
// deck has them, in its look.
import type { Slide, Theme } from "../../deck/model/schemas";
import { colorXml, pointsToEmu } from "./pptxUnits";
import { bodyTextColor } from "./textLooks";

type Frame = Pick<Slide["elements"][number], "x" | "y" | "w" | "h">;

/**
 * Used when no title frame occurs at least twice, so also for a deck without titles.
 */
const USUAL_TITLE: Frame = { x: 48, y: 30, w: 864, h: 64 };
const BOTTOM = 490;

/** Writes both placeholders into the XML of the master. */
export function masterXml(xml: string, theme: Theme, slides: readonly Slide[]): string {
  const title = usualTitleFrame(slides);
  // The text starts 16 points below the title and ends at BOTTOM. With USUAL_TITLE that gives y =
  // 30 + 64 + 16 = 110 and h = 490 - 110 = 380. A title low on the slide would leave a tiny or
  // negative height, so at least 40 points stay, even if the text then passes BOTTOM.
  const top = title.y + title.h + 16;
  const text = { ...title, y: top, h: Math.max(40, BOTTOM - top) };
  const { colors, titleSize, bodySize } = theme;
  return addPlaceholders(xml, frameXml(title), frameXml(text))
    .replace(
      /<p:titleStyle>.*?<\/p:titleStyle>/s,
      `<p:titleStyle>${levelXml(1, titleSize, colors.text, "mj", "")}</p:titleStyle>`,
    )
    .replace(/<p:bodyStyle>.*?<\/p:bodyStyle>/s, () => {
      const levels = Array.from({ length: 9 }, (_, i) => {
        // Text begins at 13 points on level 1, 31 on level 2 and 157 on level 9. The negative
        // indent hangs the bullet 13 points to the left of it.
        const indent = `marL="${pointsToEmu(13 + 18 * i)}" indent="${-pointsToEmu(13)}" `;
        return levelXml(i + 1, bodySize, bodyTextColor(theme), "mn", indent);
      });
      return `<p:bodyStyle>${levels.join("")}</p:bodyStyle>`;
    });
}

/** The layout has the placeholders where the master has them. */
export function layoutXml(xml: string): string {
  // Without frames of their own, the layout's placeholders take place and size from those of the
  // same type in the master.
  return addPlaceholders(xml, "", "").replace('<p:cSld name="DEFAULT">', '<p:cSld name="Title and text">');
}

/** The most frequent frame of titles. The first slide, usually a cover, isn't counted. */
function usualTitleFrame(slides: readonly Slide[]): Frame {
  const counts = new Map<string, { frame: Frame; count: number }>();
  for (const slide of slides) {
    const title = slide.elements.find((element) => element.kind === "text" && element.role === "title");
    if (!title) continue;
    const { x, y, w, h } = title;
    const key = `${x} ${y} ${w} ${h}`;
    counts.set(key, { frame: { x, y, w, h }, count: (counts.get(key)?.count ?? 0) + 1 });
  }
  // The sort is stable, so on a tie the frame met first wins. A frame that occurs once is no
  // pattern to follow.
  const [most] = [...counts.values()].sort((a, b) => b.count - a.count);
  return most && most.count > 1 ? most.frame : USUAL_TITLE;
}

function addPlaceholders(xml: string, titleFrame: string, textFrame: string): string {
  // Object ids have to be unique within a part, so the given XML must not use 2 or 3 itself.
  const title = placeholderXml(2, "Title", 'type="title"', titleFrame, "Click to add a title");
  const text = placeholderXml(3, "Text", 'type="body" idx="1"', textFrame, "Click to add text");
  return xml.replace("</p:spTree>", `${title}${text}</p:spTree>`);
}

function placeholderXml(id: number, name: string, kind: string, frame: string, prompt: string): string {
  return (
    `<p:sp><p:nvSpPr><p:cNvPr id="${id}" name="${name}"/><p:cNvSpPr><a:spLocks noGrp="1"/></p:cNvSpPr>` +
    `<p:nvPr><p:ph ${kind}/></p:nvPr></p:nvSpPr><p:spPr>${frame}</p:spPr>` +
    '<p:txBody><a:bodyPr lIns="0" tIns="0" rIns="0" bIns="0"/><a:lstStyle/>' +
    `<a:p><a:r><a:rPr lang="en-US"/><a:t>${prompt}</a:t></a:r></a:p></p:txBody></p:sp>`
  );
}

function frameXml({ x, y, w, h }: Frame): string {
  const place = `<a:off x="${pointsToEmu(x)}" y="${pointsToEmu(y)}"/>`;
  const size = `<a:ext cx="${pointsToEmu(w)}" cy="${pointsToEmu(h)}"/>`;
  return `<a:xfrm>${place}${size}</a:xfrm><a:prstGeom prst="rect"><a:avLst/></a:prstGeom>`;
}

/**
 * "mj" is the theme's heading font and also marks the title's level. `place` is written right
 * before the next attribute, so it has to be empty or end with a space.
 */
function levelXml(level: number, size: number, color: string, font: "mj" | "mn", place: string): string {
  const isTitle = font === "mj";
  const bullet = isTitle ? "<a:buNone/>" : '<a:buFont typeface="Arial"/><a:buChar char="•"/>';
  const fonts = ["latin", "ea", "cs"].map((script) => {
    return `<a:${script} typeface="+${font}-${script === "latin" ? "lt" : script}"/>`;
  });
  // Sizes count hundredths of a point: 18 becomes 1800, and the 600 are 6 points above paragraphs
  // of the first body level. Spacing, bullet and text properties have to stay in this order.
  return (
    `<a:lvl${level}pPr ${place}algn="l" defTabSz="914400" rtl="0" eaLnBrk="1" latinLnBrk="0" hangingPunct="1">` +
    `<a:spcBef><a:spcPts val="${isTitle || level > 1 ? 0 : 600}"/></a:spcBef>${bullet}` +
    `<a:defRPr sz="${Math.round(size * 100)}"${isTitle ? ' b="1"' : ""} kern="1200">` +
    `<a:solidFill>${colorXml(color)}</a:solidFill>${fonts.join("")}</a:defRPr></a:lvl${level}pPr>`
  );
}
