import { describe, expect, test } from "vitest";
import { fitElementText } from "../../deck/components/textFit";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import { type SlideElement, slideSchema } from "../../deck/model/schemas";
import { checkSlideLayout } from "../checks/layoutCheck";
import { ARCHETYPE_SAMPLES } from "./archetypeSamples";
import { DECK_ARCHETYPES } from "./deckArchetypes";
import { iconItemText } from "./iconContext";
import { mergeEditedElements } from "./mergeEdits";
import { renderArchetype } from "./renderArchetype";
import { getArchetype, SLIDE_ARCHETYPES } from "./slideArchetypes";

const ids = SLIDE_ARCHETYPES.map(({ id }) => id);

function find(elements: readonly SlideElement[], id: string): SlideElement {
  const found = elements.find((element) => element.id === id);
  if (!found) throw new Error(`no ${id} among ${elements.map((element) => element.id).join(", ")}`);
  return found;
}

function textOf(elements: readonly SlideElement[], id: string): string | undefined {
  const element = find(elements, id);
  return element.kind === "text" || element.kind === "shape" ? element.text : undefined;
}

test.each(ids)("%s makes a valid slide, from its sample and from nothing", (id) => {
  const filled = renderArchetype(id, ARCHETYPE_SAMPLES[id], {
    sections: ["A", "A"],
    section: "A",
    pageNumber: 3,
  });
  const bare = renderArchetype(id, {});
  const planned = renderArchetype(id, { chart: { table: "later" }, steps: 7 }, { wireframe: true });
  for (const elements of [filled, bare, planned]) {
    expect(slideSchema.safeParse(newSlide({ elements })).error).toBeUndefined();
    expect(new Set(elements.map((element) => element.id)).size).toBe(elements.length);
  }
  expect(filled.map(({ kind }) => kind)).not.toContain("placeholder");
});

test("decks are made of archetypes that exist", () => {
  expect(DECK_ARCHETYPES.flatMap(({ sequence }) => sequence).filter((id) => !getArchetype(id))).toEqual([]);
  expect(() => renderArchetype("poster", {})).toThrow('Unknown archetype "poster". Known: title, divider, ');
});

describe("slots take the room that their content needs", () => {
  test("a recommendation follows a short table", () => {
    const elements = renderArchetype("options-table", ARCHETYPE_SAMPLES["options-table"]);
    expect(find(elements, "table").h).toBeCloseTo(96.4);
    expect(find(elements, "callout-box").y).toBeCloseTo(252.4);
  });

  test.each([
    ["two-charts", "comments", ["One", "Two", "Three", "Four"]],
    ["options-table", "callout", "A recommendation that runs on for more than one line. ".repeat(4)],
  ])("%s has room for long %s", (id, slot, words) => {
    const elements = renderArchetype(id, { ...ARCHETYPE_SAMPLES[id], [slot]: words });
    expect(fitElementText(find(elements, slot)).shrunk).toBe(false);
    expect(checkSlideLayout(newSlide({ elements })).filter(({ kind }) => kind === "overlap")).toEqual([]);
  });

  test.each([
    [3, 286, 150],
    [4, 286, 150],
    [7, 286, 97.33],
  ])("%i tiles", (count, w, h) => {
    const kpis = Array.from({ length: count }, (_, i) => ({ value: i, label: "Orders" }));
    const tiles = renderArchetype("kpis", { kpis }).filter(({ id }) => id.startsWith("kpis-tile"));
    expect([tiles.length, tiles[0].w, tiles[0].h]).toEqual([Math.min(count, 6), w, expect.closeTo(h, 1)]);
  });

  test("chevrons span the slide", () => {
    const steps = ["Plan\\nTwo weeks", "Build", "Test", "Run"];
    const elements = renderArchetype("process", { steps });
    const chevrons = elements.filter(({ kind, id }) => kind === "shape" && id.startsWith("steps"));
    expect(chevrons.map(({ x, w }) => [x, w])).toEqual([48, 261, 474, 687].map((x) => [x, 225]));
    expect([textOf(elements, "steps-chevron"), textOf(elements, "steps-detail")]).toEqual([
      "Plan",
      "Two weeks",
    ]);
  });

  test("icons of agents are looked up in the library that is there", () => {
    const icons = ["", "lucide:home", "si:github"];
    const elements = renderArchetype("icon-list", { items: ["a", "b", "c", "d"], icons });
    const drawn = elements.flatMap((element) => (element.kind === "icon" ? element.iconId : []));
    expect(drawn).toEqual(["tb:check", "tb:home", "si:github", "tb:check"]);
  });
});

