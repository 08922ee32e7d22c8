import type { Frame, SlideElement } from "../../deck/model/schemas";

/**
 * A new rendering of a slide, with what the user changed in the last one: texts and shapes as the user left them,
 * charts and tables with their new data where the user put them.
 */
export function mergeEditedElements(
  fresh: readonly SlideElement[],
  previous: readonly SlideElement[],
): SlideElement[] {
  const edited = new Map(
    previous.filter((element) => element.edited).map((element) => [element.id, element]),
  );
  return fresh.map((element) => {
    const old = edited.get(element.id);
    if (!old || old.kind !== element.kind) return element;
    if (element.kind === "table") return { ...element, ...placeOf(old), edited: true };
    if (element.kind !== "chart") return old;
    const size = { widthPx: old.w, heightPx: old.h };
    return { ...element, ...placeOf(old), spec: { ...element.spec, size }, edited: true };
  });
}

function placeOf({ x, y, w, h, rotation }: Frame & { rotation?: number }) {
  return { x, y, w, h, ...(rotation !== undefined && { rotation }) };
}
