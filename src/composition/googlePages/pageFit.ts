// Maps the objects of a page to the 960 × 540 stage.
import type { Point } from "../../base/rect";
import { type Frame, SLIDE_HEIGHT, SLIDE_WIDTH } from "../../deck/model/schemas";
import { roundTo } from "../../kernel/model/numberFormat";
import { EMU_PER_POINT } from "../../slides/geometry/ooxmlXml";
import type { ComponentModel, PageDimension, PageObject, SlidesPage } from "./pageModel";

export interface PageFit {
  /** Stage points per EMU. */
  scale: number;
  /** Position of the page's top left corner on the stage. */
  offset: Point;
}

export type TurnedFrame = Frame & { rotation?: number };

const SOURCE_PAGE_WIDTH_PT = 720;
/** The share of the stage that a component may cover. */
const COMPONENT_SHARE = 0.9;

/** As large as the stage allows, and centred. */
export function fitPage({ widthEmu, heightEmu }: SlidesPage["page"]): PageFit {
  return centred(widthEmu, heightEmu, Math.min(SLIDE_WIDTH / widthEmu, SLIDE_HEIGHT / heightEmu));
}

/** In the size that it had on its page, or smaller if that is too large; centred. */
export function fitComponent({ width, height }: ComponentModel): PageFit {
  const scale = Math.min(
    SLIDE_WIDTH / SOURCE_PAGE_WIDTH_PT / EMU_PER_POINT,
    (COMPONENT_SHARE * SLIDE_WIDTH) / width,
    (COMPONENT_SHARE * SLIDE_HEIGHT) / height,
  );
  return centred(width, height, scale);
}

/** The object's frame; the insets, in page points, are taken off both sides. */
export function objectFrame(object: PageObject, fit: PageFit, insetPt: Point = { x: 0, y: 0 }): TurnedFrame {
  const { size, transform } = object;
  const stretch = objectScale(object, fit);
  const w = size.width * stretch.x - 2 * stageLength(insetPt.x, fit);
  const h = size.height * stretch.y - 2 * stageLength(insetPt.y, fit);
  const center = stagePoint(object, fit, size.width / 2, size.height / 2);
  return roundedFrame(center, w, h, Math.atan2(transform.shearY, transform.scaleX));
}

/** A line's frame lies flat along its segment and is turned about its middle. */
export function lineFrame(object: PageObject, fit: PageFit): TurnedFrame {
  const start = stagePoint(object, fit, 0, 0);
  const end = stagePoint(object, fit, object.size.width, object.size.height);
  const [dx, dy] = [end.x - start.x, end.y - start.y];
  const middle = { x: start.x + dx / 2, y: start.y + dy / 2 };
  return roundedFrame(middle, Math.max(1, Math.hypot(dx, dy)), 2, Math.atan2(dy, dx));
}

/** Stage points per EMU of the object's own width and height. */
export function objectScale({ transform }: PageObject, { scale }: PageFit): Point {
  const { scaleX, scaleY, shearX, shearY } = transform;
  return { x: Math.hypot(scaleX, shearY) * scale, y: Math.hypot(scaleY, shearX) * scale };
}

export function pointsOf(dimension: PageDimension | null | undefined): number | undefined {
  if (typeof dimension?.magnitude !== "number") return undefined;
  return dimension.unit === "EMU" ? dimension.magnitude / EMU_PER_POINT : dimension.magnitude;
}

/** A font size or a stroke weight in stage points, rounded to a tenth. */
export function stageSize(pagePoints: number, fit: PageFit): number {
  return roundTo(stageLength(pagePoints, fit), 1);
}

function centred(width: number, height: number, scale: number): PageFit {
  return { scale, offset: { x: (SLIDE_WIDTH - width * scale) / 2, y: (SLIDE_HEIGHT - height * scale) / 2 } };
}

function stageLength(pagePoints: number, { scale }: PageFit): number {
  return pagePoints * EMU_PER_POINT * scale;
}

function stagePoint({ transform }: PageObject, { scale, offset }: PageFit, x: number, y: number): Point {
  const { scaleX, scaleY, shearX, shearY, translateX, translateY } = transform;
  return {
    x: (scaleX * x + shearX * y + translateX) * scale + offset.x,
    y: (shearY * x + scaleY * y + translateY) * scale + offset.y,
  };
}

function roundedFrame(center: Point, w: number, h: number, radians: number): TurnedFrame {
  const rotation = roundTo((radians * 180) / Math.PI, 1);
  return {
    x: roundTo(center.x - w / 2, 2),
    y: roundTo(center.y - h / 2, 2),
    w: Math.max(1, roundTo(w, 2)),
    h: Math.max(1, roundTo(h, 2)),
    ...(rotation !== 0 && { rotation }),
  };
}
