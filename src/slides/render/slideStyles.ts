// The default look of slides, before themes and elements' own styles: roles, bullets, tables, placeholders, and parts
// that only planned or edited slides show.
import { BULLET_LEVEL_STEP, DEFAULT_BULLET_HANG, MAX_BULLET_LEVEL } from "../../deck/model/bullets";
import { SLIDE_HEIGHT, SLIDE_WIDTH } from "../../deck/model/schemas";
import { injectFontFaces } from "../../ui/style/fontFaces";
import { installStyles } from "../../ui/style/installStyles";

export function injectSlideStyles() {
  if (typeof document === "undefined") return;
  injectFontFaces();
  installStyles(document, "pvr-styles", SLIDE_STYLES);
}

const stage = `
.pvr-slide {
  --pvr-text: #0f172a;
  --pvr-accent: #2563eb;
  --pvr-muted: #64748b;
  --pvr-rule: #cbd5e1;
  --pvr-body: color-mix(in srgb, var(--pvr-text) 82%, white);
  --pvr-tint: color-mix(in srgb, var(--pvr-accent) 8%, white);
  position: relative;
  width: ${SLIDE_WIDTH}px;
  height: ${SLIDE_HEIGHT}px;
  overflow: hidden;
  background: white;
  color: var(--pvr-body);
  font-family: "Inter", Arial, sans-serif;
  line-height: 1.45;
  /* Not that of the window around it: files and printed pages have none. */
  letter-spacing: normal;
  text-align: left;
  print-color-adjust: exact;
}
.pvr-slide, .pvr-slide *, .pvr-slide *::before, .pvr-slide *::after { box-sizing: border-box; }
.pvr-el { position: absolute; }
.pvr-el > svg { display: block; }
.pvr-edit .pvr-el { user-select: none; }
.pvr-edit .pvr-layer { pointer-events: none; }
.pvr-edit .pvr-el[data-line]::after { content: ""; position: absolute; inset: -8px 0; }`;

const text = `
.pvr-text {
  display: flex;
  flex-direction: column;
  width: 100%;
  height: 100%;
  overflow: hidden;
  overflow-wrap: break-word;
  tab-size: 72px;
  color: var(--pvr-body);
  font-size: 12px;
  line-height: 1.5;
}
.pvr-text.is-top { justify-content: flex-start; }
.pvr-text.is-middle { justify-content: center; }
.pvr-text.is-bottom { justify-content: flex-end; }
.pvr-p {
  flex: none;
  min-height: 1lh;
  padding-inline-start: var(--pvr-hanging, 0px);
  text-indent: calc(-1 * var(--pvr-hanging, 0px));
  white-space: pre-wrap;
}
.pvr-p + .pvr-p { margin-top: calc(var(--pvr-gap, 0px) + var(--pvr-before, 0px)); }
.pvr-nowrap { overflow: visible; }
.pvr-text.pvr-nowrap :is(.pvr-p, li) { white-space: pre; }
.pvr-filled { padding: 8px 12px; border-radius: 8px; }`;

/**
 * The counter of an item of level n. Each level is counted separately, and starts anew below every shallower line: see
 * `itemNumbers`.
 */
function counters(n: number): string {
  const deeper = Array.from({ length: MAX_BULLET_LEVEL - n }, (_, i) => `pvr-level-${n + 1 + i}`);
  return `--pvr-number-room: var(--pvr-room${n}, 1.4em);
  --pvr-own-number: var(--pvr-ch${n}, counter(pvr-level-${n}) ".");
  counter-increment: pvr-level-${n};
  counter-reset: ${deeper.join(" ") || "none"};`;
}

const levelRules = Array.from({ length: MAX_BULLET_LEVEL }, (_, i) => i + 1).map(
  (n) => `
.pvr-text li[data-lvl="${n}"] {
  --pvr-own-indent: var(--pvr-ind${n}, calc(var(--pvr-ind0, 0px) + ${BULLET_LEVEL_STEP * n}px));
  --pvr-set-hang: var(--pvr-hang${n}, var(--pvr-hang, var(--pvr-default-hang)));
  --pvr-own-glyph: var(--pvr-ch${n}, "•");
  --pvr-own-font: var(--pvr-bf${n}, inherit);
  --pvr-own-drop: var(--pvr-bd${n}, var(--pvr-drop));
  --pvr-own-size: var(--pvr-bs${n}, 1);
  --pvr-own-color: var(--pvr-bc${n}, var(--pvr-bullet, var(--pvr-text)));
  font-size: var(--pvr-fs${n}, inherit);
  color: var(--pvr-tc${n}, inherit);
  ${counters(n)}
}`,
);

