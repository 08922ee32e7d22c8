// The interface kit in use: every control by mouse and by keyboard, then every design token.

import { attachActionTip } from "../../src/ui/controls/actionTip";
import { type ButtonSize, type ButtonVariant, createButton } from "../../src/ui/controls/button";
import { mountOverlayScrollbar } from "../../src/ui/controls/overlayScrollbar";
import { createSegmentedControl } from "../../src/ui/controls/segmentedControl";
import { createToggleSwitch } from "../../src/ui/controls/toggleSwitch";
import type { IconName } from "../../src/ui/icons";
import { iconSvg } from "../../src/ui/icons/render";
import { announce } from "../../src/ui/messages/announce";
import { showToast, type ToastLook, type ToastVariant } from "../../src/ui/messages/toast";
import { detectPlatform } from "../../src/ui/platform";
import { openDialog } from "../../src/ui/popups/dialog";
import { createContextMenu } from "../../src/ui/popups/menu";
import { injectSaveDialogStyles } from "../../src/ui/popups/saveDialogStyles";
import { openBottomSheet } from "../../src/ui/popups/sheetDialog";
import { showEditorParts } from "../kit/editorParts";
import { fromMarkup, row, section } from "../kit/section";
import { showTokens } from "../kit/tokens";

const VARIANTS: ButtonVariant[] = [
  "primary",
  "secondary",
  "ghost",
  "muted",
  "destructive",
  "destructive-outline",
  "toolbar",
];
const SIZES: ButtonSize[] = ["xs", "sm", "md", "lg", "icon", "bar"];
const TOAST_VARIANTS: ToastVariant[] = ["info", "success", "warn", "error", "loading"];
const mod = detectPlatform() === "mac" ? "⌘" : "Ctrl";

/**
 * `section` gets a function that fills its body, which is why each group of controls has a
 * function of its own.
 */
export function show(host: HTMLElement) {
  host.innerHTML = "<h1>Interface kit</h1>";
  section(host, "Buttons", "Each look at rest and disabled, then each size.", showButtons);
  section(host, "Controls", "Arrow keys choose in a row of segments; Space flips a switch.", showControls);
  section(host, "Floating layers", "Escape closes the topmost one and gives focus back.", showLayers);
  section(host, "Editor popups", "What the chart editor's panels are made of.", showEditorParts);
  showTokens(host);
}

function showButtons(body: HTMLElement) {
  const icon = lineIcon("check");
  const disabled = (variant: ButtonVariant) => {
    const button = createButton({ variant, label: variant });
    button.disabled = true;
    return button;
  };
  row(body, "Variants", ...VARIANTS.map((variant) => createButton({ variant, label: variant })));
  row(body, "Disabled", ...VARIANTS.map(disabled));
  // The size `icon` gets an empty label, so `ariaLabel` is what names that button for a screen
  // reader.
  row(
    body,
    "Sizes",
    ...SIZES.map((size) =>
      createButton({ size, icon, label: size === "icon" ? "" : size, ariaLabel: `Size ${size}` }),
    ),
  );
}

function showControls(body: HTMLElement) {
  // Each segment shows a bare letter, while its label and the announcement give the size in words,
  // as in "Size M".
  const segments = createSegmentedControl({
    label: "Alignment",
    value: "S",
    choices: ["S", "M", "L"].map((value) => ({ value, label: `Size ${value}`, content: value })),
    onSelect: (value) => announce(`Size ${value}`),
  });
  // The switch keeps its state here: `checked` reads `isOn` and `onToggle` writes it. Without the
  // assignment, `checked` would go on returning false.
  let isOn = false;
  const toggle = createToggleSwitch({
    label: "Gridlines",
    checked: () => isOn,
    title: (on) => (on ? "Hide gridlines" : "Show gridlines"),
    onToggle: (next) => {
      isOn = next;
    },
  });
  const tipped = createButton({ label: "Duplicate" });
  attachActionTip(tipped, "Duplicate", [mod, "D"]);
  row(body, "Segments", segments.el);
  row(body, "Switch", toggle.el);
  row(body, "Tip with key caps", tipped);
}

function showLayers(body: HTMLElement) {
  // Three looks times five variants make fifteen buttons, one row per look. Only the `info` toasts
  // carry an action, so each look appears with and without one.
  const looks: ToastLook[] = ["pill", "snackbar", "tinted"];
  for (const look of looks) {
    row(
      body,
      `Toast: ${look}`,
      ...TOAST_VARIANTS.map((variant) =>
        createButton({
          label: variant,
          size: "sm",
          onClick: () =>
            showToast({
              look,
              variant,
              message:
                variant === "error" ? "Export failed: the disk is full" : "Deck exported to PowerPoint",
              action: variant === "info" ? { label: "Show", run: () => {} } : undefined,
            }),
        }),
      ),
    );
  }
  row(body, "Menu", menuArea());
  // The host of the export sheet is looked up at the click and not while the row is built. The
  // body must have a parent by then, because the `!` only satisfies the compiler.
  row(
    body,
    "Dialogs",
    createButton({ label: "Save as template…", onClick: openSaveDialog }),
    createButton({ label: "Export deck…", onClick: () => openExportSheet(body.parentElement!) }),
  );
  // Forty lines in a box 140 pixels high are sure to overflow, so there is something to scroll.
  // `tabindex` lets the keyboard reach the box.
  const list = fromMarkup(
    `<div tabindex="0" aria-label="Long list" style="width: 220px; height: 140px; overflow-y: auto; padding: 8px 14px; border: 1px solid var(--pv-border); border-radius: var(--pv-radius-control)">${Array.from({ length: 40 }, (_, index) => `<div>Slide ${index + 1}</div>`).join("")}</div>`,
  );
  row(body, "Overlay scrollbar", list);
  // Nothing keeps this controller, so its signal is never aborted. A host that takes its list away
  // earlier would have to hold on to one.
  mountOverlayScrollbar(list, { signal: new AbortController().signal });
}

