/*
 * Runs the agent's tools on a deck in memory and checks both what they answer and what the deck
 * holds afterwards. `studioToolsOn` builds the host with its store and offers two ways in:
 * `execute` resolves to the raw result, also for a refusal, while `call` gives the parsed answer
 * and rejects on a refusal. The `elements` reader looks at the stored slide anew each time, so it
 * can be asked before and after a write. Most fixtures rely on a slide with the id "s" and an
 * element with the id "t", which the small builders at the top write into their operations.
 */
import { afterEach, expect, test, vi } from "vitest";
import { STUDIO_TOOLS } from "../../agent/tools/studioTools";
import { textStyleOf } from "../../deck/components/elementWords";
import { shape, text } from "../../deck/components/samples";
import { DeckStore } from "../../deck/deckStore";
import { DEFAULT_THEME, newDeck, newSlide } from "../../deck/model/factories";
import { newStorylineSlide } from "../../deck/model/planningSlides";
import { newStyle } from "../../deck/style/newStyle";
import { chart, picture, sticker, table } from "../../testing/slideElements";
import { studioToolsOn } from "../../testing/studioTools";
import { libraryEntriesFromDeck } from "../library/libraryEntry";
import { slideLibrary } from "../library/slideLibrary";

/**
 * One category, one series and one value: enough for a chart, so a refusal in the rows that spread
 * this comes from what they add to it.
 */
const LINE = { chart_type: "line", table: { categories: ["A"], series: [{ name: "X" }], values: [[1]] } };
/**
 * Patches the element "t" on slide "s", so a test that uses this has to put an element with that
 * id there, be it a text or a table.
 */
const patchOf = (patch: object) => ({ ops: [{ op: "updateElement", slideId: "s", elementId: "t", patch }] });
/**
 * The icon's id serves as the element's id too, so the same icon can't be added twice to a slide
 * with this without repeating an id.
 */
const addIcon = (iconId: string) => {
  const element = { id: iconId, kind: "icon", x: 0, y: 0, w: 20, h: 20, iconId, color: "#000000" };
  return { op: "addElement", slideId: "s", element };
};
/**
 * `src` stands after the spread so that it replaces the one the sample picture brings along.
 */
const addPicture = (src: string) => {
  return { op: "addElement", slideId: "s", element: { ...picture("i", [0, 0, 90, 90]), src } };
};
const addTable = (cells: object) => {
  return { op: "addElement", slideId: "s", element: { ...table("b", [0, 0, 90, 90], [["A"]]), cells } };
};
/**
 * The chart type has to follow the spread, or it would stay "line" and the row would not ask for a
 * custom chart.
 */
const CUSTOM = { ...LINE, chart_type: "custom", vega_lite: { mark: "bar" } };

// Some tests replace `list` on the library that `slideLibrary()` hands out, which the tools read
// too. Without this, a rejected or made-up list would reach the tests after them.
afterEach(() => vi.restoreAllMocks());

test("every tool that agents are told of exists, with or without its server's prefix", async () => {
  const { execute } = studioToolsOn();
  // The arguments are null, so many tools may well refuse the call. Only the sentence for a
  // missing tool counts here, which keeps the manuals and the table of tools in step.
  for (const { name } of STUDIO_TOOLS) {
    expect(JSON.stringify(await execute(`mcp__plovinta__${name}`, null))).not.toContain("unknown tool");
  }
});

