/*
 * Drives the whole deck flow against a real deck store and a scripted connection, so that no agent
 * is needed. Each test builds its deck with the setup function, starts an action, and then either
 * emits run events by hand or lets a scripted agent change the store and finish. What the flow
 * tells its host and its UI is collected in one record, which the tests compare with the store's
 * slides and versions. Tests that look at a step halfway must keep its promise and wait for the
 * requests before they emit anything.
 */
import { describe, expect, it, vi } from "vitest";
import type { RunRequest } from "../../agent/protocol";
import { fieldsOf } from "../../base/fieldsOf";
import { Listeners } from "../../base/listeners";
import type { SendOutcome } from "../../chat/panel/chatPanelTypes";
import { text } from "../../deck/components/samples";
import type { DeckOp } from "../../deck/deckOps";
import { DeckStore } from "../../deck/deckStore";
import { DEFAULT_THEME, newDeck } from "../../deck/model/factories";
import { newOutlineSlide, newStorylineSlide, type OutlineItem } from "../../deck/model/planningSlides";
import type { Slide, SlideStatus } from "../../deck/model/schemas";
import { elementsOfKind } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { companyStyle } from "../../testing/companyStyle";
import { ScriptedConnection, type ScriptedEvent } from "../../testing/scriptedConnection";
import { chart, sticker } from "../../testing/slideElements";
import { createDeckFlow } from "./deckFlow";
import { outlinePrompt } from "./flowPrompts";
import type { DeckFlowAction, DeckFlowOptions, FlowFailure, FlowSummary, SlideIssue } from "./flowTypes";

const DONE: ScriptedEvent = { type: "run.done", text: "", durationMs: 1 };

/**
 * The id and the status come after the spread, so they win over those of the new outline slide.
 * The title contains the id, and one bullet gives each slide some content unless the test passes
 * its own.
 */
function slide(id: string, status: SlideStatus = "wireframe", item: Partial<OutlineItem> = {}): Slide {
  return {
    ...newOutlineSlide({ title: `Title ${id}`, bullets: ["Truck"], ...item }, DEFAULT_THEME),
    id,
    status,
  };
}

/**
 * The deck always begins with the storyline slide, so the slides passed in start at index 1. The
 * options in `more` are spread last and can replace any default, such as the icon index.
 */
function setUp(slides: Slide[], more: Partial<DeckFlowOptions> = {}, brief = "Reprice the lanes") {
  const storyline = { ...newStorylineSlide(DEFAULT_THEME, {}, brief), id: "story" };
  const deck = newDeck({
    title: "Repricing",
    mode: "flow",
    phase: "storyline",
    slides: [storyline, ...slides],
  });
  const store = new DeckStore(deck);
  const connection = new ScriptedConnection();
  const storeChanges = new Listeners("test");
  const shown = {
    toasts: [] as string[],
    busy: new Map<string, string | undefined>(),
    issues: new Map<string, SlideIssue>(),
    failure: null as FlowFailure | null,
    summary: null as FlowSummary | null,
    progress: null as unknown,
  };
  const host = {
    store,
    onStoreChange: (listener: () => void) => storeChanges.add(listener),
    noteVersion: (label: string) => store.snapshot(label),
    currentSlideId: () => null,
    setFlowRun() {},
    setSlideBusy: (id: string, isBusy: boolean, label?: string) =>
      isBusy ? shown.busy.set(id, label) : shown.busy.delete(id),
    setSlideIssue: (id: string, issue: SlideIssue | null) =>
      issue ? shown.issues.set(id, issue) : shown.issues.delete(id),
    toast: (message: string) => shown.toasts.push(message),
  };
  const flow = createDeckFlow({
    host,
    connection,
    ui: {
      // Assigning into the same object lets a test that has destructured `shown` still see later
      // values. Only the latest progress, failure and summary are kept.
      progress: (progress) => Object.assign(shown, { progress }),
      failure: (failure) => Object.assign(shown, { failure }),
      summary: (summary) => Object.assign(shown, { summary }),
      confirmGenerate: async () => true,
    },
    iconIndex: async () => [{ i: "tb:truck", d: "Truck", c: "places" }],
    ...more,
  });
  return {
    flow,
    store,
    connection,
    shown,
    // Leaves out the storyline slide, so the statuses line up with the slides given to the setup.
    statuses: () => store.deck.slides.slice(1).map(({ status }) => status),
    versions: () => store.versions.map(({ label }) => label),
    // The count is the total since the setup, not the number of further runs, and it must match
    // exactly.
    runs: (count: number) => vi.waitFor(() => expect(connection.requests).toHaveLength(count)),
    /** From now on every run makes these changes and succeeds. */
    agent(work: (request: RunRequest, slideId: string) => DeckOp[] = () => []) {
      // Only runs that start after this call are affected; those already started must be ended by
      // hand. The changes reach the store before the run is reported as done, because the flow
      // judges the result when the run ends. They go to the first deck's store even after another
      // one is opened.
      connection.beforeStart = (request, runId) => {
        store.apply(work(request, String(fieldsOf(request.context).slideId)), "agent");
        connection.emit(DONE, runId);
      };
    },
    openAnotherDeck() {
      // The store must be replaced before the listeners are called, since the flow reads
      // `host.store` when it hears of the change.
      host.store = new DeckStore(deck);
      storeChanges.emit();
      return host.store;
    },
  };
}

