/*
 * Calls the layout tools by name, as an agent would, and checks both what the deck then holds and
 * what the answer tells. Each test gets a host and deck of its own from studioToolsOn, but calls
 * within a test build on each other, so their order matters. Many expectations list all elements
 * or notes, so something left over, or a note too many, fails as well.
 */
import { expect, test } from "vitest";
import { textStyleOf } from "../../deck/components/elementWords";
import { SAMPLE_ICON } from "../../deck/components/kinds";
import { shape, text } from "../../deck/components/samples";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import { newStorylineSlide } from "../../deck/model/planningSlides";
import { elementPlainText, elementsOfKind } from "../../deck/model/slideReads";
import { newStyle } from "../../deck/style/newStyle";
import { chart, placeholder, table } from "../../testing/slideElements";
import { templateOf } from "../../testing/slideTemplates";
import { studioToolsOn } from "../../testing/studioTools";
import { SAMPLE_SOURCE } from "../archetypes/renderArchetype";

/**
 * Has no place for a chart, a table or a source, which the tests use to provoke notes. "Sample"
 * shows which boxes were left unfilled.
 */
const TEMPLATE = templateOf(
  [
    text("tracker", 48, 20, 200, 16, "Sample", { role: "tracker" }),
    text("title", 48, 40, 864, 50, "Sample", { role: "title" }),
    text("body", 48, 120, 400, 200, "Sample"),
  ],
  { id: "plain", name: "Plain text", kind: "cover" },
);
const STYLE = newStyle({ slideTemplates: [TEMPLATE] });
/**
 * The smallest valid chart input: one category, one series, one value.
 */
const CHART = {
  chart_type: "line",
  unit: "%",
  table: { categories: ["A"], series: [{ name: "X" }], values: [[1]] },
};

test("an outline replaces all but the storyline, and names what the style doesn't know", async () => {
  // The storyline must survive, while the ordinary slide after it must go.
  const storyline = newStorylineSlide(DEFAULT_THEME);
  const { host, call } = studioToolsOn({ style: STYLE, deck: { slides: [storyline, newSlide()] } });
  const answer = await call("set_outline", {
    title: "Review",
    deckTemplateId: "other",
    slides: [
      { title: "One", bullets: ["a", 2], templateId: " PLAIN text ", level: 3 },
      { title: "Two", templateId: "x", archetype: "x", kind: "x", level: 1 },
    ],
  });
  const { slides, ...deck } = host.store.deck;
  // Only unknown templates are reported. The archetype and kind "x" of the second slide are
  // dropped without a word, as the keys checked below show.
  expect(answer.ignored).toEqual(['slides[1].templateId "x"', 'deckTemplateId "other"']);
  expect(slides.map(({ id }) => id)).toEqual([storyline.id, ...answer.slides]);
  expect(deck).toMatchObject({ title: "Review", phase: "outline" });
  // The template is found by its name, despite other case and outer spaces, and gives the slide
  // its kind. Level 3 is brought down to 2.
  expect(slides[1]).toMatchObject({ templateId: "plain", kind: "cover", level: 2 });
  // The bullet given as a number becomes a line of text like the other.
  expect(slides[1].elements.map(elementPlainText)).toEqual(["One", "a\n2"]);
  // The exact keys prove that neither the unknown names nor level 1 are stored.
  expect(Object.keys(slides[2]).sort()).toEqual(["elements", "id", "notes", "status", "stickers"]);
});

test("a template replaces all that was there, takes the slide's section and reports what stays open", async () => {
  // Even an edited title has to go here, and so does the slide's black background.
  const elements = [text("title", 0, 0, 9, 9, "Mine", { role: "title", edited: true })];
  const slides = [newSlide({ id: "s", section: "Market", background: "#000000", elements })];
  const { host, call } = studioToolsOn({ style: STYLE, deck: { slides } });
  const table = { rows: [["Region"], ["North"]] };
  // The empty subtitle must not be reported as lacking a box, whereas the source and the table
  // must.
  const content = { title: "New", chart: CHART, subtitle: "", source: "Source: accounts", table };
  const answer = await call("apply_slide_template", { templateId: "plain", content });
  expect(answer.notes).toEqual([
    expect.stringContaining("no place for a chart"),
    expect.stringContaining("no box for source and table, so"),
  ]);
  const [slide] = host.store.deck.slides;
  // The tracker takes the section of the slide. No content was given for the body, which keeps its
  // sample and is therefore the one element reported as unfilled.
  expect(slide.elements.map(elementPlainText)).toEqual(["Market", "New", "Sample"]);
  expect(answer.unfilled).toEqual([slide.elements[2].id]);
  expect([slide.status, slide.templateId, slide.section, slide.background]).toEqual([
    "built",
    "plain",
    "Market",
    undefined,
  ]);
});

