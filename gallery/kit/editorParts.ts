// The parts that the editor's popups are made of, as its modules write them.
import { createSegmentedControl } from "../../src/ui/controls/segmentedControl";
import { createToggleSwitch } from "../../src/ui/controls/toggleSwitch";
import { iconSvg } from "../../src/ui/icons/render";
import { injectEditorUiStyles } from "../../src/ui/style/editorKit";
import { fromMarkup } from "./section";

/**
 * The order matters: the menu and the picker below take the first four or five by position, and
 * the menu gives some swatches a special state by index.
 */
const COLORS = ["#1E3A8A", "#2563EB", "#60A5FA", "#0F766E", "#16A34A", "#F59E0B", "#DC2626", "#7C3AED"];
/**
 * Each name serves as the tooltip and as the `data-pattern` attribute of a swatch.
 */
const PATTERNS = ["diagonal", "antidiagonal", "horizontal", "vertical", "dots"];

/**
 * Puts four samples side by side. Only the toggle and the segmented control in the first are built
 * by the editor's own modules; the rest is markup written by hand with the editor's class names,
 * so a class renamed there has to be renamed here as well.
 */
export function showEditorParts(body: HTMLElement) {
  injectEditorUiStyles();
  // Assigning `cssText` replaces whatever inline style the element had.
  body.style.cssText = "display: flex; flex-wrap: wrap; align-items: flex-start; gap: 24px";
  body.append(compactEditor(), dropdownMenu(), colorPicker(), looseRows());
}

/** Shows a popup in the page, not over it. */
function popup(className: string, ...children: Element[]) {
  // The inline position wins over an ordinary rule in a stylesheet, which keeps the popup in the
  // flow of the page.
  const element = fromMarkup(`<div class="qd-popup ${className}" style="position: relative"></div>`);
  element.append(...children);
  return element;
}

/**
 * Works in two steps, because a markup string cannot carry event listeners: the two live controls
 * are created first, then the markup is parsed with placeholder elements, and these are exchanged
 * for the controls.
 */
function compactEditor() {
  // The state of the gridlines toggle. It lives in this closure, so each call of the function has
  // its own.
  let isOn = true;
  const gridlines = createToggleSwitch({
    label: "Gridlines",
    // A function and not a value, so that the control can read the state again after `onToggle`
    // has changed it.
    checked: () => isOn,
    onToggle: (next) => {
      isOn = next;
    },
  });
  // The choices are drawn from their names: `dashed` is value, label and the ending of the swatch
  // class `qd-line-swatch--dashed`.
  const lines = createSegmentedControl({
    label: "Line style",
    value: "solid",
    choices: ["solid", "dashed", "dotted"].map((value) => ({
      value,
      label: value,
      content: `<span class="qd-line-swatch qd-line-swatch--${value}"></span>`,
    })),
    // Nothing else in the sample depends on the line style, so a choice has no further effect
    // here.
    onSelect: () => {},
  });
  // The rows go through different kinds of control and state: inline inputs, a slider, dropdowns,
  // a disabled row and block rows. The two `<i>` elements with ids hold the places of the live
  // controls.
  const editor = fromMarkup(`<div class="qd-editor"><div class="qd-editor-section">
    <div class="qd-section-header"><span>Value axis</span></div>
    ${editorRow("Title", '<input type="text" value="Revenue">', "", "qd-editor-input--inline")}
    ${editorRow("Range", '<div class="qd-editor-range"><input type="number" placeholder="Auto"><span class="qd-editor-range-sep">–</span><input type="number" value="120"></div>', "", "qd-editor-input--inline")}
    ${editorRow("Text size", dropdownDisplay("Auto"), "qd-editor-row--dropdown", "qd-dropdown")}
    ${editorRow("Gap", '<div class="qd-editor-slider"><input type="range" value="40"><span class="qd-editor-slider-value">40%</span></div>')}
    ${editorRow("Gridlines", '<i id="kit-gridlines"></i>')}
    ${editorRow("Ticks", dropdownDisplay("Outside"), "qd-editor-row--dropdown qd-editor-row--disabled", "qd-dropdown")}
    ${editorRow("Line", '<div class="qd-line-row"><input class="qd-line-width-input" type="number" value="2"><i id="kit-lines"></i></div>', "qd-editor-row--block")}
    ${editorRow("Fill", '<div class="qd-editor-override"><span>Bar-specific fill</span><button>Revert</button></div><span class="qd-editor-mixed">Various</span>', "qd-editor-row--block")}
  </div></div>`);
  // The search stays inside this editor, so it works before the editor is in the page. The `!`
  // relies on the ids in the markup above: if one is renamed there alone, this throws. The
  // placeholder goes, and its id with it.
  editor.querySelector("#kit-gridlines")!.replaceWith(gridlines.el);
  editor.querySelector("#kit-lines")!.replaceWith(lines.el);
  const bar = fromMarkup(
    `<div class="qd-popup-dock-bar"><span class="qd-popup-dock-title">More Options…</span></div>`,
  );
  return popup("qd-popup--compact-editor", bar, editor);
}

