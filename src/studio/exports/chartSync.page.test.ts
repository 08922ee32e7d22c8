/*
 * Runs the chart sync with a real controller and deck store in a page, while a fake `fetch` plays
 * the chart service. It decodes the picture of each accepted upload and records it in `uploads`,
 * so the tests can check what was sent, in which order and to which hosted id. Tests change the
 * deck through `studio` and mostly call `link` or `flush` to upload without the pause.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { ChartElement } from "../../deck/model/schemas";
import { storeSession } from "../../platform/session/session";
import { chartOf } from "../../testing/chartOf";
import { duplicateSelection } from "../elements/elementCommands";
import { StudioController } from "../studioController";
import { startChartSync } from "./chartSync";

interface Upload {
  method: string;
  id?: string;
  /** The chart's only value. */
  value: unknown;
  /** In points, to the nearest ten. */
  width: number;
}

let end: AbortController;
let uploads: Upload[];
let refuses: boolean;

beforeEach(() => {
  end = new AbortController();
  uploads = [];
  refuses = false;
  const expiresAt = Date.now() + 3_600_000;
  storeSession({ accessToken: "token", refreshToken: null, email: null, expiresAt });
  vi.spyOn(globalThis, "fetch").mockImplementation(async (address, { method = "GET", body } = {}) => {
    if (!String(address).includes("/api/charts")) return new Response("{}");
    // Returns before anything is recorded, so `uploads` holds accepted requests only.
    if (refuses) return Response.json({ error: "This chart belongs to another account." }, { status: 403 });
    const { model, pngBase64 } = JSON.parse(String(body));
    const picture = new Image();
    picture.src = `data:image/png;base64,${pngBase64}`;
    await picture.decode();
    // Only an update has the id in its address; for a new chart this is undefined.
    const id = /charts\/(.+)$/.exec(String(address))?.[1];
    // The width assumes six pixels to a point: 1200 pixels give 20, times 10 is 200.
    uploads.push({
      method,
      id,
      value: model.table.values[0][0],
      width: Math.round(picture.naturalWidth / 60) * 10,
    });
    // The upload is already in the list, so the first new chart becomes "hosted-1". An update gets
    // its own id back.
    const made = uploads.filter((upload) => upload.method === "POST").length;
    return Response.json({ id: id ?? `hosted-${made}` });
  });
});

afterEach(() => {
  // Takes the sync's listeners off the document, window and controller, so they don't react during
  // the next test.
  end.abort();
  vi.useRealTimers();
  vi.restoreAllMocks();
  localStorage.clear();
  document.body.replaceChildren();
});

const chart = (id: string, value: number, hostedId?: string): ChartElement => {
  const { table, spec } = chartOf("stackedBar", [[value]]);
  return { kind: "chart", id, x: 0, y: 0, w: 200, h: 200, table, spec, hostedId };
};

function studio(...elements: ChartElement[]) {
  const slides = [newSlide({ id: "s", elements })];
  const controller = new StudioController(document.body, new DeckStore(newDeck({ slides })));
  const sync = startChartSync(controller, end.signal);
  // Replaces the whole table, always on slide "s", whichever slide is shown. The chart built here
  // only lends its table.
  const edit = (elementId: string, value: number) =>
    controller.apply([
      { op: "updateElement", slideId: "s", elementId, patch: { table: chart("", value).table } },
    ]);
  const hostedIds = () =>
    controller.slide()?.elements.map((element) => (element.kind === "chart" ? element.hostedId : undefined));
  return { controller, sync, edit, hostedIds };
}

test("two requests for a link make one hosted chart, whose id no undo takes away", async () => {
  const { controller, sync, edit, hostedIds } = studio(chart("a", 1));
  edit("a", 2);
  // Older than the deck, which already holds 2. The upload has 2 because `link` looks the chart up
  // by its key.
  const given = chart("a", 1);
  expect(await Promise.all([sync.link(given), sync.link(given)])).toEqual(["hosted-1", "hosted-1"]);
  expect(uploads).toEqual([{ method: "POST", id: undefined, value: 2, width: 200 }]);
  // Takes back the edit but not the id, which was applied quietly. The value 1 now differs from
  // the uploaded 2, so the flush sends an update.
  controller.undo();
  expect(hostedIds()).toEqual(["hosted-1"]);
  await sync.flush();
  expect(uploads.at(-1)).toMatchObject({ method: "PUT", id: "hosted-1", value: 1 });
});