// Unlike a template, an archetype keeps an edited title: "Mine" stays although the content brings
// "New".
test("an archetype keeps the user's edits, the chart's input, and a page number that follows the slide", async () => {
  const { call, elements } = studioToolsOn({
    elements: [text("title", 0, 0, 9, 9, "Mine", { edited: true })],
  });
  await call("apply_archetype", {
    archetype: "chart-full",
    content: { title: "New", chart: { ...CHART, title: "Twice" } },
  });
  expect(elements().map(elementPlainText)).toEqual(expect.arrayContaining(["Mine", "{page}"]));
  const [chart] = elementsOfKind(elements(), "chart");
  // The unit is all that is kept as chart input. The single chart loses its own title, while the
  // two charts below keep theirs, which tell them apart.
  expect([chart.chartInput, chart.spec.title]).toEqual([{ unit: "%" }, undefined]);
  const content = { chartLeft: { ...CHART, title: "Saving" }, chartRight: { ...CHART, title: "Cost" } };
  await call("apply_archetype", { archetype: "two-charts", content });
  expect(elementsOfKind(elements(), "chart").map(({ spec }) => spec.title?.text)).toEqual(["Saving", "Cost"]);
});

// Three ways to lay out a slide anew without giving chart content: an archetype with content, one
// as a wireframe, and a template.
test.each([
  ["apply_archetype", { archetype: "two-charts", content: { title: "New" } }],
  ["apply_archetype", { archetype: "two-charts", wireframe: true }],
  ["apply_slide_template", { templateId: "charts", content: { title: "New" } }],
])("%s with %j keeps the slide's charts, and says which edits went", async (tool, args) => {
  // Two places side by side, at x 48 and 488, each 420 wide.
  const places = ["one", "two"].map((id, i) => placeholder(id, [48 + 440 * i, 120, 420, 300], "chart"));
  const style = newStyle({ slideTemplates: [templateOf(places, { id: "charts" })] });
  // The chart is 300 wide before the call, so a width of 420 shows that it was fitted into a place
  // of the layout.
  const mine = { ...chart("chart2", [100, 100, 300, 200]), edited: true };
  const note = text("note", 0, 0, 9, 9, "Mine", { edited: true });
  const { call, elements } = studioToolsOn({ style, elements: [mine, note, text("old", 0, 0, 9, 9, "Old")] });
  const answer = await call(tool, args);
  const kept = elements().filter((element) => element.kind === "chart" && element.edited);
  // The size in the spec has to follow the frame, or the chart would be drawn for its old width.
  expect(kept).toMatchObject([{ table: mine.table, w: 420, spec: { size: { widthPx: 420 } } }]);
  // The unedited text "old" goes as well but isn't listed: the answer names just what the user had
  // worked on.
  expect(answer.removed).toMatchObject([{ id: "note", text: "Mine" }]);
});

test("a slide laid out anew goes on to say what its new content leaves out", async () => {
  // The ids are unlike those of a layout, so the two texts can be recognised by their roles alone.
  const elements = [
    text("headline", 48, 40, 864, 50, "Sales doubled", { role: "title" }),
    text("origin", 48, 480, 600, 14, "Source: ledger", { role: "source" }),
  ];
  const { call, elements: now } = studioToolsOn({ elements });
  await call("apply_archetype", { archetype: "kpis", content: { kpis: [{ value: 2, label: "Plants" }] } });
  expect(now().map(elementPlainText)).toEqual(expect.arrayContaining(["Sales doubled", "Source: ledger"]));
});

