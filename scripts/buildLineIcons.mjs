// node scripts/buildLineIcons.mjs   writes src/ui/icons/lineIcons.generated.ts, the plain line icons of the
// interface, from Tabler Icons. Run it after a change of this table or of the package.
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { ensureSetup, ROOT } from "./setup.mjs";

/** Our name of each icon, and the name of the drawing it takes. */
const DRAWINGS = {
  arrowDown: "arrow-down",
  arrowRight: "arrow-right",
  arrowUp: "arrow-up",
  attach: "paperclip",
  chat: "message",
  check: "check",
  checkCircle: "circle-check",
  chevronDown: "chevron-down",
  chevronLeft: "chevron-left",
  chevronRight: "chevron-right",
  clipboard: "clipboard",
  close: "x",
  code: "code",
  compare: "arrows-diff",
  copy: "copy",
  edit: "pencil",
  ellipsis: "dots",
  external: "external-link",
  feedbackPen: "edit",
  file: "file",
  filter: "filter",
  fit: "maximize",
  flask: "flask",
  grid: "layout-grid",
  history: "history",
  image: "photo",
  infoCircle: "info-circle",
  linkedin: "brand-linkedin",
  lock: "lock",
  logOut: "logout",
  mail: "mail",
  memory: "brain",
  minus: "minus",
  modelClaude: "asterisk",
  modelDefault: "sparkles",
  modelGpt: "hexagons",
  modelMistral: "wind",
  openUpRight: "arrow-up-right",
  panelLeft: "layout-sidebar",
  pause: "player-pause",
  pdf: "file-type-pdf",
  play: "player-play",
  plus: "plus",
  pptx: "file-type-ppt",
  refresh: "reload",
  saveSlide: "library-plus",
  scan: "scan",
  search: "search",
  slideLibrary: "library-photo",
  spinner: "loader-2",
  star: "star",
  swap: "switch-horizontal",
  sync: "refresh",
  tools: "tools",
  trash: "trash",
  twitter: "brand-twitter",
  upload: "upload",
  users: "users",
  warning: "alert-triangle",
  wrench: "tool",
};

ensureSetup();
const nodesFile = join(ROOT, "node_modules/@tabler/icons/tabler-nodes-outline.json");
const nodes = JSON.parse(readFileSync(nodesFile, "utf8"));

/**
 * Entries keep the order of the table, so a run with the same table and package writes the same
 * text again.
 */
const entries = Object.entries(DRAWINGS).map(([name, source]) => {
  // A name that the package lacks ends the run here, before anything is written, and the file of
  // the last run stays as it was.
  if (!nodes[source]) throw new Error(`Tabler Icons has no outline icon "${source}" (wanted for ${name}).`);
  // A node is a pair of tag name and attributes. The joined text holds only the shapes, with no
  // svg element around them, so whoever shows an icon has to supply that.
  const body = nodes[source].map(([tag, attributes]) => `<${tag}${attributeText(attributes)}/>`).join("");
  // JSON.stringify escapes what a string literal can't hold. Then the outer double quotes become
  // single ones, and those inside lose their backslash, which they no longer need. This relies on
  // drawings without an apostrophe, since one would end the literal.
  return `  ${name}: ${JSON.stringify(body).replace(/^"|"$/g, "'").replaceAll('\\"', '"')},`;
});

writeFileSync(
  join(ROOT, "src/ui/icons/lineIcons.generated.ts"),
  `// Written by scripts/buildLineIcons.mjs from Tabler Icons (MIT License, copyright Paweł Kuna).
export const LINE_ICONS = {
${entries.join("\n")}
} as const;
`,
);

/**
 * Each attribute brings its own leading space, so the result can follow the tag name directly, and
 * no attributes give an empty string. Values go in as they are, without escaping.
 */
function attributeText(attributes) {
  return Object.entries(attributes)
    .map(([name, value]) => ` ${name}="${value}"`)
    .join("");
}
