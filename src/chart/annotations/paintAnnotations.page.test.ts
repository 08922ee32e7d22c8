/*
 * Checks in a real DOM what painting annotations leaves in the SVG. A small harness builds a
 * chart, paints it into fresh layers and reads back the graphic ids. One test compares these ids
 * before and after the list of annotations shrinks; the other repaints with a changed model, as a
 * drag does, and measures how far the line has moved.
 */
import { expect, test } from "vitest";
import type { Annotation } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { createChartLayers } from "../draw/layers";
import { createSvgElement } from "../draw/svgElements";
import { withoutTransitions } from "../draw/transitions";
import { fitChartLayout } from "../layout/fitLayout";
import { paintAnnotations, repaintAnnotations } from "./paintAnnotations";

const at = (categoryIndex: number) => ({ categoryIndex });
/**
 * The order counts: the ids expected below contain an entry's place in this list, except for the
 * axis break, whose ids begin at 0.
 */
const ANNOTATIONS: Annotation[] = [
  { type: "delta", from: at(0), to: at(2) },
  { type: "cagr", from: at(0), to: at(2) },
  { type: "level", from: at(0), to: at(1) },
  { type: "connector", from: at(0), to: at(1) },
  { type: "refLine", y: 30 },
  { type: "axisBreak", from: 5, to: 25 },
];

function view() {
  const svg = document.body.appendChild(createSvgElement("svg", { width: 600, height: 400 }));
  const layers = createChartLayers(svg);
  const paint = (annotations: Annotation[]) => {
    const { table, spec } = chartOf("clusteredBar", [[40, 50, 90]], { annotations });
    const { model, scales } = fitChartLayout(table, spec, { width: 600, height: 400 });
    // Without transitions the attributes have their final values as soon as painting returns, so
    // they can be read at once.
    withoutTransitions(() => paintAnnotations(layers, model, scales));
    return { model, scales };
  };
  // A set, because several elements may carry the same id, such as a line and its hit line.
  const ids = () =>
    new Set(
      [...svg.querySelectorAll("[data-qd-graphic-id]")].map((part) =>
        part.getAttribute("data-qd-graphic-id"),
      ),
    );
  return { svg, layers, paint, ids };
}

test("Every annotation is drawn in parts that can be pointed at, and goes with its entry", () => {
  const { svg, paint, ids } = view();
  paint(ANNOTATIONS);
  expect(ids()).toEqual(
    new Set([
      ...["annotation:0:delta", "annotation:0:delta:bubble", "annotation:0:delta:text"],
      ...["annotation:1:cagr", "annotation:1:cagr:bubble", "annotation:1:cagr:text"],
      ...["annotation:2:level", "annotation:2:level:bubble", "annotation:2:level:text"],
      "annotation:3:connector",
      ...["refLine:4", "refLine:4:line", "refLine:4:label", "refLine:4:label-shaft", "refLine:4:label-arrow"],
      ...["axis-break:0:bar:0:0", "axis-break:0:bar:1:0", "axis-break:0:bar:2:0"],
    ]),
  );
  expect(svg.querySelectorAll("style")).toHaveLength(1);

  // The connector was entry 3 and is now entry 0, so its id changes too, and nothing of the other
  // five may remain.
  paint([ANNOTATIONS[3]]);
  expect([...ids()]).toEqual(["annotation:0:connector"]);
});

test("A drag shows a changed annotation among the labels of the chart", () => {
  const { svg, layers, paint } = view();
  const { model, scales } = paint([ANNOTATIONS[0]]);
  const lineOf = () =>
    svg.querySelector("[data-pv-line]")!.getAttribute("data-pv-line")!.split(",").map(Number);
  const [, y] = lineOf();
  const changed = {
    ...model,
    spec: { ...model.spec, annotations: [{ ...ANNOTATIONS[0], offsetPx: 15 } as Annotation] },
  };
  // Passing `model` as the labelled one makes it differ from `changed`, which leads to a new arrow
  // layout instead of the stored one. Pixels grow downwards, so an offset of 15 lowers y by 15.
  withoutTransitions(() => repaintAnnotations(layers, changed, scales, model));
  expect(lineOf()[1]).toBeCloseTo(y - 15);
});
