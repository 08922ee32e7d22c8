import { injectStyle } from "../style/injectStyle";
import { ICONS, type IconName } from "./registry";

export interface IconOptions {
  /** Sets width and height; without it the caller's style rules size the icon. */
  size?: number | string;
  className?: string;
  /** Paints an unpainted line icon in the text colour at this line width. */
  stroke?: number;
  /** More attributes for the root, written as given. */
  attrs?: string;
  /** Announces the icon with this text; without it the icon is hidden from assistive technology. */
  label?: string;
  /** Fixed colours in place of classes, for markup that stands alone. */
  inline?: { accent?: string };
}

export interface IconElementOptions extends IconOptions {
  doc?: Document;
}

export interface IconDataUrlOptions extends Omit<IconOptions, "inline"> {
  accent?: string;
}

/** Layer colours of standalone markup. On screen the layers follow the icon tokens instead. */
export const LAYER_COLORS = { muted: "#94a3b8", subtle: "#cbd5e1", brand: "#2563eb" } as const;

const ICON_CSS = `
.pv-i-muted { fill: var(--pv-icon-muted); }
.pv-i-muted-stroke { stroke: var(--pv-icon-muted); }
.pv-i-subtle { fill: var(--pv-icon-subtle); stroke: none; }
.pv-i-subtle-stroke { stroke: var(--pv-icon-subtle); }
.pv-i-brand { fill: var(--pv-icon-brand); stroke: none; }
.pv-i-brand-stroke { stroke: var(--pv-icon-brand); }
svg.pv-i-two-tone { color: var(--pv-icon-accent, currentColor); }
`;

/** The icon as SVG markup; an empty text for a name that is not in the registry. */
export function iconSvg(name: IconName, options: IconOptions = {}): string {
  const icon = ICONS.get(name);
  if (!icon) return "";
  const { size, className, stroke, attrs, label, inline } = options;
  if (!inline) ensureStyles();
  const isTwoTone = !inline && icon.body.includes("pv-i-muted");
  const classes = [className, isTwoTone && "pv-i-two-tone"].filter(Boolean).join(" ");
  const root = [
    inline && 'xmlns="http://www.w3.org/2000/svg"',
    `viewBox="${icon.viewBox}"`,
    size && `width="${size}" height="${size}"`,
    classes && `class="${classes}"`,
    icon.attrs,
    stroke &&
      `fill="none" stroke="currentColor" stroke-width="${stroke}" stroke-linecap="round" stroke-linejoin="round"`,
    attrs,
    label ? `role="img" aria-label="${label}"` : 'aria-hidden="true"',
  ]
    .filter(Boolean)
    .join(" ");
  if (!inline) return `<svg ${root}>${icon.body}</svg>`;
  return `<svg ${withAccent(root, inline.accent)}>${inlineLayers(icon.body, inline.accent)}</svg>`;
}

/** The icon as an unattached element of `doc`; null for a name that is not in the registry. */
export function iconElement(name: IconName, options: IconElementOptions = {}): SVGSVGElement | null {
  const { doc = document, ...rest } = options;
  if (doc !== document) injectIconStyles(doc);
  const holder = doc.createElement("div");
  holder.innerHTML = iconSvg(name, rest);
  return holder.firstElementChild as SVGSVGElement | null;
}

/** The icon as a self-contained URL, for style sheets and images. */
export function iconDataUrl(name: IconName, { accent, ...options }: IconDataUrlOptions): string {
  return `data:image/svg+xml,${encodeURIComponent(iconSvg(name, { ...options, inline: { accent } }))}`;
}

/** Turns the layer classes of a body into fixed colours and, given an accent, its current colour too. */
export function inlineLayers(body: string, accent?: string): string {
  const { muted, subtle, brand } = LAYER_COLORS;
  const colored = body
    .replaceAll('class="pv-i-muted-stroke"', `stroke="${muted}"`)
    .replaceAll('class="pv-i-subtle-stroke"', `stroke="${subtle}"`)
    .replaceAll('class="pv-i-brand-stroke"', `stroke="${brand}"`)
    .replaceAll('class="pv-i-muted"', `fill="${muted}"`)
    .replaceAll('class="pv-i-subtle"', `fill="${subtle}" stroke="none"`)
    .replaceAll('class="pv-i-brand"', `fill="${brand}" stroke="none"`)
    .replaceAll(' pv-i-muted"', `" fill="${muted}"`);
  return withAccent(colored, accent);
}

function withAccent(markup: string, accent: string | undefined): string {
  return accent ? markup.replaceAll("currentColor", () => accent) : markup;
}

/** Adds the layer colours to a document; needed once where icon markup is placed by hand. */
export function injectIconStyles(doc?: Document): void {
  injectStyle("pv-icon-styles", ICON_CSS, doc);
}

let stylesEnsured = false;

/** Adds the layer colours to the page's own document, if there is one. */
export function ensureStyles(): void {
  if (stylesEnsured || typeof document === "undefined") return;
  stylesEnsured = true;
  injectIconStyles();
}