// Markers have no left edge of their own: they are placed where the line begins, and so follow centred text. "lh" is
// the height of the line beside them.
const bullets = `
.pvr-text ul {
  display: flex;
  flex-direction: column;
  margin: 0;
  padding: 0;
  list-style: none;
  counter-reset: pvr-level-0 var(--pvr-count, 0);
}
.pvr-text li {
  --pvr-default-hang: ${DEFAULT_BULLET_HANG}px;
  --pvr-own-indent: var(--pvr-ind0, 0px);
  --pvr-set-hang: var(--pvr-hang, var(--pvr-default-hang));
  --pvr-own-hang: var(--pvr-set-hang);
  --pvr-own-glyph: var(--pvr-ch0, "•");
  --pvr-own-font: var(--pvr-bf0, inherit);
  --pvr-own-drop: var(--pvr-bd0, var(--pvr-drop));
  --pvr-own-size: var(--pvr-bs0, 1);
  --pvr-own-color: var(--pvr-bullet, var(--pvr-text));
  position: relative;
  margin: var(--pvr-before, 0px) 0 var(--pvr-gap, 0.6em) var(--pvr-own-indent);
  padding-left: var(--pvr-own-hang);
  white-space: pre-wrap;
  ${counters(0)}
}
/* Dashes and glyphs of large text need more room. */
.pvr-text:is([data-bullet="dash"], [data-bullet="char"]) li { --pvr-default-hang: max(${DEFAULT_BULLET_HANG}px, 1em); }
.pvr-text li:first-child { margin-top: 0; }
.pvr-text li:last-child { margin-bottom: 0; }
${levelRules.join("")}
.pvr-text li::before {
  --pvr-dot: round(max(4px, 0.4em * var(--pvr-own-size)), 1px);
  content: "";
  position: absolute;
  width: var(--pvr-dot);
  height: var(--pvr-dot);
  margin: calc(0.5lh + 0.06em - var(--pvr-dot) / 2) 0 0 calc(-1 * var(--pvr-own-hang));
  border-radius: 50%;
  background: var(--pvr-own-color);
}
.pvr-text[data-bullet="square"] li::before { border-radius: 1px; }
.pvr-text[data-bullet="dash"] li::before {
  width: 0.6em;
  height: round(max(1px, 0.075em), 1px);
  margin-top: calc(0.5lh + 0.06em);
  border-radius: 0;
}
.pvr-text[data-bullet="char"] li::before, .pvr-text[data-bullet="number"] li::before {
  width: auto;
  height: auto;
  margin-top: 0;
  border-radius: 0;
  background: none;
  color: var(--pvr-own-color);
  white-space: nowrap;
}
.pvr-text[data-bullet="char"] li::before {
  content: var(--pvr-own-glyph);
  /* On the baseline of the text, whatever its own font and size. */
  margin-top: calc((var(--pvr-drop) / var(--pvr-own-size) - var(--pvr-own-drop)) * 1em);
  font-family: var(--pvr-own-font);
  font-size: calc(1em * var(--pvr-own-size));
  line-height: 1lh;
  margin-left: calc(-1 * var(--pvr-own-hang));
}
/* By default there is room for two digits. */
.pvr-text[data-bullet="number"] li { --pvr-default-hang: 1.6em; --pvr-own-hang: max(var(--pvr-number-room), var(--pvr-set-hang)); }
.pvr-text[data-bullet="number"] li::before {
  content: var(--pvr-own-number);
  font-variant-numeric: tabular-nums;
}
.pvr-text li.nb { counter-increment: none; }
.pvr-text li.nb, .pvr-text[data-bullet="none"] li {
  --pvr-own-hang: var(--pvr-hanging, 0px);
  text-indent: calc(-1 * var(--pvr-hanging, 0px));
}
.pvr-text li.nb::before, .pvr-text[data-bullet="none"] li::before { content: none; }`;

const roles = `
.pvr-role-title { color: var(--pvr-text); font-weight: 600; line-height: 1.3; letter-spacing: -0.012em; }
.pvr-role-subtitle { color: var(--pvr-muted); font-size: 14px; font-weight: 500; line-height: 1.4; }
.pvr-role-tracker, .pvr-role-label {
  color: var(--pvr-muted);
  font-size: 10.5px;
  font-weight: 600;
  letter-spacing: 0.06em;
  text-transform: uppercase;
}
.pvr-role-label { font-weight: 700; letter-spacing: 0.09em; }
.pvr-role-source, .pvr-role-footer { color: var(--pvr-muted); font-size: 9.5px; }
.pvr-role-callout {
  position: relative;
  padding: 14px 18px;
  border-radius: 10px;
  background-color: var(--pvr-tint);
}
.pvr-role-callout::before {
  content: "";
  position: absolute;
  left: 0;
  top: 0;
  bottom: 0;
  width: 3px;
  background: var(--pvr-accent);
}
.pvr-role-callout .pvr-p:first-child { color: var(--pvr-accent); font-size: 16px; font-weight: 650; }
.pvr-role-callout .pvr-p + .pvr-p { margin-top: 6px; font-size: 11.5px; line-height: 1.5; }
.pvr-shape-label {
  position: absolute;
  inset: 0;
  padding: 4px 8px;
  color: var(--pvr-text);
  font-weight: 600;
  line-height: 1.3;
  text-align: center;
}
.pvr-shape-room { position: absolute; }
.pvr-upper { letter-spacing: 0.06em; text-transform: uppercase; }
.pvr-nocaps { letter-spacing: normal; text-transform: none; }`;

