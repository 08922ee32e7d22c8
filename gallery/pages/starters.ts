/*
 * Fills the host with a grid of figures, one for each entry of chartStarters. A caption takes the
 * icon, the label and, if there is one, the badge; below it, chartFigure draws the model that the
 * entry's build returns.
 */
import { chartStarters } from "../../src/kernel/factory/chartStarters";
import { iconSvg } from "../../src/ui/icons";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { chartFigure } from "../chartFigure";

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { display: grid; grid-template-columns: repeat(3, 420px); gap: 16px; padding: 24px; }
figure { margin: 0; padding: 16px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
figcaption { display: flex; align-items: center; gap: 8px; margin-bottom: 12px; font-weight: 600; }
figcaption svg { width: 24px; height: 24px; }
figcaption small { color: #2563eb; }
`;

/** The charts that are inserted when a user adds a new one. */
export function show(host: HTMLElement) {
  injectStyle("gallery-starters", CSS);
  for (const { label, icon, badge, build } of chartStarters) {
    const figure = host.appendChild(document.createElement("figure"));
    const caption = figure.appendChild(document.createElement("figcaption"));
    // The icon has to come first: setting innerHTML later would wipe out the label and the badge.
    caption.innerHTML = iconSvg(icon);
    caption.append(label);
    if (badge) caption.appendChild(document.createElement("small")).textContent = badge;
    chartFigure(figure, { width: 388, height: 260 })(build());
  }
}
