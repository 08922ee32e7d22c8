// The controls that edit one number format, for the chip beside a label and for the property panels. They keep no
// format of their own: they read the host's, take a step (`formatSteps`) and hand the result back.
import type { NumberFormat } from "../../kernel/model/styles";
import { element } from "../../ui/element";
import { iconSvg } from "../../ui/icons";
import { formatButton } from "./formatButton";
import { injectFormatControlStyles } from "./formatControlStyles";
import { setTakesFormatShortcuts } from "./formatShortcuts";
import {
  cycleSign,
  decimalsChange,
  type FormatChange,
  nearestScaleStep,
  patchFormat,
  SCALE_STEPS,
  scaleLabel,
  setScaleAutoDecimals,
  toggleGrouping,
  unitChange,
} from "./formatSteps";
import { bindKeyCapTip, hideKeyCapTip } from "./keyCapTip";
import { openScaleMenu } from "./scaleMenu";

export type FormatTokenKind = "value" | "series" | "category";

/** The fields of a label's template that the pills add and remove. */
export interface FormatTokenHost {
  /** Whether the pill is offered. */
  applies(kind: FormatTokenKind): boolean;
  has(kind: FormatTokenKind): boolean;
  toggle(kind: FormatTokenKind): void;
}

export interface FormatControlsHost {
  getFormat(): NumberFormat | undefined;
  /** `change` made the format of the present one; a host of several numbers applies it to each. */
  setFormat(format: NumberFormat, change: FormatChange): void;
  /** Percentages have no scale. */
  isAmount?(): boolean;
  /** A number that the format prints; with it, a change of scale also chooses the decimals. */
  getValue?(): number | undefined;
  /** The drawn decimals, if there may be more than the format sets, as on an axis. */
  shownDecimals?(): number | undefined;
  /** Without it, the content row stays empty. */
  tokens?: FormatTokenHost;
  /** Enter was pressed in the prefix or suffix field. */
  onSubmit?(): void;
  /** Makes one undo step of all that is typed into the prefix or suffix field until it is left. */
  beginStep?(): { commit(): void } | undefined;
}

const FORMAT_TOKEN_BUTTONS = [
  { kind: "value", label: "[Value]", shortcutId: "format.tokenValue" },
  { kind: "series", label: "[Series]", shortcutId: "format.tokenSeries" },
  { kind: "category", label: "[Category]", shortcutId: "format.tokenCategory" },
] as const;

/** The owner places the two rows. */
export class FormatControls {
  readonly numberRow = element("div", "pv-fmt-row");
  readonly contentRow = element("div", "pv-fmt-row");

  private format: NumberFormat = {};
  private readonly prefixInput = this.affixInput("prefix", "Prefix", "$");
  private readonly suffixInput = this.affixInput("suffix", "Suffix", "%");
  private readonly signButton = formatButton("pv-fmt-btn", () => this.applyField("sign", cycleSign));
  private readonly groupingButton = formatButton(
    "pv-fmt-btn",
    () => this.applyField("grouping", toggleGrouping),
    "1,000",
  );
  private readonly scaleText = element("span", "pv-fmt-scale-label");
  private readonly scaleTrigger = this.createScaleTrigger();
  private readonly pills = new Map<FormatTokenKind, HTMLButtonElement>();
  private scaleMenuSession: AbortController | undefined;
  private typing: { commit(): void } | undefined;

  constructor(private readonly host: FormatControlsHost) {
    injectFormatControlStyles();
    const separator = element("span", "pv-fmt-sep");
    separator.ariaHidden = "true";
    this.signButton.ariaLabel = "Sign";
    bindKeyCapTip(this.signButton, "Sign: minus only, always, never");
    this.numberRow.append(
      this.prefixInput,
      named(this.decimalsButton("decimalsFewer", -1), "Fewer decimals", "format.decimalsDown"),
      named(this.decimalsButton("decimalsMore", 1), "More decimals", "format.decimalsUp"),
      this.suffixInput,
      this.signButton,
      named(this.groupingButton, "Thousands separator"),
      separator,
      named(this.scaleTrigger, "Scale", "format.scale"),
    );
    for (const { kind, label, shortcutId } of host.tokens ? FORMAT_TOKEN_BUTTONS : []) {
      const pill = formatButton("pv-fmt-btn pv-fmt-pill", () => this.toggleToken(kind), label);
      pill.dataset.token = kind;
      bindKeyCapTip(pill, label.slice(1, -1), shortcutId);
      this.pills.set(kind, pill);
      this.contentRow.append(pill);
    }
    this.sync();
  }

  /** Shows the format that the host has now. */
  sync(): void {
    this.format = this.host.getFormat() ?? {};
    const { prefix = "", suffix = "", sign = "negative", grouping } = this.format;
    showAffix(this.prefixInput, prefix);
    showAffix(this.suffixInput, suffix);
    showActive(this.signButton, sign !== "negative");
    this.signButton.textContent = sign === "never" ? "abs" : "+/-";
    showActive(this.groupingButton, grouping !== false);
    this.scaleTrigger.title = scaleLabel(nearestScaleStep(this.format));
    this.scaleText.textContent = this.scaleTrigger.title;
    this.scaleTrigger.disabled = this.host.isAmount?.() === false;
    const { tokens } = this.host;
    for (const [kind, pill] of this.pills) {
      pill.hidden = !tokens?.applies(kind);
      showActive(pill, !pill.hidden && tokens?.has(kind) === true);
    }
  }

  /** The format shortcuts act on the controls that were activated last. */
  setActive(isActive: boolean): void {
    setTakesFormatShortcuts(this, isActive);
  }

