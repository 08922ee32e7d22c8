// Form controls for Home's pages. Each returns an unattached element and reports changes; the caller keeps the value.
// The Studio's style sheets give them their look.
import { element } from "../element";

export interface SelectOption {
  id: string;
  label: string;
}

const SIX_DIGIT_HEX = /^#[0-9a-f]{6}$/i;

export function switchControl(
  on: boolean,
  label: string,
  onChange: (on: boolean) => void,
): HTMLButtonElement {
  const button = element("button", "pvs-hm-switch");
  button.type = "button";
  button.role = "switch";
  button.ariaLabel = label;
  setSwitch(button, on);
  button.addEventListener("click", () => {
    const isOn = button.ariaChecked !== "true";
    setSwitch(button, isOn);
    onChange(isOn);
  });
  return button;
}

/** Shows a state on a `switchControl` without calling its listener. */
export function setSwitch(button: HTMLElement, on: boolean): void {
  button.ariaChecked = String(on);
  button.classList.toggle("is-on", on);
}

/** A text area when `rows` is given, else a single line. */
export function textField(
  label: string,
  value: string,
  onInput: (text: string) => void,
  { rows, placeholder }: { rows?: number; placeholder?: string } = {},
): HTMLLabelElement {
  const input = rows
    ? Object.assign(element("textarea", "pvs-input"), { rows })
    : element("input", "pvs-input");
  if (placeholder) input.placeholder = placeholder;
  input.value = value;
  input.addEventListener("input", () => onInput(input.value));
  return captioned(label, input);
}

/** Accepts whole numbers from `min` to `max`; any other entry restores the last accepted one. */
export function numberField(
  label: string,
  value: number,
  min: number,
  max: number,
  onChange: (value: number) => void,
): HTMLLabelElement {
  let accepted = value;
  const input = element("input", "pvs-input");
  Object.assign(input, { type: "number", min: String(min), max: String(max), value: String(value) });
  input.addEventListener("change", () => {
    const entered = Math.round(Number(input.value));
    const isValid = !input.validity.badInput && entered >= min && entered <= max;
    if (isValid) accepted = entered;
    input.value = String(accepted);
    if (isValid) onChange(entered);
  });
  return captioned(label, input);
}

/** A swatch that opens the system's colour picker. */
export function colorField(color: string, label: string, onInput: (color: string) => void): HTMLLabelElement {
  const swatch = element("i");
  swatch.style.background = color;
  const input = element("input");
  input.type = "color";
  input.ariaLabel = label;
  input.value = SIX_DIGIT_HEX.test(color) ? color : "#000000";
  input.addEventListener("input", () => {
    swatch.style.background = input.value;
    onInput(input.value);
  });
  const field = element("label", "pvs-sw", swatch, input);
  field.title = label;
  return field;
}

export function selectField(
  label: string,
  value: string,
  options: readonly SelectOption[],
  onChange: (id: string) => void,
): HTMLLabelElement {
  const select = selectControl(label, value, options);
  select.addEventListener("change", () => onChange(select.value));
  return captioned(label, select);
}

/** A select without a caption; `label` is its accessible name. */
export function selectControl(
  label: string,
  value: string,
  options: readonly SelectOption[],
): HTMLSelectElement {
  const select = element(
    "select",
    "pvs-select",
    ...options.map((option) => new Option(option.label, option.id)),
  );
  select.ariaLabel = label;
  select.value = value;
  return select;
}

function captioned(caption: string, control: HTMLElement): HTMLLabelElement {
  return element("label", "pvs-fld", element("span", "", caption), control);
}
