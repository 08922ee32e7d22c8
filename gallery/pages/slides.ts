/*
 * Draws the consulting deck slide by slide, with an optional PNG after each.
 */
import { slideToPng } from "../../src/slides/imageExport";
import { renderSlide } from "../../src/slides/render/slideRenderer";
import { CONSULTING_DECK } from "../consultingDeck";

/** The slides of a consulting deck. `?slide=3` shows one at full size, `?pictures` each beside its PNG. */
export async function show(host: HTMLElement) {
  const { slides, theme } = CONSULTING_DECK;
  const parameters = new URLSearchParams(location.search);
  // A missing parameter gives `Number(null)`, which is 0, and so all slides are shown; slide
  // numbers count from 1.
  const only = Number(parameters.get("slide"));
  document.body.style.background = "#e9ecf1";
  host.style.cssText = "display:flex; flex-wrap:wrap; gap:24px";
  for (const [i, slide] of slides.entries()) {
    if (only && only !== i + 1) continue;
    const mode = slide.status === "outline" ? "edit" : "static";
    const page = { n: i + 1, total: slides.length };
    host.append(renderSlide(slide, theme, { mode, page, scale: only ? 1 : 0.75 }));
    if (!parameters.has("pictures")) continue;
    // 720 is 0.75 of 960, so the picture follows the scale of the slide before it.
    const picture = host.appendChild(new Image(only ? 960 : 720));
    picture.src = await slideToPng(slide, theme, { pixelRatio: 2, page });
  }
}
