/*
 * Checks how an agenda table takes over the sections of a deck without losing what the user did by
 * hand. Small agendas are built from row names, synced with made-up sections, and compared as one
 * text per row plus the counts of added, removed and retitled rows. Links between row ids and
 * slides carry the state from one sync to the next, so several cases start from links already in
 * place or sync a result again.
 */
import { expect, test } from "vitest";
import type { AgendaSpec, ChartModel } from "../../kernel/model/chartModel";
import { type AgendaSection, syncAgendaIfChanged, syncAgendaWithDeck } from "./agendaSync";

const section = (slideId: string, title: string, page: number): AgendaSection => ({
  slideId,
  title,
  page,
  untitled: title === "",
});

/** Rows by id and name, without columns. */
function agendaOf(rows: Record<string, string>, agenda: Partial<AgendaSpec> = {}): ChartModel {
  // Rows keep the order in which they are written, as long as no id looks like a whole number;
  // such keys would come first.
  const series = Object.entries(rows).map(([id, name]) => ({ id, name }));
  return {
    table: { categories: [], series, values: series.map(() => []), textColumns: [] },
    spec: {
      version: "2.0.0",
      type: "agenda",
      data: { kind: "embedded" },
      agenda: { source: "manual", ...agenda },
    },
  };
}

/** The rows as "id name page", and the counts. */
function outcome({ model, added, removed, retitled }: ReturnType<typeof syncAgendaWithDeck>) {
  const { series, values } = model.table;
  // Trimming removes the space that an empty page cell leaves at the end; spaces inside a name
  // stay visible.
  return {
    rows: series.map(({ id, name }, i) => [id, name, ...values[i]].join(" ").trim()),
    counts: [added, removed, retitled],
  };
}

const link = (slideId: string, deckTitle: string) => ({ slideId, deckTitle });

test("rows called like a section follow it from then on, in the user's spelling", () => {
  const sections = [section("s1", "Market", 3), section("s2", "Next steps", 9)];
  const first = syncAgendaWithDeck(agendaOf({ i1: " market ", i2: "NEXT steps" }), sections);
  // Case and outer spaces don't matter for the match, yet the names keep both. Nothing counts as
  // retitled, because a row matched by its title isn't renamed.
  expect(outcome(first)).toEqual({ rows: ["i1  market  3", "i2 NEXT steps 9"], counts: [0, 0, 0] });
  expect(first.model.table.categories).toEqual(["Page"]);
  expect(first.model.spec.agenda).toMatchObject({
    source: "deck",
    columns: [{ place: "page" }],
    links: { i1: link("s1", "Market"), i2: link("s2", "Next steps") },
  });
  expect(syncAgendaIfChanged(first.model, sections)).toBeUndefined();
  const { agenda, ...spec } = first.model.spec;
  // Puts `highlight` and `levels` before the other fields. The check compares JSON text, so a sync
  // that moved fields would report a change here. The level of the unknown row `i3` has to survive
  // as well.
  const edited = { ...spec, agenda: { highlight: ["i1"], levels: { i3: 2 as const }, ...agenda! } };
  expect(syncAgendaIfChanged({ ...first.model, spec: edited }, sections)).toBeUndefined();
  // The same sections in another order do count as a change, and the rows follow the deck.
  expect(syncAgendaIfChanged(first.model, sections.toReversed())?.model.table.series[0].id).toBe("i2");
});

test("the agenda follows the deck, and the user's own rows and titles stay", () => {
  const model = agendaOf(
    {
      intro: "Welcome",
      a: "Market",
      own: "Our view",
      b: "Old options",
      gone: "Dropped",
      goneSub: "Below dropped",
      manual: "Lunch",
      c: "Renamed by hand",
      twin: "Market",
    },
    {
      source: "deck",
      levels: { own: 2, goneSub: 2 },
      highlight: ["gone"],
      links: {
        a: link("s1", "Market"),
        b: link("s2", "Old options"),
        gone: link("s0", "Dropped"),
        c: link("s3", "Costs"),
        twin: link("s1", "Market"),
      },
    },
  );
  const before = structuredClone(model);
  const result = syncAgendaWithDeck(model, [
    section("s1", "Market", 2),
    section("new.1", "", 4),
    section("s2", "Options", 5),
    section("s3", "Costs and risks", 8),
  ]);
  // Three rows leave: `gone` has lost its slide, `goneSub` is a level below it, and `twin` points
  // to the slide that `a` already holds. `manual` is a chapter of its own, so it stays, behind
  // `b`. Only `b` is retitled, since its name still equals the old deck title; `c` was renamed by
  // hand and just gets its page.
  expect(outcome(result)).toEqual({
    rows: [
      "intro Welcome",
      "a Market 2",
      "own Our view",
      "sec_new1 Chapter 4",
      "b Options 5",
      "manual Lunch",
      "c Renamed by hand 8",
    ],
    counts: [1, 3, 1],
  });
  const { agenda } = result.model.spec;
  // The link of `c` takes the new deck title although the row keeps its name.
  expect(agenda).toMatchObject({ levels: { own: 2 }, links: { c: link("s3", "Costs and risks") } });
  // The one highlighted row is gone, and the field goes with it instead of staying as an empty
  // list.
  expect(agenda).not.toHaveProperty("highlight");
  // The sync has to return a new model and leave the given one as it was.
  expect(model).toEqual(before);
});

test("a deck without sections leaves the manual rows, and ids stay unique", () => {
  const model = agendaOf({ sec_s1: "Mine", x: "Gone" }, { source: "deck", links: { x: link("s9", "Gone") } });
  expect(outcome(syncAgendaWithDeck(model, []))).toEqual({ rows: ["sec_s1 Mine"], counts: [0, 1, 0] });
  // "s-1" loses its hyphen and would become `sec_s1`, which the user's row already has, so the new
  // row gets `_2`.
  expect(outcome(syncAgendaWithDeck(model, [section("s-1", "Start", 1)])).rows).toEqual([
    "sec_s1 Mine",
    "sec_s1_2 Start 1",
  ]);
});
