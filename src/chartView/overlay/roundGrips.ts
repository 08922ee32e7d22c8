import type { Point } from "../../base/rect";
import { type ChartLayer, raisedLayerGroup } from "../../chart/draw/layers";
import { joinByKey } from "../../chart/draw/transitions";
import { makeGrip, SELECTION_COLOR } from "./overlayGroup";

export interface RoundGripListeners<Key> {
  onPointerDown?: (key: Key, press: PointerEvent) => void;
  /** The pointer is over a grip, or with null has left it. */
  onHover?: (key: Key, event: PointerEvent | null) => void;
}

export interface RoundGripLook {
  /** The classes are this with "-hit" and "-grip". */
  classPrefix: string;
  /** Holds a grip's key. */
  keyAttribute: string;
  cursor: string;
}

export const ROUND_GRIP_PAINT = { fill: "#ffffff", stroke: SELECTION_COLOR, "stroke-width": 1.5 };

/** White dots in wider circles that take the pointer, over all else in the group. */
export function drawRoundGrips<Key extends string>(
  group: ChartLayer,
  grips: readonly (Point & { key: Key })[],
  { classPrefix, keyAttribute, cursor }: RoundGripLook,
  { onPointerDown, onHover }: RoundGripListeners<Key>,
) {
  const place = ({ x, y, key }: Point & { key: Key }) => ({ cx: x, cy: y, [keyAttribute]: key });
  const dots = raisedLayerGroup(group, `${classPrefix}-dots`);
  joinByKey(dots, `circle.${classPrefix}-hit`, grips, (grip) => ({
    ...place(grip),
    r: 11,
    fill: "transparent",
  }))
    .on("pointerenter pointermove", (event: PointerEvent, { key }) => onHover?.(key, event))
    .on("pointerleave", (_, { key }) => onHover?.(key, null))
    .each(function ({ key }) {
      makeGrip(this, cursor, (press) => onPointerDown?.(key, press));
    });
  joinByKey(dots, `circle.${classPrefix}-grip`, grips, (grip) => ({
    ...place(grip),
    r: 4.5,
    ...ROUND_GRIP_PAINT,
  }));
}
