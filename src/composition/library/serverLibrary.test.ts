/*
 * Runs the server library against a fake web service. The fake answers a path with a scope from
 * that scope's list, and any other path with one fixed slide detail. Its state holds a clock and a
 * switch that takes the details down, so a test can move time on or make loads fail between two
 * searches. The recorded paths then tell what was fetched and what came from memory.
 */
import { expect, test, vi } from "vitest";
import { slideSchema } from "../../deck/model/schemas";
import { createServerLibrary } from "./serverLibrary";

const item = (id: string, more = {}) => ({
  id,
  kind: "slide",
  status: "approved",
  approvedVersion: 2,
  title: `Slide ${id}`,
  tags: ["pricing"],
  ownerName: "Ada",
  updatedAt: "2026",
  ...more,
});
const heading = {
  id: "t",
  kind: "shape",
  shapeType: "TEXT_BOX",
  role: "title",
  size: { width: 8e6, height: 6e5 },
  text: { text: "Market" },
};
const layout = {
  page: { widthEmu: 9_144_000, heightEmu: 5_143_500 },
  elements: [heading],
  library: { notes: "Say it slowly" },
};

/**
 * A scope without a list is answered with status 500, so one half of a search can fail while the
 * other succeeds.
 */
function service(lists: { mine?: object[]; team?: object[] }) {
  const state = { now: Date.parse("2026-06-01"), isDetailDown: false };
  const getJson = vi.fn(async (path: string) => {
    const scope = new URL(path, "http://service.test").searchParams.get("scope");
    if (!scope) return state.isDetailDown ? { status: 0 } : { status: 200, data: { model: { layout } } };
    const slides = scope === "mine" ? lists.mine : lists.team;
    return slides ? { status: 200, data: { slides } } : { status: 500 };
  });
  return {
    state,
    paths: () => getJson.mock.calls.flat(),
    library: createServerLibrary({ getJson, now: () => state.now }),
  };
}

test("approved slides that haven't expired are found, the user's own first, each as a slide of its own", async () => {
  const { library } = service({
    mine: [
      item("a"),
      item("draft", { status: "draft" }),
      item("unversioned", { approvedVersion: null }),
      item("old", { expiresAt: "2026-05-31" }),
    ],
    team: [item("a"), item("b", { slideKind: "quote", expiresAt: "2026-06-02" })],
  });
  const found = await library.search("");
  expect(found).toMatchObject([
    {
      id: "sl:a",
      deckName: "My slide library",
      slide: { kind: "section-divider" },
      texts: { title: "Market", notes: "Say it slowly" },
      text: "Market\npricing\nSay it slowly",
    },
    { id: "sl:b", deckName: "Team slide library", slideKind: "quote", owner: "Ada", version: 2 },
  ]);
  expect(slideSchema.safeParse(found[0].slide).success).toBe(true);
  // An id without the prefix finds nothing, and neither does the expired slide, because search
  // drops it before loading.
  expect([await library.get("sl:b"), await library.get("b"), await library.get("sl:old")]).toEqual([
    found[1],
    undefined,
    undefined,
  ]);
  expect(await library.search("", { archetype: "bridge" })).toEqual([]);
});

test("lists are kept for a minute and slides for good; what failed is asked for again", async () => {
  const { library, state, paths } = service({ mine: [item("a/1")] });
  const [mine, team] = ["mine", "team"].map(
    (scope) => `/api/library/slides?scope=${scope}&status=approved&kind=slide&q=R%26D%20%231`,
  );
  const detail = "/api/library/slides/a%2F1?version=2";
  state.isDetailDown = true;
  expect(await library.search("R&D #1")).toEqual([]);
  state.isDetailDown = false;
  expect(await library.search("R&D #1")).toHaveLength(1);
  state.now += 60_000;
  await library.search("R&D #1");
  // The first search asks for both lists and the detail. The second repeats the team list, which
  // failed with 500, and the detail, which was down, but not the user's own list. After exactly
  // 60,000 ms that list has expired too, while the loaded detail is still kept.
  expect(paths()).toEqual([mine, team, detail, team, detail, mine, team]);
});