const inStyle = (style: Style = companyStyle()) => ({ style: async () => style });

describe("the steps", () => {
  it.each<[DeckFlowAction, string]>([
    ["storyline", "Write the brief first"],
    ["outline", "Write the storyline first"],
    ["wireframe", "Build the outline first"],
    ["generate", "No wireframe slides to generate"],
    ["iterate", "No open notes to apply"],
  ])("%s says what it lacks", async (action, message) => {
    // A brief of one space counts as unwritten, which is what the storyline case relies on.
    const { flow, shown, connection } = setUp([], {}, " ");
    await flow.handle(action);
    expect([shown.toasts, connection.requests]).toEqual([[message], []]);
  });

  it("wait for the agents that are still being looked for", async () => {
    const { flow, shown, connection, runs, agent } = setUp([slide("a")]);
    const { status } = connection;
    // Without providers the flow has no preferred agent once the connection is ready, so it asks
    // for the status again. The mock then gives the real status back, and the request can name its
    // provider.
    connection.status = { ...status, providers: [] };
    vi.spyOn(connection, "refreshStatus").mockImplementation(async () => {
      connection.status = status;
    });
    connection.setState("searching");
    agent();
    // The step can't be awaited yet: it waits for the connection to leave the searching state,
    // which happens on the next line.
    const step = flow.handle("generate");
    connection.setState("ready");
    await runs(1);
    await step;
    expect(connection.requests).toMatchObject([{ provider: "claude" }]);
    expect(shown.toasts).toEqual(["Generated 1 slide"]);
  });

  it("run one at a time, and only with a connection", async () => {
    const { flow, shown, connection } = setUp([]);
    connection.setState("offline");
    await flow.handle("storyline");
    connection.setState("ready");
    // Nothing ends this run, so the storyline step is still going when the outline is asked for.
    void flow.handle("storyline");
    await flow.handle("outline");
    expect(shown.toasts).toEqual(["Connect Claude Code or Codex first", "The agent is already working"]);
  });

  // The run itself succeeds but changes nothing. The flow must judge by the deck and not by the
  // end of the run, so it reports a failure, takes no version and leaves no slide busy.
  it.each<[DeckFlowAction, SlideStatus, string]>([
    ["storyline", "built", "No storyline was written"],
    ["outline", "built", "No outline was produced"],
    ["wireframe", "outline", "No wireframe was produced"],
  ])("%s reports a run that did nothing", async (action, status, message) => {
    const { flow, shown, agent, versions } = setUp([slide("a", status)]);
    agent();
    await flow.handle(action);
    expect([shown.failure?.message, versions(), shown.busy.size]).toEqual([message, [], 0]);
  });

  it("keep the first brief beside the storyline, also after a retry", async () => {
    const { flow, shown, agent, store, versions } = setUp([]);
    agent();
    await flow.handle("storyline");
    // The first run failed for lack of a text. This one writes the storyline, so the retry
    // succeeds; it isn't awaited, hence the wait for the version.
    agent((_, slideId) => [{ op: "updateElement", slideId, elementId: "notes", patch: { text: "Story" } }]);
    shown.failure?.retry();
    await vi.waitFor(() => expect(versions()).toEqual(["Storyline"]));
    expect([store.deck.brief, shown.failure, shown.progress]).toEqual(["Reprice the lanes", null, null]);
  });

  // The chat decides the outcome here, not the connection. An error is shown as it came, an unsent
  // prompt gets the flow's own explanation, and a stop is only a toast because the user asked for
  // it.
  it.each<[SendOutcome, string | undefined, string[]]>([
    [{ status: "failed", error: "Out of credit" }, "Out of credit", []],
    [{ status: "unsent" }, "The chat's agent is busy or not ready, so nothing was started", []],
    [{ status: "stopped" }, undefined, ["Stopped"]],
  ])("take no version when the chat ends with %j", async (outcome, failure, toasts) => {
    const chat = { send: async () => outcome, stop() {} };
    const { flow, shown, versions } = setUp([{ ...slide("a"), stickers: [sticker()] }], { chat });
    await flow.handle("iterate");
    expect([shown.failure?.message, shown.toasts, versions()]).toEqual([failure, toasts, []]);
  });

  it("let the agent say which slides an outline replaces", () => {
    // The prompt counts the one empty slide as replaced, but says nothing of replacing a slide
    // that is already an outline.
    const prompt = (status: SlideStatus) =>
      outlinePrompt(newDeck({ slides: [slide("a", status)] }), undefined);
    expect(prompt("empty")).toContain("replaces the 1 slide(s)");
    expect(prompt("outline")).not.toContain("replaces");
  });

  it("lay out only the slides that are still planned", async () => {
    const { flow, shown, connection, runs, store, statuses } = setUp([
      slide("a", "edited"),
      slide("b", "outline"),
    ]);
    const step = flow.handle("wireframe");
    await runs(1);
    expect(connection.requests[0].prompt).toContain("every slide that is still in status outline");
    expect([...shown.busy]).toEqual([["b", "Laying out"]]);
    connection.emit(DONE);
    await step;
    // The first run left slide b in the outline. Once b is built nothing is left to lay out, so
    // the second step sends no request and still moves the deck to the wireframe phase.
    store.apply([{ op: "updateSlide", slideId: "b", patch: { status: "built" } }]);
    await flow.handle("wireframe");
    expect([connection.requests.length, store.deck.phase, statuses()]).toEqual([
      1,
      "wireframe",
      ["edited", "built"],
    ]);
  });

  it("follow the agent from note to note", async () => {
    const noted = ["a", "b"].map((id) => ({ ...slide(id), stickers: [sticker()] }));
    const { flow, shown, store, connection, runs, versions } = setUp([...noted, slide("c")]);
    const step = flow.handle("iterate");
    await runs(1);
    // The tool event names slide b, so only its label changes. Resolving the note on slide a then
    // takes that slide out of the busy ones and makes the progress 1 of 2; slide c has no note and
    // isn't counted.
    connection.emit({
      type: "run.tool",
      callId: "1",
      name: "mcp__deck__resolve_sticker",
      args: { slideId: "b" },
    });
    store.apply([{ op: "updateSticker", slideId: "a", stickerId: "note", patch: { resolved: true } }]);
    expect([...shown.busy]).toEqual([["b", "Writing reply"]]);
    expect(shown.progress).toEqual({ label: "Updating", done: 1, total: 2 });
    // The note on slide b is still open when the run ends. Its busy mark must go all the same, and
    // the version is taken.
    connection.emit(DONE);
    await step;
    expect([shown.busy.size, versions()]).toEqual([0, ["Iteration: notes applied"]]);
  });
});

