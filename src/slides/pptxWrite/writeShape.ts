/*
 * Puts shapes, lines and placeholders on the builder's slide as plain rectangles, lines and text
 * boxes, and notes their real geometry, fill, outline and shadow as XML. The name that `noteShape`
 * returns becomes the object's name, by which `finishSlideXml` later finds the entry and swaps the
 * XML in. Labels and notes go out as text runs of the same object, except that a line's label gets
 * a box of its own.
 */
import type { PlaceholderElement, ShapeElement } from "../../deck/model/schemas";
import { escapeRichText } from "../../deck/richText";
import { isLine } from "../render/shapeSvg";
import { hasRoomForLabel } from "../render/smallElements";
import { bulletLook } from "./bulletLooks";
import {
  geometryXml,
  gradientFillXml,
  outlineXml,
  roundRectXml,
  shadowXml,
  solidFillXml,
} from "./drawingXml";
import { notePicture, noteShape, type SlideSheet } from "./exportRecords";
import { cropPicture, readPicture } from "./pictureFiles";
import { pictureFillMark } from "./pictureParts";
import { pointsToInches, pptxFrame } from "./pptxUnits";
import { shapeLabelLook } from "./textLooks";
import { fontScale, paragraphRuns, textOptions, textRuns } from "./writeText";

export async function writeShape(sheet: SlideSheet, shape: ShapeElement) {
  if (isLine(shape)) {
    writeLine(sheet, shape);
    return;
  }
  const { fillImage, gradient, fill, w, h } = shape;
  const fillXml = gradient ? gradientFillXml(gradient) : solidFillXml(fill);
  // A picture wins over a gradient, and a gradient over a plain fill. It must be noted first,
  // because the fill's mark is made from the noted picture.
  const picture = fillImage
    ? notePicture(sheet, shape, { file: await filledPicture(sheet, fillImage, w, h) })
    : undefined;
  const properties = [
    geometryXml(shape),
    picture ? pictureFillMark(picture) : fillXml,
    outlineXml(shape),
    shadowXml(shape.shadow),
  ].join("");
  // The "rect" lends only its frame: `properties` later replaces all that the builder writes after
  // the position. Empty text takes this way too.
  if (shape.text) writeLabelledShape(sheet, shape, properties);
  else
    sheet.slide.addShape("rect", {
      ...pptxFrame(shape),
      objectName: noteShape(sheet, shape, { properties }),
    });
}

/** A picture cropped to the shape's box: not every program crops what fills a shape. */
function filledPicture({ rememberPicture, number }: SlideSheet, url: string, w: number, h: number) {
  // The key holds the ratio, so boxes of 200 by 100 and 100 by 50 share the entry "2 url". The
  // inner call keeps the uncropped picture under its bare URL, the key that `writeImage` uses as
  // well.
  return rememberPicture(`${w / h} ${url}`, async () =>
    cropPicture(await rememberPicture(url, () => readPicture(url, number)), w, h),
  );
}

function writeLabelledShape(sheet: SlideSheet, shape: ShapeElement, properties: string) {
  const look = shapeLabelLook(shape, sheet.theme);
  sheet.slide.addText(paragraphRuns(shape.text ?? "", look, sheet.theme, sheet.bulletLooks), {
    ...pptxFrame(shape),
    ...textOptions(look),
    objectName: noteShape(sheet, shape, { properties, fontScale: fontScale(shape, look.style) }),
  });
}

/**
 * Flattening to the middle keeps the centre: y 100 and h 40 give a line at 120, so a rotation
 * still turns it about the same point.
 */
function writeLine(sheet: SlideSheet, shape: ShapeElement) {
  const properties = `${geometryXml(shape)}<a:noFill/>${outlineXml(shape)}${shadowXml(shape.shadow)}`;
  // On a slide, a straight line runs through the middle of its box; in a file, from corner to corner.
  const frame = shape.path
    ? pptxFrame(shape)
    : { ...pptxFrame(shape), y: pointsToInches(shape.y + shape.h / 2), h: 0 };
  sheet.slide.addShape("line", { ...frame, objectName: noteShape(sheet, shape, { properties }) });
  if (!shape.text) return;
  const box = `${roundRectXml(0, shape.w, shape.h)}<a:noFill/><a:ln><a:noFill/></a:ln>`;
  // Added after the line, so the label lies on top of it. Its invisible box takes the shape's full
  // frame, not the flattened one.
  writeLabelledShape(sheet, { ...shape, shape: "rect" }, box);
}

const TONES = {
  blue: { fill: "#edf3fe", border: "#cfdefb", text: "#1e40af" },
  dark: { fill: "#d5dce5", border: "#b6c0cd", text: "#334155" },
  ghost: { fill: "none", border: "#cbd5e1", text: "#64748b" },
} as const;

/** The box of something still to come, with its label and notes. */
export function writePlaceholder(sheet: SlideSheet, placeholder: PlaceholderElement) {
  const { tone, label, notes, w, h } = placeholder;
  const { fill, border, text } = TONES[tone];
  const hasNotes = notes.length > 0;
  const outline = `<a:ln w="12700">${solidFillXml(border)}</a:ln>`;
  const properties = `${roundRectXml(6, w, h)}${solidFillXml(fill)}${outline}`;
  const title = { uppercase: true, isBold: true, fontSize: hasNotes ? 9 : 10.5, color: text };
  const list = { bulletColor: text, indent: 14 };
  // This private character only marks the bullet; `applyBulletLooks` puts the real one and its
  // indent in its place.
  const bullet = { characterCode: bulletLook(sheet.bulletLooks, list, 0, sheet.theme).code };
  // The last argument is true for the final paragraph only: the label if there are no notes, else
  // the last note.
  const runs = [
    ...textRuns(
      hasRoomForLabel(placeholder) ? escapeRichText(label) : "",
      title,
      { charSpacing: 0.5, paraSpaceAfter: hasNotes ? 4 : 0 },
      !hasNotes,
    ),
    ...notes.flatMap((note, i) =>
      textRuns(
        escapeRichText(note),
        { fontSize: 10.5, color: text },
        { bullet, lineSpacingMultiple: 1.15, paraSpaceAfter: 2 },
        i === notes.length - 1,
      ),
    ),
  ];
  sheet.slide.addText(runs, {
    ...pptxFrame(placeholder),
    align: hasNotes ? "left" : "center",
    valign: hasNotes ? "top" : "middle",
    fontSize: 10.5,
    margin: 8,
    objectName: noteShape(sheet, placeholder, { properties }),
  });
}
