// The popover's texts about the relay, its agents, runs and clients. Pure.
import type { ProviderInfo, ProviderIssue, RelaySnapshot } from "../../src/agent/protocol";
import type { MenuViewState } from "./menuState";

/**
 * What the popover says about one provider, the active one, or about there being none.
 */
export interface AgentState {
  tone: "ok" | "warn";
  text: string;
  /** The label of the button that leads to the setup. */
  action?: "Set up" | "Sign in";
  /** Another provider that is ready. */
  alternative?: ProviderInfo;
}

/**
 * The heading of the popover. `line` is missing when paused, and when the relay is offline or
 * starting without an error.
 */
export interface MenuSummary {
  tone: "idle" | "ok" | "warn" | "busy";
  title: string;
  line?: AgentState;
}

/**
 * The first matching case wins: paused, then no relay or snapshot, then attention, then runs. With
 * one pairing open and two runs going, the title is "Needs attention".
 */
export function menuSummary({ status, error, snapshot }: MenuViewState): MenuSummary {
  if (status === "paused") return { tone: "idle", title: "Plovinta AI is paused" };
  // A running relay that hasn't delivered a snapshot yet counts as starting.
  if (status === "offline" || !snapshot) {
    const title = status === "offline" ? "Plovinta AI isn’t running" : "Starting…";
    return { tone: "idle", title, line: error ? { tone: "warn", text: error } : undefined };
  }
  const line = agentState(snapshot);
  if (snapshot.pairings.length > 0 || line.tone === "warn")
    return { tone: "warn", title: "Needs attention", line };
  if (snapshot.runs.length > 0) return { tone: "busy", title: "Plovinta AI is working", line };
  return { tone: "ok", title: "Plovinta AI is ready", line };
}

export function agentState(snapshot: RelaySnapshot): AgentState {
  const real = realProviders(snapshot);
  // Only an explicit false means signed out. A provider whose login state is unknown still counts
  // as ready.
  const ready = real.filter(
    ({ id, installed, loggedIn }) => installed && loggedIn !== false && !snapshot.issues[id],
  );
  // The default provider is kept even when it isn't ready, so the user learns what is wrong with
  // it. If it is signed out and another is ready, the text asks to sign in and `alternative` names
  // the other.
  const active = real.find(({ id }) => id === snapshot.defaultProvider) ?? ready[0] ?? real[0];
  if (!active) return { tone: "warn", text: "No AI assistant found", action: "Set up" };
  const { id, label, installed, loggedIn } = active;
  const warning = { tone: "warn", alternative: ready.find((other) => other !== active) } as const;
  const issue = snapshot.issues[id];
  // Comes before the general case, because signing in again doesn't lift a usage limit.
  if (issue?.code === "usage_limit") {
    const time = resetTime(issue);
    return { ...warning, text: `${label} · usage limit reached${time ? ` · resets ${time}` : ""}` };
  }
  if (issue || (installed && loggedIn === false))
    return { ...warning, text: `Sign in to ${label}`, action: "Sign in" };
  if (!installed) return { ...warning, text: `Install ${label}`, action: "Set up" };
  return { tone: "ok", text: `${label} · signed in` };
}

/**
 * Without this filter, a relay that has only the mock provider would seem to have an assistant.
 */
export function realProviders({ providers }: RelaySnapshot): ProviderInfo[] {
  return providers.filter(({ id }) => id !== "mock");
}

const SURFACE_NAMES: Partial<Record<string, string>> = {
  studio: "Studio",
  slides: "Google Slides",
  docs: "Google Docs",
};
const GENERIC_LABELS = ["", "Plovinta Desktop", "Plovinta extension", "Studio", "studio", "slides", "docs"];

/**
 * "Google Slides: Q3 plan" on "slides" becomes "Google Slides – Q3 plan". A generic label adds
 * nothing, so "Plovinta extension" gives just "Google Slides". An unknown surface is shown by its
 * own name.
 */
export function clientTitle({ surface, label }: { surface: string; label: string }): string {
  const name = SURFACE_NAMES[surface] ?? surface;
  const own = label.replace(/^Google (Slides|Docs):\s*/, "");
  return surface === "studio" || GENERIC_LABELS.includes(own) ? name : `${name} – ${own}`;
}

const ACTIVITY_PHRASES = new Map(
  Object.entries({
    "slides get context": "Reading the deck",
    "slides build slide": "Building a slide",
    "slides replace slide": "Rebuilding a slide",
    "slides insert chart": "Adding a chart",
    "slides write text": "Writing text",
    "slides apply layout": "Applying a layout",
    "slides insert component": "Adding a component",
    "slides list components": "Browsing components",
    "docs get context": "Reading the document",
    "docs insert text": "Writing in the document",
    "get deck": "Reading the deck",
    "get slide": "Reading a slide",
    "apply ops": "Editing slides",
    "add chart": "Adding a chart",
    "update chart": "Updating a chart",
    "render slide": "Checking the slide",
    "search library": "Searching the library",
    "list archetypes": "Choosing a layout",
    "apply archetype": "Applying a layout",
    Queued: "Waiting for a free slot",
  }),
);

/** An activity that has no phrase, such as the agent's last line, is shown as it is. */
export function activityPhrase(activity: string): string {
  // The exact text is tried first because the key "Queued" has a capital, which the lower-case
  // lookup would miss.
  return ACTIVITY_PHRASES.get(activity) ?? ACTIVITY_PHRASES.get(activity.toLowerCase()) ?? activity;
}

function resetTime({ resetsAt, message }: ProviderIssue): string | undefined {
  if (resetsAt) return new Date(resetsAt).toLocaleTimeString([], { hour: "2-digit", minute: "2-digit" });
  // Without a time of its own, the issue's message is searched: "resets at 3pm · upgrade" gives
  // "3pm". With no match the text leaves the time out.
  return /resets (?:at )?([^.·]+)/i.exec(message)?.[1].trim();
}
