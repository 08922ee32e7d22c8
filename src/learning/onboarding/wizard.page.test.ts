/*
 * Drives the mounted wizard through its buttons and fields, and checks both the page and what ends
 * up in the stores. Each test writes an onboarding state first, mounts the wizard on it and then
 * presses controls by their visible names. Styles, decks, the run queue and the agent connection
 * live in modules outside the wizard, which is how a second wizard or the banner can pick up where
 * a disposed one stopped.
 */
import { afterEach, expect, onTestFinished, test, vi } from "vitest";
import { setAgentConnection } from "../../composition/agents/agentRegistry";
import { styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { unsentText } from "../../platform/unsentText";
import { houseDeck } from "../../testing/houseDecks";
import {
  controlsNamed,
  dropFiles,
  enabledControl,
  enterText,
  eventually,
  expectTexts,
  pressButton,
  textsOf,
} from "../../testing/pageControls";
import { pptxFile, shapeXml, xfrm } from "../../testing/pptxFile";
import { providerRow, ScriptedConnection } from "../../testing/scriptedConnection";
import { newPipelineState } from "../pipeline/pipelineState";
import { pickedDeck } from "../runs/droppedDecks";
import { loadOnboardingDecks, saveOnboardingDecks } from "../runs/onboardingDecks";
import { setStyleRunPaused, styleRunJob } from "../runs/styleRunQueue";
import {
  defaultOnboardingState,
  type OnboardingState,
  readOnboardingState,
  writeOnboardingState,
} from "./onboardingState";
import { mountSetupBanner } from "./setupBanner";
import { mountOnboarding } from "./wizard";
import type { OnboardingHost } from "./wizardApi";
import "../pipeline/learnStyle"; // a run loads it late, which no wait should have to cover

const HEAD = ".pvs-ob-head";
const FOOT = ".pvs-ob-foot";

/**
 * The state is written before mounting because mountOnboarding reads the stored one only once, at
 * its start. A test that opens a second wizard disposes the first itself, as both mount into
 * document.body. The first is then disposed again when the test finishes, so dispose has to bear a
 * second call.
 */
function openWizard(state: Partial<OnboardingState>, more: Partial<OnboardingHost> = {}) {
  writeOnboardingState({ ...defaultOnboardingState, ...state });
  const host = {
    toast: vi.fn(),
    buildFromSite: () => null,
    buildDeck: vi.fn(),
    newDeckInStyle: vi.fn(),
    exit: vi.fn(),
    ...more,
  };
  const wizard = mountOnboarding(document.body, host);
  onTestFinished(wizard.dispose);
  return { host, wizard };
}

/**
 * Stores a style with one readable deck waiting for analysis, and returns the style's id for use
 * in styleIds.
 */
async function styleWithDeck(fields: Parameters<typeof newStyle>[0] = {}) {
  const style = newStyle(fields);
  await styleStore().put(style);
  await saveOnboardingDecks(style.id, [pickedDeck(houseDeck("Review", ["Market"]))]);
  return style.id;
}

/**
 * Looks the style up through the wizard's own state, so it also proves that the wizard recorded
 * the id. A missing style fails the test here instead of at a later field.
 */
const firstStyle = async () =>
  (await styleStore().get(readOnboardingState().styleIds[0])) ?? expect.unreachable("No style");
/**
 * Reads the first match at once, without waiting. Where a control depends on pending work, wait
 * for it before calling this.
 */
const isDisabled = (name: string, within?: string) => controlsNamed(name, within)[0].disabled;

// Both settings belong to modules and not to a wizard, so they would carry over into the next
// test. A queue left paused would hold its analysis for good.
afterEach(() => {
  setStyleRunPaused(false);
  setAgentConnection(null);
});

test("a new user gets from the welcome to a deck in the learned style", async () => {
  const { host } = openWizard({});
  // The welcome step hides the header and the rail, so neither contributes a text here.
  expect(textsOf(".pvs-ob-top, .pvs-ob-rail")).toEqual([]);
  await pressButton("Start");
  await pressButton("Continue without an agent");
  expect(isDisabled("Continue")).toBe(true);
  await enterText("Company name", " Nordhavn ");
  await pressButton("Continue");

  await expectTexts(".pvs-ob-tab", ["Nordhavn Corporate"]);
  const deck = new Uint8Array(
    pptxFile({
      slides: [
        shapeXml({
          isTextBox: true,
          properties: xfrm(40, 40, 800, 60),
          text: "<a:p><a:r><a:t>Grow the fleet</a:t></a:r></a:p>",
        }),
      ],
    }),
  );
  // Two files share a name and only the last holds a slide. The list is expected to show that name
  // once, with 1 slide. The upper-case extension has to be accepted, and notes.txt is listed with
  // its reason but left out of the deck count.
  const files = [new File(["?"], "deck.PPTX"), new File([""], "notes.txt"), new File([deck], "deck.PPTX")];
  dropFiles(".pvs-ob-drop", ...files);
  await expectTexts(".pvs-ln-deck", ["deck.PPTX1 slide · 0 charts", "notes.txtNot a .pptx"]);
  expect(textsOf("[data-stat=decks]")).toEqual(["1 deck"]);
  await pressButton("Analyse", FOOT);

  // The footer's Analyse led to the analyse step, where the button in the head starts the run.
  // Review has to stay disabled until there is a result.
  await enabledControl("Analyse", HEAD);
  expect(isDisabled("Review", FOOT)).toBe(true);
  await pressButton("Analyse", HEAD);
  await pressButton("Review", FOOT);
  await enterText("Template name", "Opening");
  await pressButton("Looks right");
  await enabledControl("Build a deck in Nordhavn Corporate");
  // Finish is the sixth rail entry, at index 5, and the header counts the entries before the shown
  // one.
  expect(textsOf(".pvs-ob-top > span")[0]).toBe("5 of 6 done");
  await pressButton("Blank slide");

  const style = await firstStyle();
  expect(style).toMatchObject({ company: { name: "Nordhavn" }, slideTemplates: [{ name: "Opening" }] });
  expect(host.newDeckInStyle).toHaveBeenCalledWith(style);
  expect(styleStore().activeId()).toBe(style.id);
  expect(readOnboardingState().status).toBe("done");
});

test("the rail leads back to any step that was reached, and no further", () => {
  // Decks has step index 3 and reached is 5, the index of Review. Analyse and Review therefore
  // read "To do" but can be pressed, and only Finish, at 6, is disabled.
  openWizard({ status: "active", step: "decks", reached: 5 });
  expect(textsOf(".pvs-ob-step small")).toEqual(["Done", "Done", "In progress", "To do", "To do", "To do"]);
  expect(textsOf(".pvs-ob-step:disabled b")).toEqual(["Finish"]);
  return expectTexts(".pvs-ob-tab", ["Corporate"]);
});

test("the agent step lets the user continue once an agent is signed in", async () => {
  setAgentConnection(new ScriptedConnection([providerRow("claude", { loggedIn: false })]));
  openWizard({ status: "active", step: "agent" });
  expect(isDisabled("Continue")).toBe(true);
  // The connection changes while the step is on screen and nothing is pressed, so the step has to
  // follow the registry by itself.
  setAgentConnection(new ScriptedConnection());
  expect(isDisabled("Continue")).toBe(false);
  expect(controlsNamed("Continue without an agent")).toEqual([]);
  expect(document.querySelectorAll(".pv-rs")).toHaveLength(1);
});

test("what was typed about the company is there when the wizard opens again, until it is saved", async () => {
  const fields = () => ["Company name", "Style name"].map((name) => controlsNamed(name)[0].value);
  const { wizard } = openWizard({ status: "active", step: "company" });
  await enterText("Company name", "Nordhavn");
  // The wizard goes away before Continue, so no style holds the name yet and it can only come back
  // from the unsent text. The style name was never typed: it is derived from the company name both
  // times.
  wizard.dispose();
  openWizard({ status: "active", step: "company" });
  await eventually(() => expect(fields()).toEqual(["Nordhavn", "Nordhavn Corporate"]));
  await pressButton("Continue");
  await expectTexts(".pvs-ob-tab", ["Nordhavn Corporate"]);
  expect(unsentText("company").read()).toBe("");
});

test("a website fills the company's facts, also for a page that opens anew, and a style name typed by hand stays", async () => {
  // The first call fails with an empty message, which makes the toast fall back to the wizard's
  // own words. The second succeeds, so the button has to work again after a failure.
  const build = vi
    .fn()
    .mockRejectedValueOnce(new Error(""))
    .mockResolvedValue({ name: "Nordhavn", industry: "", positioning: "Ports", tone: ["direct", "salty"] });
  const { host, wizard } = openWizard({ status: "active", step: "company" }, { buildFromSite: () => build });
  await enterText("Industry", "Shipping");
  await enterText("Style name", "Mine");
  await enterText("Website", " nordhavn.example ");
  // The second press takes the choice back, which is why units is expected to be empty at the end.
  await pressButton("EUR m");
  await pressButton("EUR m");
  await pressButton("Fill from website");
  await pressButton("Fill from website");
  // The known tone "direct" shows under its label, while "salty" gets a chip with the text as it
  // came. The empty industry in the reply must not wipe out the typed "Shipping".
  await expectTexts(".pvs-ob-chip.is-on", ["Direct", "salty"]);
  expect(host.toast).toHaveBeenCalledExactlyOnceWith("Could not read the site");
  wizard.dispose();
  openWizard({ status: "active", step: "company" });
  await expectTexts(".pvs-ob-chip.is-on", ["Direct", "salty"]);
  await pressButton("Continue");
  await expectTexts(".pvs-ob-tab", ["Mine"]);
  expect((await firstStyle()).company).toMatchObject({
    name: "Nordhavn",
    website: "nordhavn.example",
    industry: "Shipping",
    positioning: "Ports",
    units: "",
  });
});

test("each style has decks of its own", async () => {
  const id = await styleWithDeck({ name: "First" });
  // The id "deleted" belongs to no stored style. The step has to pass over it and show the decks
  // of the other one.
  openWizard({ status: "active", step: "decks", styleIds: ["deleted", id] });
  await expectTexts(".pvs-ln-deck-name", ["Review"]);
  await pressButton("Add another style");
  await pressButton("Add");
  await expectTexts(".pvs-ob-tab.is-on", ["Marketing"]);
  await expectTexts(".pvs-ln-deck-name", []);
  await pressButton("First");
  await pressButton("Remove Review");
  await eventually(async () => expect(await loadOnboardingDecks(id)).toEqual([]));
});

test("new decks of a learned style are analysed, and a style without any is left alone", async () => {
  const pipeline = { ...newPipelineState(), status: "done" as const };
  const learned = newStyle({ pipeline });
  await styleStore().put(learned);
  const id = await styleWithDeck({ pipeline });
  // Both styles count as learned, but only the first has decks waiting. Analyse should start a job
  // for that one and none for the other.
  openWizard({ status: "active", step: "analyse", styleIds: [id, learned.id] });
  await pressButton("Analyse", HEAD);
  await enabledControl("Review", FOOT);
  expect((await firstStyle()).sources).toHaveLength(1);
  expect(styleRunJob(learned.id)).toBeUndefined();
  expect(textsOf(".pvs-ln-error")).toEqual([]);
});

test("a failed analysis says why, keeps its decks and can be tried again", async () => {
  const id = await styleWithDeck();
  // Replaces the readable deck with nine zero bytes, which are no PowerPoint file. The run then
  // finds no slides and ends with an error.
  await saveOnboardingDecks(id, [
    { name: "a.pptx", kind: "pptx", slides: 3, charts: 0, data: new Uint8Array(9) },
  ]);
  openWizard({ status: "active", step: "analyse", styleIds: [id] });
  await pressButton("Analyse", HEAD);
  await enabledControl("Retry");
  expect(textsOf(".pvs-ln-error")).toEqual([expect.stringContaining("Drop them again")]);
  // The deck is still stored after the failure, so Retry has something to work on.
  expect(await loadOnboardingDecks(id)).toHaveLength(1);
});

test("the banner follows an analysis that was left running, then offers the setup until it is skipped", async () => {
  const { wizard } = openWizard({
    status: "active",
    step: "analyse",
    styleIds: [await styleWithDeck({ name: "Harbour" })],
  });
  // Pausing before the start keeps the job unfinished until the banner is mounted. Otherwise the
  // run could end first and the banner would have no analysis to show.
  setStyleRunPaused(true);
  await pressButton("Analyse", HEAD);
  await pressButton("Leave while it runs");
  // The job belongs to the run queue, so removing the wizard doesn't end it.
  wizard.dispose();
  const banner = mountSetupBanner(vi.fn());
  document.body.append(banner.el);
  await expectTexts(".pvs-ob-home > b", ["Analysing Harbour"]);
  setStyleRunPaused(false);
  await expectTexts(".pvs-ob-home > b", ["Finish setup"]);
  await pressButton("Skip");
  expect(banner.el.hidden).toBe(true);
  // Skipping changes the status alone. The step stays where the user left it.
  expect(readOnboardingState()).toMatchObject({ status: "skipped", step: "analyse" });
  banner.dispose();
});
