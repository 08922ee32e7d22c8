import { element } from "../../ui/element";
import { type AnchorRect, pointAnchor } from "../../ui/popups/placement";
import { PopupManager } from "../popups/popupManager";
import { PATTERN_INK, type PatternFill } from "./colorOptions";
import { type Hsva, hsvOf, hsvToRgb, normalizeHex, rgbToHex, rgbToHsv } from "./hsv";
import {
  createColorFields,
  createColorSliders,
  createColorSquare,
  type PickerControl,
} from "./pickerControls";

export interface ColorPickerOptions {
  /** The picker opens beside it, or beside the popup that it lies in. */
  anchor?: Element | null;
  /** A point in the window; used in place of the anchor. */
  anchorPoint?: { x: number; y: number };
  initialColor?: string;
  /** The colour so far, as upper-case hex text; called whenever the user pauses. */
  onConfirm: (color: string) => void;
  /** The last colour that `onConfirm` had, if any. */
  onClosed?: (color: string | undefined) => void;
  heading?: string;
  recentColors?: readonly string[];
  patterns?: readonly PatternFill[];
  onPickPattern?: (pattern: PatternFill["type"]) => void;
}

/** Shared by the whole page: a picker opens over the menu or editor that it belongs to. */
const popup = new PopupManager();
const COMMIT_DELAY_MS = 50;
/** The initial colour if the present one can't be read. */
const FALLBACK = rgbToHsv({ red: 112, green: 64, blue: 64, alpha: 1 });

/** Opens the colour picker in place of one that is open. Returns a function that closes it. */
export function openColorPicker(options: ColorPickerOptions): () => void {
  const { anchor, anchorPoint, initialColor = "", onConfirm, onClosed } = options;
  let color = hsvOf(initialColor) ?? FALLBACK;
  let reported = rgbToHex(hsvToRgb(color));
  let hasReported = false;
  let timer = 0;
  const close = () => popup.close();

  const report = () => {
    clearTimeout(timer);
    const hex = rgbToHex(hsvToRgb(color));
    if (hex === reported) return;
    reported = hex;
    hasReported = true;
    onConfirm(hex);
  };
  const change = (changed: Partial<Hsva>) => {
    color = { ...color, ...changed };
    show();
    clearTimeout(timer);
    timer = window.setTimeout(report, COMMIT_DELAY_MS);
  };
  const fields = createColorFields(change, close);
  const controls: PickerControl[] = [createColorSquare(change), createColorSliders(change)];
  const show = () => {
    for (const control of [...controls, fields]) control.show(color);
  };

  const content = element("div", "qd-colorpicker__content", ...controls.map(({ el }) => el));
  if (options.heading) content.prepend(element("div", "qd-colorpicker__recent-label", options.heading));
  const recent = [...new Set((options.recentColors ?? []).flatMap((text) => normalizeHex(text) ?? []))];
  if (recent.length > 0) {
    content.append(
      section(
        "Recent",
        recent.map((hex) => recentSwatch(hex, () => change(hsvOf(hex) ?? {}))),
      ),
    );
  }
  if (options.patterns?.length) {
    const swatches = options.patterns.map((fill) =>
      patternSwatch(fill, () => {
        options.onPickPattern?.(fill.type);
        close();
      }),
    );
    content.append(section("Patterns", swatches));
  }
  const el = element("div", "qd-colorpicker", content, fields.el);
  el.tabIndex = -1;
  for (const press of ["pointerdown", "mousedown", "touchstart"]) {
    el.addEventListener(press, (event) => event.stopPropagation());
  }
  show();

  const hasPoint = anchorPoint && Number.isFinite(anchorPoint.x) && Number.isFinite(anchorPoint.y);
  const anchorRect = (): AnchorRect | undefined =>
    hasPoint
      ? pointAnchor(anchorPoint.x, anchorPoint.y)
      : (anchor?.closest(".qd-popup") ?? anchor)?.getBoundingClientRect();
  const signal = popup.show({
    content: el,
    anchorRect,
    className: "qd-popup--colorpicker",
    overlayClassName: "qd-popup-overlay--colorpicker",
    onEscape: close,
    onClose: () => {
      report();
      onClosed?.(hasReported ? reported : undefined);
    },
  });
  // another picker that takes this one's place must not be followed by its colour
  signal.addEventListener("abort", () => clearTimeout(timer));
  requestAnimationFrame(() => {
    if (!signal.aborted) fields.focus();
  });
  return close;
}

function section(label: string, swatches: readonly HTMLElement[]): HTMLElement {
  return element(
    "div",
    "qd-colorpicker__recent",
    element("div", "qd-colorpicker__recent-label", label),
    element("div", "qd-colorpicker__recent-swatches", ...swatches),
  );
}

function recentSwatch(hex: string, onClick: () => void): HTMLButtonElement {
  const swatch = swatchButton("qd-colorpicker__recent-swatch", hex, onClick);
  swatch.style.background = hex;
  swatch.ariaLabel = `Use ${hex}`;
  return swatch;
}

function patternSwatch({ type, label }: PatternFill, onClick: () => void): HTMLButtonElement {
  const swatch = swatchButton("qd-pattern-swatch qd-pattern-swatch--lg", label, onClick);
  swatch.dataset.pattern = type;
  swatch.style.setProperty("--pattern-color", PATTERN_INK);
  return swatch;
}

function swatchButton(className: string, label: string, onClick: () => void): HTMLButtonElement {
  const button = element("button", className);
  button.type = "button";
  button.title = label;
  button.ariaLabel = label;
  button.addEventListener("click", onClick);
  return button;
}
