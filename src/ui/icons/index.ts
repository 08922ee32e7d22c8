export type { IconDef } from "./builders";
export { decodeSvgDataUrl } from "./decodeSvg";
export { ICON_NAMES, ICONS, type IconName } from "./registry";
export {
  ensureStyles,
  type IconDataUrlOptions,
  type IconElementOptions,
  type IconOptions,
  iconDataUrl,
  iconElement,
  iconSvg,
  injectIconStyles,
  inlineLayers,
  LAYER_COLORS,
} from "./render";