function menuArea() {
  const area = fromMarkup(
    `<button class="kit-menu-area" style="width: 320px; height: 72px; border: 1px dashed var(--pv-border-strong); border-radius: var(--pv-radius-control); background: none; color: var(--pv-muted-foreground); font: inherit">Right-click, or press the menu key</button>`,
  );
  const menu = createContextMenu({ returnFocus: area, label: "Cell actions" });
  // Lives outside the handler, so the choice outlasts the menu that it was made in.
  let alignment = "Left";
  // Runs at each opening, so the tick follows the last choice: after Right is chosen, the next
  // menu has `checked` true for Right and false for Left and Centre.
  const choose = (name: string) => ({
    label: name,
    checked: alignment === name,
    onSelect: () => {
      alignment = name;
    },
  });
  // The browser sends `contextmenu` for a right-click and for the menu key alike, so one listener
  // serves both. `preventDefault` keeps the browser's own menu from opening over this one.
  area.addEventListener("contextmenu", (event) => {
    event.preventDefault();
    menu.openAt({ x: event.clientX, y: event.clientY }, [
      { label: "Copy", shortcut: `${mod} C`, onSelect: () => showToast({ message: "Copied" }) },
      { label: "Paste", shortcut: `${mod} V`, disabled: true, onSelect: () => {} },
      { label: "Delete row", icon: lineIcon("close"), onSelect: () => showToast({ message: "Row deleted" }) },
      { kind: "separator" },
      { kind: "header", label: "Align" },
      ...["Left", "Centre", "Right"].map(choose),
    ]);
  });
  return area;
}

/**
 * Both buttons only close the dialog; the name typed in is not read.
 */
function openSaveDialog() {
  // The markup below uses the `pv-save-` classes, so their styles go in before the dialog opens.
  injectSaveDialogStyles();
  // The buttons refer to `dialog` before it has a value. That works because their arrow functions
  // run on a click, after `openDialog` has returned; calling `dialog.close()` while the list is
  // being built would throw.
  const dialog = openDialog({
    title: "Save as template",
    description: "Your team can start new charts from it. The data stays yours.",
    content: `
      <div class="pv-save-preview">Preview</div>
      <label class="pv-save-field"><span>Name</span><input class="pv-save-input" placeholder="Revenue bridge"></label>
      <div class="pv-save-field"><span>Who can use it</span><div class="pv-save-viss"><button class="is-on">Only me</button><button>My team</button></div></div>
      <div class="pv-save-scrub"><div class="pv-save-scrub-head"><b>Shared without your numbers</b>Names and values are replaced.</div>
        <div class="pv-save-cmp"><div><div class="pv-save-cmp-title pv-save-cmp-title--raw">Your data</div><table class="pv-save-tbl"><tr><td>Northern Europe<td>1,284<tr><td>Iberia<td>312</table></div>
        <div><div class="pv-save-cmp-title pv-save-cmp-title--safe">Shared</div><table class="pv-save-tbl"><tr><td>Category 1<td>100<tr><td>Category 2<td>80</table></div></div>
        <label class="pv-save-toggle"><span><b>Keep my labels</b>Only for internal templates</span><input type="checkbox"></label></div>
      <p class="pv-save-note">You can rename or remove it in the library.</p>`,
    actions: [
      createButton({ label: "Cancel", onClick: () => dialog.close() }),
      createButton({ label: "Save to library", variant: "primary", onClick: () => dialog.close() }),
    ],
    onClose: (reason) => announce(`Closed by ${reason}`),
  });
}

function openExportSheet(host: HTMLElement) {
  const sheet = openBottomSheet(host, "Export deck");
  sheet.dialog.style.maxWidth = "460px";
  // `sheet.close` is handed over by itself, so it has to work without `sheet` as its `this`. The
  // buttons of the save dialog wrap the call in an arrow function instead.
  sheet.dialog.append(
    fromMarkup(
      `<div><h3 style="margin: 0 0 6px">Export deck</h3><p>12 slides as an editable presentation.</p></div>`,
    ),
    createButton({ label: "Export", variant: "primary", onClick: sheet.close }),
  );
}

/**
 * Gives the icons in buttons and menu rows one size and one line width.
 */
function lineIcon(name: IconName) {
  return iconSvg(name, { size: 14, stroke: 2 });
}