test("edits reach the hosted chart once they pause, in another deck too", async () => {
  const { controller, sync, edit } = studio(chart("a", 1, "x"), chart("b", 1, "y"));
  // Hosted charts count as up to date when the sync starts, so there is nothing to send.
  await sync.flush();
  expect(uploads).toEqual([]);
  edit("a", 2);
  // Restarts the chart's timer, so the value 2 is never uploaded.
  edit("a", 3);
  const isHosted = (id: string, value: number) => () =>
    expect(uploads).toContainEqual(expect.objectContaining({ id, value }));
  await vi.waitFor(isHosted("x", 3));
  expect(uploads).toHaveLength(1);
  edit("b", 4);
  // A change of store flushes what is still waiting, from the deck that the sync saw last.
  controller.setStore(new DeckStore(newDeck()));
  await vi.waitFor(isHosted("y", 4));
});

test("an edit that is undone while it's uploaded is uploaded as undone", async () => {
  const { controller, sync, edit } = studio(chart("a", 1, "x"));
  edit("a", 2);
  const uploaded = sync.flush();
  // The running upload keeps the 2 that it started with. When it ends, the sync looks at the deck
  // again, finds 1 and schedules another upload, which the second flush sends.
  controller.undo();
  await uploaded;
  await sync.flush();
  expect(uploads.map(({ value }) => value)).toEqual([2, 1]);
});

test("a copy of a hosted chart gets a hosted chart of its own", async () => {
  const { controller, sync, hostedIds } = studio(chart("a", 1, "x"));
  controller.select(["a"]);
  duplicateSelection(controller);
  // With the same id, edits of the copy would overwrite the original's hosted picture, so the sync
  // takes it off the copy.
  expect(hostedIds()).toEqual(["x", undefined]);
  const copy = controller.elements()[0] as ChartElement;
  expect(await sync.link(copy)).toBe("hosted-1");
  expect(hostedIds()).toEqual(["x", "hosted-1"]);
});

test("charts of two slides that share an id have hosted charts of their own", async () => {
  const { controller, sync, edit, hostedIds } = studio(chart("chart", 1, "x"));
  controller.store.apply([{ op: "addSlide", slide: { id: "s2", elements: [chart("chart", 2)] } }]);
  // `link` builds its key from the current slide, here "s2/chart" as opposed to "s/chart".
  controller.go("s2");
  expect(await sync.link(chart("chart", 2))).toBe("hosted-1");
  expect(hostedIds()).toEqual(["hosted-1"]);
  // Changes the chart on "s" though "s2" is shown, so the update must go to "x".
  edit("chart", 3);
  await sync.flush();
  expect(uploads).toMatchObject([{ value: 2 }, { id: "x", value: 3 }]);
});

test("a refused upload is told to who asked for the link, and tried again after the next change", async () => {
  const warned = vi.spyOn(console, "warn").mockImplementation(() => {});
  const { sync, edit } = studio(chart("a", 1, "x"), chart("b", 1));
  refuses = true;
  await expect(sync.link(chart("b", 1))).rejects.toThrow(
    "Plovinta API 403: This chart belongs to another account.",
  );
  edit("a", 2);
  // Doesn't reject: a background upload that fails is only logged, whereas `link` passes its error
  // to the caller.
  await sync.flush();
  expect(warned).toHaveBeenCalledExactlyOnceWith("[chart sync]", expect.any(Error));
  refuses = false;
  // "b" has no hosted copy, so its edit uploads nothing itself. It makes the sync compare all
  // charts again, and "a" still differs from what was last accepted.
  edit("b", 5);
  await sync.flush();
  expect(uploads).toMatchObject([{ id: "x", value: 2 }]);
});
