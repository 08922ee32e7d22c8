// The tools that the add-ons for Google Slides, Docs and Sheets perform. The relay only offers them.

import { FIX_PLAN_DOCS } from "./fixPlan";
import { CHART_EDITOR_TOOLS, FEEDBACK_TOOLS, GUIDE_TOOLS } from "./sharedTools";
import {
  CHART_PROPERTIES,
  frameSchema,
  listOf,
  OBJECT,
  oneOf,
  STRING,
  STRINGS,
  text,
  tool,
} from "./toolSchema";
import type { ToolDescriptor } from "./toolTypes";

const SHARED_TOOLS = [...CHART_EDITOR_TOOLS, ...GUIDE_TOOLS, ...FEEDBACK_TOOLS];
const SLIDE_INPUT = { slide: OBJECT, archetype: STRING, content: OBJECT };

export const SLIDES_TOOLS: readonly ToolDescriptor[] = [
  tool(
    "slides_get_context",
    "Read the open Google Slides deck: title, page size, the current slide's elements (objectId, kind, text, frame in points) and the user's selection. Call this first.",
  ),
  tool(
    "slides_write_text",
    "Write text into a text box or shape on the current slide (defaults to the selected one).",
    { objectId: STRING, text: STRING, mode: oneOf("replace", "append") },
    ["text"],
  ),
  tool(
    "slides_insert_chart",
    [
      "Build a Plovinta chart and insert it on the current slide, optionally at a frame in points.",
      "To change a chart that is already on the slide (its type, data or annotations), pass `replace` with its objectId: the new chart takes its frame and the old one is deleted.",
    ],
    {
      frame: frameSchema,
      replace: text("objectId of a chart on the current slide to swap out"),
      ...CHART_PROPERTIES,
    },
    ["chart_type"],
  ),
  tool(
    "slides_build_slide",
    [
      "Create a native Google Slides slide after the current one. Only when the user asks for a slide: a request for a chart, or a change to a chart already inserted, uses slides_insert_chart.",
      "Prefer `archetype` + `content` (slides_get_context gives the archetype ids and the content format of each slot), so that charts get Plovinta's house style, labels and callouts.",
      "Send a literal `slide` (Studio element kinds on a 960x540 point stage, scaled to the page) only for a layout that no archetype covers.",
    ],
    SLIDE_INPUT,
  ),
  tool(
    "slides_replace_slide",
    [
      "Rebuild the CURRENT slide in place, for example to turn a wireframe of plain boxes and notes into the finished slide.",
      "Takes the same inputs as slides_build_slide: `archetype` + `content`, or a literal `slide`, which should reuse the wireframe's frames.",
      "Once the new elements are in, the slide's existing ones are deleted, or only those of `objectIds` when it is given. The user can undo.",
    ],
    { ...SLIDE_INPUT, objectIds: STRINGS },
  ),
  tool("slides_read_feedback", [
    "Read the feedback on the current slide: sticky notes, custom stickers and open comment threads, each with an id such as n1, its text, its source and what it is about.",
    "Also returns the slide's elements in points and the model (table and spec) of each Plovinta chart. Says so plainly when there is no feedback.",
    "Call this before slides_apply_fix.",
  ]),
  tool(
    "slides_apply_fix",
    [
      "Apply a plan that answers the feedback from slides_read_feedback. The user is shown the changes and must allow them.",
      "Everything lands as one undo step, and the notes listed in `resolved` are removed or resolved.",
      "The result lists what was applied, what was dropped and why, and which notes are still open.",
      `Ids are those of the last slides_read_feedback.\n${FIX_PLAN_DOCS}`,
    ],
    { changes: listOf(OBJECT), resolved: STRINGS, notFeedback: STRINGS },
    ["changes"],
  ),
  tool(
    "slides_list_components",
    "List the user's saved Plovinta components (reusable groups of shapes, with size in stage points) and layouts (whole saved slides): id, name, kind, scope. Call before inserting one.",
  ),
  tool(
    "slides_insert_component",
    [
      "Insert a saved component on the current slide. `id` from slides_list_components (a name also works).",
      "`frame` (stage points) is where it goes: the component keeps its aspect and is fitted inside. Without `frame` it is centred at its saved size.",
    ],
    { id: STRING, frame: frameSchema },
    ["id"],
  ),
  tool(
    "slides_apply_layout",
    "Add a saved layout as a new slide after the current one. `id` from slides_list_components (a name also works).",
    { id: STRING },
    ["id"],
  ),
  ...SHARED_TOOLS,
];

export const DOCS_TOOLS: readonly ToolDescriptor[] = [
  tool(
    "docs_get_context",
    "Read the open Google Doc: title, the selected text, and the text around the cursor.",
  ),
  tool(
    "docs_insert_text",
    "Insert text at the cursor, or replace the current selection.",
    { text: STRING, mode: oneOf("insert", "replace_selection") },
    ["text"],
  ),
  tool(
    "docs_insert_chart",
    "Build a Plovinta chart and paste it into the document at the cursor.",
    CHART_PROPERTIES,
    ["chart_type"],
  ),
  ...SHARED_TOOLS,
];

export const SHEETS_TOOLS: readonly ToolDescriptor[] = [
  tool("sheets_get_context", [
    "Read the open spreadsheet: title, active tab, all tab names, and the selection in A1 notation with its values.",
    "When the selection is a single cell, a preview of the active tab comes too. Values are capped; `truncated` says when.",
  ]),
  tool(
    "sheets_read_range",
    "Read the displayed values of an A1 range, optionally with a tab prefix such as Sales!A1:D20. Without a tab it reads the active tab.",
    { range: STRING },
    ["range"],
  ),
  tool(
    "sheets_write_range",
    "Write a 2D array of values starting at the top-left of an A1 range (optionally with a tab prefix). Entered as if typed, so strings starting with = become formulas.",
    { range: STRING, values: listOf(listOf({ type: ["string", "number"] })) },
    ["range", "values"],
  ),
  tool(
    "sheets_chart_range",
    [
      "Open Plovinta's chart editor on a range (default: the current selection).",
      "`chartType` is a Plovinta chart type such as stackedBar, clusteredBar, line, scatter, waterfall or donut. The first row and the first column are read as labels.",
    ],
    { range: STRING, chartType: STRING },
    ["chartType"],
  ),
  ...SHARED_TOOLS,
];
