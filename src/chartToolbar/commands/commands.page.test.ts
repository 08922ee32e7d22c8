/*
 * Drives the chart commands and the placement controller together in a real document, from
 * simulated clicks to the spec that results. `commandsOn` builds both on one chart access, so an
 * annotation that a click places is read back through the same `spec()` that the commands use.
 * Prompts and refusals are collected from the event that the host element receives. The later
 * tests call the commands for orientation, the Apply routes and agendas directly, and watch the
 * callbacks passed in as options.
 */
import { describe, expect, onTestFinished, test, vi } from "vitest";
import type { GraphicContext } from "../../chartView/chartViewState";
import { agendaStarterModel } from "../../kernel/factory/agendaStarter";
import type { AgendaSpec, ChartModel, ChartType } from "../../kernel/model/chartModel";
import { chartAccessOf } from "../../testing/chartAccessOf";
import { chartOf } from "../../testing/chartOf";
import { element } from "../../ui/element";
import { type ChartCommandsOptions, createChartCommands } from "./chartCommands";
import type { CommitRoute } from "./commitRoutes";
import {
  PLACEMENT_STATE_EVENT,
  PlacementController,
  type PlacementControllerOptions,
} from "./placementController";

/**
 * The second series is all zeros, so each column's total equals the first row. Two results below
 * rest on these figures: the widest gap lies between 10 and 50, and the mean is 240 / 5 = 48.
 */
const fiveYears = (type: ChartType) =>
  chartOf(type, [
    [10, 50, 60, 60, 60],
    [0, 0, 0, 0, 0],
  ]);

/** A click's y is read as its value, at a tenth of a unit for each px. */
function commandsOn(
  model: ChartModel,
  options: Partial<ChartCommandsOptions & PlacementControllerOptions> = {},
) {
  // One access serves both the controller and the commands; with two, `spec()` would miss what the
  // other one wrote.
  const access = chartAccessOf(model);
  const host = document.body.appendChild(element("div"));
  const messages: string[] = [];
  // A refusal gets the prefix "! ", so that one list of strings shows both the order of the
  // messages and which of them were rejections.
  host.addEventListener(PLACEMENT_STATE_EVENT, ({ detail }) =>
    messages.push(`${detail.rejected ? "! " : ""}${detail.message}`),
  );
  const placement = new PlacementController({
    ...access,
    host,
    // The value equals `clientY`, so `clickAt(30)` points at 30 on the value axis, and
    // `clickAt(NaN)` stands for a place without a readable value.
    convertClickToValue: (_x, y) => y,
    resolveAxisBreakAnchor: (_x, value) => ({ axis: "y", value, unitsPerPx: 0.1, spanPx: 600, stubPx: 6 }),
    anchorFromClientPoint: () => undefined,
    ...options,
  });
  // The tests of a file share one `document.body`, and some end with a tool still armed or a
  // gallery attached. Disposing the controller and removing the host keeps these from reaching the
  // next test.
  onTestFinished(() => {
    placement.dispose();
    host.remove();
  });
  // Carries no graphic context, so it is a click on no bar at all. The result tells whether the
  // controller used the click up.
  const clickAt = (clientY: number) => placement.handleClick({ event: { clientX: 0, clientY } });
  // The indexes alone say which bar was hit; the coordinates stay at 0 and the other context
  // fields are fillers.
  const clickBar = (seriesIndex: number, categoryIndex: number) => {
    const context: GraphicContext = {
      ...{ path: [], type: "PointSpec", value: {}, depth: 0, selectionCategory: "shape", selectionGroup: "" },
      seriesIndex,
      categoryIndex,
    };
    placement.handleClick({ event: { clientX: 0, clientY: 0 }, context });
  };
  // The same options go to both constructors, so a test can override a callback of either in one
  // object. They are spread last, after the defaults.
  const commands = createChartCommands({ ...access, placement, ...options });
  return { commands, placement, host, messages, clickAt, clickBar, spec: access.getSpec };
}

