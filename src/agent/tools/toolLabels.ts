// What users read while an agent calls a tool.

import { bareToolName } from "./toolTypes";

/**
 * Both fields are optional because the two displays are independent: without `chat` the call stays
 * hidden there, while without `slide` the card falls back to "Working".
 */
interface ToolLabels {
  /** In the chat, which leaves out the calls of a tool without it. */
  chat?: string;
  /** On the card of the slide that a deck flow works on, in place of "Working". */
  slide?: string;
}

/**
 * `satisfies` checks each entry but keeps the literal keys, which `ToolName` is made of; a
 * `Record<string, ToolLabels>` annotation would widen them to any string. An empty entry such as
 * `set_outline` therefore still counts: it makes the name valid for a descriptor.
 */
const LABELS = {
  get_deck: { chat: "Reading deck", slide: "Reading deck" },
  get_slide: { chat: "Reading slide", slide: "Reading deck" },
  start_deck_flow: { chat: "Starting deck" },
  apply_ops: { chat: "Editing deck", slide: "Checking numbers" },
  set_outline: {},
  list_archetypes: { chat: "Reading layouts", slide: "Choosing a layout" },
  list_slide_templates: {},
  apply_slide_template: {},
  apply_archetype: { chat: "Laying out slide", slide: "Rendering chart" },
  list_components: {},
  add_component: {},
  search_icons: { chat: "Choosing icons", slide: "Choosing icons" },
  add_chart: { chat: "Adding chart", slide: "Rendering chart" },
  update_chart: { chat: "Updating chart", slide: "Rendering chart" },
  render_slide: { chat: "Rendering slide", slide: "Verifying" },
  search_library: { chat: "Searching your library", slide: "Searching library" },
  get_reference: { chat: "Reading reference", slide: "Searching library" },
  get_pipeline_image: {},
  read_stickers: { chat: "Reading notes", slide: "Reading notes" },
  resolve_sticker: { chat: "Replying to note", slide: "Writing reply" },

  slides_get_context: { chat: "Reading slide" },
  slides_write_text: { chat: "Writing text" },
  slides_insert_chart: { chat: "Inserting chart" },
  slides_build_slide: { chat: "Building slide" },
  slides_replace_slide: { chat: "Rebuilding slide" },
  slides_read_feedback: { chat: "Reading feedback" },
  slides_apply_fix: { chat: "Fixing slide" },
  slides_list_components: { chat: "Reading library" },
  slides_insert_component: { chat: "Inserting component" },
  slides_apply_layout: { chat: "Adding layout" },
  docs_get_context: { chat: "Reading document" },
  docs_insert_text: { chat: "Inserting text" },
  docs_insert_chart: { chat: "Inserting chart" },
  sheets_get_context: { chat: "Reading spreadsheet" },
  sheets_read_range: { chat: "Reading cells" },
  sheets_write_range: { chat: "Writing cells" },
  sheets_chart_range: { chat: "Opening chart" },

  chart_get: {},
  chart_update: {},
  chart_patch: {},
  guide_search: {},
  guide_read: {},
  feedback_send: {},
} satisfies Record<string, ToolLabels>;

export type ToolName = keyof typeof LABELS;

/**
 * Looks up names that come in as plain strings. A Map finds only the entries themselves, where
 * indexing the object with "constructor" would reach an inherited member.
 */
const labelsOf = new Map<string, ToolLabels>(Object.entries(LABELS));

/** Null for a tool that the chat doesn't show. */
export function chatToolLabel(name: string): string | null {
  // "mcp__claude_ai_Team_Notes__search" gives the server "claude_ai_Team_Notes"; a bare "get_deck"
  // has no second part, so `server` is undefined.
  const [prefix, server] = name.split("__");
  // Only bare names and this one server's tools use the table. "mcp__other__get_deck" goes on to
  // the last line and reads "Querying other", although its bare name has a label.
  if (prefix !== "mcp" || !server || server === "plovinta")
    return labelsOf.get(bareToolName(name))?.chat ?? null;
  // Drops the connector prefix before underscores become blanks, as the pattern needs them:
  // "claude_ai_Team_Notes" gives "Querying Team Notes".
  return `Querying ${server.replace(/^(?:claude_ai_|plugin_[^_]+_)/, "").replaceAll("_", " ")}`;
}

/**
 * Unlike the chat label this is never null, so a card has a text during every call.
 */
export function slideToolLabel(name: string): string {
  return labelsOf.get(bareToolName(name))?.slide ?? "Working";
}
