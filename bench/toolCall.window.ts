import type { Page } from "playwright";
import { writeScript } from "../scripts/standIns/script.mjs";
import type { RelayEvent } from "../src/agent/protocol";
import { MANY_CALLS, medianCallMs } from "./support/scriptedToolCalls";

interface HiddenWindow {
  folder: string;
  start(): unknown;
  studio(): Promise<Page>;
}

/** The way of a tool call through the real window: to the page in its long poll, and back over the bridge. */
export async function run(hidden: HiddenWindow) {
  writeScript(hidden.folder, { claude: { replies: [MANY_CALLS] } });
  hidden.start();
  const page = await hidden.studio();
  await page.getByRole("button", { name: "Blank slide" }).waitFor();
  await page.evaluate(`void (${answerEveryCall})()`);
  // Playwright listens to every request of a page, which would take longer than the call itself.
  await page.context().browser()?.close();
  return [
    {
      name: "a tool call from the agent to the page and back",
      goalMs: 10,
      ms: await medianCallMs(hidden.folder),
    },
  ];
}

/** Runs in the page: a client whose tools take no time. */
async function answerEveryCall() {
  const { relay } = globalThis.plovintaDesktop!;
  const { port, token } = await relay.info();
  const headers = { authorization: `Bearer ${token}`, "content-type": "application/json" };
  const call = async (path: string, body?: object) => {
    const request = { method: body ? "POST" : "GET", headers, body: JSON.stringify(body) };
    return (await fetch(`http://127.0.0.1:${port}/v1/${path}`, request)).json();
  };
  const { clientId } = await call("clients", { surface: "studio" });
  await call("runs", { clientId, prompt: "many calls", mode: "chat" });
  for (let since = 0; ; ) {
    const events: RelayEvent[] = (await call(`clients/${clientId}/poll?since=${since}`)).events;
    for (const event of events) {
      since = event.seq;
      if (event.type === "action") void relay.answerAction(event.actionId, { ok: true, content: [] });
      if (event.type === "run.done" || event.type === "run.error") return;
    }
  }
}