// Each row holds a tool, its arguments and a part of the sentence expected. "toString" is there
// because plain objects inherit it, so a simple lookup would find a function. The 7 shows that
// arguments which are no object count as having no fields. In the row with "op 1" the first
// operation is valid, which makes it the check that a list is applied whole or not at all.
test.each<[string, unknown, string]>([
  ["mcp__plovinta__toString", {}, 'unknown tool "mcp__plovinta__toString"'],
  ["get_slide", 7, "slideId is required"],
  ["render_slide", { slideId: "x" }, 'no slide "x". Slide ids: s'],
  ["start_deck_flow", { brief: "A deck" }, "The deck flow is not available here"],
  ["apply_ops", {}, "op 0: ops must be an array"],
  [
    "apply_ops",
    { ops: [{ op: "addSlide" }, { op: "removeElement", slideId: "s", elementId: "x" }] },
    'op 1: no element "x"',
  ],
  ["apply_ops", patchOf({ fontSize: 40 }), "op 0: a text has no field fontSize; it belongs in style"],
  ["apply_ops", patchOf({ content: "New" }), "a text has no field content. It has kind, id, "],
  ["apply_ops", patchOf({ style: { bold: true } }), "style has no field bold. It has fontSize, fontWeight, "],
  ["apply_ops", patchOf({ kind: "shape" }), "an element stays a text"],
  ["apply_ops", { ops: [{ op: "updateSlide", slideId: "s", patch: { title: "New" } }] }, "role title"],
  ["apply_ops", { ops: [{ op: "setDeck", patch: { footer: "ACME" } }] }, "setDeck can't change footer"],
  ["apply_ops", { ops: [{ op: "addSlide", title: "New" }] }, "addSlide has no field title"],
  ["apply_ops", { ops: [{ op: "addSlide", slide: { title: "New" } }] }, "text element with the role title"],
  [
    "apply_ops",
    { ops: [addTable({ "0:3": {} })] },
    'op 0: cells has no key "0:3"; a cell is named "row,column"',
  ],
  ["apply_ops", { ops: [addTable({ "0,3": { right: true } })] }, "a cell has no field right. It has fill, "],
  ["apply_ops", { ops: [addIcon("trukc")] }, 'op 0: no icon "trukc"; search_icons finds ids'],
  ["apply_ops", { ops: [addPicture("logo.png")] }, 'op 0: "logo.png" is no picture of this deck'],
  ["resolve_sticker", { slideId: "s", stickerId: "x" }, 'no sticker "x" on slide "s"'],
  ["add_chart", { slideId: "s", frame: { x: "1" }, ...LINE }, "frame needs numeric x, y, w, h"],
  ["add_chart", { slideId: "s", ...CUSTOM }, "Custom charts are turned off"],
  ["update_chart", { slideId: "s", elementId: "t" }, '"t" is not a chart on slide "s"'],
  ["set_outline", { slides: [] }, "slides must list one {title, bullets} per slide"],
  ["set_outline", { slides: [{ title: "One" }, null] }, "slides[1].title must be a string"],
  ["apply_slide_template", { slideId: "s", templateId: "x" }, "Known: none, call list_archetypes"],
  ["apply_archetype", { slideId: "s", archetype: "x" }, 'unknown archetype "x". Known: title, '],
  ["apply_archetype", { slideId: "s", archetype: "title", content: "Hello" }, "content must be an object"],
  ["apply_archetype", { slideId: "s", archetype: "chart-full", content: { chart: CUSTOM } }, "Custom charts"],
  ["add_component", { slideId: "s", kind: "x" }, 'no component of kind "x". Call list_components for ids'],
  ["get_reference", { id: "x" }, 'no reference "x". Call search_library for ids'],
])("%s with %j is refused, and changes nothing", async (name, args, sentence) => {
  // The empty text is what the patches aim at, and it gives `update_chart` an element that exists
  // but is no chart.
  const { host, execute } = studioToolsOn({
    elements: [text("t", 0, 0, 9, 9, "")],
    // Needed by the two rows with a custom chart, which are to be refused for this setting and not
    // for their content.
    allowCustom: () => false,
  });
  const before = host.store.deck;
  expect(await execute(name, args)).toEqual({ ok: false, error: expect.stringContaining(sentence) });
  // `toBe` compares identity: even an equal copy of the deck would show that something had been
  // written.
  expect(host.store.deck).toBe(before);
});

test("a call that was under way when another deck was opened changes neither", async () => {
  const { host, execute } = studioToolsOn();
  const first = host.store;
  // Not awaited on purpose: the store is exchanged while the tool is still at work.
  const result = execute("set_outline", { slides: [{ title: "One" }] });
  // The second store starts from the same deck, so the tool has to notice the change of store, not
  // a difference in content.
  host.store = new DeckStore(first.deck);
  expect(await result).toMatchObject({ ok: false });
  // No undo step in either store means that the outline went neither into the deck it was meant
  // for nor into the one now open.
  expect([first.canUndo, host.store.canUndo]).toEqual([false, false]);
});