test("a table that a new layout takes over has room for all its rows", async () => {
  // Six rows need more height than a sample table might have, and the callout has to make way for
  // them.
  const rows = Array.from({ length: 6 }, (_, i) => [`Option ${i}`, "Yes"]);
  const { call, elements } = studioToolsOn({ elements: [table("t", [0, 0, 300, 200], rows)] });
  await call("apply_archetype", { archetype: "options-table", content: { callout: "Take the first" } });
  const [kept] = elementsOfKind(elements(), "table");
  const callout = elements().find(({ id }) => id === "callout-box");
  // The table keeps its id and rows and takes the full width of 864. The callout must then start
  // below its foot.
  expect(kept).toMatchObject({ id: "t", rows, w: 864 });
  expect(callout?.y).toBeGreaterThan(kept.y + kept.h);
});

test.each(["wireframe", "generating"] as const)(
  "a slide that is %s keeps no samples once it is built",
  async (status) => {
    const { call, elements, host } = studioToolsOn();
    await call("apply_archetype", { archetype: "chart-full", wireframe: true });
    // Sets the status directly, so that both statuses are tried on a slide that still holds the
    // samples.
    host.store.apply([{ op: "updateSlide", slideId: "s", patch: { status } }]);
    const content = { chart: { ...CHART, footnote: "Source: Accounts 2025" } };
    await call("apply_archetype", { archetype: "chart-full", content });
    expect(elements().map(elementPlainText)).toContain("Source: Accounts 2025");
    // Takes back the layout just applied, so that the next one starts from the slide with samples
    // again.
    host.store.undo();
    await call("apply_archetype", { archetype: "kpis", content: { title: "New" } });
    expect(elements().map(elementPlainText)).not.toContain(SAMPLE_SOURCE);
    host.store.undo();
    // The layout has a place for a chart, but the content gives none. The sample chart must not be
    // taken for the user's and carried over.
    await call("apply_archetype", { archetype: "chart-full", content: { title: "New" } });
    expect(elementsOfKind(elements(), "chart")).toEqual([]);
  },
);

test.each(["Plan", undefined])(
  "where the deck's type has other sections than the deck, the tracker of a slide in %s shows the deck's",
  async (section) => {
    // The middle slide is the one laid out. Its neighbours bring the sections "Lage" and "Plan",
    // which the tracker has to show in the order of the deck, even if the slide itself has no
    // section.
    const slides = [
      newSlide({ section: "Lage" }),
      newSlide({ id: "s", section }),
      newSlide({ section: "Plan" }),
    ];
    const { host, call } = studioToolsOn({ deck: { archetype: "steerco", slides } });
    await call("apply_archetype", { archetype: "kpis" });
    const trackers = elementsOfKind(host.store.deck.slides[1].elements, "text").filter(
      ({ role }) => role === "tracker",
    );
    expect(trackers.map(({ text }) => text)).toEqual(["Lage", "Plan"]);
  },
);

test("a chart slot without a table is a sample in a wireframe, and a fault otherwise", async () => {
  const { host, call } = studioToolsOn();
  // The same arguments are used twice, first to be refused and then as a wireframe, so the flag
  // alone makes the difference.
  const args = { archetype: "chart-full", content: { chart: { chart_type: "line" } } };
  await expect(call("apply_archetype", args)).rejects.toThrow("table is required");
  // The wireframe puts a sample in the chart's place and passes the reason on as a note instead of
  // failing.
  expect(await call("apply_archetype", { ...args, wireframe: true })).toMatchObject({
    sampleCharts: ["chart"],
    notes: [expect.stringContaining("table is required")],
  });
  expect(host.store.deck.slides[0].status).toBe("wireframe");
});

