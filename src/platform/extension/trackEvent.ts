import { extensionContextAlive } from "./extensionRuntime";

/** Reports a usage event. Never fails. */
export function sendTrackEvent(name: string, params: Record<string, unknown> = {}): void {
  try {
    if (!extensionContextAlive()) return;
    const sent = globalThis.chrome?.runtime.sendMessage({ type: "QD_TRACK", name, params });
    Promise.resolve(sent).catch(() => undefined);
  } catch {
    // A lost event must not disturb the user's work.
  }
}
