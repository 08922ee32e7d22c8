// Elements that the wizard's steps share.
import { styleStore } from "../../deck/storage/styleStore";
import { styleName } from "../../deck/style/styleName";
import type { Style } from "../../deck/style/styleSchema";
import { createButton } from "../../ui/controls/button";
import { element } from "../../ui/element";
import { plainButton } from "../widgets/controls";
import type { WizardApi } from "./wizardApi";

export function onboardingButton(label: string, variant: "primary" | "plain" | "ghost", onClick: () => void) {
  const className = `pvs-ob-btn pvs-ob-btn--${variant}`;
  return createButton({ label, onClick, className, variant: variant === "plain" ? "secondary" : variant });
}

/** A step's title, content and footer. */
export function stepBody(title: string, content: HTMLElement[], footer: HTMLElement): HTMLElement {
  const body = element("div", "pvs-ob-body", element("h2", "", title), ...content, footer);
  body.tabIndex = -1;
  return body;
}

export function wizardFooter(...controls: HTMLElement[]): HTMLElement {
  return element("footer", "pvs-ob-foot", ...controls);
}

export function footerSpacer(): HTMLElement {
  return element("span", "pvs-ob-spacer");
}

/** "Back" on the left and the step's own buttons on the right. */
export function stepFooter(onBack: () => void, ...buttons: HTMLElement[]): HTMLElement {
  return wizardFooter(onboardingButton("Back", "plain", onBack), footerSpacer(), ...buttons);
}

export function choiceChip(label: string, on: boolean, onClick: () => void): HTMLButtonElement {
  const chip = plainButton(on ? "pvs-chip pvs-ob-chip is-on" : "pvs-chip pvs-ob-chip", onClick, label);
  chip.ariaPressed = String(on);
  return chip;
}

/** Replaces a row of chips or tabs; the focus stays at its place in the row. */
export function redrawRow(row: HTMLElement, controls: HTMLElement[]): void {
  const focused = [...row.children].findIndex((control) => control.contains(document.activeElement));
  row.replaceChildren(...controls);
  controls[focused]?.focus();
}

export function styleTabs(
  styles: readonly Style[],
  picked: number,
  onPick: (index: number) => void,
): HTMLElement[] {
  return styles.map((style, index) => {
    const tab = plainButton(
      index === picked ? "pvs-ob-tab is-on" : "pvs-ob-tab",
      () => onPick(index),
      styleName(style),
    );
    tab.ariaPressed = String(index === picked);
    tab.dataset.style = style.id;
    return tab;
  });
}

/** The styles being set up, without those that were deleted, and the index of the one to show first. */
export async function loadSetupStyles(api: WizardApi): Promise<{ styles: Style[]; picked: number }> {
  const all = await styleStore().all();
  const styles = api.state().styleIds.flatMap((id) => all.filter((style) => style.id === id));
  return { styles, picked: Math.max(0, Math.min(api.state().picked, styles.length - 1)) };
}
