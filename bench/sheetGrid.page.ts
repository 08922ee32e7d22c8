/*
 * Measures scrolling, editing and pasting in a mounted grid of 200 rows and 50 columns. The
 * timings run in order on the same grid and share one step counter, which keeps positions and
 * values changing. Pasting comes last, since it replaces the data.
 */
import { createSheetGrid } from "../src/sheetGrid/grid/sheetGrid";
import { serializeTsv } from "../src/sheetGrid/grid/tsv";
import { clipboardEvent } from "../src/testing/sheetGestures";
import { element } from "../src/ui/element";
import { medianMs } from "./support/measure";

/** 10,000 filled cells, 200 of them sums, in a grid that fills a window. */
export async function run() {
  const data = Array.from({ length: 200 }, (_, r) =>
    Array.from({ length: 50 }, (_, c) => (c === 0 ? `=SUM(B${r + 1}:AX${r + 1})` : String(r * c))),
  );
  const host = document.body.appendChild(element("div"));
  host.style.cssText = "width:1240px;height:700px";
  const grid = createSheetGrid(host, { data, frozenRows: 1, frozenCols: 1 });
  const scroll = host.querySelector(".pv-sheetgrid-scroll")!;
  host.focus();

  let step = 0;
  const scrollTo = (left: number, top: number) => {
    scroll.scrollTo(left, top);
    // The browser sends its own scroll event later. This one makes the grid react within the call,
    // and reading offsetHeight then forces the layout.
    scroll.dispatchEvent(new Event("scroll"));
    return host.offsetHeight;
  };
  const text = serializeTsv(data);
  return [
    {
      name: "a step of scrolling, with layout",
      goalMs: 8,
      ms: await medianMs(() => scrollTo(++step * 30, step * 40)),
    },
    {
      name: "a jump of the scroll bar, with layout",
      goalMs: 16,
      ms: await medianMs(() => scrollTo((++step % 2) * 2500, (step % 2) * 3000)),
    },
    {
      name: "from frame to frame while scrolling",
      goalMs: 17,
      ms: await medianMs(() => {
        // Starts again at the top after 4,000 pixels.
        scroll.scrollTop = (++step * 40) % 4000;
        return new Promise(requestAnimationFrame);
      }),
    },
    {
      name: "an edit, recalculated",
      goalMs: 16,
      ms: await medianMs(() => {
        // F6 lies in the range summed by A6, so the edit also changes a formula's result.
        grid.selectCell(5, 5);
        grid.beginEdit();
        grid.setEditValue(String(++step));
        grid.commitEdit();
      }, 30),
    },
    {
      name: "pasting 10,000 cells",
      goalMs: 100,
      ms: await medianMs(() => {
        // Empties the grid so that each paste starts alike; this is part of the measured time.
        grid.setData([]);
        grid.selectCell(0, 0);
        clipboardEvent("paste", text);
      }, 10),
    },
  ];
}
