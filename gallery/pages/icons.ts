import { ICON_NAMES, ICONS, iconSvg } from "../../src/ui/icons";

// Icons without paint of their own are shown as their callers show them: as lines in the text colour.
const PAINTED = /currentColor|pv-i-|#fff|#fbbc04/;
const FILLED = ["plovintaMark", "grip"];

/** Every interface icon at toolbar size and three times as large. `?zoom=1` leaves out the names. */
export function show(host: HTMLElement): void {
  host.innerHTML = `<style>
    #host { display: grid; grid-template-columns: repeat(auto-fill, minmax(112px, 1fr)); gap: 18px 8px; }
    figure { margin: 0; display: grid; justify-items: center; gap: 6px; color: var(--pv-foreground); }
    figure > div { display: flex; align-items: center; gap: 10px; height: 48px; }
    figure.dark > div { background: #2563eb; border-radius: 8px; padding: 0 8px; }
    figcaption { font-size: 10px; color: var(--pv-muted-foreground); }
  </style>`;
  for (const name of ICON_NAMES) {
    const { viewBox, body, attrs = "" } = ICONS.get(name)!;
    const [, , width, height] = viewBox.split(" ").map(Number);
    const isUnpainted = !PAINTED.test(body + attrs) && !FILLED.includes(name);
    const draw = (heightPx: number) =>
      iconSvg(name, {
        stroke: isUnpainted ? (width === 16 ? 1.5 : 2) : undefined,
        attrs: `width="${(heightPx * width!) / height!}" height="${heightPx}"`,
      });
    const figure = host.appendChild(document.createElement("figure"));
    figure.className = name === "google" || name === "rotateHandle" ? "dark" : "";
    figure.innerHTML = `<div>${draw(16)}${draw(48)}</div><figcaption>${name}</figcaption>`;
  }
}
