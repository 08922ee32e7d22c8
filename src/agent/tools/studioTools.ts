// The Studio's tools as the agent sees them. A description is the agent's only manual: when the
// executor's behaviour or the deck's schemas change, it must change with them.

import { DASH_STYLES, SHAPE_TYPES, TEXT_ROLES } from "../../deck/model/schemas";
import {
  BOOLEAN,
  CHART_PROPERTIES,
  frameSchema,
  listOf,
  NUMBER,
  OBJECT,
  oneOf,
  STRING,
  STRINGS,
  text,
  tool,
} from "./toolSchema";
import type { ToolDescriptor } from "./toolTypes";

const OUTLINE_SLIDE = {
  type: "object",
  properties: {
    title: STRING,
    bullets: STRINGS,
    archetype: text("Slide archetype id the wireframe will use."),
    section: STRING,
    topic: text(
      "One or two words naming the slide's subject within its section, for the layout's tracker (Financials, Ownership). Defaults to the section.",
    ),
    kind: text("Slide kind: cover, agenda, section-divider, content kinds, end, ..."),
    level: {
      type: "number",
      description:
        "Dividers only: 2 for a divider that opens a sub-section inside the section above; omit for a top-level section.",
    },
    templateId: text("The style's slide template id for this slide."),
    notes: STRING,
  },
  required: ["title", "bullets"],
};

const APPLY_OPS_MANUAL = [
  "Change the deck with a list of operations, applied atomically: all of them or none. Returns the ids of the items created, in order.",
  'Each operation is an object with `op` and its fields, for example {"op":"updateElement","slideId":"s-1","elementId":"te-1","patch":{"text":"New words"}}.',
  "Operations: setDeck{patch}, setTheme{patch}, addSlide{slide?,index?}, updateSlide{slideId,patch}, removeSlide{slideId}, moveSlide{slideId,index}, addElement{slideId,element,index?}, updateElement{slideId,elementId,patch}, removeElement{slideId,elementId}, reorderElement{slideId,elementId,index}, setElements{slideId,elements}, addSticker{slideId,sticker{x,y,text}}, updateSticker{slideId,stickerId,patch}, removeSticker{slideId,stickerId}, addStickerReply{slideId,stickerId,reply{text}}.",
  "Indexes count from 0; element 0 is at the back. A patch changes only the fields it names, and `style` inside it is merged field by field. setTheme also restyles what followed the old theme on the slides. A setTheme patch that has `colors` must give all of them: background, text, muted, accent, rule and series. To use a new slide or element later in the same list, give it an id of your own.",
  "setDeck patches title, brief and phase, among others; updateSlide patches section, notes (the speaker notes), background and hidden, among others, but never elements. addSlide without `slide` adds an empty one.",
  "Every new element needs `kind` and its frame x, y, w, h (points on the 960x540 slide), and the fields of its kind, which are required unless marked with ?:",
  `- text{role,text,style}: role is one of ${TEXT_ROLES.join(", ")}. A text element takes its font, size, colour and bullet look from the deck's style layout for its role, so send the words, the role and style {}, with style fields (fontSize, fontWeight, color, align, valign, bullets, ...) only where the look should differ from it.`,
  `- shape{shape,preset?,fill,stroke,strokeWidth,dash?,text?,textStyle?}: shape is one of ${SHAPE_TYPES.join(", ")}; fill and stroke are colours (#rrggbb); strokeWidth 0 draws no outline; textStyle sets the look of its text as style does for a text element; dash is one of ${DASH_STYLES.join(", ")}. preset is any PowerPoint or Google Slides preset name (flowChartDecision, star5, wedgeRectCallout, rightArrow, homePlate, chevron, cloud …), with shape "rect".`,
  '- table{rows,header,style,cells?}: rows is string[][], header is true when the first row is a header, style may be {}. cells{"row,column":{align?,bold?,color?,fill?}} formats single cells, with both numbers counted from 0 ("0,2" is the third cell of the first row); an updateElement leaves the cells that it does not name as they are. When updateElement replaces `rows`, rows and columns keep their formats by their names, and new ones look like the others.',
  "- icon{iconId,color}: iconId comes from search_icons.",
  '- image{src,fit}: src is a picture that the deck has, as get_slide names it ("[picture im-1]"); fit is cover or contain.',
  "Charts go through add_chart, not through addElement.",
  'Elements that belong together (a box and its label, an icon with its caption, a row of steps) share one groupId ("grp:<anything unique>"), so that the user moves them as one. Set it on addElement or with updateElement{patch:{groupId}}; clear it with groupId null.',
  "Text may carry inline markup: **bold**, *italic*, {#rrggbb:coloured}, {24:sized}, {^:superscript}; a backslash escapes a markup character. A line break begins a new paragraph or bullet; a bullet that begins with a tab is a sub-point.",
  'Imported decks mark the elements drawn from the layout or master with layer "master" and locked: leave them as they are.',
].join("\n");