/**
 * Returns a string, not an element, so that rows can be nested in a larger template. `control` is
 * inserted as markup; `rowClass` changes the whole row, `bodyClass` only the box around the
 * control.
 */
function editorRow(label: string, control: string, rowClass = "", bodyClass = "") {
  return `<div class="qd-editor-row ${rowClass}"><label>${label}</label><div class="qd-editor-body ${bodyClass}">${control}</div></div>`;
}

/**
 * Draws the closed state of a dropdown. No menu is attached to it; the open state is shown
 * separately by `dropdownMenu`.
 */
function dropdownDisplay(title: string) {
  return `<button class="qd-dropdown-display"><span class="qd-dropdown-preview">${title}</span><span class="qd-dropdown-caret"><span>▲</span><span>▼</span></span></button>`;
}

function dropdownMenu() {
  // `mark` is markup for the leading slot, which lets one helper show a palette, a colour, a
  // pattern or a line style.
  const option = (title: string, description: string, mark: string, className = "") =>
    `<button class="qd-dropdown-option ${className}"><span class="qd-dropdown-content"><span class="qd-dropdown-leading">${mark}</span><span class="qd-dropdown-text"><span class="qd-dropdown-title">${title}</span><span class="qd-dropdown-description">${description}</span></span></span></button>`;
  const palette = COLORS.slice(0, 4).map((color) => `<i style="--palette-color: ${color}"></i>`);
  // Sixteen cells in display order: eight colours, transparent, five patterns, the range and the
  // picker.
  const cells = [
    ...COLORS.map((color, index) => {
      // One state per position: index 3 is recent, 4 belongs to the document, 5 is selected.
      // Indexes 6 and 7 run past the end of the list, and `??` keeps the word "undefined" out of
      // their class.
      const kind =
        ["", "", "", "qd-swatch--recent", "qd-swatch--document", "qd-swatch--selected"][index] ?? "";
      // Only the first three swatches carry a number, 1 to 3.
      const hint = index < 3 ? `<span class="qd-swatch-hint">${index + 1}</span>` : "";
      return `<button class="qd-swatch ${kind}" title="${color}" style="--swatch-color: ${color}">${hint}</button>`;
    }),
    `<button class="qd-swatch qd-swatch--transparent" title="No colour"></button>`,
    ...PATTERNS.map(
      (name) =>
        `<button class="qd-swatch qd-swatch--pattern" title="${name}" data-pattern="${name}" style="--pattern-color: #2563EB"></button>`,
    ),
    `<button class="qd-swatch qd-swatch--range" title="Color range…"></button>`,
    `<button class="qd-swatch qd-swatch--picker" title="More colours">+</button>`,
  ];
  // The inline `max-height: none` lifts a height limit from the stylesheet, so the whole menu can
  // be seen. The lists are joined explicitly, since an array placed in a template string would
  // bring commas with it.
  return fromMarkup(`<div class="qd-dropdown-menu" style="width: 300px; max-height: none">
    ${option("Company colours", "Follows the deck's style", `<span class="qd-color-palette">${palette.join("")}</span>`, "qd-dropdown-option--selected")}
    ${option("Blue", "One colour for all series", '<span class="qd-color-swatch" style="--swatch-color: #2563EB"></span>')}
    ${option("Striped", "For forecasts", '<span class="qd-pattern-swatch" data-pattern="diagonal" style="--pattern-color: #2563EB"></span>')}
    ${option("Dotted line", "2 pt", '<span class="qd-line-swatch qd-line-swatch--dotted"></span>')}
    <div style="padding: 8px 6px 4px"><div class="qd-swatch-grid-label">Theme</div><div class="qd-swatch-grid">${cells.join("")}</div></div></div>`);
}