test.each(["chart-full", "bridge", "two-charts"])(
  "real figures leave nothing of what the sample charts of %s say",
  async (archetype) => {
    const { call, elements } = studioToolsOn();
    await call("apply_archetype", { archetype, wireframe: true });
    // The figures come in another unit than per cent, so any trace of the samples' percentages can
    // be told from them.
    const table = { categories: ["2024", "2025"], series: [{ name: "Demand" }], values: [[410, 530]] };
    // The ids come from a list read before the updates. The loop after it reads the elements again
    // to see the changed specs.
    for (const { id } of elementsOfKind(elements(), "chart")) {
      await call("update_chart", { elementId: id, chart_type: "stackedBar", table, unit: "GWh" });
    }
    for (const { spec } of elementsOfKind(elements(), "chart")) {
      // The sample's title and footnote go, and the subtitle now gives the new unit.
      expect([spec.title, spec.subtitle?.text, spec.footnote]).toEqual([undefined, "GWh", undefined]);
      // Searches the whole spec, since a per cent sign could also remain in a number format or an
      // annotation.
      expect(JSON.stringify(spec)).not.toContain("%");
    }
  },
);

test.each([
  ["apply_archetype", { archetype: "chart-full" }],
  ["apply_slide_template", { templateId: "charted" }],
])("%s tells what its chart can't show", async (name, layout) => {
  // The template holds a finished chart and no placeholder, so its chart is filled by the content.
  const charted = templateOf([chart("c", [48, 120, 400, 200])], { id: "charted" });
  const { call } = studioToolsOn({ style: newStyle({ slideTemplates: [charted] }) });
  const table = { categories: ["Price"], series: [{ name: "Maker" }], values: [[60]] };
  // Highlighting a series has no effect on this chart type, and both tools must say so in their
  // single note.
  const balls = { chart_type: "harveyBall", table, highlight: { series: ["Maker"] } };
  const answer = await call(name, { ...layout, content: { chart: balls } });
  expect(answer.notes).toEqual([expect.stringContaining("highlight has no effect")]);
});

test("a component that the slide has is laid out again, unless the frame asks for another place", async () => {
  const { call, elements } = studioToolsOn();
  // Without a frame, the tool chooses the place itself, which is the case that leads to laying out
  // again.
  const add = (count: number, frame?: object) => {
    const items = Array.from({ length: count }, (_, i) => ({ title: `Step ${i}`, body: "Detail" }));
    return call("add_component", { kind: "numbered-list", frame, content: { items } });
  };
  await add(3, { x: 48, y: 100, w: 400, h: 150 });
  const relaid = await add(9);
  // The slide holds exactly the elements of the second answer, so nothing of the first three items
  // is left.
  expect(elements().map(({ id }) => id)).toEqual(relaid.elements);
  // Nine items in the room chosen for three bring notes on their number and on the small type,
  // besides the one on laying out again.
  expect(relaid.notes).toEqual([
    expect.stringContaining("9 items is more"),
    expect.stringContaining("words are set at 6 pt"),
    expect.stringContaining("re-laid with 9"),
  ]);
  // A frame elsewhere asks for a second component. The first stays, and the note names its
  // elements in case it was meant to be replaced.
  const beside = await add(3, { x: 500, y: 100, w: 400, h: 300 });
  expect(elements().map(({ id }) => id)).toEqual([...relaid.elements, ...beside.elements]);
  expect(beside.notes).toEqual([expect.stringContaining(`remove ${relaid.elements.join(", ")} if`)]);
});

test("a layout's open pictures are told, and so is a component that covers them", async () => {
  // The picture's place takes up nearly the whole slide, so the component added later finds no
  // free space.
  const style = newStyle({
    slideTemplates: [templateOf([placeholder("photo", [48, 26, 864, 492], "image")])],
  });
  const { call } = studioToolsOn({ style });
  const { unfilled, elements } = await call("apply_slide_template", { templateId: "template" });
  // The placeholder is the template's one element, so the list of open places equals the list of
  // all elements.
  expect(unfilled).toEqual(elements);
  const { notes } = await call("add_component", { kind: "banner", content: { title: "Decide today" } });
  expect(notes).toEqual([expect.stringContaining(`covers placeholder "${unfilled[0]}"`)]);
});

