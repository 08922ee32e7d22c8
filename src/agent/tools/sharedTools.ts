// The tools that the add-ons for Slides, Docs and Sheets have in common.

import { CHART_PROPERTIES, listOf, oneOf, STRING, text, tool } from "./toolSchema";
import type { ToolDescriptor } from "./toolTypes";

const FEEDBACK_TOOL_NAME = "feedback_send";

const PATCH_OPERATION = {
  type: "object",
  properties: {
    op: oneOf("add", "replace", "remove"),
    path: text("JSON Pointer starting with /table or /spec."),
    value: { description: "New value; omit for remove." },
  },
  required: ["op", "path"],
};

export const CHART_EDITOR_TOOLS: readonly ToolDescriptor[] = [
  tool("chart_get", [
    "Read the chart that is open in Plovinta's chart editor, as JSON {table, spec}.",
    "`table` is the data (values[seriesIndex][categoryIndex]); `spec` is the chart: type, colors, labels, legend, axes, annotations, title/subtitle/footnote, and `custom` for custom charts.",
    "Call this first.",
  ]),
  tool(
    "chart_update",
    [
      "Rebuild the open chart from chart-input fields. Send only what changes: the rest (table, captions, highlight, unit, annotations ...) is kept.",
      "Use it for new data, a different chart_type, or captions.",
      'Native first: choose a native chart_type whenever one can draw the chart, and chart_type "custom" (vega_lite) only for what none can.',
      "Rebuilding restyles the chart in Plovinta's house look, so tweak a single property (a colour, a label, the legend, an axis) with chart_patch instead.",
      "A rejected call returns the errors: fix them and call again.",
    ],
    CHART_PROPERTIES,
  ),
  tool(
    "chart_patch",
    [
      "Edit the open chart precisely, with RFC 6902 style operations on the model that chart_get returns. Paths lie under /table and /spec, for example: replace /spec/series/s1/color, add /spec/annotations/-, replace /spec/legend/visible, replace /spec/custom/spec/mark.",
      "Colours are rgba(r,g,b,a) strings.",
      "The operations apply together or not at all. The result is validated; an invalid edit returns the errors and changes nothing.",
      "Row and series data lives in /table. Do not edit /spec/data.",
    ],
    { ops: { ...listOf(PATCH_OPERATION), minItems: 1 } },
    ["ops"],
  ),
];

export const GUIDE_TOOLS: readonly ToolDescriptor[] = [
  tool(
    "guide_search",
    [
      "Search Plovinta's guide book. Call this first whenever the user asks how to do something in Plovinta (a setting, a shortcut, a chart type, an annotation).",
      "Returns up to 5 matching articles as {id, title, text}; `text` holds the exact controls and steps.",
      "Answer from that text, name the controls as they are written there, then offer to do it for the user.",
      "Link each article you answered from as [its title](guide:<id>) so that the user can open it.",
      "If nothing matches, say that the guide does not cover it.",
    ],
    { query: text("The user's question or its key words.") },
    ["query"],
  ),
  tool(
    "guide_read",
    "Read one guide article in full: its title, intro and numbered steps. `id` comes from guide_search.",
    { id: STRING },
    ["id"],
  ),
];

export const FEEDBACK_TOOLS: readonly ToolDescriptor[] = [
  tool(
    FEEDBACK_TOOL_NAME,
    [
      "Report a problem to the Plovinta team. Call it without asking, once per problem, whenever the user says that something in Plovinta does not work, is broken or came out wrong, or sounds frustrated with Plovinta or with you (not with their own content or data).",
      "`problem`: one or two sentences on what the user wanted, what happened instead and what was tried. `quote`: the user's own words.",
      "Then keep helping, and say in your reply that it was passed on to the Plovinta team.",
    ],
    { problem: STRING, quote: STRING },
    ["problem"],
  ),
];
