// The colour picker's square, sliders and fields. Each shows a colour, and reports the one that the user makes of it.

import { clamp01 } from "../../base/clamp";
import { colorText } from "../../base/color";
import { element } from "../../ui/element";
import { iconSvg } from "../../ui/icons";
import { type Hsva, hsvOf, hsvToRgb, normalizeHex, rgbToHex, rgbToHsv } from "./hsv";

/**
 * Data runs one way: `show` writes a colour into the control and never calls the change handler,
 * so an owner can call it while it handles a change without starting a loop.
 */
export interface PickerControl {
  el: HTMLElement;
  show: (color: Hsva) => void;
}

/**
 * Carries only the parts that the user changed, such as the hue alone from its slider, so the
 * receiver has to merge it into the full colour. It can also be empty, which changes nothing.
 */
export type ColorChange = (change: Partial<Hsva>) => void;

/** Saturation from left to right, value from bottom to top. */
export function createColorSquare(onChange: ColorChange): PickerControl {
  const el = element("div", "qd-colorpicker__canvas");
  const handle = el.appendChild(element("div", "qd-colorpicker__canvas-handle"));
  el.tabIndex = 0;
  el.role = "slider";
  el.ariaLabel = "Saturation and brightness";
  // Stays undefined until the first `show`, and the arrow keys do nothing until then.
  let current: Hsva | undefined;

  const pick = ({ clientX, clientY }: PointerEvent) => {
    const { left, top, width, height } = el.getBoundingClientRect();
    // `clientY` grows downwards while value grows upwards, hence the `1 -`. In a square 200 px
    // high with its top at 100, a pointer at 150 gives 1 - 50 / 200 = 0.75. Clamping matters
    // because a drag can leave the square.
    onChange({ saturation: clamp01((clientX - left) / width), value: clamp01(1 - (clientY - top) / height) });
  };
  el.addEventListener("pointerdown", (event) => {
    if (event.button !== 0) return;
    event.preventDefault();
    // Capture keeps the moves coming when the pointer leaves the square. It also serves as the
    // sign that a drag is on: the move handler checks it, so plain hovering picks nothing.
    el.setPointerCapture(event.pointerId);
    pick(event);
  });
  el.addEventListener("pointermove", (event) => {
    if (el.hasPointerCapture(event.pointerId)) pick(event);
  });
  el.addEventListener("keydown", (event) => {
    const [dx, dy] = ARROWS[event.key] ?? [0, 0];
    // Keys without an entry in `ARROWS` leave here before `preventDefault`, so Tab and the rest
    // keep their normal effect.
    if (!current || (!dx && !dy)) return;
    event.preventDefault();
    const step = event.shiftKey ? 0.1 : 0.01;
    const { saturation, value } = current;
    // Starts from the colour last shown, not from the last one reported. Repeated presses add up
    // only if the owner answers each change with `show`.
    onChange({ saturation: clamp01(saturation + dx * step), value: clamp01(value + dy * step) });
  });
  return {
    el,
    show: (color) => {
      current = color;
      const { hue, saturation, value } = color;
      // Saturation and value are fixed at 1, so this colour depends on the hue alone and stays put
      // while the handle moves.
      el.style.setProperty("--qd-hue-color", colorText(hsvToRgb({ hue, saturation: 1, value: 1, alpha: 1 })));
      el.ariaValueText = `${Math.round(saturation * 100)} % saturation, ${Math.round(value * 100)} % brightness`;
      handle.style.left = `${saturation * 100}%`;
      handle.style.top = `${(1 - value) * 100}%`;
    },
  };
}

/**
 * Here y is positive upwards, as value is, and not downwards as in screen coordinates.
 */
const ARROWS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, 1],
  ArrowDown: [0, -1],
};

export function createColorSliders(onChange: ColorChange): PickerControl {
  const hue = slider("hue", 360, () => onChange({ hue: hue.valueAsNumber }));
  // The slider counts whole percent and the colour a fraction: 40 is reported as 0.4, and `show`
  // multiplies by 100 again.
  const opacity = slider("alpha", 100, () => onChange({ alpha: opacity.valueAsNumber / 100 }));
  const track = element("div", "qd-colorpicker__alpha", opacity);
  const el = element("div", "qd-colorpicker__sliders", labelled("Hue", hue), labelled("Opacity", track));
  return {
    el,
    show: (color) => {
      // Only the display is rounded. Setting `value` from script fires no `input` event, so the
      // colour keeps its exact hue.
      hue.value = String(Math.round(color.hue));
      opacity.value = String(Math.round(color.alpha * 100));
      const opaque = colorText({ ...hsvToRgb(color), alpha: 1 });
      track.style.setProperty("--qd-alpha-color", opaque);
      // Appending two alpha digits needs `colorText` to write an opaque colour as six hex digits;
      // that is why alpha is set to 1 above.
      track.style.setProperty("--qd-alpha-color-transparent", `${opaque}00`);
    },
  };
}

export interface ColorFields extends PickerControl {
  focus: () => void;
}

