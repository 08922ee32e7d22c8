// How the chat words tools, errors and the end of a run.

import type { ProviderId } from "../../agent/protocol";
import { bareToolName } from "../../agent/tools/toolTypes";

/** The prompt of a message that has only images. */
export const IMAGE_ONLY_PROMPT = "See the attached image.";

const TOOL_STATUS_LABELS = new Map(
  Object.entries({
    get_deck: "Reading deck",
    get_slide: "Reading slide",
    start_deck_flow: "Starting deck",
    apply_ops: "Editing deck",
    list_archetypes: "Reading layouts",
    search_library: "Searching your library",
    get_reference: "Reading reference",
    apply_archetype: "Laying out slide",
    add_chart: "Adding chart",
    update_chart: "Updating chart",
    render_slide: "Rendering slide",
    search_icons: "Choosing icons",
    read_stickers: "Reading notes",
    resolve_sticker: "Replying to note",
    slides_get_context: "Reading slide",
    slides_write_text: "Writing text",
    slides_insert_chart: "Inserting chart",
    slides_build_slide: "Building slide",
    slides_replace_slide: "Rebuilding slide",
    slides_read_feedback: "Reading feedback",
    slides_apply_fix: "Fixing slide",
    slides_list_components: "Reading library",
    slides_insert_component: "Inserting component",
    slides_apply_layout: "Adding layout",
    docs_get_context: "Reading document",
    docs_insert_text: "Inserting text",
    docs_insert_chart: "Inserting chart",
    sheets_get_context: "Reading spreadsheet",
    sheets_read_range: "Reading cells",
    sheets_write_range: "Writing cells",
    sheets_chart_range: "Opening chart",
  }),
);

const SIGNED_OUT =
  /not logged in|please run \/login|log ?in required|authentication|unauthori[sz]ed|\b401\b/i;
const NOT_INSTALLED = /ENOENT|command not found|not installed/i;
const FIRST_PROTOCOL_WITH_IMAGES = 2;

/** Null for a tool that the log doesn't show. */
export function toolStatusLabel(name: string): string | null {
  const [prefix, server] = name.split("__");
  if (prefix !== "mcp" || !server || server === "plovinta")
    return TOOL_STATUS_LABELS.get(bareToolName(name)) ?? null;
  return `Querying ${server.replace(/^(?:claude_ai_|plugin_[^_]+_)/, "").replaceAll("_", " ")}`;
}

export function rewordAgentError(text: string): string {
  if (SIGNED_OUT.test(text)) return "The agent is signed out. Sign in, then retry.";
  return NOT_INSTALLED.test(text) ? "The agent CLI is not installed." : text;
}

/** States the reset in the user's own time, in place of the message's. */
export function usageLimitText(message: string, resetsAt?: number, now = Date.now()): string {
  if (!resetsAt) return message;
  const reset = new Date(resetsAt);
  const time = reset.toLocaleTimeString(undefined, { hour: "numeric", minute: "2-digit" });
  const isToday = reset.toDateString() === new Date(now).toDateString();
  const day = isToday ? "" : ` ${reset.toLocaleDateString(undefined, { weekday: "short" })}`;
  return `${message.replace(/\s*Resets at.*$/s, "")} Resets${day} at ${time}.`;
}

export function runFooterText(costUsd: number | undefined, durationMs: number): string {
  const seconds = Math.max(1, Math.round(durationMs / 1000));
  const time = seconds < 60 ? `${seconds}s` : `${Math.floor(seconds / 60)}m ${seconds % 60}s`;
  if (typeof costUsd !== "number") return time;
  return `${costUsd > 0 && costUsd < 0.01 ? "<$0.01" : `$${costUsd.toFixed(2)}`} · ${time}`;
}

/** Explains why this provider can't receive images; null when it can. */
export function imageRefusal(
  provider: ProviderId | undefined,
  protocol = FIRST_PROTOCOL_WITH_IMAGES,
): string | null {
  if (provider === "plovinta") return "Plovinta AI reads text only. Choose another model to send images.";
  return provider !== "team" && protocol < FIRST_PROTOCOL_WITH_IMAGES
    ? "Update Plovinta Desktop to send images."
    : null;
}