describe("a generation", () => {
  const five = () => ["a", "b", "c", "d", "e"].map((id) => slide(id));

  it("runs three slides at once, and skips one that was deleted", async () => {
    const { flow, shown, store, connection, runs, agent, statuses, versions } = setUp(five());
    const step = flow.handle("generate");
    await runs(3);
    // The arguments name no slide, so the label can only reach the second slide through the run's
    // id.
    connection.emit({ type: "run.tool", callId: "1", name: "mcp__deck__apply_ops", args: {} }, "run-2");
    expect([...shown.busy.values()]).toEqual([
      "Reading deck",
      "Checking numbers",
      "Reading deck",
      "Queued",
      "Queued",
    ]);
    store.apply([{ op: "removeSlide", slideId: "d" }]);
    // The first three runs started before this and are ended by hand below. Slide d is gone, so
    // only e gets a further run: 3 + 1 = 4 requests.
    agent();
    for (const run of ["run-1", "run-2", "run-3"]) connection.emit(DONE, run);
    await step;
    expect(connection.requests).toHaveLength(4);
    expect([statuses(), store.deck.phase, versions()]).toEqual([
      Array(4).fill("built"),
      "deck",
      ["Generated"],
    ]);
    expect([shown.summary, shown.busy.size]).toEqual([null, 0]);
  });

  it("stops its queue at a usage limit, and retries only what failed", async () => {
    const { flow, shown, connection, runs, agent, statuses } = setUp(five());
    const step = flow.handle("generate");
    await runs(3);
    // The limit must arrive before the other two runs end, or their free places would go to slides
    // d and e. These two never start but count as failed together with a, which gives 3 failed and
    // 2 built out of 5.
    connection.emit({ type: "run.error", message: "Limit reached", code: "usage_limit" }, "run-1");
    for (const run of ["run-2", "run-3"]) connection.emit(DONE, run);
    await step;
    expect(statuses()).toEqual(["wireframe", "built", "built", "wireframe", "wireframe"]);
    expect(shown.summary).toMatchObject({ built: 2, total: 5, failed: 3, reason: "Limit reached" });
    expect(shown.issues.get("e")).toMatchObject({ label: "Failed", detail: "Limit reached" });

    agent();
    // The retry on a card runs that slide alone, as the fourth request. The summary's retry then
    // takes the two that are left, a and d, which brings the requests to 6 and clears the last
    // issues.
    shown.issues.get("e")?.retry();
    await vi.waitFor(() => expect(shown.summary).toMatchObject({ built: 3, failed: 2 }));
    shown.summary?.retry();
    await vi.waitFor(() => expect(shown.toasts).toEqual(["Generated 2 slides"]));
    expect([connection.requests.length, shown.issues.size]).toEqual([6, 0]);
  });

  it("fails a slide that comes back empty, and leaves the phase", async () => {
    const { flow, shown, store, agent } = setUp([slide("a")]);
    // The run succeeds but leaves the slide without elements, so it can't pass as built. With no
    // slide built, the deck stays in the phase that the setup gave it.
    agent((_, slideId) => [{ op: "setElements", slideId, elements: [] }]);
    await flow.handle("generate");
    expect([shown.issues.get("a")?.detail, store.deck.phase]).toEqual(["Nothing was built", "storyline"]);
  });

  it.each(["", "Which figures shall I use?"])(
    "fails a slide whose samples the agent left, saying %j",
    async (answer) => {
      const sample = slide("a");
      // The chart is on the slide before the run and is still there unchanged afterwards. The
      // agent's closing words become the reason on the card, and a fixed text stands in when it
      // said nothing.
      sample.elements.push(chart("c", [0, 0, 300, 200]));
      const { flow, shown, connection, runs, statuses } = setUp([sample]);
      const step = flow.handle("generate");
      await runs(1);
      connection.emit({ ...DONE, text: answer }, "run-1");
      await step;
      expect([shown.issues.get("a")?.detail, statuses()]).toEqual([
        answer || "Nothing was built",
        ["wireframe"],
      ]);
    },
  );

  it("cancels on Stop even the runs whose ids are still to come, and gives every status back", async () => {
    // Slides c and d were both left generating. Slide d has an element of its own besides the plan
    // and returns to wireframe, while c goes back to the outline.
    const interrupted = { ...slide("d", "generating"), elements: [text("words", 0, 0, 90, 20, "Words")] };
    const slides = [slide("a"), slide("b", "outline"), slide("c", "generating"), interrupted];
    const { flow, shown, connection, runs, statuses } = setUp(slides);
    // Nothing was generating any more when the deck was opened.
    expect(statuses()).toEqual(["wireframe", "outline", "outline", "wireframe"]);
    // Holding back the answers keeps the three starts pending, so the flow has no run ids when it
    // is stopped. It must remember the stop and cancel each run as soon as its start is answered.
    const starts: ((answer?: unknown) => void)[] = [];
    connection.beforeStart = () => new Promise((answer) => starts.push(answer));
    const step = flow.handle("generate");
    await runs(3);
    flow.cancelAll();
    for (const answer of starts) answer();
    await step;
    expect(connection.cancelled).toHaveLength(3);
    expect(statuses()).toEqual(["wireframe", "outline", "outline", "wireframe"]);
    expect([shown.toasts, shown.issues.size, shown.busy.size]).toEqual([["Generation stopped"], 0, 0]);
  });

  it("ends without a trace in a deck that is opened meanwhile", async () => {
    const chat = { send: vi.fn(), stop: vi.fn() };
    const { flow, shown, connection, runs, openAnotherDeck } = setUp(five(), { chat });
    const step = flow.handle("generate");
    await runs(3);
    const other = openAnotherDeck();
    // The step has to end by itself after the change of deck. The new deck must hold no undo step
    // and no version from it, and not even the toast about stopping appears.
    await step;
    expect([connection.cancelled.length, chat.stop.mock.calls.length]).toEqual([3, 1]);
    expect([other.canUndo, other.versions, shown.toasts, shown.progress]).toEqual([false, [], [], null]);
  });
});

