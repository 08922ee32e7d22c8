import type { ChartElement, Frame, Slide, SlideElement, TableElement } from "../../deck/model/schemas";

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
    return element.kind === "chart" || element.kind === "table"
      ? { ...movedTo(element, old), edited: true }
      : old;
  });
}

/** The charts and tables of a slide that its next layout should take over. What a wireframe shows may be a sample. */
export function ownData({ status, elements }: Slide): DataElement[] {
  return elements.filter((element): element is DataElement => {
    if (element.kind !== "chart" && element.kind !== "table") return false;
    const isPlanned = status === "wireframe" || status === "generating";
    return element.layer !== "master" && (!isPlanned || element.edited === true);
  });
}

export type DataElement = ChartElement | TableElement;

/** Assigns a slide's charts and tables to the open places, by the keys of these. */
export function assignData(
  places: readonly { key: string; kind: string }[],
  data: readonly DataElement[],
): Map<string, DataElement> {
  const left = [...data];
  return new Map(
    places.flatMap(({ key, kind }) => {
      const at = left.findIndex((element) => element.kind === kind);
      return at < 0 ? [] : [[key, left.splice(at, 1)[0]] as const];
    }),
  );
}

/** The chart or table in another frame. */
export function movedTo<Element extends DataElement>(
  element: Element,
  { x, y, w, h, rotation }: Frame & { rotation?: number },
): Element {
  const moved = { ...element, x, y, w, h, ...(rotation !== undefined && { rotation }) };
  return moved.kind === "chart"
    ? { ...moved, spec: { ...moved.spec, size: { widthPx: w, heightPx: h } } }
    : moved;
}
