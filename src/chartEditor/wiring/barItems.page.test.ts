/*
 * Mounts a chart with its format bar, selects parts by id and checks what the bar then offers and
 * what a press or a pick does to the spec, the table or the drawing. The tables at the top cover
 * the items of each kind of selection, the picks that write a setting, and the toggles; the tests
 * after them take single behaviours. `pick` names a control and an entry of its menu, while
 * `choose` takes an entry of the menu that is already open, so it has to follow a call that opened
 * one. Undo is pressed in many tests to show that a change was one step.
 */
import { describe, expect, test } from "vitest";
import { PopupManager } from "../../chartToolbar/popups/popupManager";
import type { Annotation, ChartModel, ChartSpec, ChartType } from "../../kernel/model/chartModel";
import { chartOf, starter } from "../../testing/chartOf";
import { mountBar } from "../../testing/mountBar";
import { click } from "../../testing/mountEditor";

/**
 * Marks the current entry of a menu. Colour swatches carry a class of their own, which the check
 * of written picks adds to this one.
 */
const CHECKED = ".qd-dropdown-option--selected";
const shown = { visible: true };
const ends = { from: { categoryIndex: 0 }, to: { categoryIndex: 2 } };

/**
 * Two series over the categories A, B and C, with column totals of 3234.5, 4000 and 8000; several
 * expected numbers below derive from these. `spec` replaces whole top-level members, so `labels:
 * {}` drops the segment and total labels together.
 */
function figures(type: ChartType = "stackedBar", spec: Partial<ChartSpec> = {}): ChartModel {
  const values = [
    [1234.5, 3000, 2000],
    [2000, 1000, 6000],
  ];
  return chartOf(type, values, {
    title: { text: "Revenue" },
    labels: { segments: shown, totals: shown },
    axes: { x: { labels: shown }, y: { labels: shown, title: { text: "EUR" } } },
    ...spec,
  });
}
const annotated = (annotation: Annotation) => figures("stackedBar", { annotations: [annotation] });

/** A part is named by the beginning of its id. */
function barOn(model: ChartModel, ...parts: string[]) {
  const bar = mountBar(model, { featureFlags: { chartDirections: true, dualSeriesType: true } });
  // An exact id wins, so "bar:S1:1" means that very bar. Otherwise the first id with that
  // beginning is taken, as for "pie". A name that matches nothing is passed on unchanged, and
  // without parts nothing is selected.
  const ids = [...bar.core.selection.parts.keys()];
  bar.select(
    ...parts.map((part) => (ids.includes(part) ? part : (ids.find((id) => id.startsWith(part)) ?? part))),
  );
  return bar;
}

/**
 * Runs of keys that recur in the rows below. Their order matters, since a row is compared with the
 * bar as one string.
 */
const ADD = "add-cagr add-delta add-level add-ref-line add-break";
const FORMAT = "format decimals-fewer decimals-more scale affix";
const PLACE = "cagr delta level refLine connector axisBreak";

// Each row gives the text of the pill, the model, the parts to select and the keys expected
// between `data` and `more`. Two bars, for instance, lose the add items that a single bar has, and
// a bar together with a label keeps little more than colour, border and hide.
test.each<[string, ChartModel, string[], string]>([
  ["Chart", figures("waterfall"), [], `legend xaxis yaxis text-menu rotate combo ${PLACE} auto-connector`],
  [
    "Segment · Series 1 B",
    figures(),
    ["bar:S1:1"],
    `color border values column-total series-name sort ${ADD} shape select-all`,
  ],
  [
    "2 segments",
    figures(),
    ["bar:S1:1", "bar:S2:1"],
    "color border values column-total series-name sort shape select-all",
  ],
  ["Line · Series 2", figures("line"), ["line:S2"], "color line-style marker values series-name"],
  ["2 elements", figures(), ["bar:S1:1", "label:segments:S1:1"], "color border hide"],
  ["Total · C", figures(), ["label:totals:2"], `content ${FORMAT} position rotate fill hide select-all`],
  [
    "Category · A",
    figures(),
    ["axis:x:cat:0"],
    `labels rotate axis-line ticks grid sort values column-total axis-title hide ${ADD}`,
  ],
  ["Value axis", figures(), ["axis:y"], `labels ${FORMAT} grid axis-line ticks axis-break axis-title`],
  [
    "Legend entry · Series 1",
    figures(),
    ["series-label:S1"],
    "series-name color border values shape remove-entry select-all",
  ],
  ["Title", figures(), ["title"], "align size color hide"],
  [
    "Delta",
    annotated({ type: "delta", ...ends }),
    ["annotation:0"],
    `show-as label line-style ${FORMAT} delete`,
  ],
  ["Label · North America", starter("donut"), ["label:segments"], `content ${FORMAT} position rotate hide`],
  ["Label · Launch Milestone", starter("gantt"), ["label:points"], "position rotate hide"],
  ["Agenda item", starter("agenda"), ["agenda-item"], "agenda-insert agenda-hide-others delete"],
  ["Scale row", starter("gantt"), ["gantt-scale"], "auto-scales gantt-scale-label"],
])("the selection %s has its items", (pill, model, parts, keys) => {
  const bar = barOn(model, ...parts);
  expect(bar.find(".pv-fbar-pill").textContent).toBe(pill);
  const expected = `data ${keys} more`;
  // `select-all` is left out of the comparison unless the row names it, so a row without it says
  // nothing about whether the bar shows it.
  const actual = bar.keys().filter((key) => key !== "select-all" || expected.includes(key));
  expect(actual.join(" ")).toBe(expected);
});

