// The chat panel with a scripted agent: conversations, failures, each state of its gate, and the floating variant.
// chat?only=floating shows just that one.

import type { ConnectionState, ProviderInfo } from "../../src/agent/protocol";
import { ChatPanel } from "../../src/chat/panel/chatPanel";
import type { ChatPanelOptions } from "../../src/chat/panel/chatPanelTypes";
import { providerRow, ScriptedConnection, type ScriptedEvent } from "../../src/testing/scriptedConnection";
import { element } from "../../src/ui/element";
import { injectStyle } from "../../src/ui/style/injectStyle";

/**
 * What a scene leaves out gets its default in `play`: a Claude and a Codex provider, the state
 * `ready` and no saved provider.
 */
interface Scene {
  name: string;
  providers?: ProviderInfo[];
  state?: ConnectionState;
  options?: Partial<ChatPanelOptions>;
  /** The saved provider. */
  chosen?: string;
  /** Messages that are sent and answered before the visitor can use the panel. */
  exchanges?: [prompt: string, events: ScriptedEvent[]][];
  /**
   * Runs last, after the exchanges have been replayed.
   */
  finish?(panel: ChatPanel): void;
}

/**
 * Blank lines between the entries make them separate paragraphs, while the list in the second
 * keeps its single line break. Bold text, code, a web link and a `guide:` link all occur.
 */
const ANSWER = [
  "Added a bridge from **EUR 18m** to **EUR 23m** EBIT. Two things to check:",
  "- Churn is estimated from the `Q3 actuals` tab\n- The source line still says [management accounts](https://example.com)",
  "To show the growth rate too, see [Add a CAGR arrow](guide:add-cagr).",
].join("\n\n");

/**
 * A call and its result, matched by `callId`. The name serves as the id, so one tool used twice in
 * a run would share it. Scenes that take only element `[0]` leave the call without a result.
 */
const tool = (name: string, ok = true): ScriptedEvent[] => [
  { type: "run.tool", callId: name, name, args: {} },
  { type: "run.tool_result", callId: name, ok, summary: "" },
];
/**
 * The text may be empty: one scene shows a run without an answer that way, and `answerSlowly` has
 * already sent its text in pieces.
 */
const done = (text: string): ScriptedEvent => ({
  type: "run.done",
  text,
  costUsd: 0.042,
  durationMs: 14_000,
});
const BRIDGE: [string, ScriptedEvent[]] = [
  "Show how repricing lifts EBIT from 18 to 23",
  [...tool("get_deck"), ...tool("mcp__claude_ai_Google_Drive__search"), ...tool("add_chart"), done(ANSWER)],
];

const MISSING = {
  installed: false,
  loggedIn: null,
  installCommand: "curl -fsSL https://agent.example/install.sh | bash",
};
const MODELS = [
  { id: "", label: "Default" },
  { id: "c1", label: "Sonnet", group: "Claude" },
  { id: "c2", label: "Opus", group: "Claude" },
  { id: "g1", label: "GPT large", group: "GPT" },
  { id: "needs-key:1", label: "Add your key", group: "Company gateway", setupUrl: "https://example.com" },
];
const OUTSIDE = { setupAppUrl: "https://example.com/setup", installGuideUrl: "https://example.com/download" };
const CLAUDE = providerRow("claude");

/**
 * Played in this order. An exchange whose events end in neither `run.done` nor `run.error`, as the
 * second one of "At work", leaves its run unfinished, and that is the state on show. The usage
 * limit resets 7_200_000 ms, or two hours, after the module loads.
 */
const SCENES: Scene[] = [
  { name: "New chat" },
  { name: "Conversation", exchanges: [BRIDGE] },
  {
    name: "At work",
    exchanges: [
      BRIDGE,
      ["Highlight churn in red", [...tool("update_chart", false), tool("render_slide")[0]]],
    ],
  },
  {
    name: "Usage limit, error, no answer",
    exchanges: [
      [
        "Tighten the titles",
        [
          {
            type: "run.error",
            code: "usage_limit",
            message: "Claude Code has reached its usage limit.",
            resetsAt: Date.now() + 7_200_000,
          },
        ],
      ],
      ["Try once more", [{ type: "run.error", message: "spawn claude ENOENT" }]],
      ["Hello?", [done("")]],
    ],
  },
  {
    name: "Signed out during a run",
    exchanges: [["Check the numbers", [{ type: "run.error", code: "auth", message: "Not logged in" }]]],
  },
  {
    name: "Chosen agent signed out",
    providers: [CLAUDE, providerRow("codex", { loggedIn: false })],
    chosen: "codex",
  },
  {
    name: "Team model",
    providers: [providerRow("claude", MISSING), providerRow("team", { label: "Nordhav AI", models: MODELS })],
  },
  {
    name: "Team model without a key",
    providers: [
      CLAUDE,
      providerRow("team", { installed: false, note: "Add your key", setupUrl: "https://example.com" }),
    ],
    chosen: "team",
  },
  {
    name: "Relay away, team model there",
    providers: [providerRow("claude", { installed: false, note: "Not connected" }), providerRow("team")],
    chosen: "claude",
  },
  {
    name: "No agent",
    providers: [providerRow("claude", MISSING), providerRow("codex", { loggedIn: false })],
  },
  {
    name: "No agent, outside the application",
    providers: [providerRow("claude", MISSING)],
    options: OUTSIDE,
  },
  { name: "Searching", state: "searching" },
  { name: "Unpaired", state: "unpaired" },
  { name: "Pairing", state: "pairing" },
  { name: "Offline, outside the application", state: "offline", options: OUTSIDE },
  {
    name: "Locked",
    // Both buttons share `run`, so either choice lifts the lock.
    finish: (panel) => {
      const run = () => panel.setLock(null);
      panel.setLock({
        text: "Allow Plovinta to read this presentation before you chat about it.",
        actions: [
          { label: "Allow access", primary: true, run },
          { label: "Not now", run },
        ],
      });
    },
  },
  {
    name: "Embedded, with an approval",
    options: { embedded: true },
    exchanges: [
      ["Fix the feedback on this slide", [...tool("slides_read_feedback"), tool("slides_apply_fix")[0]]],
    ],
    // `void` drops the result, so the page does not wait for the visitor's answer before it goes
    // on.
    finish: (panel) =>
      void panel.requestApproval({
        text: "Apply 2 changes to this slide?\nShorten the title\nAlign three text boxes",
        allow: "Apply",
        decline: "Not now",
        onAllow: async () => true,
      }),
  },
];

