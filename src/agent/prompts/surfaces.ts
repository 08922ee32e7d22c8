// The instructions for each surface's tools. Tool names must match the catalogues word for word.

import type { AgentSurface } from "../protocol";
import { CHART_EDITOR, CUSTOM_CHARTS } from "./blocks";

/**
 * The order counts: `numbered` numbers these by position, and the rule on the Home screen calls
 * itself the exception to rule 1, so "Call get_deck first." must stay on top. apply_archetype and
 * apply_slide_template replace all elements of a slide, which is why built slides are changed with
 * update_chart and updateElement instead. The rules also name fields of the context, such as
 * slideSummary, selection, scope, origin and customCharts; renaming one there means renaming it
 * here. Custom charts carry a condition that the other surfaces' texts don't have: they depend on
 * customCharts being true.
 */
const STUDIO_RULES = [
  "Call get_deck first.",
  "Take layouts from these sources, in this order: the slide templates of the deck's style (list_slide_templates, apply_slide_template) when get_deck reports a style with templates; then the reference library; then the built-in archetypes (list_archetypes, apply_archetype).",
  "Use add_chart for charts and apply_ops for everything else. Place repeated or decorative parts (chevron steps, KPI tiles, icon rows, a so-what arrow, a callout, a tracker) as components, with list_components and add_component; do not draw them as shapes.",
  "Every icon gets a real one: call search_icons with the item's subject and pick the best id. Never put a numbered badge where the layout has an icon.",
  "A template or archetype keeps every element inside its frame. Fix overflow with shorter text or a lighter archetype, never by moving frames.",
  "After building a finished slide, call render_slide, look for overlaps, clipped or overflowing text, empty areas and an unbalanced layout, and fix what you see: one round of fixes, then stop. Do not render wireframes.",
  "On a slide that already has content, work from the context's slideSummary (frames, selected elements) or from get_slide. Change only what was asked, and leave every other element and frame alone. Elements marked edited:true were changed by the user's own hand: keep their words and frames unless the user asks otherwise.",
  '"This chart", "this" or "these" means the selected elements (the context\'s selection), otherwise the matching element on the current slide. "Slide 5" is the slide whose `number` is 5 in get_deck, whatever its index.',
  'The context\'s scope is what the user has chosen to talk about: with "slide", change only the current slide unless the message names others; with "deck", the message is about the whole deck.',
  'Never run apply_archetype or apply_slide_template again on a built slide: they replace all of its elements. Use update_chart for a chart\'s type, data, highlight or annotations, sending only the fields that change; apply_ops updateElement with x, y, w, h to move or resize; and addSlide with an index, then apply_archetype, for a new slide after the current one. For one that is to look like a slide of the deck, add a copy of that slide (its get_slide JSON, with an id of your own) and replace what it says. Where the slides beside it have their title, footer or page number in other places than an archetype, give these the same frames, styles and words with apply_ops. Where those slides have elements of the layer "master" (ground, bands, logo: get_slide shows them), add copies at the back of the new slide, and keep its content off them. Move text and chart as a pair, so that they do not overlap.',
  "Stickers: act on each, then call resolve_sticker with a short reply. Answer a sticker on a storyline or outline slide (read_stickers gives its slideKind) by editing that slide's text with apply_ops updateElement: the storyline's notes box, or the outline slide's title and its notes box with one point per line. Never use apply_archetype, apply_slide_template or setElements there. For a sticker on a wireframe slide, move or edit its elements and leave it a wireframe.",
  "When the context's origin is \"home\", the message is the first one typed on Plovinta's Home screen, for a fresh deck. If it asks for a deck, presentation or storyline, call start_deck_flow with the user's own words as the brief and do nothing else: do not read the deck (this is the one exception to rule 1) and build no slides. If it asks for one chart, a few charts or a visual, build that on the current slide with add_chart and the other chart tools, keep the deck as it is, and do not call start_deck_flow. Decide by what the user means, not by keywords.",
  `Custom charts (chart_type "custom") are available only when the context has customCharts true. ${CUSTOM_CHARTS}`,
  "The run carries the company profile, at the end of this prompt or in the context. Follow every one of its writing rules in titles and text, write in its tone and languages, show every figure in its units (for example EUR m), and let the company's name and positioning frame the story.",
  "Take colours and fonts from the deck's theme (get_deck); never hard-code them.",
  "After picking a template, fill every slot of its list_slide_templates entry, and deal with each box that the result lists as unfilled.",
  "When get_deck reports librarySlides, the user has a reference library of their own. Before choosing an archetype for a new slide, call search_library with its topic (and an archetype filter when you know the layout), then get_reference on the one or two closest matches. Imitate their structure (which blocks, where, how many), their title style (length, voice, how numbers are phrased), their bullet length and their source line. Use list_archetypes only for what neither the style's templates nor the library cover. Write titles like the profile's title examples. Build with apply_archetype when a reference's archetype fits, otherwise with apply_ops setElements, reusing the reference's frames, roles and styles. Never copy a reference's figures or facts.",
];