test("get_deck sums the deck up, even when the library can't be read", async () => {
  vi.spyOn(slideLibrary(), "list").mockRejectedValue(new Error("No storage"));
  // Keeps the warning about the unreadable library out of the test output.
  vi.spyOn(console, "warn").mockReturnValue();
  // Each element tries one way of shortening: fractions to round, a text that is too long, a
  // component's member, a chart, and a table with more columns than the summary shows and an empty
  // second row.
  const elements = [
    text("t", 10.4, 20.6, 30, 40, "x".repeat(200), { edited: true }),
    shape("m", 0, 0, 9, 9, { groupId: "cmp:list", name: "cmp:c-1:i1.title" }),
    chart("c", [0, 0, 300, 200]),
    table("b", [0, 0, 9, 9], [[..."abcdefgh"], []]),
  ];
  const slides = [newStorylineSlide(DEFAULT_THEME, {}, "The storyline"), newSlide({ elements })];
  const overview = await studioToolsOn({ deck: { brief: "First words", slides } }).call("get_deck");
  expect(overview).toMatchObject({ brief: "The storyline", originalBrief: "First words" });
  // An unreadable library leaves the key out. A count of 0 would tell the agent that there are no
  // reference slides.
  expect(Object.keys(overview)).not.toContain("librarySlides");
  expect(overview.slides).toMatchObject([{ index: 0 }, { index: 1, number: 1 }]);
  // Outside flow mode the storyline slide takes an index but no number, so the slide at index 1
  // has the number 1. In flow mode the same two slides are numbered 1 and 2.
  expect(overview.slides[0].number).toBeUndefined();
  const { slides: cards } = await studioToolsOn({ deck: { mode: "flow", slides } }).call("get_deck");
  expect(cards).toMatchObject([{ number: 1 }, { number: 2 }]);
  // 10.4 and 20.6 are rounded to 10 and 21. Of 200 letters 159 stay, which makes 160 with the
  // ellipsis. The group "c-1" comes from the member's name, not from its `groupId`, and the header
  // keeps six of eight cells.
  expect(overview.slides[1].elements).toMatchObject([
    { x: 10, y: 21, edited: true, text: `${"x".repeat(159)}…` },
    { group: "c-1" },
    { chartType: "stackedBar", categories: 2, series: ["Series 1"] },
    { rows: 2, header: [..."abcdef"] },
  ]);
});

test("reference slides count for the decks whose look they show", async () => {
  const entries = libraryEntriesFromDeck(
    newDeck({ slides: [newSlide({ elements: [chart("c", [0, 0, 9, 9])] })] }),
  );
  const [entry] = entries;
  // The same entry three times: of another style, of the style "mine", and with the style it was
  // made with. A deck without a style counts only the last, a deck with "mine" counts two.
  vi.spyOn(slideLibrary(), "list").mockResolvedValue([
    { ...entry, styleId: "other" },
    { ...entry, styleId: "mine" },
    entry,
  ]);
  expect((await studioToolsOn().call("get_deck")).librarySlides).toBe(1);
  const style = { ...newStyle(), id: "mine" };
  expect((await studioToolsOn({ style }).call("get_deck")).librarySlides).toBe(2);
});

test("apply_ops gives new texts the style's look, and signs notes and replies as the agent's", async () => {
  const style = newStyle();
  style.elements.text.title = { fontSize: 24, color: "#112233" };
  const { host, call, elements } = studioToolsOn({ style });
  // The text asks for a size but no colour, so the result has to mix both: 30 from the element and
  // not 24 from the style, but the style's colour.
  const element = text("t", 0, 0, 9, 9, "Title", { role: "title", style: { fontSize: 30 } });
  const answer = await call("apply_ops", {
    ops: [
      { op: "addElement", slideId: "s", element },
      { op: "addSticker", slideId: "s", sticker: { id: "n", x: 0, y: 0, text: "Sure?", author: "user" } },
      { op: "addStickerReply", slideId: "s", stickerId: "n", reply: { id: "r", text: "Yes" } },
    ],
  });
  expect(answer).toEqual({ applied: 3, created: ["t", "n", "r"] });
  expect(elements()).toMatchObject([{ style: { fontSize: 30, color: "#112233" } }]);
  // The sticker claims to be the user's and the reply names no author; both end up as the agent's.
  expect(host.store.deck.slides[0].stickers).toMatchObject([{ author: "ai", replies: [{ author: "ai" }] }]);
});

