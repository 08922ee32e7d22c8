/*
 * Drives the template library through the mounted Studio, from the palette button to the changed
 * deck. Requests end at a stubbed `fetch`, which looks up each path in `answers` and notes it in
 * `asked`. A test must therefore set its answers before it presses the button that asks for them,
 * and may replace one between two tries. Each test gets a fresh two-slide deck and a signed-in
 * session.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import { newDeck, newSlide } from "../../deck/model/factories";
import { installChromeStub } from "../../platform/extension/chromeStub";
import { HostMessageBridge } from "../../platform/extension/hostBridge";
import { adoptSession, signOut } from "../../platform/session/session";
import { chartOf } from "../../testing/chartOf";
import { mountStudio } from "../shell/mountStudio";
import type { StudioApi } from "../shell/studioApi";

/**
 * EMU in one point. Slides are measured in px, so 90 pt becomes 90 × 96 / 72 = 120 px.
 */
const PT = 12_700;
const BOX = { transform: { scaleX: 1, scaleY: 1 }, size: { width: 90 * PT, height: 30 * PT } };

let studio: StudioApi;
/** By path and query; a number is a failure's status. */
let answers: Record<string, object | number | Promise<object>>;
let asked: string[];

beforeEach(async () => {
  await page.viewport(1300, 800);
  answers = {};
  asked = [];
  vi.spyOn(console, "error").mockImplementation(() => undefined);
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
  // The key is what follows `/api/`, such as `templates?tab=mine&category=layout`. A promise as
  // the answer holds the reply back until the test resolves it, and a path without an answer gives
  // 404.
  vi.stubGlobal("fetch", async (address: string) => {
    const path = address.replace(/^.*\/api\//, "");
    asked.push(path);
    const answer = (await answers[path]) ?? 404;
    return typeof answer === "number" ? new Response(null, { status: answer }) : Response.json(answer);
  });
  installChromeStub();
  HostMessageBridge();
  // Needed before every test, because one of them ends signed out.
  adoptSession({ accessToken: "token" });
  const root = document.body.appendChild(document.createElement("div"));
  const slides = ["a", "b"].map((id) => newSlide({ id }));
  studio = mountStudio(root, { deck: newDeck({ slides }), storage: false });
});

afterEach(() => {
  studio.dispose();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
  localStorage.clear();
});

const press = (name: string) => userEvent.click(page.getByRole("button", { name }));
const showTab = (name: string) => userEvent.click(page.getByRole("tab", { name }));
const sees = (text: string) => expect.element(page.getByText(text)).toBeVisible();

function offer(category: "component" | "layout", models: Record<string, object | undefined>) {
  // The query is compared as text, so `tab` must come before `category`, as the client writes
  // them.
  answers[`templates?tab=mine&category=${category}`] = {
    templates: Object.keys(models).map((id) => ({ id, name: id })),
  };
  // Ids are encoded as the client encodes them: `KPI/row` is asked for as `KPI%2Frow`. An
  // undefined model drops out of the JSON, which leaves a template without content.
  for (const [id, model] of Object.entries(models))
    answers[`templates/${encodeURIComponent(id)}`] = {
      template: { id, model: { spec: { [category]: model } } },
    };
}

test("a component lands on the slide, selected; one without content says so and leaves the popover open", async () => {
  offer("component", {
    Hollow: undefined,
    "KPI/row": { ...BOX.size, elements: [{ kind: "shape", ...BOX }] },
  });
  await press("Components");
  await press("Hollow");
  await sees("This component has no content");
  await press("KPI/row");
  await expect.poll(() => document.querySelector(".pvs-pop-templates")).toBeNull();
  const [shape] = studio.store.deck.slides[0].elements;
  // The component is centred: (960 − 120) / 2 = 420.
  expect([shape.x, shape.w, studio.selectedElementIds()]).toEqual([420, 120, [shape.id]]);
});

test("a layout becomes the next slide, with a placeholder for a hosted chart that is gone", async () => {
  const elements = ["kept", "gone"].map((remoteChartId) => ({ kind: "chart", remoteChartId, ...BOX }));
  // A page of 720 × 405 pt is 960 × 540 px, the size of a slide.
  offer("layout", { Twin: { page: { widthEmu: 720 * PT, heightEmu: 405 * PT }, elements } });
  answers["charts/kept"] = { model: chartOf("line", [[1, 2]]) };
  await press("Layouts");
  await press("Twin");
  // Two slides from the setup and the new one, which stands at index 1, right after the current
  // slide.
  await expect.poll(() => studio.store.deck.slides).toHaveLength(3);
  expect(studio.store.deck.slides[1]).toMatchObject({
    id: studio.currentSlideId(),
    status: "edited",
    elements: [{ kind: "chart" }, { kind: "placeholder", intent: "chart" }],
  });
});

test("only the newest tab's answer is drawn, and a loaded list isn't asked for again", async () => {
  let answerMine: (answer: object) => void = () => undefined;
  // The executor runs at once, so `answerMine` is the real resolver before anything is pressed.
  answers["templates?tab=mine&category=layout"] = new Promise((resolve) => (answerMine = resolve));
  answers["templates?tab=team&category=layout"] = {};
  await press("Layouts");
  await showTab("Team");
  await sees("Nothing here yet");
  answerMine({ templates: [] });
  // Gives the late answer time to arrive; without the wait the next check would pass before the
  // answer could do harm.
  await new Promise((resolve) => setTimeout(resolve, 50));
  await sees("Nothing here yet");
  await showTab("Mine");
  await sees("No saved layouts yet");
  // One request for Mine and one for Team. The overtaken answer for Mine was kept though not
  // drawn, so going back to that tab asks nothing.
  expect(asked.filter((path) => path.startsWith("templates"))).toHaveLength(2);
});

test("a failure offers a retry, and an ended session a sign-in", async () => {
  const signIn = vi.fn(async () => undefined);
  // With this global in place the popover finds a desktop bridge and can offer its sign-in button.
  vi.stubGlobal("plovintaDesktop", { signIn, onAuthUrl: vi.fn() });
  answers["templates?tab=mine&category=layout"] = 500;
  await press("Layouts");
  await sees("Could not load the library");
  answers["templates?tab=mine&category=layout"] = 401;
  await press("Retry");
  await sees("Your session expired");
  await press("Sign in");
  await sees("Finish signing in, then retry");
  expect(signIn).toHaveBeenCalledOnce();
  // No answer is set for the Global tab: signed out, the popover shows its message before it would
  // send a request.
  signOut();
  await showTab("Global");
  await sees("Sign in to see your library");
});
