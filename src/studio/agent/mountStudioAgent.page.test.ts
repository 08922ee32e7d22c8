/*
 * Plays whole runs against the mounted Studio agent, with a scripted relay behind `fetch` and a
 * stub for the desktop's bridge. `mount` sets up both and waits until the agent is ready. Then
 * `ask` begins a run, `callTool` lets the agent act in it and `finish` ends it, in this order. The
 * tests look at the requests that reached the relay and at the state of the controller.
 */
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { page } from "vitest/browser";
import type { RelayEventBody } from "../../agent/protocol";
import { fieldsOf } from "../../base/fieldsOf";
import { parseJson } from "../../base/parseJson";
import { isAgentReady } from "../../composition/agents/agentReadiness";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import { ensureActiveStyle } from "../../deck/storage/styleStore";
import { providerRow, statusOf } from "../../testing/scriptedConnection";
import { createStudioApi } from "../shell/createStudioApi";
import { StudioController } from "../studioController";
import { mountStudioAgent } from "./mountStudioAgent";

const CHART = { chart_type: "line", table: { categories: ["A"], series: [{ name: "X" }], values: [[1]] } };

beforeEach(() => page.viewport(1300, 800));
// Removes the stubs and whatever a test has stored, so that the next one starts without them.
afterEach(() => {
  vi.restoreAllMocks();
  vi.unstubAllGlobals();
  localStorage.clear();
});

/** A relay behind `fetch`, whose one run the test plays. */
function playRelay(profileStatus: number) {
  // Requests stay in this list after their answer, so `received` also finds one that came before
  // it was called.
  const requests: { path: string; token: string | null; body: Record<string, unknown> }[] = [];
  const queue: RelayEventBody[] = [];
  let wake: (() => void) | undefined;
  vi.spyOn(globalThis, "fetch").mockImplementation(async (address, init) => {
    const path = new URL(String(address)).pathname;
    const token = new Headers(init?.headers).get("authorization");
    requests.push({ path, token, body: fieldsOf(parseJson(String(init?.body))) });
    if (path === "/v1/status") return Response.json(statusOf(providerRow("claude")));
    if (path === "/v1/profile") return Response.json({}, { status: profileStatus });
    // One answer serves all other requests, so it carries each id that a caller may look for. The
    // events below name the same run, "r".
    if (!path.endsWith("/poll")) return Response.json({ clientId: "c", runId: "r", threadId: "t" });
    // Holds the poll open until `send` wakes it. An empty answer at once could make the client
    // poll without a pause.
    if (queue.length === 0)
      await new Promise<void>((resolve) => {
        wake = resolve;
      });
    return Response.json({ events: queue.splice(0).map((event) => ({ ...event, seq: 1 })), next: 1 });
  });
  // Gives the first request with this path, also when later ones have the same.
  const received = (path: string) => vi.waitUntil(() => requests.find((request) => request.path === path));
  function send(event: RelayEventBody) {
    queue.push(event);
    wake?.();
  }
  return {
    received,
    /** The profile is sent again as the connection and the styles become ready. */
    async profileSettled() {
      await received("/v1/profile");
      let count: number;
      // Settled means that 100 ms pass without another request. A poll that is held open was
      // counted when it came, so it doesn't prolong this.
      do {
        count = requests.length;
        await new Promise((resume) => setTimeout(resume, 100));
      } while (requests.length > count);
    },
    async callTool(tool: string, args: object) {
      // The tool's name is also the action's id, and thus part of the path at which the result
      // arrives. A second call of the same tool in a test would get the first result again.
      send({ type: "action", runId: "r", actionId: tool, tool, args });
      return (await received(`/v1/actions/${tool}`)).body;
    },
    finish: () => send({ type: "run.done", runId: "r", text: "Done", durationMs: 1 }),
  };
}

async function mount(profileStatus = 200) {
  const relay = playRelay(profileStatus);
  // A setup is already pending when the agent is mounted, which stands for a request from before
  // the page was ready.
  const setup = { isPending: true, onOpenSetup: vi.fn<(listener: () => void) => void>() };
  vi.stubGlobal("plovintaDesktop", {
    relay: {
      info: async () => ({ port: 1, token: "owner" }),
      onOpenSetup: setup.onOpenSetup,
      async takePendingSetup() {
        const { isPending } = setup;
        // The request is handed out once: taking it clears it.
        setup.isPending = false;
        return isPending;
      },
    },
    featureFlags: async () => ({ customCharts: true }),
  });
  const root = document.body.appendChild(document.createElement("div"));
  const controller = new StudioController(root, new DeckStore(newDeck({ slides: [newSlide({ id: "s" })] })));
  // The openers are replaced before the agent is mounted, because the pending setup opens through
  // `relayOpener` soon after.
  controller.deckFlowOpener = vi.fn();
  controller.relayOpener = vi.fn();
  const openChartEditor = vi.fn();
  const agent = mountStudioAgent(createStudioApi(controller, root, openChartEditor, vi.fn()), {
    teamLabel: null,
  });
  onTestFinished(() => {
    agent.dispose();
    root.remove();
  });
  await vi.waitUntil(isAgentReady);
  await ensureActiveStyle();
  // The context of a run depends on how the relay answered the profile, so no run may begin before
  // that.
  await relay.profileSettled();
  async function ask(origin?: "home") {
    // Sends the draft at once, as `send` is set, and returns what the relay was given to start the
    // run.
    controller.chatDraftListeners.emit({ draft: "Please", send: true, origin });
    return (await relay.received("/v1/runs")).body;
  }
  return { relay, controller, openChartEditor, ask, setup };
}

