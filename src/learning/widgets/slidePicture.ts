import type { Slide, Theme } from "../../deck/model/schemas";
import { emptyThumbFrame, slideThumb } from "../../slides/render/slideThumb";
import { createThumbQueue, type ThumbQueue } from "../../slides/render/thumbQueue";

/** How long one task draws at once, so that a page that is built anew doesn't flicker. */
const AT_ONCE_MS = 30;

let queue: ThumbQueue | undefined;
let drawingSince: number | undefined;

/** A slide's thumbnail for lists of any length: the first are drawn at once, the others as they come into view. */
export function slidePicture(slide: Slide, theme: Theme, pageNumber = 1): HTMLElement {
  const frame = emptyThumbFrame();
  const draw = () => frame.append(slideThumb(slide, theme, { n: pageNumber, total: pageNumber }));
  if (drawingSince === undefined) {
    drawingSince = performance.now();
    setTimeout(() => {
      drawingSince = undefined;
    });
  }
  if (performance.now() - drawingSince < AT_ONCE_MS) draw();
  else {
    queue ??= createThumbQueue(new AbortController().signal);
    queue.request(frame, draw);
  }
  return frame;
}