/** The colour in writing, as hex text or as numbers. `onEnter` comes after the change that Enter makes. */
export function createColorFields(onChange: ColorChange, onEnter: () => void): ColorFields {
  const format = element(
    "select",
    "qd-colorpicker__format",
    new Option("HEX", "hex"),
    new Option("RGB", "rgb"),
  );
  format.ariaLabel = "Colour format";
  const values = element("div", "qd-colorpicker__values");
  const hex = valueField("hex");
  // Room for `#` and eight digits, the last two being alpha.
  hex.maxLength = 9;
  hex.ariaLabel = "Hex colour";
  const channels = (["red", "green", "blue"] as const).map((channel) => {
    const input = valueField("rgb");
    Object.assign(input, { type: "number", min: "0", max: "255", step: "1" });
    input.ariaLabel = input.placeholder = channel[0].toUpperCase();
    return { channel, input };
  });
  let current: Hsva = { hue: 0, saturation: 0, value: 0, alpha: 1 };
  const shownFields = () => (format.value === "hex" ? [hex] : channels.map(({ input }) => input));

  const show = (color: Hsva) => {
    current = color;
    const rgb = hsvToRgb(color);
    hex.value = rgbToHex(rgb);
    // a number that is being typed stays as it was typed
    for (const { channel, input } of channels)
      if (!input.matches(":focus")) input.value = String(rgb[channel]);
  };
  const focus = () => shownFields()[0].select();

  format.addEventListener("change", () => {
    values.classList.toggle("qd-colorpicker__values--rgb", format.value === "rgb");
    values.replaceChildren(...shownFields());
    show(current);
    focus();
  });
  hex.addEventListener("pointerdown", (event) => {
    if (hex.matches(":focus")) return;
    event.preventDefault();
    hex.select();
  });
  // Runs on the field's `change` and directly on Enter. The `#` is optional, and text that is no
  // colour is replaced by the colour last shown.
  const readHex = () => {
    const typed = hex.value.trim();
    const color = normalizeHex(typed.startsWith("#") ? typed : `#${typed}`);
    if (color) onChange(hsvOf(color) ?? {});
    else show(current);
  };
  hex.addEventListener("change", readHex);
  for (const { channel, input } of channels) {
    input.addEventListener("input", () => {
      // An empty or half-typed number reads as NaN; it is left alone until more is typed or the
      // field loses focus.
      if (Number.isNaN(input.valueAsNumber)) return;
      const level = Math.round(Math.min(255, Math.max(0, input.valueAsNumber)));
      const rgb = hsvToRgb(current);
      // An unchanged level must not be reported: a grey has no hue in RGB, so the way through RGB
      // and back would lose the hue that `current` still holds.
      if (level !== rgb[channel]) onChange(rgbToHsv({ ...rgb, [channel]: level }));
    });
    // `show` skips a focused field, so it may still hold text such as 300 when the colour has 255.
    // Leaving the field puts the real level back.
    input.addEventListener("blur", () => {
      input.value = String(hsvToRgb(current)[channel]);
    });
  }
  values.addEventListener("keydown", (event) => {
    // While an input method is composing, Enter confirms the composition and must not close the
    // entry.
    if (event.key !== "Enter" || event.isComposing) return;
    event.preventDefault();
    // Number fields have already reported on each `input`; only the hex text may still be unread,
    // and it has to be read before `onEnter`.
    if (event.target === hex) readHex();
    onEnter();
  });
  values.append(hex);
  const el = element("div", "qd-colorpicker__footer", createEyedropper(onChange), format, values);
  return { el, show, focus };
}

interface EyeDropperWindow {
  EyeDropper?: new () => { open: () => Promise<{ sRGBHex: string }> };
}

/** Picks a colour from anywhere on the screen; the popups fade meanwhile. */
function createEyedropper(onChange: ColorChange): HTMLElement {
  const { EyeDropper }: EyeDropperWindow = window as EyeDropperWindow;
  const button = element("button", "qd-colorpicker__pipette-button");
  button.type = "button";
  button.innerHTML = iconSvg("pipette");
  button.title = "Pick a color from anywhere";
  button.ariaLabel = "Pick a color from the screen";
  // Not every browser has the EyeDropper API; without it the button is shown but can't be pressed.
  button.disabled = !EyeDropper;
  button.addEventListener("click", async () => {
    if (!EyeDropper) return;
    document.body.classList.add(PIPETTE_ACTIVE);
    try {
      const { sRGBHex } = await new EyeDropper().open();
      // The picked text has no alpha, so the result is made opaque even if the colour before was
      // half transparent.
      onChange({ ...hsvOf(sRGBHex), alpha: 1 });
    } catch {
      // The user pressed Escape.
    } finally {
      document.body.classList.remove(PIPETTE_ACTIVE);
    }
  });
  return element("div", "qd-colorpicker__pipette", button);
}

const PIPETTE_ACTIVE = "qd-colorpicker-pipette-active";

function slider(name: "hue" | "alpha", max: number, onInput: () => void): HTMLInputElement {
  const input = element("input", `qd-colorpicker__range qd-colorpicker__range--${name}`);
  Object.assign(input, { type: "range", min: "0", max: String(max), step: "1" });
  input.addEventListener("input", onInput);
  return input;
}

function labelled(text: string, control: HTMLElement): HTMLElement {
  return element("label", "qd-colorpicker__slider", text, control);
}

function valueField(kind: "hex" | "rgb"): HTMLInputElement {
  const input = element("input", `qd-colorpicker__value-input qd-colorpicker__value-input--${kind}`);
  input.spellcheck = false;
  return input;
}