  isMounted(): boolean {
    return this.numberRow.isConnected;
  }

  /** Returns whether the target was handled. */
  runShortcut(target: string): boolean {
    switch (target) {
      case "format:decimals:up":
      case "format:decimals:down":
        this.stepDecimals(target.endsWith("up") ? 1 : -1);
        return true;
      case "format:scale:cycle":
        this.setScale(SCALE_STEPS.at(SCALE_STEPS.indexOf(nearestScaleStep(this.format)) - 1) ?? 0);
        return true;
      case "format:focus:prefix":
        return focusField(this.prefixInput);
      case "format:focus:suffix":
        return focusField(this.suffixInput);
      default: {
        const token = FORMAT_TOKEN_BUTTONS.find(({ kind }) => target === `format:token:${kind}`);
        return token !== undefined && this.toggleToken(token.kind);
      }
    }
  }

  toggleScaleMenu(): void {
    if (this.isScaleMenuOpen()) {
      this.closeScaleMenu();
      return;
    }
    this.scaleMenuSession = openScaleMenu({
      trigger: this.scaleTrigger,
      current: nearestScaleStep(this.format),
      onPick: (step) => this.setScale(step),
    });
  }

  closeScaleMenu(): void {
    this.scaleMenuSession?.abort();
  }

  /** Ends all that is under way, and leaves the rows in the page. */
  release(): void {
    this.endTyping();
    this.closeScaleMenu();
    this.setActive(false);
    hideKeyCapTip();
  }

  dispose(): void {
    this.release();
    this.numberRow.remove();
    this.contentRow.remove();
  }

  private isScaleMenuOpen(): boolean {
    return this.scaleMenuSession?.signal.aborted === false;
  }

  private endTyping(): void {
    const { typing } = this;
    this.typing = undefined;
    typing?.commit();
  }

  private apply(change: FormatChange): void {
    const format = change(this.format, this.host.shownDecimals?.());
    if (format === this.format) return;
    this.endTyping();
    this.host.setFormat(format, change);
    this.sync();
  }

  private applyField(field: "sign" | "grouping", change: FormatChange): void {
    const value = { [field]: change(this.format)[field] };
    this.apply((format) => patchFormat(format, value));
  }

  private stepDecimals(step: number): void {
    this.apply(decimalsChange(this.format, step, this.host.shownDecimals?.()));
  }

  private setScale(step: number): void {
    const sample = this.host.getValue?.();
    if (!this.scaleTrigger.disabled)
      this.apply(unitChange(this.format, (format) => setScaleAutoDecimals(format, step, sample)));
  }

  private toggleToken(kind: FormatTokenKind): boolean {
    const { tokens } = this.host;
    if (!tokens?.applies(kind)) return false;
    tokens.toggle(kind);
    this.sync();
    return true;
  }

  private affixInput(affix: "prefix" | "suffix", name: string, placeholder: string): HTMLInputElement {
    const input = element("input", "pv-fmt-input");
    input.type = "text";
    input.placeholder = placeholder;
    input.spellcheck = false;
    input.addEventListener("input", () => {
      autosize(input);
      this.typing ??= this.host.beginStep?.();
      const text = input.value || undefined;
      const change = unitChange(this.format, (format) => patchFormat(format, { [affix]: text }));
      this.format = change(this.format);
      this.host.setFormat(this.format, change);
    });
    input.addEventListener("blur", () => this.endTyping());
    input.addEventListener("keydown", (event) => {
      event.stopPropagation();
      if (event.key !== "Enter" || event.isComposing) return;
      event.preventDefault();
      this.endTyping();
      this.host.onSubmit?.();
    });
    return named(input, name, `format.${affix}`);
  }

  private decimalsButton(icon: "decimalsFewer" | "decimalsMore", step: number): HTMLButtonElement {
    const button = formatButton("pv-fmt-btn pv-fmt-icon-btn", () => this.stepDecimals(step));
    button.innerHTML = iconSvg(icon, { attrs: 'width="20" height="13"' });
    return button;
  }

  private createScaleTrigger(): HTMLButtonElement {
    const chevron = element("span", "pv-fmt-scale-chevron");
    chevron.ariaHidden = "true";
    chevron.innerHTML = iconSvg("caret", { attrs: 'width="8" height="5"' });
    const trigger = formatButton(
      "pv-fmt-btn pv-fmt-scale",
      () => this.toggleScaleMenu(),
      this.scaleText,
      chevron,
    );
    trigger.ariaHasPopup = "listbox";
    trigger.ariaExpanded = "false";
    trigger.addEventListener("keydown", (event) => {
      event.stopPropagation();
      if (this.isScaleMenuOpen() || !["Enter", " ", "ArrowDown"].includes(event.key)) return;
      event.preventDefault();
      this.toggleScaleMenu();
    });
    return trigger;
  }
}

function named<Control extends HTMLElement>(control: Control, name: string, shortcutId?: string): Control {
  control.ariaLabel = name;
  bindKeyCapTip(control, name, shortcutId);
  return control;
}

function showActive(button: HTMLElement, isActive: boolean): void {
  button.classList.toggle("is-active", isActive);
  button.ariaPressed = String(isActive);
}

function showAffix(input: HTMLInputElement, text: string): void {
  // Writing the same text again would move the caret.
  if (input.value !== text) input.value = text;
  autosize(input);
}

function autosize(input: HTMLInputElement): void {
  input.style.width = `${Math.max(48, 7 * input.value.length + 24)}px`;
}

function focusField(input: HTMLInputElement): boolean {
  if (input.closest("[hidden]")) return false;
  input.focus();
  input.select();
  return true;
}