// Each row gives the part, the control, the entry to pick, the model and the piece of spec that
// must result. The piece is matched as a subset, so it lists just what the pick writes. For a
// segment, "÷1,000" becomes a magnitude of 3 with one decimal, which makes 1234.5 read as 1.2.
test.each<[string, string, string, ChartModel, object]>([
  ["bar:S1:0", "color", "Red", figures(), { points: { "S1:0": { fill: "#ef4444" } } }],
  ["series-label:S2", "color", "Dotted", figures(), { series: { S2: { pattern: "dots" } } }],
  [
    "bar:S1:0",
    "border",
    "Red",
    figures(),
    { points: { "S1:0": { outline: { color: "#ef4444", width: 1 } } } },
  ],
  ["bar:S1:0", "series-name:menu", "Legend", figures(), { series: { S1: { label: { place: "legend" } } } }],
  ["bar:S1:0", "sort", "High to low", figures(), { categoryOrder: "descending" }],
  ["line:S1", "line-style", "Dotted", figures("line"), { series: { S1: { outline: { dash: [1, 3] } } } }],
  ["line:S1", "marker", "Diamond", figures("line"), { series: { S1: { marker: "diamond" } } }],
  [
    "label:segments:S1:0",
    "scale",
    "÷1,000",
    figures(),
    { points: { "S1:0": { label: { format: { magnitude: 3, decimals: 1 } } } } },
  ],
  [
    "label:segments:S1:0",
    "content",
    "%",
    figures(),
    { points: { "S1:0": { label: { template: [{ kind: "percent" }] } } } },
  ],
  [
    "label:totals:1",
    "position",
    "Below axis",
    figures(),
    { labels: { items: { "totals::1": { position: "belowAxis" } } } },
  ],
  [
    "label:totals:1",
    "rotate",
    "Left",
    figures(),
    { labels: { items: { "totals::1": { style: { rotation: 270 } } } } },
  ],
  [
    "axis:y",
    "format",
    "$1,234",
    figures(),
    { axes: { y: { labels: { visible: true, format: { prefix: "$" } } } } },
  ],
  [
    "axis:y",
    "grid:menu",
    "Dashed",
    figures(),
    { axes: { y: { grid: { style: { dash: [6, 4], width: 1 } } } } },
  ],
  ["axisTitle:y", "rotation", "-90°", figures(), { axes: { y: { title: { text: "EUR", rotation: -90 } } } }],
  ["title", "align", "Center", figures(), { title: { text: "Revenue", align: "center" } }],
  [
    "annotation:0",
    "show-as",
    "Absolute",
    annotated({ type: "level", ...ends }),
    { annotations: [{ mode: "abs" }] },
  ],
  [
    "refLine:0",
    "source",
    "Median",
    annotated({ type: "refLine", y: 500 }),
    { annotations: [{ source: "median" }] },
  ],
  [
    "axis-break",
    "cut",
    "Wavy",
    annotated({ type: "axisBreak", from: 4300, to: 5700 }),
    { annotations: [{ style: "wave" }] },
  ],
  [
    "harveyBall:0:0",
    "color",
    "Red",
    starter("harveyBall"),
    { harveyBall: { cellStyles: { "0:0": { fill: "#ef4444" } } } },
  ],
  ["", "rotate", "Right", figures(), { orientation: "right" }],
  ["", "agenda-menu:marker", "Circle", starter("agenda"), { agenda: { marker: "circle" } }],
])(
  "with %s selected, %s › %s is written as one undo step and then checked",
  (part, key, label, model, written) => {
    const bar = part ? barOn(model, part) : barOn(model);
    const before = bar.spec();
    bar.pick(key, label);
    expect(bar.spec()).toMatchObject(written);
    // Opens the menu again after the pick, so the mark is read from the new spec and not from the
    // menu in which the click was made.
    expect(bar.entries(key, `:is(${CHECKED}, .qd-swatch--selected)`)).toContain(label);
    bar.press("undo");
    // Compared in full, unlike above: a single undo must leave no trace of the pick, not even an
    // empty member.
    expect(bar.spec()).toEqual(before);
  },
);

