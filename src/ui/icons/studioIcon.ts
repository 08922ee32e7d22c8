/*
 * Wraps an icon's markup in a sized span, either as text or as an element parsed from that same
 * text.
 */
import { type IconName, iconSvg } from "./";
import { injectStudioIconStyles } from "./studioIconStyles";

/** Width and height in px. */
export type StudioIconSize = 12 | 14 | 16 | 18 | 22;

/** An interface icon as the Studio's widgets show it. */
export function studioIconHtml(name: IconName, size: StudioIconSize = 18, className = ""): string {
  injectStudioIconStyles();
  // By default this gives "pvs-ic pvs-ic--18"; trim drops the space an empty className leaves.
  const classes = `pvs-ic pvs-ic--${size} ${className}`.trim();
  return `<span class="${classes}" aria-hidden="true">${iconSvg(name)}</span>`;
}

export function studioIcon(name: IconName, size?: StudioIconSize, className?: string): HTMLElement {
  const holder = document.createElement("div");
  holder.innerHTML = studioIconHtml(name, size, className);
  return holder.firstElementChild as HTMLElement;
}
