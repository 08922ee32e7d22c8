import { groupBy } from "../../base/lists";
import { center } from "../../deck/components/geometry";
import { type Frame, SLIDE_HEIGHT, SLIDE_WIDTH, type SlideElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { FOOTER_TOP, isLogoSized, isSamePlace, pictureKey } from "./chromeTraits";
import type { ChromeResult, PictureSighting } from "./recurringGroups";

const HEADER_BOTTOM = 90;

/** Whether a picture is the company's logo or backdrop, rather than something that its slide shows. */
export function isChromePicture({ pictures }: ChromeResult, element: SlideElement): boolean {
  if (element.kind !== "image") return false;
  const sightings = pictures.get(pictureKey(element.src)) ?? [];
  if (isLogoSized(element)) {
    const own = sightings.find((sighting) => sighting.element === element);
    const isInMargin = element.y + element.h <= HEADER_BOTTOM || element.y >= FOOTER_TOP;
    return (isInMargin && !(own && isInLogoRow(own))) || repeatsInADeck(sightings);
  }
  const here = sightings.filter((sighting) => isSamePlace(sighting.element, element));
  const deckCount = new Set(here.map(({ slide }) => slide.source)).size;
  return deckCount >= 2 && (touchesEdge(element) || repeatsInADeck(here));
}

/** A row of small pictures shows customers or partners. */
function isInLogoRow({ slide, element }: PictureSighting): boolean {
  const row = elementsOfKind(slide.slide.elements, "image").filter(
    (other) =>
      isLogoSized(other) && Math.abs(center(other).y - center(element).y) <= Math.max(other.h, element.h) / 2,
  );
  return row.length >= 3;
}

function repeatsInADeck(sightings: readonly PictureSighting[]): boolean {
  const slides = new Set(sightings.map(({ slide }) => slide));
  return groupBy(slides, ({ source }) => source).size < slides.size;
}

function touchesEdge({ x, y, w, h }: Frame): boolean {
  return x <= 1 || y <= 1 || x + w >= SLIDE_WIDTH - 1 || y + h >= SLIDE_HEIGHT - 1;
}
