/*
 * Drives the gateway form in a real browser through the whole agent setup panel, with a
 * ScriptedRelay in place of the relay. Tests put replies into relay.answers, work the controls by
 * their visible names, and then check the page and what relay.sent recorded. The relay is created
 * anew before each test, and the Claude Code form is already open when a test starts.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import {
  controlsNamed,
  enabledControl,
  eventually,
  expectTexts,
  pressButton,
  textsOf,
} from "../../testing/pageControls";
import { OWNER_TOKEN, providerRow, refusal, ScriptedRelay } from "../../testing/scriptedRelay";
import { mountAgentSetup } from "./setupPanel";

const PUT = "PUT /v1/gateway/claude";
const MODELS = "POST /v1/gateway/claude/models";
const CLAUDE = providerRow("claude", { version: "2.0.14" });
/**
 * Starts out with a gateway, so its form offers removal. CLAUDE has none, and its form shows no
 * such button.
 */
const CODEX = providerRow("codex", { gateway: { label: "Corp" } });
let relay: ScriptedRelay;

// The relay must be set up before the connection is made, and the panel mounted before its form
// can be opened. Vitest runs the returned function as the cleanup after the test.
beforeEach(async () => {
  relay = new ScriptedRelay([CLAUDE, CODEX]);
  relay.offerBridge();
  const connection = await relay.connect(OWNER_TOKEN);
  const panel = mountAgentSetup(document.body, { connection, desktop: true });
  await toggleForm("Claude Code");
  return () => {
    panel.dispose();
    connection.stop();
  };
});
afterEach(() => void vi.unstubAllGlobals());

/**
 * The same button opens and closes: pressing it for the agent whose form is open closes that form.
 */
const toggleForm = (agent: string) => pressButton("Company gateway", `[aria-label="${agent}"]`);
/**
 * Looked up again on every call, because the form is redrawn while it is used and an element kept
 * from earlier may be stale.
 */
const field = (name: string) => controlsNamed(name)[0];
const pick = (name: string, option: string) => userEvent.selectOptions(field(name), option);
const type = (name: string, text: string) => userEvent.type(field(name), text);
const focusedKey = () => document.activeElement?.getAttribute("data-key");

test("a preset, a key and a listed model are saved with the keyboard, which keeps its place", async () => {
  relay.answers.set(MODELS, () => ({ models: ["large", "small"] }));
  // The provider list changes before the reply, so the status refresh that follows a save already
  // finds the new gateway.
  relay.answers.set(PUT, () => {
    relay.providers = [{ ...CLAUDE, gateway: { label: "Langdock" } }, CODEX];
    return { ok: true };
  });
  // Tab goes from the key to the Fetch models button and Enter presses it. The list that replaces
  // the button takes over its focus.
  await type("API key", "secret{Tab}{Enter}");
  await enabledControl("Model");
  expect([
    [...document.querySelectorAll("[data-key=model] option")].map((option) => option.textContent),
    focusedKey(),
  ]).toEqual([["Default", "large", "small"], "model"]);
  // End chooses the last option, "small", then Tab reaches Save and Enter presses it.
  await userEvent.keyboard("{End}{Tab}{Enter}");

  await expectTexts(".pv-rs-form", []);
  // No gateway was picked, so the address is that of the first preset.
  expect(relay.sent(PUT)).toMatchObject([
    {
      token: OWNER_TOKEN,
      body: { baseUrl: "https://api.langdock.com/anthropic/eu", apiKey: "secret", model: "small" },
    },
  ]);
  expect(textsOf(".pv-rs-line")[0]).toBe("2.0.14 · via Langdock");
  expect([focusedKey(), document.activeElement?.hasAttribute("data-on")]).toEqual(["claude-gateway", true]);
});

test("nothing is sent without an address and a key, or while a request runs", async () => {
  // A promise that never settles keeps the models request running until the test ends.
  relay.answers.set(MODELS, () => new Promise(() => undefined));
  await pick("Gateway", "Custom URL");
  await type("API key", "secret{Enter}");
  // There is a key but no address yet, so the Enter typed after the key has sent nothing.
  expect([field("Save").disabled, field("Fetch models").disabled]).toEqual([true, true]);
  await type("Base URL", "https://llm.example");
  expect([field("Save").disabled, field("Base URL").value, focusedKey()]).toEqual([
    false,
    "https://llm.example",
    "address",
  ]);
  await pressButton("Fetch models");
  // Enter in a field would submit the form, but the models request is still running.
  await type("API key", "{Enter}");
  expect([field("Fetching").disabled, field("Save").disabled, relay.sent(PUT)]).toEqual([true, true, []]);
});

// The three outcomes of a failed request: a reply that explains itself, one without a text, and no
// reply at all, for which fetch rejects with a TypeError.
test.each<[string, () => object]>([
  ["baseUrl must be https", () => refusal(400, "baseUrl must be https")],
  ["Failed", () => refusal(500)],
  ["Plovinta is not running", () => Promise.reject(new TypeError())],
])("a save that fails says %j, and keeps what was typed", async (error, answer) => {
  relay.answers.set(PUT, answer);
  await type("API key", "secret");
  await page.getByRole("button", { name: "Save" }).click();
  await expectTexts(".pv-rs-error", [error]);
  expect([field("API key").value, focusedKey()]).toEqual(["secret", "save"]);
});

test("another gateway forgets the models, also those still on their way", async () => {
  let answer = (_list: object) => {};
  relay.answers.set(MODELS, () => ({ models: ["large"] }));
  await type("API key", "secret{Tab}{Enter}");
  await enabledControl("Model");
  await pick("Gateway", "Langdock US");
  relay.answers.set(MODELS, () => new Promise((resolve) => (answer = resolve)));
  await pressButton("Fetch models");
  // The gateway may change only once the second request is out. Otherwise no reply would be on its
  // way.
  await eventually(() => expect(relay.sent(MODELS)).toHaveLength(2));
  await pick("Gateway", "Langdock EU");
  answer({ models: ["only-in-us"] });
  // The button is back instead of a list, so the late reply for the other address was dropped.
  await enabledControl("Fetch models");
});

test("the other agent's form keeps the address, but never the key", async () => {
  await pick("Gateway", "Custom URL");
  await type("Base URL", "https://llm.example");
  await type("API key", "secret");
  await toggleForm("Codex");
  expect(textsOf('[aria-label="Claude Code"] form')).toEqual([]);
  // The address belongs to the form and is kept, while the key belongs to the draft that was
  // replaced.
  expect([field("Base URL").value, field("API key").value]).toEqual(["https://llm.example", ""]);
});

test("removing takes two presses in one opening of the form", async () => {
  const remove = "DELETE /v1/gateway/codex";
  relay.answers.set(remove, () => {
    relay.providers = [CLAUDE, providerRow("codex")];
    return { ok: true };
  });
  expect(controlsNamed("Remove")).toEqual([]);
  await toggleForm("Codex");
  await pressButton("Remove");
  // Cancel drops the draft and with it the first press, so after reopening the button asks again.
  // Of the three presses on it, just the last sends a request.
  await pressButton("Cancel");
  await toggleForm("Codex");
  await pressButton("Remove");
  await pressButton("Confirm remove");
  await expectTexts(".pv-rs-line", ["2.0.14", "Ready"]);
  expect(relay.sent(remove)).toHaveLength(1);
});