test("what writes says what has changed, and leaves no step where nothing has", async () => {
  const { host, execute } = studioToolsOn({ elements: [text("t", 0, 0, 99, 99, "Old")] });
  const write = async (words: string) => {
    const result = await execute("apply_ops", patchOf({ text: words }));
    // The texts are kept as separate parts, since the account of changes is a part of its own
    // after the answer. A refusal gives false, which matches neither list below.
    return result.ok && result.content.flatMap((part) => (part.type === "text" ? part.text : []));
  };
  expect(await write("New")).toEqual([
    expect.stringContaining('"applied":1'),
    expect.stringContaining('now says "New"'),
  ]);
  expect(await write("New")).toEqual([
    expect.stringContaining('"applied":0'),
    expect.stringContaining("Nothing has changed"),
  ]);
  // Two writes, but a single undo has to empty the history: the second wrote the same words and
  // may leave no step.
  host.store.undo();
  expect(host.store.canUndo).toBe(false);
});

test("words in a dark box, and on it, can be read unless their colour is asked for", async () => {
  const { call, elements } = studioToolsOn({ style: newStyle() });
  // The first box covers y 0 to 90 and the light one starts at 200, so the labels at 10, 10 lie on
  // the dark box alone.
  const box = { kind: "shape", shape: "rect", x: 0, y: 0, w: 200, h: 90, stroke: "#000000", strokeWidth: 0 };
  const inside = { ...box, fill: "#0f172a", text: "Phase 2" };
  const light = { ...box, id: "light", y: 200, fill: "#ffffff", text: "Phase 3" };
  const on = { kind: "text", role: "body", x: 10, y: 10, w: 100, h: 40, text: "Label", style: {} };
  const asked = { ...on, style: { color: "#111111" } };
  // The order matters: the dark box is in the list before the labels that lie on it.
  const ops = [inside, light, on, asked].map((element) => ({ op: "addElement", slideId: "s", element }));
  await call("apply_ops", { ops });
  const inks = () => elements().map((element) => textStyleOf(element)?.color);
  // White is written into the dark box and the label on it. The light box gets no colour of its
  // own, and the colour asked for stays, though it is hard to read there.
  expect(inks()).toEqual(["#ffffff", undefined, "#ffffff", "#111111"]);
  // The patch names only the fill. The colour of the words has to follow from it, or they would
  // stay dark on the new blue.
  await call("apply_ops", {
    ops: [{ op: "updateElement", slideId: "s", elementId: "light", patch: { fill: "#1e3a8a" } }],
  });
  expect(inks()[1]).toBe("#ffffff");
});

test("a table that grows over a box says so", async () => {
  // The table ends at 160 and the box begins at 180. At 30 a row, four rows would end at 220 and
  // two still at 160.
  const elements = [table("t", [48, 100, 400, 60], [["A"], ["B"]]), shape("box", 48, 180, 400, 90)];
  const write = async (...cells: string[]) => {
    // Each write gets its own deck, so the second starts from two rows again and not from the four
    // of the first.
    const answer = await studioToolsOn({ elements }).execute(
      "apply_ops",
      patchOf({ rows: cells.map((cell) => [cell]) }),
    );
    return JSON.stringify(answer);
  };
  expect(await write("A", "B", "C", "D")).toContain("now reaches into box");
  expect(await write("A", "C")).not.toContain("now reaches into");
});

test("a box that the user has drawn grows with an agent's words, as it does with the user's", async () => {
  // The box ends at 126, just above the shape at 130, so a single further line is enough to reach
  // it.
  const drawn = text("t", 48, 100, 200, 26, "Revenue", { edited: true, style: { fontSize: 18 } });
  const { execute, elements } = studioToolsOn({ elements: [drawn, shape("box", 48, 130, 90, 90)] });
  const answer = await execute(
    "apply_ops",
    patchOf({ text: "Charging revenue has doubled since the first sites opened" }),
  );
  expect(JSON.stringify(answer)).toContain("now reaches into box");
  const [grown] = elements();
  expect(grown).toMatchObject({ style: { fontSize: 18 } });
  // The height gives way, not the words: the size stays 18 and no shrinking is switched on.
  expect(textStyleOf(grown)?.autofit).toBeUndefined();
  expect(grown.h).toBeGreaterThan(50);
  // The counterpart: a text that isn't marked as edited and is set to shrink keeps its size of 18
  // on paper, and the answer has to name the smaller one in which it is drawn.
  const low = text("t", 48, 100, 200, 26, "Revenue", { style: { fontSize: 18, autofit: "shrink" } });
  const result = await studioToolsOn({ elements: [low] }).execute(
    "apply_ops",
    patchOf({ text: "Revenue ".repeat(9) }),
  );
  expect(JSON.stringify(result)).toMatch(/drawn at \d+(\.5)? pt instead of 18/);
});

