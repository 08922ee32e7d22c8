import {
  BRAND,
  brandLine,
  circle,
  fourPointStar,
  gearOutline,
  type IconDef,
  i24,
  path,
  rect,
  SUBTLE,
  subtleLine,
  textLine,
} from "./builders";
import { LINE_ICONS } from "./lineIcons.generated";

/** The menu and the settings navigation. */
export const menuTiles = {
  charts: i24(
    rect(3, 12, 4.5, 9, 1.4, SUBTLE) +
      rect(9.75, 3, 4.5, 18, 1.4, BRAND) +
      rect(16.5, 8.25, 4.5, 12.75, 1.4, SUBTLE),
  ),
  templates: i24(
    rect(3, 3, 18, 6, 1.4, BRAND) +
      rect(3, 11.25, 7.5, 9.75, 1.4, SUBTLE) +
      rect(12.75, 11.25, 8.25, 9.75, 1.4, SUBTLE),
  ),
  savedCharts: i24(
    rect(3, 9.75, 4.5, 11.25, 1.4, SUBTLE) +
      rect(9.75, 14.25, 4.5, 6.75, 1.4, SUBTLE) +
      rect(16.5, 16.5, 4.5, 4.5, 1.4, SUBTLE) +
      path(
        "M13 3h6.5a1.5 1.5 0 0 1 1.5 1.5v8.3a.9 .9 0 0 1 -1.45 .7l-3.3 -2.6l-3.3 2.6a.9 .9 0 0 1 -1.45 -.7v-8.3a1.5 1.5 0 0 1 1.5 -1.5z",
        BRAND,
      ),
  ),
  commandPalette: i24(rect(3, 4, 18, 16, 3, SUBTLE) + brandLine("M7.25 9l3 3l-3 3M12.75 15.25h4", 2.25)),
  keyboard: i24(
    rect(2.25, 5.25, 19.5, 13.5, 3, SUBTLE) +
      [6.5, 12, 17.5].map((x) => circle(x, 9.75, 1.5, BRAND)).join("") +
      rect(6, 13.25, 12, 2.5, 1.25, BRAND),
  ),
  icons: i24(
    rect(3, 3, 8, 8, 1.4, SUBTLE) +
      circle(17, 17, 4, SUBTLE) +
      path(
        "M3.9 20.75l2.6 -5.6a.55 .55 0 0 1 1 0l2.6 5.6a.7 .7 0 0 1 -.65 1h-4.9a.7 .7 0 0 1 -.65 -1z",
        SUBTLE,
      ) +
      path(fourPointStar(17, 7, 5.25), BRAND),
  ),
  checks: i24(
    rect(4, 4, 16, 17, 2.4, SUBTLE) +
      '<rect class="pv-i-muted" x="8.5" y="2.25" width="7" height="4.5" rx="1.4" stroke="none"/>' +
      brandLine("M8.25 13.5l2.75 2.75l5 -5.25", 2.5),
  ),
  feedback: i24(
    path(
      "M6 3h12a3 3 0 0 1 3 3v8a3 3 0 0 1 -3 3h-5l-4.4 3.8a.9 .9 0 0 1 -1.5 -.7v-3.1h-1.1a3 3 0 0 1 -3 -3v-8a3 3 0 0 1 3 -3z",
      SUBTLE,
    ) +
      textLine(6.75, 6.75, 10.5, BRAND) +
      textLine(6.75, 11, 6.75, BRAND),
  ),
  tools: i24(LINE_ICONS.tools),
  gift: i24(
    rect(4.25, 12.75, 15.5, 8.25, 1.8, SUBTLE) +
      rect(2.75, 7.5, 18.5, 4, 1.4, SUBTLE) +
      rect(10.75, 7.5, 2.5, 13.5, 0, BRAND) +
      brandLine(
        "M12 7c-1 -2.6 -2.3 -3.9 -3.9 -3.9a1.9 1.9 0 0 0 -1.9 1.95c0 1.2 .9 1.95 1.9 1.95zM12 7c1 -2.6 2.3 -3.9 3.9 -3.9a1.9 1.9 0 0 1 1.9 1.95c0 1.2 -.9 1.95 -1.9 1.95z",
        2,
      ),
  ),
  tour: i24(
    subtleLine("M6 20h8.5a3.25 3.25 0 0 0 0 -6.5h-4", 2.5) +
      circle(5, 20, 2.25, SUBTLE) +
      path(
        "M15.5 2.25a5.25 5.25 0 0 1 5.25 5.25c0 2.6 -2.1 4.9 -4.6 7a1 1 0 0 1 -1.3 0c-2.5 -2.1 -4.6 -4.4 -4.6 -7a5.25 5.25 0 0 1 5.25 -5.25zM15.5 5.6a1.9 1.9 0 1 0 0 3.8a1.9 1.9 0 0 0 0 -3.8z",
        BRAND,
      ),
  ),
  gearTwoTone: i24(
    `<path class="pv-i-subtle-stroke" d="${gearOutline(12, 7, 9)}" fill="none" stroke-width="1.5" stroke-linejoin="round"/>` +
      path(gearOutline(12, 7, 9), SUBTLE) +
      circle(12, 12, 3.25, BRAND),
  ),
  profile: i24(
    path(
      "M12 13.25a8 8 0 0 1 8 7.25a1.25 1.25 0 0 1 -1.25 1.25h-13.5a1.25 1.25 0 0 1 -1.25 -1.25a8 8 0 0 1 8 -7.25z",
      SUBTLE,
    ) + circle(12, 7, 4.5, BRAND),
  ),
  privacy: i24(
    path(
      "M11.4 2.45a1.5 1.5 0 0 1 1.2 0l6.75 2.9a1.5 1.5 0 0 1 .9 1.4v4.75c0 4.6 -2.9 8.1 -7.7 10.1a1.5 1.5 0 0 1 -1.1 0c-4.8 -2 -7.7 -5.5 -7.7 -10.1v-4.75a1.5 1.5 0 0 1 .9 -1.4z",
      SUBTLE,
    ) + brandLine("M8.5 12l2.6 2.6l4.65 -4.85", 2.5),
  ),
  appearance: i24(path("M12 3a9 9 0 0 1 0 18z", BRAND) + path("M12 3a9 9 0 0 0 0 18z", SUBTLE)),
  themeColors: i24(
    circle(12, 7.5, 4.5, BRAND) + circle(7, 16.25, 4.5, SUBTLE) + circle(17, 16.25, 4.5, SUBTLE),
  ),
  chartDefaults: i24(
    subtleLine("M4.25 6.5h15.5M4.25 12h15.5M4.25 17.5h15.5", 2.5) +
      circle(15.5, 6.5, 2.75, BRAND) +
      circle(8, 12, 2.75, BRAND) +
      circle(13.5, 17.5, 2.75, BRAND),
  ),
  mcp: i24(
    subtleLine("M5.5 5.5l6.5 6.5M18.5 5.5l-6.5 6.5v7", 2.5) +
      circle(5.25, 5.25, 3, SUBTLE) +
      circle(18.75, 5.25, 3, SUBTLE) +
      circle(12, 19, 3, SUBTLE) +
      circle(12, 12, 3.75, BRAND),
  ),
} satisfies Record<string, IconDef>;