describe("in a style with templates", () => {
  it("the outline gets a deck layout, a cover and templates, and the wireframe needs no agent", async () => {
    const { flow, store, connection, agent, statuses, versions } = setUp([], inStyle());
    // The agent adds a single slide without a template. The flow adds the cover in front and
    // matches the process slide to its template, so the wireframe step can lay out both and the
    // requests stay at 1.
    agent(() => [{ op: "addSlide", slide: slide("a", "outline", { archetype: "process" }) }]);
    await flow.handle("outline");
    expect(connection.requests[0].prompt).toContain('Deck layout "Board paper"');
    expect(store.deck.slides.slice(1)).toMatchObject([
      { templateId: "cover" },
      { templateId: "steps", kind: "process" },
    ]);
    await flow.handle("wireframe");
    expect([statuses(), connection.requests.length]).toEqual([["wireframe", "wireframe"], 1]);
    expect([store.deck.phase, versions()]).toEqual(["wireframe", ["Outline", "Wireframe"]]);
  });

  it.each<[DeckFlowAction, SlideStatus, string]>([
    ["wireframe", "wireframe", "Layout failed"],
    ["generate", "built", "Failed"],
  ])(
    "a template that can't be laid out fails only its slide in the %s step",
    async (action, status, label) => {
      const style = companyStyle();
      // A text without width or height makes the layout of the cover fail. The slide stays in the
      // outline with its issue, and the other one must still reach the status of the step.
      style.slideTemplates[0].slide.elements.push(text("flat", 0, 0, 0, 0, "No size"));
      const slides = ["cover", "end"].map((id) => slide(id, "outline", { templateId: id }));
      const { flow, shown, agent, statuses } = setUp(slides, inStyle(style));
      agent();
      await flow.handle(action);
      expect([statuses(), shown.issues.get("cover")?.label]).toEqual([["outline", status], label]);
    },
  );

  it("the plan keeps the outline's points until a slide is built, also when the deck is opened again", async () => {
    const laidOut = setUp([slide("a", "outline", { templateId: "steps" })], inStyle());
    laidOut.agent();
    await laidOut.flow.handle("wireframe");
    const [, steps] = laidOut.store.deck.slides;
    // The slide's visible bullet differs from its stored points on purpose: the prompt must
    // contain "EUR 13 m" and not "Comments".
    const unfilled = slide("b", "wireframe", { archetype: "kpis", bullets: ["Comments"] });
    const { flow, connection, agent, store } = setUp(
      [steps, { ...unfilled, points: ["EUR 13 m"] }],
      inStyle(),
    );
    agent();
    await flow.handle("generate");
    // The order of the runs isn't part of the test, so the plans are only checked for being there.
    // Once the slides are built, their points are gone.
    const plans = connection.requests.map(({ prompt }) => /"bullets":\[.*?\]/.exec(prompt)?.[0]);
    expect(plans).toEqual(expect.arrayContaining(['"bullets":["Truck"]', '"bullets":["EUR 13 m"]']));
    expect(store.deck.slides.map(({ points }) => points)).toEqual([undefined, undefined, undefined]);
  });

  it("the checks mend what they can, the agent the rest, and icons are chosen last", async () => {
    const slides = ["chart", "icons", "end"].map((id) => slide(id, "outline", { templateId: id }));
    const { flow, store, connection, agent } = setUp(slides, inStyle());
    const elements = (index: number) => store.deck.slides[index].elements;
    // Looks in the current deck at each call, because the elements exist only after the template
    // has been laid out. Index 1 is the chart slide and index 2 the icon slide.
    const byRole = (role: string) => elementsOfKind(elements(1), "text").find((one) => one.role === role);
    const change = (role: string, patch: Record<string, unknown>): DeckOp => ({
      op: "updateElement",
      slideId: "chart",
      elementId: byRole(role)?.id ?? "",
      patch,
    });
    agent(({ prompt }, slideId) => {
      if (slideId !== "chart") return [];
      // The review answers only what the checks couldn't mend: it shortens the bullets and removes
      // the second chart. The colour and the footer are left to the flow, as the expectations
      // below show.
      if (prompt.startsWith("Review"))
        return [change("bullets", { text: "Short" }), { op: "removeElement", slideId, elementId: "stray" }];
      // Each change breaks the slide in another way: a colour foreign to the style, 170 words in
      // one text, two charts on top of each other, and a missing footer.
      return [
        change("title", { style: { color: "#ff0000" } }),
        change("bullets", { text: "word ".repeat(170) }),
        { op: "addElement", slideId, element: chart("drawn", [48, 120, 560, 350]) },
        { op: "addElement", slideId, element: chart("stray", [500, 80, 400, 250]) },
        { op: "removeElement", slideId, elementId: byRole("footer")?.id ?? "" },
      ];
    });
    vi.spyOn(console, "info").mockReturnValue();
    await flow.handle("generate");

    const reviews = connection.requests
      .map(({ prompt }) => prompt)
      .filter((prompt) => !prompt.startsWith("Build"));
    expect(reviews).toHaveLength(2);
    expect(reviews[0]).toMatch(/^- \S+ \(bullets\) holds ~\d+ chars in \d+ line\(s\): "word/m);
    // The first chart spans x 48 to 608 and y 120 to 470, the second x 500 to 900 and y 80 to 330.
    // They share 608 - 500 = 108 by 330 - 120 = 210.
    expect(reviews[0]).toMatch(/^- chart drawn .* overlaps chart stray .* by 108x210$/m);
    expect(elementsOfKind(elements(1), "placeholder")).toEqual([]);
    expect(byRole("title")?.style.color).toBe("#0b4f4a");
    expect(byRole("bullets")?.style.fontSize).toBe(14);
    expect(byRole("footer")?.text).toBe("{page}");
    expect(store.deck.slides[1].styleChecked).toEqual({ fixes: 3, open: 0 });
    expect(elementsOfKind(elements(2), "icon")).toMatchObject([{ iconId: "tb:truck" }]);
  });
});
