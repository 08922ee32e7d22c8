/*
 * Converts rectangles between host and mount coordinates. Sizes are only scaled, while positions
 * also shift by the view's offset, which is in mount units.
 */
import type { Rect } from "../../base/rect";
import type { HostView } from "./editorCore";

export const PLAIN_HOST_VIEW: HostView = { x: 0, y: 0, zoom: 1 };

export const hostToMount = ({ x, y, width, height }: Rect, view: HostView): Rect => ({
  x: view.x + x * view.zoom,
  y: view.y + y * view.zoom,
  width: width * view.zoom,
  height: height * view.zoom,
});

/**
 * Reverses hostToMount: with offset 10 and zoom 2, a mount x of 20 gives 5.
 */
export const mountToHost = ({ x, y, width, height }: Rect, view: HostView): Rect => ({
  x: (x - view.x) / view.zoom,
  y: (y - view.y) / view.zoom,
  width: width / view.zoom,
  height: height / view.zoom,
});