// Neither patch touches the words. One enlarges them in the same width, the other narrows the box
// at the same size, and each time the 26 of height no longer suffice.
test.each([{ style: { fontSize: 30 } }, { w: 90 }])(
  "it grows with larger words and in a narrower box: %o",
  async (patch) => {
    const drawn = text("t", 48, 100, 200, 26, "Revenue in 2025", { edited: true, style: { fontSize: 18 } });
    const { execute, elements } = studioToolsOn({ elements: [drawn] });
    await execute("apply_ops", patchOf(patch));
    expect(elements()[0].h).toBeGreaterThan(40);
  },
);

test("an agent learns that a box it has made lower cuts off the user's words", async () => {
  const drawn = text("t", 48, 100, 200, 60, "Charging revenue has doubled", { style: { fontSize: 18 } });
  const answerTo = async (patch: object) =>
    JSON.stringify(await studioToolsOn({ elements: [drawn] }).execute("apply_ops", patchOf(patch)));
  // The same words need more than 26 but fit into 54, so lowering a box is reported only if it
  // costs words.
  expect(await answerTo({ h: 26 })).toContain("is cut off");
  expect(await answerTo({ h: 54 })).not.toContain("is cut off");
});

test("a new theme changes the slides that follow it", async () => {
  const { fontHeading, colors } = DEFAULT_THEME;
  // The title names the old heading font and the box the old accent colour outright. They follow
  // the new theme because their values equal the old one's.
  const title = text("t", 0, 0, 99, 99, "Old", { role: "title", style: { fontFamily: fontHeading } });
  const { call, elements } = studioToolsOn({
    elements: [title, shape("gone", 0, 0, 9, 9), shape("box", 0, 0, 9, 9, { fill: colors.accent })],
  });
  // The other colours are spread in so that the patch holds a complete set with only the accent
  // exchanged.
  const patch = { fontHeading: "Georgia", colors: { ...colors, accent: "#15803d" } };
  // Removal and theme are in one list, so the new look must be worked out on the slide without
  // "gone". Otherwise the element could come back or the list fail.
  const ops = [
    { op: "removeElement", slideId: "s", elementId: "gone" },
    { op: "setTheme", patch },
  ];
  expect(await call("apply_ops", { ops })).toEqual({ applied: 2, created: [] });
  expect(elements()).toMatchObject([{ style: { fontFamily: "Georgia" } }, { fill: "#15803d" }]);
});

test("elements without ids are added in one list", async () => {
  const { call, elements } = studioToolsOn();
  // The samples want an id, so it is taken out again afterwards: the key has to be missing, not
  // empty.
  const [box, label] = [shape("", 0, 0, 90, 90), text("", 0, 0, 90, 90, "Words")].map(
    ({ id: _, ...rest }) => rest,
  );
  const ops = [box, label].map((element) => ({ op: "addElement", slideId: "s", element }));
  // The same two objects go into a new slide as well, in reverse order, so elements without ids
  // are also accepted inside `addSlide`.
  await call("apply_ops", { ops: [...ops, { op: "addSlide", slide: { elements: [label, box] } }] });
  expect(elements()).toMatchObject([{ kind: "shape" }, { kind: "text" }]);
});