// These are plain presses. The rows start partly switched on and partly off, so the test compares
// with the state before and not with a fixed one.
test.each<[string, string, ChartModel]>([
  ["bar:S1:0", "values", figures("stackedBar", { labels: {} })],
  ["bar:S1:0", "column-total", figures()],
  ["axis:x:cat:0", "ticks", figures()],
  ["axis:y", "grid", figures()],
  ["axis:y", "log", starter("scatter")],
  ["annotation:0", "label", annotated({ type: "cagr", ...ends })],
  ["harveyBall-rowLabel", "labels", chartOf("harveyBall", [[1, 2]])],
  ["gantt-bar", "show-label", starter("gantt")],
])("with %s selected, %s changes the drawing and its own state", (part, key, model) => {
  const bar = barOn(model, part);
  const isOn = () => bar.item(key).classList.contains("is-active");
  const drawing = () => {
    // Layout work may still be waiting after a press. Without this, the string could show the
    // drawing from before it.
    bar.chart.flushPendingLayout();
    return bar.chart.chart.toSvgString();
  };
  const [wasOn, before] = [isOn(), drawing()];
  bar.press(key);
  expect(isOn()).toBe(!wasOn);
  expect(drawing()).not.toBe(before);
});

// These are split buttons that start switched off. While one is off, its menu ticks nothing,
// although a default would apply; a choice both switches it on and ticks that entry, in one undo
// step.
test.each<[string, string, string, ChartModel]>([
  ["bar:S1:0", "values", "%", figures("stackedBar", { labels: {} })],
  ["axis:y", "grid", "Dashed", figures()],
  ["annotation:0", "label", "Value", annotated({ type: "delta", ...ends, label: { visible: false } })],
  ["gantt-bar", "show-label", "Duration", starter("gantt")],
])("with %s selected and %s off, choosing %s there shows it", (part, key, label, model) => {
  const bar = barOn(model, part);
  const isOn = () => bar.item(key).classList.contains("is-active");
  expect([isOn(), bar.entries(`${key}:menu`, CHECKED)]).toEqual([false, []]);
  // `entries` has left the menu open, so the choice is made there without opening it again.
  bar.choose(label);
  expect([isOn(), bar.entries(`${key}:menu`, CHECKED)]).toEqual([true, [label]]);
  bar.press("undo");
  expect(isOn()).toBe(false);
});

