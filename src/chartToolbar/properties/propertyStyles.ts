/*
 * Adds the style sheets that the compact property editor draws on. Its one function injects the
 * shared editor kit's styles and then a sheet of rules for the panels. Rules that begin with the
 * interpolated panel selector take hold only for an editor inside a compact popup; the few without
 * it go by their own class alone. The sheet is put together once, when the module loads.
 */
import { injectEditorUiStyles } from "../../ui/style/editorKit";
import { FIELD } from "../../ui/style/editorKit/rows";
import { injectStyle } from "../../ui/style/injectStyle";

/** The editor kit's sheet, and what only the property panels need. */
export function injectPropertyStyles(): void {
  injectEditorUiStyles();
  injectStyle("qd-property-styles", PROPERTY_STYLES);
}

/**
 * Two classes, one inside the other, so a rule that starts with this outranks a kit rule with a
 * single class. Keep it one selector without commas: a suffix added after it would otherwise
 * belong to the last part alone. For the same reason, rules for two targets repeat it after their
 * comma.
 */
const PANEL = ".qd-popup--compact-editor .qd-editor";

/**
 * FIELD is pasted in as declarations, and the height and padding that follow it in the same block
 * override any that it sets. The [hidden] rules are needed because a class that sets `display`
 * beats the browser's own rule for that attribute, and a hidden row would stay visible.
 */
const PROPERTY_STYLES = `
/* a control that takes the focus scrolls clear of the title bar, which lies over the rows */
.qd-popup--compact-editor:has(> .qd-popup-dock-bar) { scroll-padding-block: 56px 8px; }
${PANEL} { gap: 0; }
${PANEL} .qd-editor-row[hidden], ${PANEL} .qd-ct-swatch[hidden] { display: none; }
${PANEL} .qd-editor-section { padding-block: 4px 6px; }
${PANEL} .qd-editor-section .qd-editor-section { padding: 0; }
${PANEL} .qd-editor-array-item { padding-block: 2px; }
${PANEL} .qd-editor-action { margin: 6px 0; }
${PANEL} .qd-editor-row > .qd-editor-mixed { margin-left: auto; }
${PANEL} .qd-dropdown-display.is-mixed { color: var(--qd-text-muted); font-weight: var(--pv-weight-regular); }

/* the label shares its line with the colour in force or "Various"; the controls fill the next */
${PANEL} .qd-editor-row--block { display: grid; grid-template-columns: minmax(0, 1fr) auto; align-items: center; }
${PANEL} .qd-editor-row--block > :is(.qd-editor-body, .qd-editor-override) { grid-column: 1 / -1; }
.qd-editor-current { display: flex; }
.qd-editor-current:empty { display: none; }
.qd-editor-current > * { width: 26px; }

${PANEL} .qd-editor-input--inline input[type="date"] { ${FIELD} height: 30px; padding: 0 8px 0 10px; }
${PANEL} .qd-editor-input--inline input[type="date"]:is(:hover, :focus) { border-color: var(--qd-text); }
${PANEL} .qd-editor-row:not(.qd-editor-row--block) .qd-editor-input--inline > input[type="date"] { max-width: none; text-align: left; }
${PANEL} .qd-editor-row:not(.qd-editor-row--block) .qd-editor-input--inline > input[type="number"] { min-width: 58px; }
${PANEL} .qd-editor-row:not(.qd-editor-row--block) .qd-editor-input--inline > input[type="text"] { min-width: 116px; max-width: 160px; text-overflow: ellipsis; }
${PANEL} input[type="number"]::-webkit-inner-spin-button { display: none; }
${PANEL} .qd-editor-textarea textarea { display: block; }

/* the number controls and what follows them fill two lines */
${PANEL} .qd-numberformat2 { flex-flow: row wrap; align-items: center; }
${PANEL} .qd-numberformat2 .pv-fmt-row { display: contents; }
${PANEL} .qd-numberformat2 .pv-fmt-input { flex: 1 1 58px; }
${PANEL} .qd-numberformat2 .pv-fmt-scale { flex: 1 1 60px; max-width: 88px; padding-inline: 8px; }
${PANEL} .qd-numberformat2 .pv-fmt-sep { margin: 4px 0; }
${PANEL} .qd-numberformat2 > :last-child { margin-left: auto; }

${PANEL} .qd-line-row .pv-ui-seg, ${PANEL} .qd-line-row .pv-ui-seg-btn { flex: 1; }
${PANEL} .qd-line-row .qd-line-swatch { width: 38px; }
${PANEL} .qd-editor-slider { min-width: 0; }
.qd-rotation-sample { display: inline-block; font-weight: var(--pv-weight-medium); }
${PANEL} .qd-editor-worded .pv-ui-seg-btn { flex: auto; width: auto; padding: 0 6px; white-space: nowrap; }
${PANEL} .qd-editor-worded { flex-wrap: nowrap; }
`;