describe("placing annotations", () => {
  // The ends keep the order of the clicks: category 3 is clicked first and stays `from`, although
  // it stands to the right of category 1. `objectContaining` compares `from` and `to` in full, so
  // the stacked row also proves that its ends name no series.
  test.each<[ChartType, string, object]>([
    ["stackedBar", "cagr", { from: { categoryIndex: 3, at: "top" }, to: { categoryIndex: 1, at: "top" } }],
    [
      "clusteredBar",
      "delta",
      {
        from: { categoryIndex: 3, at: "top", seriesId: "S1" },
        to: { categoryIndex: 1, at: "top", seriesId: "S2" },
      },
    ],
    [
      "waterfall",
      "connector",
      {
        from: { categoryIndex: 3, at: "top", seriesId: "S1", corner: "topLeft" },
        to: { categoryIndex: 1, at: "top", seriesId: "S2", corner: "topRight" },
      },
    ],
  ])("two clicks on a %s chart span a %s; a click on nothing is swallowed", (type, tool, ends) => {
    const { commands, clickAt, clickBar, spec } = commandsOn(fiveYears(type));
    commands.place(tool);
    clickBar(0, 3);
    // Between the two clicks a miss is consumed but places nothing; the tool goes on waiting for
    // its second point.
    expect(clickAt(5)).toBe(true);
    clickBar(1, 1);
    expect(spec().annotations).toEqual([expect.objectContaining({ type: tool, ...ends })]);
    expect(commands.placeState(tool)).toMatchObject({ pressed: false, count: 1 });
    // With the annotation placed the tool is no longer armed, so the same miss is now left to
    // others.
    expect(clickAt(5)).toBe(false);
  });

  // Columns are the tool, the category it starts from and the expected span. A "cagr" from the
  // last category, 4, reaches back to the first, and from 2 it runs on to the last. A "delta" at 4
  // has no next category and takes 3 instead, while a "level" at 1 goes on to 2.
  test.each([
    ["cagr", 4, [0, 4]],
    ["cagr", 2, [2, 4]],
    ["delta", 4, [3, 4]],
    ["level", 1, [1, 2]],
  ] as const)("a %s from category %i alone spans %j", (tool, categoryIndex, [from, to]) => {
    const { placement, spec } = commandsOn(fiveYears("line"));
    placement.addFromAnchor(tool, { categoryIndex });
    expect(spec().annotations).toMatchObject([{ from: { categoryIndex: from }, to: { categoryIndex: to } }]);
  });

  test("an arrow between clustered bars always belongs to a series, and none is placed within one stack", () => {
    const clustered = commandsOn(fiveYears("clusteredBar"));
    clustered.placement.addFromAnchor("cagr", { categoryIndex: 0 });
    const [seriesId, at] = ["S1", "top"];
    // The anchor gave only a category, yet both ends come out with the first series.
    expect(clustered.spec().annotations).toMatchObject([{ from: { seriesId }, to: { seriesId } }]);

    const stacked = commandsOn(fiveYears("stackedBar"));
    stacked.commands.place("delta");
    // The second click hits another series in the same column, 3, and must not complete the arrow.
    // The third, in column 4, does, so one annotation from 3 to 4 remains.
    for (const [row, column] of [
      [0, 3],
      [1, 3],
      [1, 4],
    ])
      stacked.clickBar(row, column);
    expect(stacked.spec().annotations).toMatchObject([
      { from: { categoryIndex: 3, at }, to: { categoryIndex: 4, at } },
    ]);
  });

  test("a render between the two clicks keeps the second prompt", () => {
    const { commands, placement, clickBar, messages } = commandsOn(fiveYears("line"));
    commands.place("connector");
    clickBar(0, 0);
    // Stands for the chart being drawn again while the first point is already chosen.
    placement.refresh();
    expect(messages.at(-1)).toBe("Now click the second point");
  });

  test("a break is refused where there is no room, and the tool stays armed", () => {
    const { commands, host, clickAt, messages, spec } = commandsOn(fiveYears("stackedBar"));
    // "break" and "axis-break" both name the tool that the host reports as `axisBreak`.
    commands.place("break");
    clickAt(30);
    commands.place("axis-break");
    clickAt(30);
    // A click at 30 falls between the figures 10 and 50. The stub of 6 px at 0.1 units per px is
    // 0.6, which gives 10 + 0.6 = 10.6 and 50 - 0.6 = 49.4. The second click at 30 falls inside
    // this break and adds nothing.
    expect(spec().annotations).toMatchObject([{ type: "axisBreak", from: 10.6, to: 49.4 }]);
    expect(messages.at(-1)).toBe("! No room for a break here — click elsewhere");
    expect(host.dataset.placementTool).toBe("axisBreak");
  });

  test("a break without a readable click takes the widest gap", () => {
    const { placement, spec } = commandsOn(fiveYears("stackedBar"), {
      resolveAxisBreakAnchor: () => undefined,
    });
    placement.addAxisBreakFromClient(0, 0);
    // The gap from 10 to 50 is 40 wide, and the break leaves a twentieth of it, 2, free at each
    // end.
    expect(spec().annotations).toMatchObject([{ from: 12, to: 48 }]);
  });

  test("a reference line ends its tool, also where no value can be read", () => {
    const { commands, placement, clickAt, spec } = commandsOn(fiveYears("stackedBar"));
    // The click without a value adds no line, so of the two rounds only the one at 42 shows up in
    // the result.
    for (const y of [Number.NaN, 42]) {
      commands.place("ref-line");
      clickAt(y);
    }
    placement.addMeanRefLine();
    expect(spec().annotations).toMatchObject([{ y: 42 }, { y: 48, source: "mean" }]);
  });

  test("an armed tool uses Escape up", () => {
    const { commands } = commandsOn(fiveYears("line"));
    // `dispatchEvent` returns false when a listener cancelled the event, so true means that the
    // key got through to the page.
    const reachesPage = () =>
      document.body.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape", cancelable: true }));
    commands.place("cagr");
    // The first Escape disarms the tool and is cancelled; the second finds nothing armed and
    // passes.
    expect([reachesPage(), reachesPage()]).toEqual([false, true]);
    expect(document.body.classList.contains("placing")).toBe(false);
  });

  // The last row uses a name that plain objects inherit. It must not be found by a lookup in a
  // table of tools, and so gives a disabled button with a count of 0.
  test.each<[ChartType, string, object]>([
    ["scatter", "break", { shown: true, disabled: false }],
    ["scatter", "cagr", { shown: true, disabled: true }],
    ["mekko", "break", { shown: true, disabled: true }],
    ["gantt", "delta", { shown: false }],
    ["line", "toString", { shown: true, pressed: false, disabled: true, count: 0 }],
  ])("on a %s chart the tool %s is %j", (type, tool, state) => {
    expect(commandsOn(fiveYears(type)).commands.placeState(tool)).toMatchObject(state);
  });
});

