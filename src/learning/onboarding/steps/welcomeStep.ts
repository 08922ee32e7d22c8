/*
 * Builds the first screen of the setup: a heading, one sentence and a Start button, with a drawing
 * of three slides on top. The drawing is one SVG string, put together when the module loads and
 * parsed again for each screen that is built. The screen stores nothing itself: Start calls
 * api.go, and the wizard stores the step and draws the next screen.
 */
import { element } from "../../../ui/element";
import { onboardingButton, stepBody, wizardFooter } from "../stepParts";
import type { OnboardingScreen, WizardApi } from "../wizardApi";

const SLIDE = `<rect class="pvs-ob-art-paper" x="120" y="22" width="240" height="135" rx="9"/>`;
const HEAD = `<rect class="is-ink" x="136" y="39" width="132" height="8" rx="4"/>
  <rect class="is-line" x="136" y="53" width="84" height="5" rx="2.5"/>
  <circle class="is-accent" cx="338" cy="44" r="6"/>`;
/**
 * x, y and height of each bar. The first and last stand on the base line at 141, as 105 + 36 and
 * 72 + 69 show. Those between float from where their neighbour ended: 91 + 14 = 105, the top of
 * the first bar.
 */
const STEPS = [
  [136, 105, 36],
  [172, 91, 14],
  [208, 79, 12],
  [244, 79, 9],
  [280, 72, 16],
  [316, 72, 69],
];

/** Three slides of one look, fanned out. */
const DRAWING = `<svg class="pvs-ob-art" viewBox="0 0 480 186" aria-hidden="true">
  <g class="is-left">${SLIDE}${HEAD}
    <circle class="pvs-ob-art-ring" cx="170" cy="107" r="25"/>
    <circle class="pvs-ob-art-ring is-share" cx="170" cy="107" r="25" pathLength="100" transform="rotate(-90 170 107)"/>
  </g>
  <g class="is-right">${SLIDE}${HEAD}
    <path class="pvs-ob-art-trend" d="M230 132L258 118L280 124L306 98L322 104L342 78"/>
    <rect class="is-line" x="136" y="141" width="208" height="1.5"/>
  </g>
  <g>${SLIDE}${HEAD}
    ${STEPS.map(([x, y, height], i) => {
      const look = i === 0 || i === STEPS.length - 1 ? "is-ink" : i === 3 ? "is-soft" : "is-accent";
      return `<rect class="pvs-ob-art-bar ${look}" style="--i:${i}" x="${x}" y="${y}" width="28" height="${height}" rx="2"/>`;
    }).join("")}
    <rect class="is-line" x="136" y="141" width="208" height="1.5"/>
  </g>
</svg>`;

export function welcomeStep(api: WizardApi): OnboardingScreen {
  const lead = element(
    "p",
    "",
    "Connect your agent, describe your company and teach Plovinta how your decks look.",
  );
  const el = stepBody(
    "Set up Plovinta Studio",
    [lead],
    wizardFooter(onboardingButton("Start", "primary", () => api.go("agent"))),
  );
  el.classList.add("pvs-ob-welcome");
  // The string is parsed as markup, so it has to stay free of text from users. DRAWING is made of
  // constants only.
  el.insertAdjacentHTML("afterbegin", DRAWING);
  return { el };
}
