import { onTestFinished } from "vitest";
import type { ProviderInfo } from "../agent/protocol";
import { ChatPanel } from "../chat/panel/chatPanel";
import type { ChatPanelOptions } from "../chat/panel/chatPanelTypes";
import { element } from "../ui/element";
import { ScriptedConnection } from "./scriptedConnection";

/** Lets every promise that can settle do so. */
export const settle = () => new Promise((resume) => setTimeout(resume));

/** A chat panel over a scripted connection for one test. `stored` holds its sessions and its saved choices. */
export async function mountChat(
  options: Partial<ChatPanelOptions> = {},
  providers?: ProviderInfo[],
  stored = new Map<string, string>(),
) {
  const connection = new ScriptedConnection(providers);
  const host = document.body.appendChild(element("div"));
  host.style.cssText = "width: 380px; height: 560px";
  const panel = new ChatPanel(host, {
    connection,
    surface: "studio",
    prefs: {
      get: (name) => stored.get(name) ?? null,
      set: (name, value) => (value === null ? stored.delete(name) : stored.set(name, value)),
    },
    storage: {
      get: async (key) => ({ raw: stored.get(key) ?? null, legacy: null }),
      set: async (key, value) => void stored.set(key, value),
    },
    ...options,
  });
  onTestFinished(() => {
    panel.dispose();
    host.remove();
  });
  await settle();

  const visible = (selector: string) =>
    [...host.querySelectorAll<HTMLElement>(selector)].filter((each) => each.checkVisibility());
  const button = (name: string) =>
    visible("button").find((each) => (each.ariaLabel ?? each.textContent) === name);
  return {
    panel,
    connection,
    stored,
    host,
    visible,
    button,
    input: host.querySelector("textarea")!,
    texts: (selector: string) => visible(selector).map((each) => each.textContent),
    /** The log's entries; a tool's row with its state. */
    log: () =>
      visible(".pv-chat-log > *").map(
        ({ textContent, ariaLabel, dataset }) => ariaLabel ?? [textContent, dataset.state].join(" ").trim(),
      ),
    async press(name: string) {
      const found = button(name);
      if (!found) throw new Error(`No button "${name}"`);
      found.click();
      await settle();
    },
    /** Sends a message. If an answer is given, the agent returns it at once. */
    async ask(prompt: string, answer?: string) {
      const outcome = panel.send(prompt);
      await settle();
      if (answer !== undefined) connection.emit({ type: "run.done", text: answer, durationMs: 1000 });
      return { outcome };
    },
  };
}