describe("colours and borders", () => {
  // Red comes from the palette and isn't remembered; the document's own colour is, in capitals.
  test("a colour range follows the values; a colour of the user's own is remembered", () => {
    const bar = mountBar(figures(), { getDocumentColors: () => ["#0f766e"] });
    bar.select("bar:S2:0", "bar:S2:1", "bar:S2:2");
    bar.pick("color", "Red");
    bar.pick("color", "#0f766e");
    expect(bar.spec().recentColors).toEqual(["#0F766E"]);
    bar.pick("color", "Color range…");
    // The bars are listed by rising value: 1000, 2000, 6000. The two digits cut out are the red
    // part of each colour, which falls from C3 over 9F to 0F. The largest value thus gets the red
    // part of the chosen #0f766e, and smaller ones are lighter.
    const reds = [1, 0, 2].map((index) =>
      String(bar.spec().points?.[`S2:${index}`].fill).slice(1, 3).toUpperCase(),
    );
    expect(reds).toEqual(["C3", "9F", "0F"]);
  });

  test("all that is tried in the range panel is one undo step", () => {
    const bar = barOn(figures(), "bar:S2:0", "bar:S2:1");
    // The pick already writes a range to the points when the panel opens, so the click on Red
    // below is a second change within the same step.
    bar.pick("color", "Color range…");
    const ramp = bar.spec().points;
    [...document.querySelectorAll<HTMLElement>('.qd-rangepanel [aria-label="Red"]')].at(-1)?.click();
    bar.core.flush();
    expect(bar.spec().points).not.toEqual(ramp);
    // The panel has to close before the undo, as its step lasts while it is open. Undo then
    // removes both ranges and leaves no point settings.
    PopupManager.closeAll();
    bar.press("undo");
    expect(bar.spec().points).toBeUndefined();
  });

  test.each([
    ["bar", "bar:", true],
    ["line", "line:", false],
    ["bubble", "bubble:", false],
  ])("a %s is offered patterns only if it is drawn with them", (id, part, isOffered) => {
    expect(barOn(starter(id), part).entries("color", "[data-pattern]").length > 0).toBe(isOffered);
  });

  // The bar gets a border of width 0 of its own. Merely having no outline would let it fall back
  // to that of the series, which must stay as it was for the other bars.
  test("one bar goes without the border of its series", () => {
    const outline = { color: "#000000", width: 2 };
    const bar = barOn(figures("stackedBar", { series: { S1: { outline } } }), "bar:S1:1");
    bar.pick("border", "No border");
    expect(bar.spec()).toMatchObject({
      series: { S1: { outline } },
      points: { "S1:1": { outline: { width: 0 } } },
    });
    expect(bar.item("border").querySelector(".is-transparent")).not.toBeNull();
  });

  // The ground is set straight on the chart. Black that was picked by the user must then be drawn
  // as it is, although it contrasts poorly with a dark ground.
  test("a title that is made black on a dark slide is drawn black", () => {
    const bar = barOn(figures("stackedBar", { title: { text: "Revenue" } }), "title");
    bar.core.stage.chart.ground = "#334155";
    bar.pick("color", "Black");
    bar.core.flush();
    const title = bar.core.stage.chart.view.svg.querySelector('[data-qd-graphic-id="title"]');
    expect(title && getComputedStyle(title).fill).toBe("rgb(0, 0, 0)");
  });

  // The dash styles are disabled as long as the slice has no border to dash. Once a weight has
  // created one, picking a dash keeps its colour and its width of 1.5.
  test("a weight gives a slice a dark border, which can then be dashed", () => {
    const bar = barOn(starter("donut"), "pie");
    expect(bar.entries("border-weight", ":disabled")).toEqual(["Solid", "Dashed", "Dotted"]);
    bar.pick("border-weight", "1 1/2 pt");
    bar.pick("border-weight", "Dashed");
    expect(Object.values(bar.spec().points ?? {})).toEqual([
      { outline: { color: "#111827", width: 1.5, dash: [6, 4] } },
    ]);
  });
});

