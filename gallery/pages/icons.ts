import { ICON_NAMES, ICONS, iconSvg } from "../../src/ui/icons";

// Icons without paint of their own are shown as their callers show them: as lines in the text colour.
const PAINTED = /currentColor|pv-i-|#fff|#fbbc04/;
const FILLED = ["plovintaMark", "grip"];

/** Every interface icon at the size it has in a toolbar, and three times as large. */
export function show(host: HTMLElement): void {
  host.innerHTML = `<style>
    #host { display: grid; grid-template-columns: repeat(auto-fill, minmax(112px, 1fr)); gap: 18px 8px; }
    figure { margin: 0; display: grid; justify-items: center; gap: 6px; color: var(--pv-foreground); }
    figure > div { display: flex; align-items: center; gap: 10px; height: 48px; padding: 2px 8px; }
    figure.on-accent > div { background: var(--pv-accent); border-radius: 8px; }
    figcaption { font-size: 10px; color: var(--pv-muted-foreground); }
  </style>`;
  for (const name of ICON_NAMES) {
    const figure = host.appendChild(document.createElement("figure"));
    figure.className = name === "google" ? "on-accent" : "";
    figure.innerHTML = `<div>${draw(name, 16)}${draw(name, 48)}</div><figcaption>${name}</figcaption>`;
  }
}

/** The icon with its longer side at `sidePx`, or less where its own box is smaller. */
function draw(name: (typeof ICON_NAMES)[number], sidePx: number): string {
  const { viewBox, body, attrs = "" } = ICONS.get(name)!;
  const [, , width = 24, height = 24] = viewBox.split(" ").map(Number);
  const scale = Math.min(sidePx / 16, sidePx / Math.max(width, height));
  const isUnpainted = !PAINTED.test(body + attrs) && !FILLED.includes(name);
  return iconSvg(name, {
    stroke: isUnpainted ? width / 12 : undefined,
    attrs: `width="${width * scale}" height="${height * scale}"`,
  });
}
