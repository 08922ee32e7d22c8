/*
 * Ends the wizard: the user picks a default style and starts with a blank slide or a built deck.
 * Both buttons lead to finish, which makes the style active, marks the setup as done and leaves
 * the wizard before the deck is started.
 */
import { styleStore } from "../../../deck/storage/styleStore";
import { styleName } from "../../../deck/style/styleName";
import type { Style } from "../../../deck/style/styleSchema";
import { element } from "../../../ui/element";
import { studioIcon } from "../../../ui/icons/studioIcon";
import { choiceChip, loadSetupStyles, onboardingButton, redrawRow, stepBody, stepFooter } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";

export function finishStep(api: WizardApi): OnboardingScreen {
  let chosen: Style | undefined;
  const chips = element("div", "pvs-chips");
  const choice = element("div", "pvs-fld", element("span", "", "Default style"), chips);
  choice.hidden = true;
  const blank = onboardingButton("Blank slide", "plain", () => finish(api.deps.newDeckInStyle));
  const buildLabel = element("span", "", "Build a deck");
  const build = onboardingButton("", "primary", () => finish(() => api.deps.buildDeck()));
  build.append(buildLabel);

  function choose(styles: readonly Style[], index: number) {
    chosen = styles.at(index);
    // With fewer than two styles there is nothing to choose, so the chips stay hidden.
    choice.hidden = styles.length < 2;
    redrawRow(
      chips,
      styles.map((style, i) => choiceChip(styleName(style), i === index, () => choose(styles, i))),
    );
    if (chosen) buildLabel.textContent = `Build a deck in ${styleName(chosen)}`;
  }

  // If the store no longer has the chosen style, or none was loaded, the setup still ends, but no
  // deck is started.
  function finish(startDeck: (style: Style) => void) {
    // An analysis may have continued since the step was built.
    const style = styleStore().peek(chosen?.id);
    if (style) styleStore().setActive(style.id);
    api.patch({ status: "done" });
    api.deps.exit();
    if (style) startDeck(style);
  }

  void loadSetupStyles(api).then(({ styles, picked }) => choose(styles, picked));
  const el = stepBody(
    "All set",
    [choice],
    stepFooter(() => api.go("review"), blank, build),
  );
  el.classList.add("pvs-ob-finish");
  el.prepend(element("span", "pvs-ob-done", studioIcon("check", 22)));
  return { el };
}
