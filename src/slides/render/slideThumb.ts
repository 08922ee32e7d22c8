// Slides drawn at full size and scaled to their frame by one custom property, so that a resize redraws nothing.
import { SLIDE_WIDTH, type Slide, type Theme } from "../../deck/model/schemas";
import { element } from "../../ui/element";
import { renderSlide, type SlideRenderOptions } from "./slideRenderer";

let observer: ResizeObserver | undefined;

/** A 16:9 frame as wide as its container, with the slide in it. */
export function slideThumbFrame(slide: Slide, theme: Theme, extraClass = ""): HTMLElement {
  const frame = emptyThumbFrame(extraClass);
  frame.append(slideThumb(slide, theme));
  return frame;
}

/** A frame for a `slideThumb` that is drawn later. It stops following its width once it has left the page. */
export function emptyThumbFrame(extraClass = ""): HTMLElement {
  const frame = element("div", `pvs-card-frame ${extraClass}`.trim());
  observer ??= new ResizeObserver(scaleFrames);
  observer.observe(frame);
  return frame;
}

export function slideThumb(
  slide: Slide,
  theme: Theme,
  page: SlideRenderOptions["page"] = { n: 1, total: 1 },
): HTMLElement {
  const thumb = renderSlide(slide, theme, { mode: "static", page });
  thumb.classList.add("pvs-thumb");
  thumb.ariaHidden = "true";
  return thumb;
}

function scaleFrames(entries: readonly ResizeObserverEntry[]): void {
  for (const { target, contentRect } of entries) {
    if (!target.isConnected) observer?.unobserve(target);
    else if (contentRect.width > 0 && target instanceof HTMLElement)
      target.style.setProperty("--thumb-scale", String(contentRect.width / SLIDE_WIDTH));
  }
}