const elements = `
.pvr-chart, .pvr-icon, .pvr-image, .pvr-ph { width: 100%; height: 100%; }
.pvr-chart > svg { display: block; width: 100%; height: 100%; overflow: visible; letter-spacing: normal; }
.pvr-icon svg, .pvr-image img { display: block; width: 100%; height: 100%; }
.pvr-image.is-missing {
  background: #eef1f5 url("data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 24 24' fill='none' stroke='%2394a3b8' stroke-width='1.5' stroke-linecap='round' stroke-linejoin='round'%3E%3Crect x='3' y='4' width='18' height='16' rx='2'/%3E%3Ccircle cx='8.5' cy='9.5' r='1.5'/%3E%3Cpath d='M4 18l5-5 3 3 4-4 4 4'/%3E%3C/svg%3E") center / min(40%, 40px) no-repeat;
}

.pvr-table { width: 100%; border-collapse: collapse; color: var(--pvr-body); font-size: 11px; }
.pvr-table th {
  height: 20px;
  padding: 0 8px 6px 0;
  border-bottom: 1.5px solid var(--pvr-rule);
  color: var(--pvr-muted);
  font-size: 9.5px;
  font-weight: 700;
  letter-spacing: 0.07em;
  text-align: left;
  text-transform: uppercase;
  vertical-align: bottom;
}
.pvr-table td { height: 2.4em; padding: 0 8px 0 0; border-bottom: 1px solid color-mix(in srgb, var(--pvr-rule) 45%, transparent); }
/* So that a new column can be seen. */
.pvr-table :is(th, td):empty { min-width: 44px; }
/* Spaces and tabs show as they were typed, as in all other texts. */
.pvr-table :is(th, td) { white-space: pre-wrap; }
/* The tab after a bullet ends where the other lines begin. */
.pvr-table .pvr-p {
  --pvr-hanging: calc(var(--pvr-hang) + 1em * var(--pvr-written-level));
  tab-size: var(--pvr-hanging);
}
.pvr-table-filled :is(th, td) { padding-left: 8px; }
.pvr-table .num { padding-right: 14px; font-variant-numeric: tabular-nums; text-align: right; }
/* A figure isn't broken at its blanks: "€ 1,400". */
.pvr-table td:is(.num, .pvr-unbroken) { white-space: pre; }
.pvr-table .is-hl td { background: rgb(247 209 32 / 0.13); }
.pvr-table-raw { line-height: 1.2; }
.pvr-table-raw td {
  height: auto;
  padding: 3px 6px;
  border-bottom: none;
  vertical-align: top;
}

.pvr-ph {
  display: flex;
  flex-direction: column;
  align-items: center;
  justify-content: center;
  padding: 8px;
  overflow: hidden;
  border: 1px solid #d5dbe4;
  border-radius: 6px;
  background: #f1f4f8;
  color: #475569;
  text-align: center;
}
.pvr-ph.tone-dark { border-color: #b6c0cd; background: #d5dce5; color: #334155; }
.pvr-ph.tone-blue { border-color: #cfdefb; background: #edf3fe; color: #1e40af; }
.pvr-ph.tone-ghost { border-color: var(--pvr-rule); background: transparent; color: var(--pvr-muted); }
.pvr-ph-label {
  max-width: calc(100% - 8px);
  font-size: 10.5px;
  font-weight: 600;
  letter-spacing: 0.05em;
  text-transform: uppercase;
}
.pvr-ph.has-notes { align-items: flex-start; justify-content: flex-start; gap: 4px; text-align: left; }
.pvr-ph.has-notes .pvr-ph-label { font-size: 9px; font-weight: 700; letter-spacing: 0.06em; }
.pvr-ph ul { margin: 0; padding-left: 14px; font-size: 10.5px; line-height: 1.4; list-style: disc; }
.pvr-ph li + li { margin-top: 2px; }`;

const planning = `
.pvr-edit.pvr-planning .pvr-text-el:not(.pvr-layer) { outline: 1.5px dashed var(--pvr-rule); outline-offset: -1.5px; }
.pvr-edit.pvr-planning .pvr-text-el:not(.pvr-layer) .pvr-empty:not(.is-editing)::after {
  content: "Click to add text";
  position: absolute;
  inset: min(4px, (100% - 1lh) / 2) 8px;
  color: var(--pvr-muted);
}
.pvr-edit.pvr-planning .pvr-text-el:not(.pvr-layer) :is(.pvr-role-title, .pvr-role-label).pvr-empty:not(.is-editing)::after {
  content: "Click to add title";
}
.pvr-wireframe { filter: grayscale(1); }
.pvr-wireframe :is(.pvr-chart-el, .pvr-table-el, .pvr-icon-el, .pvr-image-el) > * { opacity: 0.5; }
.pvr-wireframe :is(.pvr-chart-el, .pvr-image-el) { outline: 1px dashed #94a3b8; outline-offset: 3px; }`;

export const SLIDE_STYLES = [stage, text, bullets, roles, elements, planning].join("\n");
