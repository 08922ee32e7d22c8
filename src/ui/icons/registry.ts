/*
 * Merges the sets of drawings into one registry and derives from it the name type, the lookup map
 * and the ordered name list.
 */
import { arrangeIcons } from "./arrange";
import { brandIcons } from "./brand";
import type { IconDef } from "./builders";
import { annotationIcons, axisIcons, orientationIcons, seriesIcons } from "./chartToolbar";
import { chartTypeTiles } from "./chartTypes";
import { formatBarIcons, paletteTiles } from "./formatBar";
import { formatGlyphs } from "./formatGlyphs";
import { interfaceIcons } from "./interface";
import { planningIcons } from "./planning";
import { studioIcons } from "./studio";
import { tableIcons } from "./tables";
import { menuTiles } from "./tiles";

/**
 * If two sets share a key, the later drawing wins but keeps the earlier position.
 */
const DRAWINGS = {
  ...brandIcons,
  ...interfaceIcons,
  ...formatGlyphs,
  ...menuTiles,
  ...chartTypeTiles,
  ...axisIcons,
  ...annotationIcons,
  ...seriesIcons,
  ...orientationIcons,
  ...planningIcons,
  ...arrangeIcons,
  ...tableIcons,
  ...studioIcons,
  ...formatBarIcons,
  ...paletteTiles,
} satisfies Record<string, IconDef>;

/**
 * satisfies checks the drawings without widening the keys, so this stays a union of literal names.
 */
export type IconName = keyof typeof DRAWINGS;

/**
 * Accepts any string and gives undefined for an unknown name.
 */
export const ICONS: ReadonlyMap<string, IconDef> = new Map(Object.entries(DRAWINGS));

export const ICON_NAMES = Object.keys(DRAWINGS) as IconName[];
