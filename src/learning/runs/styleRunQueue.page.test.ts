/*
 * Runs the style queue from end to end with the page's shared stores: styles are saved with their
 * decks, queued, and checked once the queue is idle. The queue and its pause belong to the module
 * and outlive a test, so each test waits for its jobs to end, and the pause is lifted afterwards.
 */
import { afterEach, expect, test, vi } from "vitest";
import { slideLibrary } from "../../composition/library/slideLibrary";
import { styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { houseDeck } from "../../testing/houseDecks";
import { type OnboardingDeck, pickedDeck } from "./droppedDecks";
import { loadOnboardingDecks, saveOnboardingDecks } from "./onboardingDecks";
import { withStyleLock } from "./pageRuns";
import {
  isStyleAnalysisActive,
  onStyleRunsChange,
  queueStyleRuns,
  setStyleRunPaused,
  styleRunJob,
} from "./styleRunQueue";
import "../pipeline/learnStyle"; // a run loads it late, which no wait should have to cover

/**
 * Nine zero bytes are no archive. As the deck carries no error, a run still tries to read it and
 * fails there.
 */
const BROKEN: OnboardingDeck = {
  name: "broken.pptx",
  kind: "pptx",
  slides: 3,
  charts: 0,
  data: new Uint8Array(9),
};
const deck = (name = "Review") => pickedDeck(houseDeck(name, ["Market"]));
/**
 * The getter returns no agent, so these runs do without one.
 */
const queue = (...ids: string[]) => queueStyleRuns(ids, () => null);
const idle = () => vi.waitFor(() => expect(isStyleAnalysisActive()).toBe(false), 10_000);
const paused = (id: string) =>
  vi.waitFor(() => expect(styleRunJob(id)?.style?.pipeline?.status).toBe("paused"));

/**
 * Both the style and its decks must be stored before the style is queued, since a run is given
 * nothing but the id.
 */
async function styleWith(...decks: OnboardingDeck[]): Promise<string> {
  const style = newStyle();
  await styleStore().put(style);
  await saveOnboardingDecks(style.id, decks);
  return style.id;
}

async function stored(id: string) {
  return (await styleStore().get(id)) ?? expect.unreachable("The style is gone");
}

afterEach(() => {
  setStyleRunPaused(false);
  vi.restoreAllMocks();
});

test("styles are learned one after another, each once, and one that fails doesn't stop the rest", async () => {
  const ids = [
    await styleWith(deck()),
    await styleWith({ ...BROKEN, error: "Unreadable" }),
    await styleWith(deck()),
  ];
  // A set keeps each combination of statuses once, in the order of its first appearance, however
  // many changes are reported in between.
  const seen = new Set<string>();
  const stop = onStyleRunsChange(() => seen.add(ids.map((id) => styleRunJob(id)?.status ?? "-").join(" ")));
  queue(ids[0], ids[1]);
  // The first style is queued a second time and must not get a second run.
  queue(ids[0], ids[2]);
  await idle();
  stop();

  expect([...seen].slice(2)).toEqual([
    "running queued queued",
    "done queued queued",
    "done error queued",
    "done error running",
    "done error done",
  ]);
  expect((await stored(ids[0])).pipeline?.status).toBe("done");
  expect((await stored(ids[1])).pipeline).toBeUndefined();
  // A finished run clears its decks, while the failed one keeps its deck for another try.
  expect((await Promise.all(ids.map(loadOnboardingDecks))).map(({ length }) => length)).toEqual([0, 1, 0]);
});

test("what the user changes during a run stays: the name, the company, a rule, a further deck", async () => {
  const id = await styleWith(deck());
  // Pausing before queueing stops the run at a point where the edits below surely fall within it.
  setStyleRunPaused(true);
  queue(id);
  await paused(id);
  // The job can show the pause before the store has the progress, so the edit waits to start from
  // a stored copy that includes it.
  await vi.waitFor(async () => expect((await stored(id)).pipeline).toBeDefined());
  const style = await stored(id);
  const [company, rule] = [
    { name: "Nordhavn", tone: ["Salty"] },
    { id: "rule-own", rule: "Name sources", on: true },
  ];
  await styleStore().put({
    ...style,
    name: "Renamed",
    company: { ...style.company, ...company },
    writing: { ...style.writing, rules: [...style.writing.rules, rule] },
  });
  // This deck joins the list after the run has taken its own, so it must still be there when the
  // run's decks are cleared.
  await saveOnboardingDecks(id, [...(await loadOnboardingDecks(id)), deck("Later")]);
  setStyleRunPaused(false);
  await idle();

  const expected = { name: "Renamed", company, pipeline: { status: "done" } };
  const result = await stored(id);
  // The job's own copy must show the user's edits too, not just the stored style.
  expect([result, styleRunJob(id)?.style]).toMatchObject([expected, expected]);
  expect(result.writing.rules).toContainEqual(rule);
  expect(result.slideTemplates).not.toEqual([]);
  expect(await loadOnboardingDecks(id)).toMatchObject([{ name: "Later" }]);
});

test("deleted styles end their jobs at once, running or queued, and are never stored again", async () => {
  const ids = [await styleWith(deck()), await styleWith(deck())];
  setStyleRunPaused(true);
  queue(...ids);
  await paused(ids[0]);
  for (const id of ids) await styleStore().remove(id);
  // Nothing is awaited between the last removal and this check: the jobs must have ended by the
  // time remove resolves, even with the queue paused.
  expect(ids.map(styleRunJob)).toEqual(ids.map((styleId) => ({ styleId, status: "error" })));

  setStyleRunPaused(false);
  // A further style shows that the queue goes on, and waiting for it gives the ended runs time for
  // a late write.
  queue(await styleWith(deck()));
  await idle();
  expect(await Promise.all(ids.map(styleStore().get))).toEqual([undefined, undefined]);
});

test("a run that failed after filing its decks resumes without reading them again", async () => {
  const id = await styleWith(deck());
  const library = slideLibrary();
  const add = vi.spyOn(library, "add");
  // The first listing is empty and the second fails, which lets the run file its deck before it
  // breaks off.
  vi.spyOn(library, "list").mockResolvedValueOnce([]).mockRejectedValueOnce(new Error("Busy"));
  queue(id);
  await idle();
  expect([styleRunJob(id)?.status, (await stored(id)).pipeline?.error]).toEqual(["error", "Busy"]);

  queue(id);
  await idle();
  // The spy counts across both runs, so one call means that the second run didn't file the deck
  // again.
  expect([styleRunJob(id)?.status, add.mock.calls.length]).toEqual(["done", 1]);
});

test("a deck that is dropped after a failure is read", async () => {
  const id = await styleWith(BROKEN);
  queue(id);
  await idle();
  expect(await loadOnboardingDecks(id)).toEqual([BROKEN]);

  // The new list replaces the broken deck; the next run must read it rather than go on from what
  // the failed one had.
  await saveOnboardingDecks(id, [deck()]);
  queue(id);
  await idle();
  expect(await stored(id)).toMatchObject({ sources: [{ name: "Review" }], pipeline: { status: "done" } });
});

test("a style that another run holds waits for it", async () => {
  const id = await styleWith(deck());
  await withStyleLock(id, async () => {
    queue(id);
    // A queue that ignored the lock would have started the run within this time.
    await new Promise((resume) => setTimeout(resume, 100));
    expect(styleRunJob(id)?.status).toBe("queued");
  });
  await idle();
  expect(styleRunJob(id)?.status).toBe("done");
});
