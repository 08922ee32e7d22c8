/*
 * Paints agendas through the full chart path, `fitChartLayout` and then `paintChart`, and examines
 * the SVG elements that result. Calls of `paint` within one test draw on the same layers, so a
 * second call is an update of the first drawing. Each test starts with an empty page and new
 * layers.
 */
import { beforeEach, expect, test } from "vitest";
import type { AgendaSpec, ChartType } from "../../kernel/model/chartModel";
import { type ChartLayers, createChartLayers } from "../draw/layers";
import { createSvgElement } from "../draw/svgElements";
import { fitChartLayout } from "../layout/fitLayout";
import { paintChart } from "../paintChart";

let layers: ChartLayers;

beforeEach(() => {
  document.body.replaceChildren();
  layers = createChartLayers(document.body.appendChild(createSvgElement("svg")));
});

const CHAPTERS = ["Situation", "Options", "Next steps"];

function paint(agenda: Partial<AgendaSpec> | undefined, names = CHAPTERS, type: ChartType = "agenda") {
  // Ids are the first letters of the names, so names in one table need different initials.
  // "Options" remains O wherever it stands.
  const table = {
    categories: ["Page"],
    series: names.map((name) => ({ id: name[0], name })),
    values: names.map((_, i) => [String(i + 1)]),
  };
  const { model, scales } = fitChartLayout(
    table,
    {
      version: "2.0.0",
      type,
      data: { kind: "embedded" },
      labels: { categories: { style: { fontSize: 18 } } },
      agenda: agenda && { source: "manual", ...agenda },
    },
    { width: 600, height: 300 },
  );
  paintChart(layers, model, scales);
}

const all = (selector: string) => [...layers.marks.node()!.querySelectorAll(selector)];
const rowTexts = () =>
  all(".pv-agenda-row").map((row) =>
    [...row.querySelectorAll("text")].map((text) => text.textContent).join(" "),
  );

test("rows keep their elements when others come, go or move", () => {
  paint({ links: { O: { slideId: "slide-4", deckTitle: "Options" } } });
  const [, options] = all(".pv-agenda-row");
  expect(options.getAttribute("data-pv-link")).toBe("slide-4");
  const before = layers.marks.node()!.innerHTML;
  paint({ links: { O: { slideId: "slide-4", deckTitle: "Options" } } });
  // Painting the same agenda again must leave the markup exactly as it was.
  expect(layers.marks.node()!.innerHTML).toBe(before);

  paint({}, ["Options", "Market", "Situation"]);
  expect(rowTexts()).toEqual(["01 Options 1", "02 Market 2", "03 Situation 3"]);
  // `toBe` compares identity: the element that stood second has been moved to the front, not drawn
  // anew.
  expect(all(".pv-agenda-row")[0]).toBe(options);
  expect(options.hasAttribute("data-pv-link")).toBe(false);
  expect(all(".pv-agenda > *").map((part) => part.classList[0])).toEqual([
    "pv-agenda-separators",
    ...["pv-agenda-row", "pv-agenda-row", "pv-agenda-row"],
    "pv-agenda-separator-hits",
    "pv-agenda-grips",
  ]);
});

test("blocks have grips to widen them, which a list has not", () => {
  paint({ layout: "blocks" });
  const [grips] = all(".pv-agenda-grips");
  // Three columns share the width: 596 / 3 is about 198.67, of which 12 are the gap.
  expect(Number(grips.getAttribute("data-pitch"))).toBeCloseTo((600 - 16 + 12) / 3);
  expect(all("[data-agenda-grip]").map((grip) => grip.getAttribute("data-agenda-grip"))).toEqual([
    "S",
    "O",
    "N",
  ]);
  expect([all(".pv-agenda-tile")[0].getAttribute("rx"), all("line").length]).toEqual(["4", 0]);
  paint({});
  // The group itself outlives the change to a list, but loses its grips and its pitch.
  expect([grips.childElementCount, grips.hasAttribute("data-pitch")]).toEqual([0, false]);
  // Three rows have two lines between them, each with a wider one for pointing.
  expect(all(".pv-agenda-separator, .pv-agenda-separator-hit")).toHaveLength(4);
});

test("a number that is too wide for a circle gets a pill", () => {
  paint({ marker: "circle", numbering: "custom", labels: { S: "Day one" } });
  const markers = all(".pv-agenda-circle");
  // Only S has a wide label, yet all three markers become pills.
  expect(markers.map(({ tagName }) => tagName)).toEqual(["rect", "rect", "rect"]);
  expect(Number(markers[0].getAttribute("rx")) * 2).toBeCloseTo(Number(markers[0].getAttribute("height")));
  paint({ marker: "circle" });
  expect(all(".pv-agenda-circle").map(({ tagName }) => tagName)).toEqual(["circle", "circle", "circle"]);
});

test("an agenda leaves nothing behind when its chart becomes another one", () => {
  // The agenda goes in two ways: its settings are absent, or they remain while the chart has
  // another type.
  for (const clear of [() => paint(undefined), () => paint({}, CHAPTERS, "stackedBar")]) {
    paint({});
    expect(all(".pv-agenda")).toHaveLength(1);
    clear();
    expect(all(".pv-agenda")).toHaveLength(0);
  }
});