export const STUDIO_TOOLS: readonly ToolDescriptor[] = [
  tool("get_deck", [
    "Read the open deck: title, mode, flow phase, brief (the storyline when the deck has a storyline slide; originalBrief is what the user first wrote), theme, and its style profile (style: id, name, number of slide templates).",
    "Lists every slide with its id, status (outline, wireframe, built, edited; empty for one that the user makes by hand, which may well have content), archetype, section, title and a compact list of its elements: id, kind, frame, and text or chart type. edited:true marks an element that the user changed by hand.",
    "Long texts are cut short here, and the categories of charts and the cells of tables are left out: get_slide has them, also where a word is to change everywhere.",
    "Call this first.",
  ]),
  tool(
    "start_deck_flow",
    [
      "Start Plovinta's deck flow, which writes a storyline for a whole deck from the brief and walks the user through outline, wireframes and slides.",
      "Only for a request for a deck, presentation or storyline.",
      "Pass the user's own words as `brief`, then stop: the flow starts when your reply ends. Do not build slides yourself.",
    ],
    { brief: STRING },
    ["brief"],
  ),
  tool(
    "get_slide",
    [
      "Full JSON of one slide: every element with its frame, charts as they are stored (table, spec) and as update_chart takes them (chartInput), and stickers.",
      'A picture\'s data is left out: "[picture <element id>]" stands for it, and can be sent back in its place with apply_ops.',
    ],
    { slideId: STRING },
    ["slideId"],
  ),
  tool("apply_ops", APPLY_OPS_MANUAL, { ops: listOf(OBJECT) }, ["ops"]),
  tool(
    "set_outline",
    [
      "Write the deck's outline as slides. Replaces every slide except the storyline slide with one outline slide per entry: a plain action title and a notes text box of its points (one per line), which the user edits like any slide.",
      "Also sets the deck title, the deck archetype and the style's deck layout (deckTemplateId) when they are given, and sets the phase to outline.",
      "With a style, each slide may name its `kind` (cover, agenda, section-divider, ... as in the deck layout's steps) and a `templateId` from the style's slide templates; an unknown id is dropped.",
      "Returns the ids of the new slides.",
    ],
    {
      title: text("Short deck title."),
      archetype: text("Deck archetype id."),
      deckTemplateId: text("The style's deck layout id the outline follows."),
      label: text(
        "The running label the style's slides print (this deck's customer and date), when the prompt asks for one.",
      ),
      slides: listOf(OUTLINE_SLIDE),
    },
    ["slides"],
  ),
  tool(
    "list_archetypes",
    "The slide archetype library: consulting slide layouts (chart + comments, 2x2, harvey matrix, bridge, timeline, exec summary, ...) with their named slots. Use one per slide.",
  ),
  tool("list_slide_templates", [
    "The slide templates of the deck's style profile: layouts learned from the company's own decks.",
    "Each comes with its id, name, usage, closest archetype and the slots (fill key, role, frame, sample) that apply_slide_template fills.",
    "Prefer a template over a built-in archetype when one fits.",
  ]),
  tool(
    "apply_slide_template",
    [
      "Lay a slide out from a style template. Replaces all of the slide's elements, those the user edited too, with the template's frames, roles and styles, and fills them from `content`. A chart or table box that `content` leaves out takes the slide's own chart or table as it is.",
      "Keys of `content`: title, source, tracker, subtitle (strings); bullets or comments (string[]); text (string[]); chart or charts (add_chart input without slideId/frame); table ({rows}); components (one {title, body, items: [{title, body, value, label, tag}], current} per component of the template, in reading order; the item count may differ from the sample's).",
      "Strings take inline markup (**bold**, *italic*).",
      "Boxes that the content does not reach are returned as `unfilled` and keep the template's sample text: fill them with apply_ops updateElement or remove them. Boxes returned as `overflow` hold too much text.",
      "wireframe:true marks the slide a wireframe and keeps the components' sample text where content is missing.",
    ],
    { slideId: STRING, templateId: STRING, content: OBJECT, wireframe: BOOLEAN },
    ["slideId", "templateId"],
  ),
  tool(
    "apply_archetype",
    [
      "Lay a slide out from an archetype. Replaces the slide's elements with the archetype's frame (tracker, action title, source, footer) and fills its slots from `content`, whose keys are title, source and the slot names from list_archetypes.",
      "A chart slot takes the same input as add_chart, without slideId/frame. The tracker marks the slide's section (apply_ops updateSlide).",
      "wireframe:true builds the same real, editable elements and marks the slide a wireframe (drawn greyscale); a chart slot without a table then gets unrelated sample data and is listed in sampleCharts.",
      "The layout's own elements keep the words and position that the user gave them (edited:true). What `content` leaves out of title, source, chart and table slots stays as the slide has it.",
      "Everything else on the slide is replaced. Returns the element ids, and as `removed` what the user had edited and the layout has no place for: put it back with apply_ops unless the new content says it.",
    ],
    { slideId: STRING, archetype: STRING, content: OBJECT, wireframe: BOOLEAN },
    ["slideId", "archetype"],
  ),
  tool("list_components", [
    "The component library: reusable slide parts (tracker breadcrumb, kicker, section header, so-what arrow, process chevrons, numbered list, icon list, callout panel, card row, KPI tiles, timeline, 2x2 matrix, banner, quote, footer chrome, ...).",
    "Each comes with its id, kind, name, usage, the content slots it takes (`slots` once, `itemSlots` per item) and its item range.",
    "learned:true marks one from the deck's style: those come first, prefer them. example:true marks one seen on a single slide of the style's decks: use it only when that exact look is wanted.",
    "add_component places one.",
  ]),
  tool(
    "add_component",
    [
      "Place a component on a slide and fill it. Name it by `componentId` from list_components, or by `kind` for the style's first component of that kind.",
      "`content` takes title, body (string or string[]), label, tag, value, number and icon (a Tabler id such as tb:truck) for the top-level slots; `items`: [{title, body, value, label, tag, icon, number?, color?}] for repeating components, one entry per step, row, tile or card (numbers are automatic); and `current`, the highlighted entry of an agenda list, counted from 1.",
      "Strings take inline markup (**bold**, *italic*, {#rrggbb:coloured}).",
      "Without `frame` it goes at its natural size to the top left of the free content area; a frame stretches it. When the slide already has one component of that kind and you send no frame, or one that covers it, that one is re-laid with the new content.",
      "The elements are added in one go, named cmp:<instance>:<part>, and their ids are returned.",
    ],
    { slideId: STRING, componentId: STRING, kind: STRING, frame: frameSchema, content: OBJECT },
    ["slideId"],
  ),
  tool(
    "search_icons",
    [
      "Search the icon library by keyword. Returns icons ranked best first, each with its id (such as tb:truck), name and search terms.",
      'For an icon-list item, card or step, query the item\'s subject in one or two plain English words ("logistics", "supply chain", "brand") and pick the best fit.',
      "Set it as `icon` in add_component content, or as `iconId` with apply_ops updateElement on an icon element.",
      "Searches Tabler outline icons (tb:) unless `library` says otherwise.",
    ],
    {
      query: STRING,
      limit: NUMBER,
      library: { ...oneOf("tb", "si"), description: "tb: general icons (default). si: brand logos." },
    },
    ["query"],
  ),
  tool(
    "add_chart",
    [
      "Place a Plovinta chart on a slide, with the same chart input as Plovinta's create_chart. Without `frame` it takes the place of the slide's chart placeholder, or fills the free content area; a chart placeholder that it covers is removed (`replaced`).",
      "The unit goes in `unit`; a unit other than % also becomes the subtitle.",
      "Leave title and footnote out unless the user asks for them: the slide's own title and source line carry the message and the source.",
      "Give x_axis_title/y_axis_title only for a dimension that the unit does not already name. A bubble's x/y/size mapping goes in an automatic subtitle. Values are plain numbers.",
      "Returns the elementId, the frame, notes on anything that was dropped or changed, and facts computed from the data.",
    ],
    { slideId: STRING, frame: frameSchema, ...CHART_PROPERTIES },
    ["slideId", "chart_type"],
  ),
  tool(
    "update_chart",
    [
      "Change the data, type or styling of an existing chart element, with the same fields as add_chart.",
      'Send only what changes: everything else, including what the user has formatted by hand, is kept. To change one figure, date or arrow, take the whole `table`, `gantt.activities` or `annotations` from the chart\'s chartInput in get_slide and send it with that one change; a cell that is "" there is a gap and stays "". A cell with a unit is read there as its text ("12%", "€1,200"). A number that you send means what the number in that cell meant: 14 over "12%" is "14%". A text says itself what it is ("€1.2M"), and `unit` names the unit of all figures that are sent with it. Send `unit` when the chart gets another measure, and `line_series` when a line gets another name.',
      "New figures are sorted again only in a chart that was sorted by value. Annotations follow their series and categories by name into new data; one whose series or category is gone is dropped with a note, and annotations:[] removes all.",
      'chart_type converts the chart in place (for a waterfall, mark the ending bar "total" in the table).',
      "Change its position with apply_ops updateElement, not here. Returns notes and facts as add_chart does.",
    ],
    { slideId: STRING, elementId: STRING, ...CHART_PROPERTIES },
    ["slideId", "elementId"],
  ),
  tool(
    "render_slide",
    "Render a slide to a PNG so you can check it visually (overlaps, overflow, alignment). Use after building a slide.",
    { slideId: STRING },
    ["slideId"],
  ),
  tool(
    "search_library",
    [
      "Search the user's reference library: slides from their own decks, to imitate in layout and writing style.",
      "Returns up to 10 {id, deck, title, archetype, elements}; references from the deck's style come first.",
      "`archetype` filters to one layout (an id from list_archetypes, or custom). An empty query lists the newest. Read one with get_reference.",
    ],
    { query: STRING, archetype: STRING },
  ),
  tool(
    "get_reference",
    "One reference slide in full: its JSON (frames, roles, text, chart data) and a PNG render. Read it to copy the layout, the title style and the tone of voice for a new slide; never copy its figures.",
    { id: STRING },
    ["id"],
  ),
  tool(
    "get_pipeline_image",
    "A picture the style pipeline prepared for you (a contact sheet of slides) by its id. Look at it before answering the pipeline question.",
    { id: STRING },
    ["id"],
  ),
  tool(
    "read_stickers",
    "Review notes the user left on slides (open ones marked include). Each has the element it sits on and its thread of earlier replies.",
    { slideId: STRING },
  ),
  tool(
    "resolve_sticker",
    "Mark a note handled after acting on it; `reply` is added to the note's thread for the user.",
    { slideId: STRING, stickerId: STRING, reply: STRING },
    ["slideId", "stickerId"],
  ),
];
