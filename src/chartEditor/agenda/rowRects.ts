// The rectangles of an agenda's drawn items, in chart coordinates.

import { type Rect, rectCentre, transformRect } from "../../base/rect";
import { graphicId } from "../../chart/graphicId";
import { DEFAULT_FONT_SIZE } from "../../chart/textDefaults";
import type { EditorCore, Stage } from "../core/editorCore";
import { boxOfPart, drawnTexts } from "../text/drawnText";

interface DrawnRow {
  id: string;
  element: SVGGElement;
  rect: Rect;
}

const NUMBER_INSET = 8;

/** The rows in the order of the outline. A chapter's rectangle includes its tile. */
export function agendaRowRects(stage: Stage): DrawnRow[] {
  const rows = stage.chart.view.svg.querySelectorAll<SVGGElement>("g.pv-agenda-row");
  return [...rows].map((element) => ({
    id: element.dataset.agendaItem ?? "",
    element,
    rect: chartRectOf(stage, element),
  }));
}

/** The place of an item's number; where it shows none, in line with the other numbers. */
export function agendaNumberRect({ stage, document }: EditorCore, itemId: string): Rect | undefined {
  const rows = agendaRowRects(stage);
  const row = rows.find(({ id }) => id === itemId)?.rect;
  const numberBox = (id: string) => {
    // A box of zero width counts as no number, so the code below goes on to work out a place from
    // the other rows.
    const box = boxOfPart(stage, graphicId.agendaNumber(id));
    return box?.width ? box : undefined;
  };
  const own = numberBox(itemId);
  if (own || !row) return own;
  const { labels, agenda } = document.drawn.spec;
  // With a font size of 12 and no other number drawn, the box is 24 by 24. Another number 30 wide
  // widens it to 30 and also sets its height.
  const side = 2 * (labels?.points?.style?.fontSize ?? DEFAULT_FONT_SIZE);
  const other = rows.map(({ id }) => numberBox(id)).find(Boolean);
  const size = { width: Math.max(side, other?.width ?? 0), height: other?.height ?? side };
  const inCorner = { ...size, x: row.x + NUMBER_INSET, y: row.y + NUMBER_INSET };
  if (agenda?.layout === "blocks") return inCorner;
  const [title] = drawnTexts(stage, graphicId.agendaItem(itemId));
  // Centres the box on the title: a title centred at 50 and a box 24 high give 38. With an empty
  // title it stays at the corner inset.
  const y = title?.textContent ? rectCentre(chartRectOf(stage, title)).y - size.height / 2 : inCorner.y;
  return { ...size, x: other?.x ?? inCorner.x, y };
}

/**
 * Maps the element's own box to the screen and back through the inverse of the chart's matrix, so
 * that the chart's scale and rotation on the page cancel out. When either matrix is missing, the
 * box stays in the element's own coordinates.
 */
export function chartRectOf({ chart }: Stage, element: SVGGraphicsElement): Rect {
  const toChart = chart.view.svg.getScreenCTM()?.inverse();
  const toClient = element.getScreenCTM();
  const box = element.getBBox();
  return toChart && toClient ? transformRect(box, toChart.multiply(toClient)) : box;
}
