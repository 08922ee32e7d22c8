import { afterEach, expect, test, vi } from "vitest";
import { text } from "../../deck/components/samples";
import { newDeck, newSlide } from "../../deck/model/factories";
import { newStyle } from "../../deck/style/newStyle";
import { chart, picture } from "../../testing/slideElements";
import { studioToolsOn } from "../../testing/studioTools";
import { libraryEntriesFromDeck } from "../library/libraryEntry";
import { slideLibrary } from "../library/slideLibrary";
import { createStudioTools } from "./createStudioTools";

const PIXEL = "data:image/gif;base64,R0lGODlhAQABAAAAACH5BAEKAAEALAAAAAABAAEAAAICTAEAOw==";

function entry(title: string, styleId?: string) {
  const elements = [
    text("t", 48, 40, 800, 50, title, { role: "title" }),
    { ...picture("p", [700, 120, 100, 100]), src: PIXEL },
    chart("c", [48, 120, 500, 300], "waterfall"),
    text("q", 48, 500, 800, 14, "Source", { role: "source" }),
  ];
  return libraryEntriesFromDeck(newDeck({ slides: [newSlide({ elements })] }), "Old deck", styleId)[0];
}

const ENTRIES = [entry("Margin, margin"), entry("Costs"), entry("Our margin", "house")];
const titlesOf = ({ results }: { results: { title: string }[] }) => results.map(({ title }) => title);

afterEach(() => vi.restoreAllMocks());

test("references of the deck's style come first, and the newest stand in for no match", async () => {
  vi.spyOn(slideLibrary(), "list").mockResolvedValue(ENTRIES);
  const { call } = studioToolsOn({ style: newStyle({ id: "house" }) });
  const found = await call("search_library", { query: "margin" });
  expect([titlesOf(found), found.note]).toEqual([["Our margin", "Margin, margin"], undefined]);
  expect(found.results[0].elements).toBe("title; chart waterfall; 1 image");
  const none = await call("search_library", { query: "zebra" });
  expect([titlesOf(none).length, none.note]).toEqual([3, expect.stringContaining("No keyword match")]);
});

test("a reference is told without its pictures, and shown with them", async () => {
  vi.spyOn(slideLibrary(), "list").mockResolvedValue(ENTRIES);
  const result = await studioToolsOn().execute("get_reference", { id: ENTRIES[1].id });
  expect(result).toMatchObject({
    content: [
      { text: expect.stringContaining('"src":"[picture]"') },
      { data: expect.stringMatching(/^iVBOR/) },
    ],
  });
});

test.each([
  [{ limit: 100 }, 30],
  [{ limit: "abc", library: "fl" }, 12],
  [{ library: "si" }, 0],
])("an icon search with %j finds %d", async (args, count) => {
  const index = Array.from(
    { length: 40 },
    (_, n) => ({ i: `tb:truck-${n}`, d: "Truck", c: "commerce" }) as const,
  );
  const execute = createStudioTools({ ...studioToolsOn().host, iconIndex: async () => index });
  const result = await execute("search_icons", { query: "truck", ...args });
  expect(JSON.stringify(result).split("tb:truck-")).toHaveLength(count + 1);
});