test("the agent setup opens when the desktop process asks, before or after the page is ready", async () => {
  const { controller, setup } = await mount();
  expect(controller.relayOpener).toHaveBeenCalledTimes(1);
  setup.isPending = true;
  // Calls the listener that the agent registered, as the desktop process would.
  setup.onOpenSetup.mock.calls[0][0]();
  await expect.poll(() => controller.relayOpener).toHaveBeenCalledTimes(2);
  expect(setup.isPending).toBe(false);
});

test("the desktop's owner token registers the window, and is stored nowhere", async () => {
  const { relay } = await mount();
  expect(await relay.received("/v1/clients")).toMatchObject({
    token: "Bearer owner",
    body: { label: "Plovinta Desktop", team: null },
  });
  // The copy holds each stored key with its value, so the token would be found under any name.
  expect(JSON.stringify({ ...localStorage })).not.toContain("owner");
});

// A relay that accepted the profile needs no copy of it in the context. After a refusal, the
// context has to bring the style itself.
test.each([
  [200, false],
  [403, true],
])(
  "after the relay answered the profile with %d, the context carries the style: %s",
  async (status, isCarried) => {
    const { ask } = await mount(status);
    const context = fieldsOf((await ask()).context);
    expect(context).toMatchObject({ currentSlideId: "s", slideSummary: { id: "s" }, customCharts: true });
    expect("profile" in context).toBe(isCarried);
  },
);

test("a run from Home ends on its new slide, with its chart in the editor", async () => {
  const { relay, controller, openChartEditor, ask } = await mount();
  // An editor that closes when it is asked to. Beginning the run must end it, which is checked
  // below.
  const close = controller.editors.add({
    end() {
      close();
      return true;
    },
  });
  await ask("home");
  expect(controller.editors.areOpen).toBe(false);
  await relay.callTool("apply_ops", { ops: [{ op: "addSlide", slide: { id: "new" } }] });
  await relay.callTool("add_chart", { slideId: "new", ...CHART });
  relay.finish();
  await vi.waitUntil(() => controller.state.slideId === "new");
  // The slide was added without elements, so its first one is the chart.
  expect(openChartEditor).toHaveBeenCalledWith(controller.slide()?.elements[0].id);
});

test("a run leaves a user who is typing by its end on their slide", async () => {
  const { relay, controller, ask } = await mount();
  await ask();
  await relay.callTool("apply_ops", { ops: [{ op: "addSlide", slide: { id: "new" } }] });
  // Opened only after the run has begun, since the start of a run ends open editors. It stays
  // registered, so the user still counts as editing when the run finishes.
  controller.editors.add({ end: () => true });
  relay.finish();
  // The slide must stay the same, so there is no change to wait for. The run's closing text shows
  // that its end has arrived.
  await expect.element(page.getByText("Done", { exact: true })).toBeInTheDocument();
  expect(controller.state.slideId).toBe("s");
});

test("the deck flow that the agent asks for opens when its run ends", async () => {
  const { relay, controller, ask } = await mount();
  await ask();
  await relay.callTool("start_deck_flow", { brief: "A board update" });
  // During the run the brief is only noted.
  expect(controller.deckFlowOpener).not.toHaveBeenCalled();
  relay.finish();
  await expect.poll(() => controller.deckFlowOpener).toHaveBeenCalledWith({ brief: "A board update" });
});

test("opening another deck stops the run, and keeps it out of that deck", async () => {
  const { relay, controller, ask } = await mount();
  await ask();
  // The brief is noted before the deck changes, so a flow that opened in the wrong deck would be
  // noticed.
  await relay.callTool("start_deck_flow", { brief: "A board update" });
  controller.setStore(new DeckStore(newDeck()));
  await relay.received("/v1/runs/r/cancel");
  // The late call is refused, and the new deck has nothing to undo, so nothing was written to it.
  expect(await relay.callTool("set_outline", { slides: [{ title: "Late" }] })).toMatchObject({ ok: false });
  expect(controller.store.canUndo).toBe(false);
  expect(controller.deckFlowOpener).not.toHaveBeenCalled();
  await expect.element(page.getByText("Please")).not.toBeInTheDocument();
});