describe("labels", () => {
  // The scope is picked on a segment label but still holds for the total selected next, so the
  // decimal lands in the chart's own format. The total of A is 1234.5 + 2000, shown as 3,234.5.
  test("Apply to widens the next formats, also on another label", () => {
    const bar = barOn(figures(), "label:segments:S1:0");
    bar.pick("format", "Whole chart");
    bar.select("label:totals:0");
    bar.press("decimals-more");
    bar.pick("format", "Selected");
    expect(bar.spec().formats).toEqual({ value: { decimals: 1 } });
    expect(bar.item("format").querySelector(".pv-fbar-value")?.textContent).toBe("3,234.5");
  });

  // In category B, S1 has 3000 of 4000, which is 75%.
  test("the format button shows a share where the label does", () => {
    const bar = barOn(figures("stackedBar100"), "label:segments:S1:1");
    expect(bar.item("format").querySelector(".pv-fbar-value")?.textContent).toBe("75%");
  });

  // The line has no format itself. Adding a decimal must keep the dollar sign that it takes from
  // the totals, and not start from a bare number.
  test("a reference line gains a decimal in the format that it has from the totals", () => {
    const labels = { totals: { visible: true, format: { prefix: "$" } } };
    const bar = barOn(
      figures("stackedBar", { labels, annotations: [{ type: "refLine", y: 2500 }] }),
      "refLine",
    );
    bar.press("decimals-more");
    expect(bar.item("format").querySelector(".pv-fbar-value")?.textContent).toBe("$2,500.0");
  });

  test.each(["x", "y"] as const)(
    "the %s axis of a scatter chart gains a decimal on those it shows",
    async (axis) => {
      const labelled = { labels: { visible: true } };
      const model = chartOf("scatter", [[0.5, 1, 2]], { axes: { x: labelled, y: labelled } });
      // The x values are set by hand so that both axes run over 0.5, 1 and 2 and print decimals
      // without being told to.
      model.table.series[0].x = [0.5, 1, 2];
      const bar = barOn(model, `axis:${axis}`);
      const decimals = () =>
        bar.find(axis === "x" ? ".pv-axis-x text" : ".pv-axis-y-left text").textContent?.split(".")[1]
          ?.length ?? 0;
      const before = decimals();
      bar.press("decimals-more");
      // The count goes up by one from what the axis shows by itself. Starting from the unset
      // format instead could leave the labels unchanged or shorten them.
      expect([before > 0, decimals()]).toEqual([true, before + 1]);

      bar.press("undo");
      bar.press("more");
      [...document.querySelectorAll<HTMLElement>('.qd-popup [aria-label="More decimals"]')].at(-1)?.click();
      bar.core.flush();
      expect(decimals()).toBe(before + 1);
      bar.editor.popup.close();
      // The popup leaves the page some time after `close`. Waiting for it keeps the case of the
      // other axis from finding this one's buttons.
      await expect.poll(() => document.querySelector(".qd-popup"), { timeout: 10_000 }).toBeNull();
    },
  );

  test("a point's label that shows its name can show its value instead", () => {
    const bar = barOn(starter("scatter"), "label:points:A:0");
    expect(bar.entries("content", CHECKED)).toEqual(["Category"]);
    bar.choose("Value");
    expect(bar.part("label:points:A:0").textContent).toBe("4.0");
  });

  // The label's kind sets a template, a position, a rotation and a background. Going back to the
  // defaults must therefore write them out on the point, because a setting that is left out would
  // be taken from the kind.
  test("one label returns to the defaults although its kind has other settings", () => {
    const segments = { ...shown, template: [{ kind: "series" as const }], position: "left" as const };
    const style = { rotation: 90, background: "#ffffff" };
    const bar = barOn(
      figures("stackedBar", { labels: { segments: { ...segments, style } } }),
      "label:segments:S1:1",
    );
    bar.pick("content", "Value");
    bar.pick("position", "Auto");
    bar.pick("rotate", "Bottom (default)");
    bar.pick("fill", "Remove fill");
    expect(bar.spec().points?.["S1:1"].label).toEqual({
      template: [{ kind: "value" }],
      position: "auto",
      fill: false,
      style: { rotation: 0, background: "transparent" },
    });
  });
});

test("a line that follows the mean says it, and stays there when it is fixed", () => {
  const bar = barOn(annotated({ type: "refLine", y: 500 }), "refLine:0");
  const shown = () => bar.item("format").querySelector(".pv-fbar-value")?.textContent;
  bar.pick("source", "Mean");
  // The mean of the column totals is (3234.5 + 4000 + 8000) / 3, about 5078.17, shown as 5,078.2.
  // Fixing the line keeps this value and doesn't return to the 500 it started from.
  expect(shown()).toBe("5,078.2");
  bar.pick("source", "Fixed");
  expect(shown()).toBe("5,078.2");
});

test("an axis that undo takes away is no longer selected", () => {
  const bar = mountBar(starter("clusteredBar"));
  bar.press("yaxis");
  bar.select("axis:y");
  bar.core.history.undo();
  // The selection is brought in line with the drawing by the flush, so the check has to come after
  // it.
  bar.core.flush();
  expect(bar.core.selection.focused).toEqual([]);
});

// Hiding the label makes `add-label` appear for the bubble. Once the name is back, the item must
// be gone again.
test("the hidden name of a bubble comes back", () => {
  const bar = barOn(starter("bubble"), "label:points:A:0");
  bar.press("hide");
  bar.select("bubble:A:0");
  bar.press("add-label");
  expect(bar.part("label:points:A:0").textContent).not.toBe("");
  bar.select("bubble:A:0");
  expect(bar.keys()).not.toContain("add-label");
});

