import { parseBulletLine } from "../../deck/model/bullets";
import { SLIDE_HEIGHT, type SlideElement, type TextElement } from "../../deck/model/schemas";
import { richTextPlain } from "../../deck/richText";

/** Finds the source line of a slide, English or German, and its title where no placeholder names one. */
export function assignTextRoles(elements: readonly SlideElement[]) {
  const texts = elements.filter((element) => element.kind === "text");
  const bodies = () => texts.filter(({ role }) => role === "body");
  for (const text of bodies()) {
    const words = richTextPlain(parseBulletLine(text.text).text);
    if (text.y > 0.8 * SLIDE_HEIGHT && /^(?:source|quelle)/i.test(words)) text.role = "source";
  }
  if (texts.some(({ role }) => role === "title")) return;
  const size = (text: TextElement) => text.style.fontSize ?? 0;
  const large = bodies().filter((text) => size(text) >= 16);
  const high = large.filter(({ y }) => y < 0.3 * SLIDE_HEIGHT);
  const candidates = high.length > 0 ? high : large;
  const largest = Math.max(...candidates.map(size));
  const title = candidates.find((text) => size(text) === largest);
  if (title) title.role = "title";
}
