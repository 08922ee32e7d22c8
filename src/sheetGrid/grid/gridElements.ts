import type { Point } from "../../base/rect";
import { element } from "../../ui/element";

export type GridElements = ReturnType<typeof buildGridElements>;

/** Fills the host with the parts of a grid, from the ground up. */
export function buildGridElements(host: HTMLElement) {
  const part = (name: string, ...children: Node[]) =>
    host.appendChild(element("div", `pv-sheetgrid-${name}`, ...children));
  const spacer = element("div", "pv-sheetgrid-spacer");
  const elements = {
    host,
    cornerPane: part("pane"),
    topPane: part("pane"),
    leftPane: part("pane"),
    mainPane: part("pane"),
    scroll: part("scroll", spacer),
    spacer,
    corner: part("corner"),
    frozenColHeaders: part("colheader"),
    colHeaders: part("colheader"),
    frozenRowHeaders: part("rowheader"),
    rowHeaders: part("rowheader"),
    editor: host.appendChild(element("textarea", "pv-sheetgrid-editor")),
    pointRef: part("pointref"),
    clipMark: part("clipmark"),
    fillGhost: part("fillghost"),
    fillHandle: part("fillhandle"),
  };
  host.classList.add("pv-sheetgrid");
  host.tabIndex = 0;
  // Chromium makes scrolling elements tab stops.
  elements.scroll.tabIndex = -1;
  Object.assign(elements.editor, { hidden: true, spellcheck: false, wrap: "off", ariaLabel: "Cell" });
  return elements;
}

export function hostPoint({ host }: GridElements, { clientX, clientY }: MouseEvent): Point {
  const { left, top } = host.getBoundingClientRect();
  return { x: clientX - left - host.clientLeft, y: clientY - top - host.clientTop };
}