test("a total of a mekko can stand inside its column", () => {
  const bar = barOn(starter("mekko"), "label:totals:0");
  const top = () => bar.part("label:totals:0").getBoundingClientRect().top;
  const before = top();
  bar.pick("position", "Below");
  // Screen coordinates grow downwards, so a larger top means that the label moved down from above
  // its column.
  expect(top()).toBeGreaterThan(before + 10);
});

test.each<[string, ChartModel, string, string]>([
  ["a named point", starter("scatter"), "scatter:A:0", "label:points:A:0"],
  [
    "a line among bars",
    figures("stackedBar", { series: { S1: { shape: "line" } } }),
    "point:S1:0",
    "label:points:S1:0",
  ],
])("Values hides the label of %s, and no other", (_, model, part, label) => {
  const bar = barOn(model, part);
  const labels = () => [...bar.core.selection.parts.keys()].filter((id) => id.startsWith("label:points"));
  const before = labels();
  // Checked first, because the comparison at the end would also hold if the label had never been
  // there.
  expect(before).toContain(label);
  bar.press("values");
  expect(labels()).toEqual(before.filter((id) => id !== label));
});

// These picks are checked in the exported SVG text, so the setting must reach the drawing and not
// just the spec. In the second row the colour is picked on one point but must show on the line's
// stroke.
test.each([
  ["the years under an area turn", "area", "axis:x", "rotate", "Right", 'transform="rotate(-90)"'],
  ["a line is recoloured by one of its points", "line", "point:A:1", "color", "Red", 'stroke="#ef4444"'],
])("%s", (_, id, part, key, label, drawn) => {
  const bar = barOn(starter(id), part);
  bar.pick(key, label);
  bar.chart.flushPendingLayout();
  expect(bar.chart.chart.toSvgString()).toContain(drawn);
});

test("a category moves place by place while the Sort menu stays open", () => {
  const bar = barOn(figures(), "bar:S1:2");
  // Two moves take C from the end to the front: A B C, then A C B, then C A B. The second move
  // uses the menu left open by the first, and at the front the entry is disabled.
  bar.pick("sort", "Move one up");
  bar.choose("Move one up");
  expect(bar.core.document.drawn.table.categories).toEqual(["C", "A", "B"]);
  expect(bar.find(".pv-fbar-menu :disabled").textContent).toBe("Move one up");
});

// Both orders are picked in turn, and the series settings must then equal those of the untouched
// model, colours included.
test("a donut that was sorted gets its colours back with the sheet's order", () => {
  const model = starter("donut");
  const bar = barOn(model, "pie");
  for (const order of ["Ascending clockwise", "Sheet order clockwise"]) bar.pick("sort", order);
  expect(bar.spec().series).toEqual(model.spec.series);
});

// The largest value, 10, stands for a full ball, so 50% writes 5 into both selected cells. The
// cell between them isn't selected and stays at 10.
test("a fill level is a share of the value that fills a ball", () => {
  const bar = barOn(chartOf("harveyBall", [[2, 10, 4]]), "harveyBall:0:0", "harveyBall:0:2");
  bar.pick("fill-level", "50%");
  expect(bar.core.document.drawn.table.values).toEqual([[5, 10, 5]]);
});

test("the highlight menu of an agenda stays open, and offers Hide others once something is highlighted", () => {
  const bar = barOn(chartOf("agenda", [[""], [""]], { agenda: { source: "manual" } }));
  // "Hide others" is disabled while nothing is highlighted. Both choices are then made in the one
  // menu opened here, which must stay open and tick the two of them.
  expect(bar.entries("agenda-menu:highlight", ":disabled")).toEqual(["Hide others"]);
  bar.choose("Series 2");
  bar.choose("Hide others");
  expect(bar.spec().agenda).toMatchObject({ highlight: ["S2"], hideOthers: true });
  expect(bar.all(`.pv-fbar-menu ${CHECKED}`).map(({ textContent }) => textContent)).toEqual([
    "Series 2",
    "Hide others",
  ]);
});