test("an icon that doesn't exist is named, and a sample stands in its place", async () => {
  const { call, elements } = studioToolsOn();
  // Gives the icon ids in the order of the elements and leaves out all other kinds.
  const icons = () => elements().flatMap((element) => (element.kind === "icon" ? element.iconId : []));
  // One icon exists and one doesn't, so the sample must replace the second without touching the
  // first.
  const items = ["tb:truck", "tb:factory"].map((icon) => ({ title: "Supply", icon }));
  const { notes } = await call("add_component", { kind: "icon-list", content: { items } });
  expect(notes).toEqual([
    expect.stringContaining('no icon "tb:factory"'),
    expect.stringContaining("2 items is fewer"),
  ]);
  expect(icons()).toEqual(["tb:truck", SAMPLE_ICON]);
  // The archetype is given the names without their prefix, yet the slide and the note must have
  // the full ids.
  const content = { items: ["A", "B"], icons: ["truck", "factory"] };
  const answer = await call("apply_archetype", { archetype: "icon-list", content });
  expect(answer.notes).toEqual([expect.stringContaining('no icon "tb:factory"')]);
  expect(icons()).toEqual(["tb:truck", SAMPLE_ICON]);
});

test("a list gives way to a takeaway on its foot, but not to a frame drawn around a word", async () => {
  // The list reaches from 120 to 480, which decides what each of the three components below
  // touches.
  const list = text("list", 48, 120, 800, 360, "One\nTwo", { role: "bullets", style: { fontSize: 20 } });
  const { call, elements } = studioToolsOn({ deck: { slides: [newSlide({ id: "s", elements: [list] })] } });
  const add = (kind: string, y: number) =>
    call("add_component", { kind, frame: { x: 48, y, w: 800, h: 50 }, content: { title: "Decide today" } });
  // The frame lies in the middle of the list, and the header at 482 starts just below it. Neither
  // may change the list.
  await add("highlight-frame", 300);
  await add("section-header", 482);
  expect(elements()).toContainEqual(list);
  await add("banner", 430);
  // The banner starts at 430. The list keeps its top and shrinks to 294, so it ends at 414, 16
  // points above the banner.
  expect(elements()).toContainEqual(expect.objectContaining({ id: "list", y: 120, h: 294 }));
});

test("a component without items is replaced, not covered", async () => {
  // A kicker has a label and no items, so the second one can't be recognised by a list to lay out
  // again.
  const { call, elements } = studioToolsOn();
  await call("add_component", { kind: "kicker", content: { label: "Old" } });
  const second = await call("add_component", { kind: "kicker", content: { label: "New" } });
  expect(elements().map(({ id }) => id)).toEqual(second.elements);
});

// Both ways to put a template on a slide have to adapt the texts of its master.
test.each([
  ["apply_slide_template", { templateId: "template" }],
  ["set_outline", { slides: [{ title: "One", templateId: "template" }] }],
])("%s leaves no label or page number of the template's own deck", async (tool, args) => {
  // A label at x 48 and a page number at x 848, as the template's own deck had them.
  const master = ["Ferry fleet review", "7"].map((words, i) =>
    text(words, 48 + 800 * i, 510, 60, 14, words, { layer: "master" }),
  );
  // The label resembles the name of the source file, and 7 lies within its 9 slides.
  const style = newStyle({
    slideTemplates: [templateOf(master)],
    sources: [{ id: "d", name: "Ferry fleet.pptx", kind: "pptx", slideCount: 9, addedAt: "" }],
  });
  const { host, call } = studioToolsOn({
    style,
    deck: { label: "Freight", slides: [newSlide({ id: "s" })] },
  });
  await call(tool, args);
  // The deck's own label and the page field take their places. Further elements may follow, as the
  // outline adds a title, so just the first two are compared.
  expect(host.store.deck.slides[0].elements.slice(0, 2).map(elementPlainText)).toEqual(["Freight", "{page}"]);
});

test("a built-in layout leaves nothing of the template before it, and says which texts are too long", async () => {
  // Carries a kind, a template and a background, each of which the built-in layout has to clear.
  const divider = newSlide({ id: "s", kind: "section-divider", templateId: "plain", background: "#0b4f4a" });
  const { host, call } = studioToolsOn({ style: STYLE, deck: { slides: [divider] } });
  const kpis = [{ value: "EUR 338 million", label: "Revenue" }];
  // A comment of 4000 characters can't fit. The long value of the figure isn't reported, so it
  // must find room.
  const answer = await call("apply_archetype", {
    archetype: "kpis",
    content: { kpis, comments: ["a".repeat(4000)] },
  });
  const [{ background, templateId, kind }] = host.store.deck.slides;
  expect([background, templateId, kind, answer.overflow]).toEqual([
    undefined,
    undefined,
    undefined,
    ["comments"],
  ]);
});

