/*
 * Turns the name of a tool that the agent calls into a short progress text, by looking up its bare
 * name in one fixed table.
 */
import { bareToolName } from "../../agent/tools/toolTypes";

/**
 * Tools may share a label.
 */
const FLOW_TOOL_LABELS = new Map([
  ["get_deck", "Reading deck"],
  ["get_slide", "Reading deck"],
  ["list_archetypes", "Choosing a layout"],
  ["search_library", "Searching library"],
  ["get_reference", "Searching library"],
  ["apply_archetype", "Rendering chart"],
  ["add_chart", "Rendering chart"],
  ["update_chart", "Rendering chart"],
  ["apply_ops", "Checking numbers"],
  ["read_stickers", "Reading notes"],
  ["resolve_sticker", "Writing reply"],
  ["render_slide", "Verifying"],
  ["search_icons", "Choosing icons"],
]);

/** The text on a slide's card while the agent calls this tool. */
export function flowToolLabel(toolName: string): string {
  // A tool without an entry shows "Working", so new tools need none.
  return FLOW_TOOL_LABELS.get(bareToolName(toolName)) ?? "Working";
}