describe("a Gantt chart", () => {
  // A function, so that each test gets a model of its own. The one bar runs from 6 January to 3
  // February, within a calendar of January to March 2020.
  const plan = () =>
    chartOf("gantt", [["2020-01-06", "2020-02-03"]], {
      gantt: {
        columns: [{ kind: "start" }, { kind: "end" }],
        calendar: { start: "2020-01-01", end: "2020-04-01" },
      },
    });

  test.each([
    ["Bar", "gantt-bar:S1:2"],
    ["Milestone", "gantt-ms:S1:2"],
    ["Shade", "gantt-shade:"],
    ["Date line", "gantt-footerLine:"],
  ])("gets a %s where the user clicks", (label, drawn) => {
    const bar = barOn(plan());
    // The pick alone places nothing; it waits for the click, which here falls on the existing bar.
    // That bar is S1:0 and takes the columns 0 and 1 for its start and end, so a new bar or
    // milestone begins at column 2.
    bar.pick("gantt-insert-menu", label);
    click(bar.part("gantt-bar:S1:0"));
    bar.core.flush();
    expect(bar.chart.chart.allGraphicIds()).toContainEqual(expect.stringContaining(drawn));
  });

  // The calendar ends in April 2020, so the current date lies beyond it and the banner has to say
  // so. After the removal, an absent list of milestones and an empty one are both accepted.
  test("says when its today line lies outside the calendar, and removes it again", () => {
    const bar = barOn(plan());
    bar.pick("gantt-insert-menu", "Today line");
    expect(bar.find(".pv-place-banner.is-open").textContent).toContain("Today is outside the timeline");
    bar.pick("gantt-insert-menu", "Remove today line");
    expect(bar.spec().gantt?.footer?.milestones ?? []).toEqual([]);
  });

  // The chart is mounted small, and its reference size is the same. The names of the scales are
  // cut from the drawn ids and compared as sets, since one scale has several ids and the order
  // doesn't matter.
  test("ticks the scales that are drawn at its own width", () => {
    const size = { width: 300, height: 200 };
    const bar = mountBar(plan(), { rect: { x: 100, y: 120, ...size }, designReferenceSize: size });
    const drawn = bar.chart.chart.allGraphicIds().flatMap((id) => /^gantt-scale:(\w+)/.exec(id)?.[1] ?? []);
    const ticked = bar.entries("gantt-scales-menu", CHECKED).map((name) => name?.toLowerCase());
    expect(new Set(ticked)).toEqual(new Set(drawn));
  });

  test("keeps the calendar's panel through an edit", () => {
    const bar = barOn(plan());
    bar.press("gantt-calendar");
    // Looks the panel up afresh at each call. If the edit closed it, the result is undefined and
    // the last check fails.
    const rows = () => document.querySelector(".qd-popup--compact-editor")?.textContent;
    const before = rows();
    bar.press("gantt-fit");
    // Makes sure that the press really changed the calendar, since a panel that survives no edit
    // at all would prove nothing.
    expect(bar.spec().gantt?.calendar?.end).not.toBe("2020-04-01");
    expect([before, rows()]).toEqual([expect.stringContaining("Start"), expect.stringContaining("Start")]);
  });
});

test("an agenda previews a layout without an undo step, until the menu closes", () => {
  const bar = barOn(starter("agenda"));
  bar.press("agenda-menu:layout");
  // Hovering is enough for the preview, which shows in `spec()` as if it had been chosen. Closing
  // the menu without a click must drop it and leave the history empty.
  bar.find('[aria-label="One row"]').dispatchEvent(new Event("pointerenter"));
  bar.core.flush();
  expect(bar.spec().agenda?.layout).toBe("blocks");
  bar.bar.closeMenu();
  bar.core.flush();
  expect(bar.spec().agenda?.layout).not.toBe("blocks");
  expect(bar.core.history.canUndo).toBe(false);
});

// The annotation carries no line settings, so "Dashed" is the default that is drawn. Choosing
// "Solid" writes a line with a colour and no dash, and the menu must read that as solid and not
// fall back to the default.
test("a new trendline is listed as dashed, and can be made solid", () => {
  const model = starter("scatter");
  model.spec.annotations = [{ type: "trendline", seriesId: model.table.series[0].id }];
  const bar = barOn(model, "annotation:0:line");
  expect(bar.entries("line-style", CHECKED)).toEqual(["Dashed"]);
  bar.pick("line-style", "Solid");
  expect(bar.entries("line-style", CHECKED)).toEqual(["Solid"]);
  expect(bar.spec().annotations?.[0].line).toEqual({ color: expect.any(String) });
});