test("a slide is read without its pictures, and its elements come back with them", async () => {
  // Two places for image data: the source of a picture and the fill of a shape. Both have to be
  // left out on reading and restored on writing.
  const elements = [picture("logo", [0, 0, 50, 20]), shape("box", 0, 0, 9, 9, { fillImage: "data:box" })];
  const { call, elements: stored } = studioToolsOn({ elements });
  const slide = await call("get_slide");
  expect(JSON.stringify(slide)).not.toContain("data:");
  const [logo, box] = slide.elements;
  // The elements go back as they were read, without their image data: once in another order and
  // moved, once under a new id on a new slide. The picture must therefore be found by what stands
  // in its place, not by position or element id.
  const ops = [
    { op: "setElements", slideId: "s", elements: [box, { ...logo, x: 7 }] },
    { op: "addSlide", slide: { id: "s2", elements: [{ ...logo, id: "copy" }] } },
    addIcon("truck"),
  ];
  await call("apply_ops", { ops });
  expect(stored()).toMatchObject([elements[1], { ...elements[0], x: 7 }, { iconId: "tb:truck" }]);
  const unknown = { ops: [{ ...ops[1], slide: { elements: [{ ...logo, id: "c", src: "[picture x]" }] } }] };
  await expect(call("apply_ops", unknown)).rejects.toThrow('op 0: "[picture x]" is no picture of this deck');
});

test("a chart is read in the words in which an agent changes it", async () => {
  const element = chart("c", [0, 0, 300, 200]);
  const { call } = studioToolsOn({ elements: [element] });
  const inputOf = async () => (await call("get_slide")).elements[0].chartInput;
  // The empty string is a gap in the data. It has to be read back as "" and not as 0.
  const table = { categories: ["A", "B"], series: [{ name: "Stores" }], values: [["", 40]] };
  const from = { category_index: 0, series_index: 0 };
  const annotations = [
    { kind: "refLine", value: 30, label: "Plan" },
    { kind: "level", from, to: { category_index: 1 } },
  ];
  const update = { chart_type: "line", table, unit: "%", annotations: annotations.slice(0, 1) };
  await call("update_chart", { elementId: "c", ...update });
  expect(await inputOf()).toMatchObject(update);
  await call("update_chart", { elementId: "c", annotations });
  // What was read is sent back unchanged but for the title. If reading and writing used different
  // words, something would be refused or lost here.
  await call("update_chart", { elementId: "c", ...(await inputOf()), title: "Stores" });
  expect(await inputOf()).toMatchObject({ ...update, annotations, title: "Stores" });
});

test("open notes are listed with what they are about, until they are resolved", async () => {
  // The second note is marked as not included, so it must not be listed, neither now nor after the
  // first is resolved.
  const stickers = [sticker({ anchorId: "t" }), sticker({ id: "private", include: false })];
  const slides = [newSlide({ id: "s", elements: [text("t", 0, 0, 9, 9, "Words")], stickers })];
  const { host, call } = studioToolsOn({ deck: { slides } });
  // An array in `toMatchObject` must have the same length, so this also proves that the private
  // note is missing.
  expect(await call("read_stickers")).toMatchObject([{ stickerId: "note", anchor: { text: "Words" } }]);
  await call("resolve_sticker", { stickerId: "note", reply: " Done " });
  expect(await call("read_stickers")).toEqual([]);
  // The spaces around the reply are trimmed, and it is signed as the agent's.
  expect(host.store.deck.slides[0].stickers[0].replies).toMatchObject([{ text: "Done", author: "ai" }]);
});

test("slides are pictured one at a time, and a failure stops no other", async () => {
  const steps: string[] = [];
  const { execute } = studioToolsOn({
    deck: newDeck({ slides: [newSlide({ id: "a" }), newSlide({ id: "b" })] }),
    async renderSlidePng(id) {
      steps.push(`begin ${id}`);
      // The pause gives a second render time to start. If both ran at once, "begin b" would come
      // before "end a".
      await new Promise((resolve) => setTimeout(resolve, 5));
      steps.push(`end ${id}`);
      if (id === "a") throw new Error("No canvas");
      return "data:image/png;base64,AAAA";
    },
  });
  // `Promise.all` gets through only because a failed render resolves to an error result; a
  // rejection would hide the second answer.
  const results = await Promise.all(["a", "b"].map((slideId) => execute("render_slide", { slideId })));
  expect(steps).toEqual(["begin a", "end a", "begin b", "end b"]);
  // The image comes without its data URL prefix: of "data:image/png;base64,AAAA" only "AAAA" is
  // left.
  expect(results).toMatchObject([{ error: "No canvas" }, { content: [{ type: "text" }, { data: "AAAA" }] }]);
});