/**
 * A still picture of the picker: the sliders and fields accept input, but no code here connects
 * them with each other.
 */
function colorPicker() {
  const recent = COLORS.slice(0, 5).map(
    (color) =>
      `<button class="qd-colorpicker__recent-swatch" title="${color}" style="background: ${color}"></button>`,
  );
  const patterns = PATTERNS.map(
    (name) =>
      `<button class="qd-pattern-swatch qd-pattern-swatch--lg" title="${name}" data-pattern="${name}" style="--pattern-color: #2563EB"></button>`,
  );
  // The numbers are set by hand to agree on #2563EB. Its hue is about 221, the value of the hue
  // slider. Its saturation is 198 / 235, or 84%, the handle's distance from the left, and its
  // brightness 235 / 255, or 92%, which leaves 8% from the top. Change the colour and these have
  // to be worked out again.
  const picker = fromMarkup(`<div class="qd-colorpicker" tabindex="-1"
      style="--qd-hue-color: #0055ff; --qd-alpha-color: #2563EB; --qd-alpha-color-transparent: #2563EB00"><div class="qd-colorpicker__content">
    <div class="qd-colorpicker__canvas"><div class="qd-colorpicker__canvas-handle" style="left: 84%; top: 8%"></div></div>
    <div class="qd-colorpicker__sliders">
      <label class="qd-colorpicker__slider">Hue<input type="range" max="360" value="221" class="qd-colorpicker__range qd-colorpicker__range--hue"></label>
      <label class="qd-colorpicker__slider">Opacity<span class="qd-colorpicker__alpha"><input type="range" value="90" class="qd-colorpicker__range qd-colorpicker__range--alpha"></span></label>
    </div>
    <div class="qd-colorpicker__footer">
      <div class="qd-colorpicker__pipette"><button class="qd-colorpicker__pipette-button" aria-label="Pick a color from the screen">${iconSvg("pipette")}</button></div>
      <select class="qd-colorpicker__format"><option>HEX</option><option>RGB</option></select>
      <div class="qd-colorpicker__values"><input class="qd-colorpicker__value-input qd-colorpicker__value-input--hex" value="#2563eb"></div>
    </div>
    <div class="qd-colorpicker__recent"><span class="qd-colorpicker__recent-label">Recent</span><div class="qd-colorpicker__recent-swatches">${recent.join("")}</div></div>
    <div class="qd-colorpicker__recent"><span class="qd-colorpicker__recent-label">Patterns</span><div class="qd-colorpicker__recent-swatches">${patterns.join("")}</div></div>
  </div></div>`);
  return popup("qd-popup--colorpicker", picker);
}

/**
 * Collects states that the compact editor does not show: a block text field with an error, an
 * array item, an empty list and a section of the range panel.
 */
function looseRows() {
  // The error is only a class on the textarea. Its unfinished JSON is sample text that nothing
  // here parses.
  const editor = fromMarkup(`<div class="qd-editor"><div class="qd-editor-section">
    <div class="qd-section-header"><span>Series</span></div>
    ${editorRow("Name", '<input type="text" placeholder="Series name">', "", "qd-editor-input--inline")}
    ${editorRow("Data", '<textarea rows="3" class="error">{ "north": 12, </textarea>', "qd-editor-row--block", "qd-editor-textarea")}
    <div class="qd-editor-array"><div class="qd-editor-array-item">Item 1</div></div>
    <div class="qd-empty-state">No items</div>
  </div></div>`);
  // The subtitle is long, so the row also shows how the text behaves when space is short.
  const range = fromMarkup(`<div class="qd-rangepanel-section"><div class="qd-rangepanel-section-head">
    <span class="qd-color-swatch qd-rangepanel-indicator" style="--swatch-color: #93C5FD"></span>
    <span class="qd-rangepanel-section-text"><div class="qd-rangepanel-section-title">Lowest value</div><div class="qd-rangepanel-section-subtitle">North America and the Caribbean, including territories</div></span></div></div>`);
  return popup("", editor, range);
}