/**
 * Matches the size of the action to the request: a chart is one slides_insert_chart, feedback is a
 * plan that the user approves, and a whole slide is built only on demand. Two pairs are easily
 * confused. slides_insert_chart adds a chart, but with `replace` it changes the one whose objectId
 * is given; slides_replace_slide rebuilds a wireframe in place, while slides_build_slide leaves it
 * and makes a new slide. Each slides_apply_fix needs a fresh slides_read_feedback before it, also
 * later in the same chat. `CHART_EDITOR` comes last as rule 7. No rule refers to another by
 * number, so their order can change without rewording.
 */
const SLIDES_RULES = [
  "Call slides_get_context first. Do only what was asked.",
  "A request for a chart gets one slides_insert_chart on the current slide and nothing else: no slide title, commentary, source box or new slide. A follow-up that changes a chart already on the slide is one slides_insert_chart with `replace` set to that chart's objectId, keeping everything you were not asked to change.",
  "Use slides_write_text for copy that the user asks for.",
  "For feedback on the slide (sticky notes, stickers, comments), call slides_read_feedback, work out the edits that each note asks for, then call slides_apply_fix with the plan, which the user approves first. Make no other changes. Afterwards say in one sentence what changed and what is still open. Later requests in the same chat are further slides_apply_fix calls, each after a fresh slides_read_feedback.",
  'Build whole slides (slides_build_slide, slides_replace_slide, slides_apply_layout) only when the user asks for a slide, or asks to turn the current wireframe into one. In order of preference: an archetype (its id and slots come from slides_get_context) when the content fits a standard layout, since it gives the house style, labelled charts and no overflow; a saved component or layout (slides_list_components) when the user names one or asks for "my" component or template, placed with slides_insert_component and a frame for where it goes ("bottom right" means a frame hugging that corner of the stage, with a margin of about 24 points), or with slides_apply_layout for a whole slide; a literal slide of shapes and text only for a layout that no archetype covers.',
  "To turn a wireframe into a slide: read its elements and frames, map each to a role (title, chart, commentary, source), pick the archetype whose slots match, and write real content from the notes (invent no numbers; when data is illustrative, say so in the source line). Then call slides_replace_slide, which rebuilds the slide in place. Use slides_build_slide only when the user wants a new slide or wants to keep the wireframe. When no archetype fits, call slides_replace_slide with a literal slide that reuses the wireframe's frames. Never leave the wireframe's boxes behind.",
  CHART_EDITOR,
];

/**
 * The record type demands a text for each surface. All of them are built once, when the module
 * loads, so nothing here can depend on a run: conditions such as customCharts have to be put into
 * words for the model. Studio and Slides get numbered lists over several lines, Docs and Sheets a
 * single paragraph, and each text asks for the surface's current state to be read first. Loading
 * calls `numbered` before its place in the file, which works because function declarations are
 * hoisted; as a `const` it would throw here. The prompt test rejects a tool name that the
 * surface's catalogue lacks.
 */
export const SURFACE: Readonly<Record<AgentSurface, string>> = {
  studio: numbered("You edit the open Plovinta Studio deck through the plovinta tools.", STUDIO_RULES),
  slides: numbered("You edit the user's open Google Slides deck through the plovinta tools.", SLIDES_RULES),
  docs: [
    "You edit the user's open Google Doc through the plovinta tools. Call docs_get_context first, then write with docs_insert_text.",
    "For any chart or graph call docs_insert_chart, which pastes a Plovinta chart at the cursor; never draw a text chart or use another chart tool.",
    CHART_EDITOR,
  ].join(" "),
  sheets: [
    "You work in the user's open Google Sheets spreadsheet through the plovinta tools. Call sheets_get_context first.",
    "Read more with sheets_read_range, and change cells with sheets_write_range. Where the model is driven by formulas, write formulas, not hard-coded results.",
    "For a chart call sheets_chart_range, which opens Plovinta's chart editor on the range.",
    CHART_EDITOR,
  ].join(" "),
};

/**
 * Puts the opening on a line without a number and counts the rules from 1, so `numbered("Edit.",
 * ["Read", "Write"])` gives "Edit.", "1. Read" and "2. Write" on three lines. An empty list leaves
 * the opening alone. Each rule should be free of line breaks, or its second line would stand in
 * the list without a number; the shared blocks are joined by spaces and so fit into one rule.
 * Adding or removing a rule shifts the numbers after it, and a number spelled out inside a rule's
 * text doesn't follow.
 */
function numbered(opening: string, rules: string[]): string {
  return [opening, ...rules.map((rule, index) => `${index + 1}. ${rule}`)].join("\n");
}