test("turning a chart forgets how far labels were dragged; a line chart can't be turned", () => {
  const featureFlags = { chartDirections: true };
  const offset = { dxPx: 4, dyPx: 4 };
  // Offsets sit in two places, on a point's label and on an annotation's label, and both have to
  // go.
  const { commands, spec } = commandsOn(
    chartOf("waterfall", [[1]], {
      orientation: "left",
      points: { "S1:0": { label: { offset } } },
      annotations: [{ type: "refLine", y: 1, label: { offset } }],
    }),
    { featureFlags },
  );
  expect(commands.cycleOrientation()).toBe(true);
  // Searching the whole spec as text finds an offset at any depth. The orientation is gone too,
  // because the step after "left" is stored as no field.
  expect(JSON.stringify(spec())).not.toMatch(/offset|orientation/);
  expect(commandsOn(fiveYears("line"), { featureFlags }).commands.cycleOrientation()).toBe(false);
});

// Each row gives the route, a part of the resulting state, and the callbacks run by `apply` and
// then `altRoute`. The first route has no `apiLabel`, so its alternative has no label but still
// runs. A blocked route without `onFix` runs nothing on Apply. `pasteLabel` wins over saving as an
// image.
test.each<[CommitRoute, object, string[]]>([
  [{ kind: "paste" }, { label: "Apply", disabled: false, altLabel: undefined }, ["apply", "api"]],
  [
    { kind: "api", label: "Insert" },
    { label: "Insert", success: true, altLabel: "Save as image" },
    ["apply", "image"],
  ],
  [{ kind: "api", label: "Insert", pasteLabel: "Paste" }, { altLabel: "Paste" }, ["apply", "paste"]],
  [{ kind: "blocked", reason: "Offline" }, { title: "Offline", disabled: true, blocked: true }, ["api"]],
])("Apply by the route %j", (route, state, calls) => {
  const ran: string[] = [];
  const { commands } = commandsOn(fiveYears("line"), {
    onApply: () => ran.push("apply"),
    onApplyViaApi: () => ran.push("api"),
    onApplyViaPaste: () => ran.push("paste"),
    onApplyAsImage: () => ran.push("image"),
  });
  commands.setCommitRoute(route);
  commands.apply();
  commands.altRoute();
  expect(commands.applyState()).toMatchObject(state);
  expect(ran).toEqual(calls);
});