/**
 * Kept as a constant of its own because `show` compares scenes with it to choose the frame's
 * class. The explicit `placeholder: undefined` matters: `play` spreads these options last, so it
 * overrides the default text, which a left-out key would keep.
 */
const FLOATING: Scene = {
  name: "Floating",
  options: { variant: "floating", placeholder: undefined, scopes: [] },
  exchanges: [BRIDGE],
};

export async function show(host: HTMLElement) {
  injectStyle("chat-page-styles", STYLES);
  const scenes =
    new URLSearchParams(location.search).get("only") === "floating" ? [FLOATING] : [...SCENES, FLOATING];
  for (const scene of scenes) {
    const frame = element("div", scene === FLOATING ? "chat-page" : "chat-column");
    // The frame joins the document before the panel is built in it.
    host.append(element("figure", "", element("figcaption", "", scene.name), frame));
    await play(scene, frame);
  }
  // Returns to the top in case a panel moved the page while it was being filled.
  scrollTo(0, 0);
}

async function play(scene: Scene, frame: HTMLElement) {
  const connection = new ScriptedConnection(scene.providers ?? [CLAUDE, providerRow("codex")]);
  // Set before the panel exists, so that the panel meets the scene's state from the start.
  Object.assign(connection, { state: scene.state ?? "ready", pairCode: "4821" });
  // One map per scene backs both `prefs` and `storage`, so nothing outlives a reload. A preference
  // set to null is stored as an empty string, and `prefs.get` turns that back into null.
  const stored = new Map(scene.chosen ? [["provider", scene.chosen]] : []);
  const panel = new ChatPanel(frame, {
    connection,
    surface: "studio",
    placeholder: "Ask about this deck",
    scopes: [
      { id: "slide", label: "Slide" },
      { id: "deck", label: "Whole deck" },
    ],
    quickActions: ["Tighten titles", "Check numbers"].map((label) => ({
      label,
      prompt: label,
      mode: "chat",
    })),
    prefs: { get: (name) => stored.get(name) || null, set: (name, value) => stored.set(name, value ?? "") },
    storage: {
      get: async (key) => ({ raw: stored.get(key) ?? null, legacy: null }),
      set: async (key, value) => void stored.set(key, value),
    },
    ...scene.options,
  });
  for (const [prompt, events] of scene.exchanges ?? []) {
    // Not awaited, because the events that answer the prompt are emitted only below.
    void panel.send(prompt);
    // Even a pause of 0 ms lets pending promise callbacks run first, so `send` can get under way
    // before the events arrive.
    await pause(0);
    for (const event of events) connection.emit(event);
  }
  // Assigned only after the replay; earlier, the slow answer would mix with the scripted events.
  // From here on it answers what the visitor sends.
  connection.beforeStart = (_request, runId) => void answerSlowly(connection, runId);
  scene.finish?.(panel);
}

/**
 * Plays two tool calls and then `ANSWER` in pieces of at most 40 characters, so 100 characters
 * would come as 40, 40 and 20. The `s` flag lets the dot match line breaks too; without it they
 * would be lost and the paragraphs would run together. The `runId` ties each event to the run that
 * asked.
 */
async function answerSlowly(connection: ScriptedConnection, runId: string) {
  const pieces = (ANSWER.match(/.{1,40}/gs) ?? []).map((text): ScriptedEvent => ({ type: "run.text", text }));
  for (const event of [...tool("get_deck"), ...tool("add_chart"), ...pieces, done("")]) {
    await pause(event.type === "run.text" ? 220 : 500);
    connection.emit(event, runId);
  }
}

function pause(ms: number) {
  return new Promise((resume) => setTimeout(resume, ms));
}

/**
 * Declared below its use, which works because `show` reads it only when called, after the module
 * has been evaluated.
 */
const STYLES = `
body { background: var(--pv-surface-muted); }
main { display: flex; flex-wrap: wrap; gap: 24px; }
figure { margin: 0; }
figcaption { margin-bottom: 6px; color: var(--pv-muted-foreground); font-size: var(--pv-text-sm); }
.chat-column { width: 380px; height: 560px; box-shadow: var(--pv-hairline-shadow); }
/* Containment keeps the floating panel inside its figure; alone on the page, it floats over the window. */
figure:not(:only-child) > .chat-page { width: 424px; height: 640px; contain: layout; }
`;
