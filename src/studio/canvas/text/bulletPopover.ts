// The look of a list's bullets, chosen from a press on one of them.
import { resolveBulletColor } from "../../../deck/model/bullets";
import type { TextBoxStyle, Theme } from "../../../deck/model/schemas";
import { applyBulletStyle } from "../../../slides/render/textBody";
import { element } from "../../../ui/element";
import { openPopover, type PopoverHandle } from "../../../ui/popups/popover";
import { injectTextEditStyles } from "./textEditStyles";

/**
 * Only the keys that a choice touches. A key that is present with undefined clears that setting
 * when the patch is spread over a style, while a missing key leaves it alone.
 */
type BulletLook = Partial<Pick<TextBoxStyle, "bulletStyle" | "bulletColor" | "bulletChar" | "levels">>;

const BULLET_STYLES = [
  { style: "circle", label: "Circle", glyph: "" },
  { style: "square", label: "Square", glyph: "" },
  { style: "dash", label: "Dash", glyph: "" },
  { style: "number", label: "Number", glyph: "1." },
  { style: "none", label: "None", glyph: "×" },
] as const;

const BULLET_COLORS = [
  { color: "text", label: "Text colour" },
  { color: "accent", label: "Accent" },
  { color: "muted", label: "Muted" },
] as const;

export interface BulletPopoverOptions {
  /** The text under edit; shows each choice at once and keeps the focus. */
  root: HTMLElement;
  item: HTMLElement;
  style: TextBoxStyle;
  theme: Theme;
  onChange: (patch: BulletLook) => void;
  onClose: () => void;
}

export function openBulletPopover(options: BulletPopoverOptions): PopoverHandle {
  const { root, item, theme, onChange, onClose } = options;
  injectTextEditStyles();
  // Grows with each choice, so that a later press works from the look as it is by then, not from
  // the one at opening.
  let style = options.style;
  const selection = getSelection();
  // Cloned because the live range may shift while the popover is open; it is put back on closing.
  const range = selection?.rangeCount ? selection.getRangeAt(0).cloneRange() : undefined;

  // The merged style goes to the page, but only the patch to the caller, which has to gather the
  // patches itself. `mark` comes last because it reads the new style.
  const choose = (patch: BulletLook) => {
    style = { ...style, ...patch };
    applyBulletStyle(root, style, theme);
    onChange(patch);
    mark();
  };
  const styles = BULLET_STYLES.map((choice) => {
    // The patch is built on the press rather than here, so that it sees characters already cleared
    // by an earlier press.
    const button = pick(choice.label, () => choose(bulletStylePatch(style, choice.style)));
    button.dataset.style = choice.style;
    button.innerHTML = `<i>${choice.glyph}</i>`;
    return button;
  });
  const colors = BULLET_COLORS.map((choice) => {
    const swatch = pick(choice.label, () => choose({ bulletColor: choice.color }));
    swatch.dataset.colour = choice.color;
    swatch.style.background = resolveBulletColor({ ...style, bulletColor: choice.color }, theme);
    return swatch;
  });
  const custom = element("label");
  custom.title = "Custom colour";
  custom.dataset.colour = "custom";
  const input = element("input");
  input.type = "color";
  input.setAttribute("aria-label", "Custom colour");
  const shown = resolveBulletColor(style, theme);
  // A colour input takes only six hex digits: `#1A2b3c` is kept, while `#fff` makes the picker
  // start at black. This sets just the picker; the style stays as it is until an input event.
  input.value = /^#[0-9a-f]{6}$/i.test(shown) ? shown : "#000000";
  input.addEventListener("input", () => choose({ bulletColor: input.value }));
  custom.append(input);
  const rows = [styles, [...colors, custom]].map((controls) => element("div", "", ...controls));
  const mark = () => {
    const { bulletStyle = "circle", bulletColor = "text" } = style;
    for (const button of styles) setOn(button, button.dataset.style === bulletStyle);
    for (const swatch of colors) setOn(swatch, swatch.dataset.colour === bulletColor);
    // A colour outside the three names counts as custom: `#ff0000` lights this one, while a
    // missing colour counts as `text` and does not.
    custom.classList.toggle("is-active", !BULLET_COLORS.some(({ color }) => color === bulletColor));
  };
  mark();

  const { left, bottom } = item.getBoundingClientRect();
  return openPopover(null, element("div", "pvs-bullet-pop", ...rows), {
    className: "pvs-bullet-pop-host",
    at: { x: left - 8, y: bottom + 6 },
    // The owner hears of the closing before the focus returns, and a text that has left the page
    // gets neither focus nor selection.
    onClose: () => {
      onClose();
      if (!root.isConnected) return;
      root.focus({ preventScroll: true });
      if (!range) return;
      selection?.removeAllRanges();
      selection?.addRange(range);
    },
  });
}

/** Custom bullet characters would override the chosen style. */
function bulletStylePatch(style: TextBoxStyle, bulletStyle: BulletLook["bulletStyle"]): BulletLook {
  const patch: BulletLook = { bulletStyle };
  if (style.bulletChar) patch.bulletChar = undefined;
  if (style.levels?.some((level) => level.bulletChar)) {
    // Levels go into the patch whole, as the new array replaces the old one when spread; each
    // level loses only its character.
    patch.levels = style.levels.map(({ bulletChar, ...level }) => level);
  }
  return patch;
}

function pick(label: string, onClick: () => void): HTMLButtonElement {
  const button = element("button");
  button.type = "button";
  button.title = label;
  button.setAttribute("aria-label", label);
  // The text keeps the focus.
  button.addEventListener("mousedown", (event) => event.preventDefault());
  button.addEventListener("click", onClick);
  return button;
}

function setOn(button: HTMLElement, on: boolean) {
  button.classList.toggle("is-active", on);
  button.setAttribute("aria-pressed", String(on));
}
