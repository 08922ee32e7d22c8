/*
 * Tests how a run hands its results to the page. The merge is checked alone on two fixed styles,
 * then whole runs go through the style store and the pipeline without an agent. In these,
 * `onChange` plays the page: it copies each hand-over into the `style` object the run was given,
 * since the run finds the user's edits by comparing that object with its previous hand-over.
 */
import { expect, test, vi } from "vitest";
import { styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import type { PipelineStage, Style } from "../../deck/style/styleSchema";
import { houseDeck } from "../../testing/houseDecks";
import { templateOf } from "../../testing/slideTemplates";
import { newPipelineState } from "../pipeline/pipelineState";
import { pickedDeck } from "./droppedDecks";
import { mergeRunResult, pendingDecks, setPendingDecks, startTabRun } from "./tabRuns";
import "../pipeline/learnStyle"; // a run loads it late, which no wait should have to cover

const PAGE = newStyle({ name: "Renamed" });
const LEARNED = newStyle({
  learned: { sourceThemes: [], theme: PAGE.theme, elements: PAGE.elements },
  layouts: [],
  textDefaults: {},
  mapping: [],
  slideTemplates: [templateOf([])],
  company: { ...PAGE.company, name: "Old", tone: ["Plain"] },
});

// A stage hands over its fields once it is done, so `mapping` at 0.9 gives nothing;
// `slideTemplates` gives its fields from the first progress on.
test.each<[PipelineStage, number, string[]]>([
  ["mapping", 0.9, []],
  ["mapping", 1, ["layouts", "sources", "textDefaults"]],
  ["slideTemplates", 0.1, ["mapping", "slideTemplates"]],
  ["writing", 1, ["company", "writing"]],
  ["elements", 1, ["elements", "learned", "theme"]],
])("%s at %d hands over %j", (id, progress, fields) => {
  const pipeline = { ...newPipelineState(), stages: [{ id, progress }] };
  const merged = mergeRunResult(PAGE, { ...LEARNED, pipeline, updatedAt: PAGE.updatedAt });
  // Compares by reference, so a field counts as handed over even if its content equals the page's.
  // `updatedAt` was set to the page's own value to keep it out of the list.
  const changed = Object.entries(merged).filter(([field, value]) => value !== Reflect.get(PAGE, field));
  expect(changed.map(([field]) => field).sort()).toEqual([...fields, "pipeline"].sort());
  expect(merged.company.name).toBe("");
});

test("a style runs once at a time, reaches its page at most twice a second and at once when it ends", async () => {
  const style = newStyle();
  await styleStore().put(style);
  const [first, later] = ["First", "Later"].map((name) => pickedDeck(houseDeck(name, ["Market"])));
  setPendingDecks(style.id, [first]);
  const times: number[] = [];
  const onChange = vi.fn((changed: Style) => {
    Object.assign(style, changed);
    times.push(performance.now());
  });
  const running = startTabRun({ style, agent: undefined, onChange });
  // The run took its decks before its first await, so "Later" isn't analysed and has to be still
  // pending at the end.
  setPendingDecks(style.id, [first, later]);
  await startTabRun({ style, agent: undefined, onChange: () => expect.unreachable("A second run") });
  await running;

  expect(onChange.mock.lastCall?.[0]).toMatchObject({
    pipeline: { status: "done" },
    sources: [{ name: "First" }],
  });
  expect(pendingDecks(style.id)).toEqual([later]);
  // The last gap is left out because the end of a run hands over without waiting. 490 leaves the
  // 500 ms timer some tolerance.
  for (let i = 1; i < times.length - 1; i++) expect(times[i] - times[i - 1]).toBeGreaterThan(490);
});

test("what the user writes, renames and deletes during a run stays", async () => {
  const style = newStyle();
  await styleStore().put(style);
  setPendingDecks(style.id, [pickedDeck(houseDeck("First", ["Market"]))]);
  const rule = { id: "rule-own", rule: "Name the source of a figure", on: true };
  let deletedId = "";
  function onChange(changed: Style) {
    Object.assign(style, changed);
    // Edits just once, as soon as two templates have arrived; `deletedId` doubles as the flag.
    // Later hand-overs must then keep all three edits.
    if (deletedId || style.slideTemplates.length < 2) return;
    style.writing.rules.push(rule);
    style.slideTemplates[0].name = "Our cover";
    [{ id: deletedId }] = style.slideTemplates.splice(1, 1);
  }
  await startTabRun({ style, agent: undefined, onChange });

  expect(style.pipeline?.status).toBe("done");
  expect(style.writing.rules).toContainEqual(rule);
  expect(style.slideTemplates[0].name).toBe("Our cover");
  expect(style.slideTemplates.map(({ id }) => id)).not.toContain(deletedId);
});
