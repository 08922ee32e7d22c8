import { maxBy } from "../../base/lists";
import { boundingBox, frameArea, sharedArea } from "../../deck/components/geometry";
import { titleBodyFrames } from "../../deck/model/planningSlides";
import {
  type Frame,
  SLIDE_HEIGHT,
  SLIDE_MARGINS,
  SLIDE_WIDTH,
  type Slide,
  type SlideElement,
  type TextRole,
} from "../../deck/model/schemas";
import { isTitleBox } from "../templates/preparedTemplate";

const CHROME_ROLES: readonly TextRole[] = ["title", "tracker", "subtitle", "source", "footer"];
const THICKEST_RULE = 3;
const CHROME_GAP = 8;
const CONTENT_GAP = 12;
const SMALLEST_AREA = { w: 160, h: 120 };
/** In square points. Frames with a smaller overlap only touch. */
const COVERED_AREA = 100;

/** The largest space beside the slide's content, between its head and foot; that whole band when there is none. */
export function freeContentArea({ elements }: Pick<Slide, "elements">): Frame {
  const band = clearOfMaster(contentBand(elements.filter(isChrome)), elements);
  const content = elements.filter(
    (element) => !isChrome(element) && sharedArea(element, band) > 0 && element.layer !== "master",
  );
  if (content.length === 0) return band;
  const box = boundingBox(content);
  const right = box.x + box.w + CONTENT_GAP;
  const below = box.y + box.h + CONTENT_GAP;
  const spaces = [
    { ...band, w: box.x - CONTENT_GAP - band.x },
    { ...band, x: right, w: band.x + band.w - right },
    { ...band, h: box.y - CONTENT_GAP - band.y },
    { ...band, y: below, h: band.y + band.h - below },
  ].filter(({ w, h }) => w >= SMALLEST_AREA.w && h >= SMALLEST_AREA.h);
  return maxBy(spaces, frameArea) ?? band;
}

/** For what was placed in that area although there was no free space. */
export function coverNotes(name: string, frame: Frame, others: readonly SlideElement[]): string[] {
  const covered = others.filter(
    (other) => other.layer !== "master" && sharedArea(other, frame) > COVERED_AREA,
  );
  const names = covered.map(({ kind, id }) => `${kind} "${id}"`).join(", ");
  return names ? [`the slide has no free space, so the ${name} covers ${names}: move or resize them`] : [];
}

function contentBand(chrome: readonly SlideElement[]): Frame {
  const isInHead = ({ y }: Frame) => y < SLIDE_HEIGHT / 2;
  const top = Math.max(SLIDE_MARGINS.top, ...chrome.filter(isInHead).map(({ y, h }) => y + h + CHROME_GAP));
  const foot = chrome.filter((element) => !isInHead(element));
  const bottom = Math.min(SLIDE_HEIGHT - SLIDE_MARGINS.bottom, ...foot.map(({ y }) => y - CHROME_GAP));
  const { left, right } = SLIDE_MARGINS;
  const whole = { x: left, y: SLIDE_MARGINS.top, w: SLIDE_WIDTH - left - right };
  // A tall divider or a title in mid-slide leaves no band, and nothing can be drawn without a height.
  if (bottom <= top) return { ...whole, h: SLIDE_HEIGHT - SLIDE_MARGINS.bottom - whole.y };
  return { ...whole, y: top, h: bottom - top };
}

/** A company's side bands, logos and footers are no content, but leave less room for it. */
function clearOfMaster(band: Frame, elements: readonly SlideElement[]): Frame {
  const title = elements.find(isTitleBox);
  if (!title || !elements.some(({ layer }) => layer === "master")) return band;
  const { body } = titleBodyFrames(title, elements);
  const [x, y] = [Math.max(band.x, body.x), Math.max(band.y, body.y)];
  const w = Math.min(band.x + band.w, body.x + body.w) - x;
  const h = Math.min(band.y + band.h, body.y + body.h) - y;
  return w >= SMALLEST_AREA.w && h >= SMALLEST_AREA.h ? { x, y, w, h } : band;
}

function isChrome(element: SlideElement): boolean {
  if (element.kind === "text") return CHROME_ROLES.includes(element.role);
  if (element.kind !== "shape") return false;
  return element.shape === "line" || Math.min(element.w, element.h) <= THICKEST_RULE;
}