test("a chart's footnote becomes the slide's source line, a faulty chart is refused", () => {
  const table = { categories: ["2024"], series: [{ name: "Sales" }], values: [[4]] };
  const chart = { chart_type: "stackedBar", table, title: "Sales", footnote: "Source: ledger" };
  const elements = renderArchetype("chart-full", { chart });
  expect(textOf(elements, "source")).toBe("Source: ledger");
  expect(find(elements, "chart")).toMatchObject({ spec: { size: { widthPx: 864, heightPx: 324 } } });
  expect(JSON.stringify(find(elements, "chart"))).not.toContain("ledger");
  expect(() => renderArchetype("chart-full", { chart: { chart_type: "stackedBar" } })).toThrow();
});

test("a learned look lies under the layout's own, but decides over capitals", () => {
  const textLooks = { tracker: { color: "#ff0000", fontFamily: "Georgia", fontSize: 30 } };
  const [tracker] = renderArchetype("kpis", {}, { section: "Plan", textLooks });
  expect(tracker).toMatchObject({
    style: { color: DEFAULT_THEME.colors.accent, fontFamily: "Georgia", fontSize: 10.5, uppercase: false },
  });
});

test.each([3, 4, 5])("a list of %i items is as high as the takeaway beside it", (count) => {
  const items = Array.from({ length: count }, (_, i) => `Point ${i + 1}`);
  const elements = renderArchetype("icon-list", { items, takeaway: "So" });
  const bottomOf = (id: string) => elements.flatMap((each) => (each.id === id ? each.y + each.h : []))[0];
  expect(bottomOf("takeaway-box") - bottomOf(`items-text-${count}`)).toBeLessThan(5);
});

test("the labels of a tracker have one size, however long they are", () => {
  const sections = ["Highlights", "Performance", "Risks", "Decisions"];
  const labels = renderArchetype("kpis", {}, { sections, section: "Risks" }).flatMap((element) =>
    element.kind === "text" && element.role === "tracker" ? element.style.fontSize : [],
  );
  expect(labels).toEqual(Array(4).fill(labels[0]));
});

test("titles have the company's colour, unless it is white for the sake of a band", () => {
  const colorOf = (color: string) => {
    const elements = renderArchetype("kpis", { title: "Words" }, { textLooks: { title: { color } } });
    return elements.flatMap((element) =>
      element.kind === "text" && element.role === "title" ? element.style.color : [],
    );
  };
  expect(["#b9975b", "#ffffff"].flatMap(colorOf)).toEqual(["#b9975b", DEFAULT_THEME.colors.text]);
});

test("a new rendering keeps the user's words, and puts new data where the user moved the chart", () => {
  const sample = ARCHETYPE_SAMPLES.bridge;
  const edit = (element: SlideElement): SlideElement => {
    if (element.id === "title" && element.kind === "text") return { ...element, text: "Mine", edited: true };
    return element.id === "chart" ? { ...element, x: 60, w: 400, edited: true } : element;
  };
  const merged = mergeEditedElements(
    renderArchetype("bridge", sample),
    renderArchetype("bridge", {}).map(edit),
  );
  expect(textOf(merged, "title")).toBe("Mine");
  // the empty chart slot was a placeholder, another kind of element
  expect(find(merged, "chart")).toMatchObject({ kind: "chart", x: 48 });
  const again = mergeEditedElements(
    renderArchetype("bridge", sample),
    renderArchetype("bridge", sample).map(edit),
  );
  expect(find(again, "chart")).toMatchObject({
    x: 60,
    w: 400,
    spec: { size: { widthPx: 400 } },
    edited: true,
  });
});

test("an icon stands for the nearest words", () => {
  const elements = renderArchetype(
    "icon-list",
    { items: ["Price list\nfor all\nlanes", "Costs"] },
    { pageNumber: 12 },
  );
  const icons = elements.filter((element) => element.kind === "icon");
  const slide = newSlide({ elements });
  expect(icons.map((icon) => iconItemText(icon, slide))).toEqual([
    { title: "Price list", context: "for all lanes" },
    { title: "Costs", context: "" },
  ]);
});
