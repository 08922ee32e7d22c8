// The panel beside the slide that edits the open deck's theme; everything that follows the theme changes along.

import { plainCopy, samePlain } from "../base/plainCopy";
import type { ThemePatch } from "../deck/deckOps";
import { DEFAULT_THEME, FONT_CHOICES } from "../deck/model/factories";
import type { Theme } from "../deck/model/schemas";
import { isHexColor, themeChangeOps } from "../deck/themeOps";
import { element } from "../ui/element";
import { studioIconHtml } from "../ui/icons/studioIcon";
import { bindDeckField } from "./deckField";
import type { StudioController, WholeDeck } from "./studioController";
import { injectThemePanelStyles } from "./themePanelStyles";

/**
 * The three members may be called in any state: closing a closed panel does nothing, and `toggle`
 * decides by whether a panel exists at that moment.
 */
export interface ThemePanel {
  toggle(): void;
  close(): void;
  isOpen(): boolean;
}

/**
 * Exists only while the panel is shown. Each opening builds a new one, so nothing is carried over
 * from the previous opening.
 */
interface OpenPanel {
  el: HTMLElement;
  refresh: () => void;
  close: () => void;
}

/** `host` is the Studio's main area, at whose right edge the panel stands while it is open. */
export function mountThemePanel(controller: StudioController, host: HTMLElement): ThemePanel {
  let panel: OpenPanel | undefined;
  // Looks `panel` up when it is called, so `createPanel` can receive it before the panel object
  // exists.
  const close = () => panel?.close();

  const open = () => {
    injectThemePanelStyles();
    // Must be read before the user moves into the panel, since `close` gives the focus back to
    // this element.
    const focusedBefore = document.activeElement;
    const { el, refresh } = createPanel(controller, close);
    const subscriptions = [controller.on("deck", refresh), controller.on("store", close)];
    host.append(el);
    controller.root.classList.add("has-theme");
    panel = {
      el,
      refresh,
      // `panel` is cleared first, so a second `close` during the teardown finds nothing left to
      // do. Both subscriptions end here too; otherwise a removed panel would go on refreshing with
      // every deck event.
      close: () => {
        panel = undefined;
        for (const unsubscribe of subscriptions) unsubscribe();
        // Asked before `el.remove()`: the browser takes the focus away from a removed element, and
        // the answer would then be false.
        const hadFocus = el.contains(document.activeElement);
        el.remove();
        controller.root.classList.remove("has-theme");
        // The focus goes back only if it was inside the panel. If the user has already clicked
        // elsewhere, it stays there.
        if (hadFocus && focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
      },
    };
  };
  return { toggle: () => (panel ? close() : open()), close, isOpen: () => panel !== undefined };
}

const THEME_COLOR_ROWS = [
  { key: "accent", label: "Accent" },
  { key: "text", label: "Text" },
  { key: "muted", label: "Muted" },
] as const;
/**
 * These bounds serve both the input's `min` and `max` and the check in `patch`, because the
 * attributes alone don't stop anyone from typing 60.
 */
const [SMALLEST_TITLE, LARGEST_TITLE] = [12, 48];

/** A control, and how it comes to show the theme as it is now. */
interface ThemeField {
  el: HTMLElement;
  refresh: (theme: Theme) => void;
}

/**
 * Edits leave the panel in two ways: `recolor` for the steps of a colour drag and `change` for
 * single, finished edits. Neither writes to the controls; these follow through `refresh`, which
 * the deck event calls.
 */
function createPanel(controller: StudioController, close: () => void): Pick<OpenPanel, "el" | "refresh"> {
  // One live edit shared by all swatches. `recolor` runs its steps in it, and a swatch's commit or
  // any `change` ends it.
  const dragged = controller.liveEdit();
  const themeNow = () => controller.deck.theme;
  const apply = (deck: WholeDeck, patch: ThemePatch) =>
    deck.apply(themeChangeOps(controller.deck, patch), "system");
  // Ends a drag that is still running before the new edit is queued, so that a font or footer
  // change doesn't become part of it.
  const change = (patch: ThemePatch) => {
    dragged.end();
    void controller.afterEditing((deck) => apply(deck, patch));
  };
  /** `patchOf` gets the colours as they were before the drag. */
  const recolor = (patchOf: (colors: Theme["colors"]) => ThemePatch["colors"]) =>
    void controller.afterEditing((deck) =>
      dragged.run(() => apply(deck, { colors: patchOf(themeNow().colors) })),
    );

  const reset = textButton("pvs-themepanel-reset", "Reset");
  // Hands over a copy, so that the deck doesn't get hold of the shared default object.
  reset.addEventListener("click", () => change(plainCopy(DEFAULT_THEME)));
  const closer = textButton("pvs-themepanel-close", "");
  closer.innerHTML = studioIconHtml("close", 14);
  closer.ariaLabel = "Close theme";
  closer.addEventListener("click", close);
  const heading = element("h2", "", "Theme");

  const series = themeNow().colors.series.map((_, i) =>
    swatch({
      label: `Series ${i + 1}`,
      // The swatches are made once per panel, so the ramp may have become shorter than `i`; black
      // is then shown.
      colorOf: ({ colors }) => colors.series[i] ?? "#000000",
      // The patch carries the whole ramp with one entry replaced: for `i` = 1, the ramp [a, b, c]
      // becomes [a, new, c].
      onInput: (color) =>
        recolor((colors) => ({ series: colors.series.map((other, j) => (j === i ? color : other)) })),
      onCommit: dragged.end,
    }),
  );
  const colors = THEME_COLOR_ROWS.map(({ key, label }) => {
    const picker = swatch({
      label,
      colorOf: (theme) => theme.colors[key],
      onInput: (color) => recolor(() => ({ [key]: color })),
      onCommit: dragged.end,
    });
    const code = element("code");
    return {
      el: element("div", "pvs-swrow", picker.el, element("span", "", label), code),
      refresh: (theme: Theme) => {
        picker.refresh(theme);
        code.textContent = theme.colors[key].toUpperCase();
      },
    };
  });
  const headingFont = fontField("Heading font", "fontHeading", change);
  const bodyFont = fontField("Body font", "fontBody", change);
  const titleSize = titleSizeField(controller, change);
  const footer = footerField(controller, change);

  const el = element(
    "aside",
    "pvs-themepanel pvs-float",
    element("header", "", heading, reset, closer),
    element(
      "div",
      "pvs-themepanel-body",
      field("Series ramp", element("div", "pvs-swatches", ...series.map((one) => one.el))),
      element("div", "pvs-fld", ...colors.map((row) => row.el)),
      headingFont.el,
      bodyFont.el,
      titleSize.el,
      footer.el,
    ),
  );
  el.ariaLabel = "Theme";
  /** A field holds something that the theme doesn't have yet: undo is then the field's own. */
  let isTyping = false;
  // These events bubble up from every control. Only an "input" in a text field sets the flag;
  // leaving the field, committing its value or using another control clears it.
  for (const type of ["input", "change", "focusout"]) {
    el.addEventListener(type, ({ target }) => {
      isTyping = type === "input" && isTextField(target);
    });
  }
  el.addEventListener("keydown", (event) => {
    // The panel's keys must not act on the slide, and the Studio's own shortcuts are disabled in fields, so undo and
    // redo are passed on.
    const historyStep = isTyping ? undefined : historyStepOf(event);
    // After typing in the footer, Ctrl+Z is left to the browser, which undoes the typing. Once the
    // value is committed, the same keys undo the deck's last step, and `preventDefault` keeps the
    // browser from undoing in the field as well.
    if (historyStep) {
      event.preventDefault();
      controller[historyStep]();
    }
    // Text fields keep all their keys to themselves. From buttons, swatches and selects,
    // combinations with Ctrl or Cmd travel on, while plain keys such as Delete stop here.
    if (isTextField(event.target) || !(event.ctrlKey || event.metaKey)) event.stopPropagation();
    if (event.key === "Escape") close();
  });

  const fields: ThemeField[] = [...series, ...colors, headingFont, bodyFont, titleSize, footer];
  const refresh = () => {
    const theme = themeNow();
    for (const one of fields) one.refresh(theme);
    // Reset can't be clicked while it would change nothing.
    reset.disabled = samePlain(theme, DEFAULT_THEME);
  };
  // The controls are created without values, and the deck event comes only with a later change, so
  // the first filling happens here.
  refresh();
  return { el, refresh };
}

interface SwatchOptions {
  label: string;
  colorOf: (theme: Theme) => string;
  /** While the user drags in the system's colour picker. */
  onInput: (color: string) => void;
  onCommit: () => void;
}

/**
 * A colour input fires "input" for each colour tried in the picker and "change" when the choice is
 * made, hence one callback for the steps and one for the end.
 */
function swatch({ label, colorOf, onInput, onCommit }: SwatchOptions): ThemeField {
  const preview = element("i");
  const input = element("input");
  input.type = "color";
  input.ariaLabel = label;
  input.addEventListener("input", () => {
    if (isHexColor(input.value)) onInput(input.value);
  });
  input.addEventListener("change", onCommit);
  const el = element("label", "pvs-sw", preview, input);
  el.title = label;
  return {
    el,
    refresh: (theme) => {
      const color = colorOf(theme);
      preview.style.background = color;
      // The browser keeps the value of a colour input in lower case, so "#0B4F4A" is compared as
      // "#0b4f4a" and not written again during a drag. A colour that isn't hex appears only in the
      // preview.
      if (isHexColor(color) && input.value !== color.toLowerCase()) input.value = color;
    },
  };
}

function fontField(
  label: string,
  key: "fontHeading" | "fontBody",
  change: (patch: ThemePatch) => void,
): ThemeField {
  const select = element("select", "pvs-select");
  select.ariaLabel = label;
  select.addEventListener("change", () => change({ [key]: select.value }));
  return {
    el: field(label, select),
    refresh: (theme) => {
      const font = theme[key];
      const offered: string[] = [...FONT_CHOICES];
      // A theme may use a font outside the choices. It is put first, or the select couldn't show
      // the current font.
      const fonts = offered.includes(font) ? offered : [font, ...offered];
      select.replaceChildren(...fonts.map((name) => new Option(name, name, false, name === font)));
    },
  };
}

function titleSizeField(controller: StudioController, change: (patch: ThemePatch) => void): ThemeField {
  const input = element("input", "pvs-input");
  input.type = "number";
  input.min = String(SMALLEST_TITLE);
  input.max = String(LARGEST_TITLE);
  input.ariaLabel = "Title size";
  const refresh = bindThemeField(controller, input, change, {
    read: ({ titleSize }) => String(titleSize),
    patch(typed) {
      // Rounds before the check: 17.6 gives 18, and 11.6 gives 12, which is allowed. A cleared
      // field counts as 0 and letters as NaN; both fail the range and give an empty patch.
      const titleSize = Math.round(Number(typed));
      return titleSize >= SMALLEST_TITLE && titleSize <= LARGEST_TITLE ? { titleSize } : {};
    },
  });
  return { el: field("Title size", input), refresh };
}

function footerField(controller: StudioController, change: (patch: ThemePatch) => void): ThemeField {
  const input = element("input", "pvs-input");
  input.placeholder = "Confidential";
  input.ariaLabel = "Footer text";
  const refresh = bindThemeField(controller, input, change, {
    read: ({ footer }) => footer,
    patch: (footer) => ({ footer }),
  });
  return { el: field("Footer", input), refresh };
}

/** Returns what shows the theme's value in the field. */
function bindThemeField(
  controller: StudioController,
  input: HTMLInputElement,
  change: (patch: ThemePatch) => void,
  { read, patch }: { read(theme: Theme): string; patch(typed: string): ThemePatch },
): () => void {
  // Lays the patch over the theme and compares the two. An empty patch changes nothing, so a size
  // out of range never reaches the deck.
  const isNew = (wanted: ThemePatch) =>
    !samePlain({ ...controller.deck.theme, ...wanted }, controller.deck.theme);
  return bindDeckField(controller, input, {
    read: () => read(controller.deck.theme),
    write: (typed) => isNew(patch(typed)) && change(patch(typed)),
    // Offers the typed but unwritten value as deck operations, without applying them; there are
    // none if the value is the theme's own.
    held: (typed) => (isNew(patch(typed)) ? themeChangeOps(controller.deck, patch(typed)) : []),
  }).refresh;
}

function field(title: string, control: HTMLElement): HTMLElement {
  return element("div", "pvs-fld", element("span", "pvs-fld-title", title), control);
}

function textButton(className: string, text: string): HTMLButtonElement {
  const button = element("button", className, text);
  button.type = "button";
  return button;
}

/**
 * Shift turns the key into "Z", hence the lower case. Ctrl or Cmd with Z gives undo, with Shift+Z
 * or Y redo.
 */
function historyStepOf({ key, ctrlKey, metaKey, shiftKey }: KeyboardEvent): "undo" | "redo" | undefined {
  if (!ctrlKey && !metaKey) return undefined;
  if (key.toLowerCase() === "z") return shiftKey ? "redo" : "undo";
  return key.toLowerCase() === "y" ? "redo" : undefined;
}

/**
 * Number fields count as text fields because the user types in them. Colour inputs don't, so
 * dragging a colour never sets `isTyping`.
 */
function isTextField(target: EventTarget | null): boolean {
  return target instanceof HTMLInputElement && target.type !== "color";
}