test("texts land in the boxes that the list of templates names, in its order", async () => {
  // One box on top and two side by side below it, at x 48 and 500. None has a title's role.
  const boxes = ["Big statement", "Left", "Right"].map((words, i) =>
    text(words, i === 2 ? 500 : 48, [45, 140, 140][i], 400, 60, words),
  );
  const style = newStyle({ slideTemplates: [TEMPLATE, templateOf(boxes, { id: "quote" })] });
  const { call, elements } = studioToolsOn({ style });
  // Skips the first template of the style and takes the slots of the second.
  const [, { slots }] = (await call("list_slide_templates")).templates;
  const listed = slots.filter(({ fill }: { fill: string }) => fill === "text");
  // Each text is made from the sample of the slot it is meant for, so a text in the wrong box
  // would show.
  const content = { title: "Title", text: listed.map(({ sample }: { sample: string }) => `New ${sample}`) };
  await call("apply_slide_template", { templateId: "quote", content });
  // The top box takes the title. The texts go to "Left" and "Right" in the order listed.
  expect(elements().map(elementPlainText)).toEqual(["Title", "New Left", "New Right"]);
});

test("a text that an agent writes into a box is drawn whole", async () => {
  // The text box shrinks its words already, while the shape has no such setting. The element added
  // below has an empty style.
  const { call, elements } = studioToolsOn({
    elements: [text("t", 0, 0, 90, 20, "Short", { style: { autofit: "shrink" } }), shape("s", 0, 0, 9, 9)],
  });
  const added = {
    kind: "text",
    role: "body",
    x: 0,
    y: 0,
    w: 90,
    h: 20,
    text: "Longer than its box",
    style: {},
  };
  // Covers three ways for words to get into a box: a changed text, a label in a shape and a new
  // element.
  await call("apply_ops", {
    ops: [
      { op: "updateElement", slideId: "s", elementId: "t", patch: { text: "Longer than its box" } },
      { op: "updateElement", slideId: "s", elementId: "s", patch: { text: "Label" } },
      { op: "addElement", slideId: "s", element: added },
    ],
  });
  expect(elements().map(textStyleOf)).toMatchObject(Array(3).fill({ autofit: "shrink" }));
});

test("a title whose lines were broken by hand wraps once an agent makes it too long", async () => {
  // Without wrapping, the lines break only where the text has a line break.
  const title = { ...text("t", 0, 0, 300, 60, "Two\nlines"), style: { fontSize: 28, wrap: false } };
  const { call, elements } = studioToolsOn({ elements: [title] });
  const writeTitle = (words: string) =>
    call("apply_ops", {
      ops: [{ op: "updateElement", slideId: "s", elementId: "t", patch: { text: words } }],
    });
  await writeTitle("Still\ntwo lines");
  // Two short lines still fit, so the manual breaks are respected.
  expect(elements().map(textStyleOf)).toMatchObject([{ wrap: false }]);
  await writeTitle("Revenue grew by a fifth, and half of that came from the north");
  // The long title would run out of its box in a single line. Wrapping is turned on and shrinking
  // allowed, while the font size set for it stays 28.
  expect(elements().map(textStyleOf)).toMatchObject([{ fontSize: 28, wrap: true, autofit: "shrink" }]);
});

test("a component says which words it has no place for", async () => {
  const { call } = studioToolsOn();
  // Only the first item has a value, which is enough for the note.
  const content = {
    items: [{ title: "Analyse", body: "Every lane", value: "40" }, { title: "Track" }, { title: "End" }],
  };
  const { notes } = await call("add_component", { kind: "process-chevrons", content });
  // A single note is expected, so the body and the three titles must have found their places.
  expect(notes).toEqual([expect.stringContaining("no place for value:")]);
});