describe("an agenda", () => {
  const agendaOf = (count: number, agenda: Partial<AgendaSpec> = {}) =>
    chartOf("agenda", Array(count).fill([""]), { agenda: { source: "manual", ...agenda } });

  test("loses Hide others with its last highlight", () => {
    const { commands, spec } = commandsOn(agendaOf(2));
    // Picking "S2" again takes its highlight away, and "hideOthers", set in between, has to go
    // with it.
    for (const value of ["S2", "hideOthers", "S2"]) commands.agendaPick("highlight", value);
    expect(spec().agenda).toEqual({ source: "manual" });
    expect(commands.agendaRows("highlight").at(-1)).toMatchObject({ label: "Hide others", disabled: true });
  });

  test("starts its custom numbers from those it shows", () => {
    const onEditAgendaNumber = vi.fn();
    const model = agendaOf(3, { numbering: "letter", levels: { S2: 2 }, labels: { S1: "Intro" } });
    const { commands, spec } = commandsOn(model, { onEditAgendaNumber });
    commands.agendaPick("numbering", "custom");
    // S1 keeps its own text. S2 is on the second level and gets no letter, so S3 takes the second
    // one, "B".
    expect(spec().agenda?.labels).toEqual({ S1: "Intro", S3: "B" });
    // The editor opens on the first item at once, so that the user can type.
    expect(onEditAgendaNumber).toHaveBeenCalledWith("S1");
  });

  test("takes the deck's sections in place of its starter rows", async () => {
    const onAgendaModel = vi.fn<(model: ChartModel) => void>();
    const readAgendaSections = async () => [{ slideId: "s-1", title: "Market", page: 3, untitled: false }];
    await commandsOn(agendaStarterModel(), { readAgendaSections, onAgendaModel }).commands.agendaToggleDeck();
    // The deck's one section has replaced the starter rows, and the message below counts none of
    // those as removed.
    expect(onAgendaModel.mock.calls[0][0].table.series).toMatchObject([{ name: "Market" }]);
    // Polls, since the message may reach the page after the command has resolved.
    await expect
      .poll(() => document.body.textContent)
      .toContain("Agenda updated: 1 added, 0 removed, 0 retitled");
  });

  function galleryOf(model: ChartModel) {
    // An `undefined` entry records the end of a preview.
    const previews: (AgendaSpec | undefined)[] = [];
    const { commands, host, spec } = commandsOn(model, {
      onAgendaPreview: (agenda) => previews.push(agenda),
    });
    const { root, render } = commands.agendaLayout;
    host.append(root);
    render();
    const named = (label: string) => root.querySelector<HTMLElement>(`button[aria-label="${label}"]`)!;
    const labels = (selector: string) =>
      [...root.querySelectorAll(selector)].map(({ ariaLabel }) => ariaLabel);
    return { previews, spec, named, labels };
  }

  // Columns are limited by the items on the first level. With three items of which S2 is on level
  // 2, two remain, so "3 columns" is disabled while "2 columns" is not. Four blocks in four
  // columns can't get more.
  test.each<[number, Partial<AgendaSpec>, string[], string[]]>([
    [1, {}, ["1 column"], ["2 columns", "3 columns", "Two rows", "Fewer columns", "More columns"]],
    [8, { layout: "blocks" }, ["Two rows"], ["One row"]],
    [4, { style: "boxes", grid: { columns: 3 } }, ["Boxes"], []],
    [4, { layout: "blocks", grid: { columns: 4 } }, [], ["More columns"]],
    [3, { levels: { S2: 2 } }, ["1 column"], ["3 columns", "Two rows", "Fewer columns"]],
  ])("of %i items with %j marks the layout %j and disables %j", (count, agenda, current, disabled) => {
    const { labels } = galleryOf(agendaOf(count, agenda));
    expect([labels('[aria-checked="true"]'), labels(":disabled")]).toEqual([current, disabled]);
  });

  test("passes a preview from tile to tile, and ends it before a layout is applied", () => {
    const { named, previews, spec } = galleryOf(agendaOf(4));
    named("2 columns").dispatchEvent(new Event("pointerenter"));
    named("2 columns").dispatchEvent(new Event("pointerleave"));
    named("Boxes").dispatchEvent(new Event("pointerenter"));
    // A preview goes out through its callback and leaves the spec as it was.
    expect(spec().agenda).toEqual({ source: "manual" });
    named("Boxes").click();
    named("More columns").click();
    // Three entries for enter, leave, enter and click: leaving a tile reports nothing by itself,
    // so the chart doesn't flash back between neighbours. The click ends the preview with
    // `undefined`.
    expect(previews).toMatchObject([{ grid: { columns: 2 } }, { style: "boxes" }, undefined]);
    // "More columns" goes from one column to two and keeps the style applied just before.
    expect(spec().agenda).toMatchObject({ style: "boxes", grid: { columns: 2 } });
  });
});
