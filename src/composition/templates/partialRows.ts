import { center, isNear } from "../../deck/components/geometry";
import type { ShapeElement, SlideElement } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import { componentInstances, isContentElement } from "./templateParts";

/**
 * Steps of a process often differ at its ends, so that only those between were recognised as a component. Drawn again
 * with other items, it would stand between the rest of the old row: such a row keeps its shapes, and its texts are
 * filled one by one.
 */
export function withWholeRows(elements: readonly SlideElement[]): SlideElement[] {
  const others = elementsOfKind(elements.filter(isContentElement), "shape");
  const partial = componentInstances(elements)
    .filter((instance) => {
      const shapes = elementsOfKind(instance.elements, "shape");
      return shapes.some((shape) => others.some((other) => continuesRow(shape, other)));
    })
    .flatMap((instance) => instance.elements);
  return elements.map((element) => {
    if (!partial.includes(element)) return element;
    const { groupId: _group, groupName: _name, ...free } = element;
    return free;
  });
}

function continuesRow(a: ShapeElement, b: ShapeElement): boolean {
  const isLevel = Math.abs(center(a).y - center(b).y) <= 0.1 * a.h;
  return isLevel && a.fill === b.fill && isNear(a.w, b.w, 0.2, 0) && isNear(a.h, b.h, 0.2, 0);
}
