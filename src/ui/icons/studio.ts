import {
  accentLine,
  accentShape,
  circle,
  fourPointStar,
  gearOutline,
  type IconDef,
  i24,
  mutedLine,
  mutedShape,
  path,
  rect,
  textLine,
  two,
} from "./builders";
import { LINE_ICONS } from "./lineIcons.generated";

/** The Studio's tools and navigation. */
export const studioIcons = {
  pointer: i24(
    two(
      path(
        "M5.25 3h9a2.25 2.25 0 0 1 2.25 2.25v2.9l-7.1 -2.3a2.8 2.8 0 0 0 -3.55 3.55l2.3 7.1h-2.9a2.25 2.25 0 0 1 -2.25 -2.25v-9a2.25 2.25 0 0 1 2.25 -2.25z",
      ),
      accentShape("M9.25 9.25l11.25 3.6l-4.9 2.75l-2.75 4.9z", 1.75),
    ),
  ),
  text: i24(
    two(
      mutedLine(
        "M4 7v-1.5a1.5 1.5 0 0 1 1.5 -1.5h1.5M17 4h1.5a1.5 1.5 0 0 1 1.5 1.5v1.5M20 17v1.5a1.5 1.5 0 0 1 -1.5 1.5h-1.5M7 20h-1.5a1.5 1.5 0 0 1 -1.5 -1.5v-1.5",
        2,
      ),
      accentLine("M8.25 8.5h7.5M12 8.5v7.5"),
    ),
  ),
  rectangle: i24(two(rect(4.5, 6, 15, 12, 1.4), circle(4.75, 6.25, 2.5) + circle(19.25, 17.75, 2.5))),
  oval: i24(
    two(
      '<ellipse cx="12" cy="12" rx="8.25" ry="6.75"/>',
      circle(4.75, 6.25, 2.5) + circle(19.25, 17.75, 2.5),
    ),
  ),
  line: i24(two(mutedLine("M6.5 17.5l11 -11", 2.5), circle(5.5, 18.5, 2.5) + circle(18.5, 5.5, 2.5))),
  shapes: i24(
    two(rect(3, 12.75, 8.25, 8.25, 1.8) + mutedShape("M12 3.75l3.75 6h-7.5z", 1.5), circle(17, 17, 4.25)),
  ),
  chart: i24(two(rect(3, 12, 4.5, 9) + rect(9.75, 7.5, 4.5, 13.5), rect(16.5, 3, 4.5, 18))),
  components: i24(
    two(
      rect(3, 3, 8.25, 8.25, 1.8) + rect(3, 12.75, 8.25, 8.25, 1.8) + rect(12.75, 12.75, 8.25, 8.25, 1.8),
      path(
        "M15.9 2.5a1.4 1.4 0 0 1 2 0l3.6 3.6a1.4 1.4 0 0 1 0 2l-3.6 3.6a1.4 1.4 0 0 1 -2 0l-3.6 -3.6a1.4 1.4 0 0 1 0 -2z",
      ),
    ),
  ),
  layouts: i24(two(rect(3, 3, 18, 5.25) + rect(3, 9.75, 6.75, 11.25), rect(11.25, 9.75, 9.75, 11.25))),
  sticker: i24(
    two(
      path(
        "M5.25 3h13.5a2.25 2.25 0 0 1 2.25 2.25v9h-4.5a2.25 2.25 0 0 0 -2.25 2.25v4.5h-9a2.25 2.25 0 0 1 -2.25 -2.25v-13.5a2.25 2.25 0 0 1 2.25 -2.25z",
      ),
      path("M15.75 16.5a.75 .75 0 0 1 .75 -.75h3.8a.7 .7 0 0 1 .5 1.2l-3.85 3.85a.7 .7 0 0 1 -1.2 -.5z") +
        textLine(6.5, 7, 11) +
        textLine(6.5, 11.5, 6),
    ),
  ),
  undo: i24(
    two(mutedLine("M7 8.75h7.75a5 5 0 0 1 0 10h-5.25", 2.5), accentLine("M8.25 4.5l-4.25 4.25l4.25 4.25")),
  ),
  redo: i24(
    two(mutedLine("M17 8.75h-7.75a5 5 0 0 0 0 10h5.25", 2.5), accentLine("M15.75 4.5l4.25 4.25l-4.25 4.25")),
  ),
  spark: i24(
    two(
      path(fourPointStar(18.25, 5.75, 3.75)) + path(fourPointStar(18.5, 18.75, 3)),
      path(fourPointStar(9.5, 12, 7.75)),
    ),
  ),
  layers: i24(
    two(
      mutedLine("M4 12.25l8 4l8 -4M4 16.5l8 4l8 -4", 2),
      accentShape("M12 3.75l7.5 3.75l-7.5 3.75l-7.5 -3.75z", 1.75),
    ),
  ),
  agent: i24(
    two(
      '<path fill-rule="evenodd" d="M6.25 7.5h11.5a3.25 3.25 0 0 1 3.25 3.25v6.5a3.25 3.25 0 0 1 -3.25 3.25h-11.5a3.25 3.25 0 0 1 -3.25 -3.25v-6.5a3.25 3.25 0 0 1 3.25 -3.25zM6.5 10a1 1 0 0 0 -1 1v6a1 1 0 0 0 1 1h11a1 1 0 0 0 1 -1v-6a1 1 0 0 0 -1 -1z"/>' +
        rect(10.9, 4.5, 2.2, 4, 0),
      circle(12, 3.9, 1.9) + circle(8.9, 14, 1.6) + circle(15.1, 14, 1.6),
    ),
  ),
  settings: i24(two(mutedShape(gearOutline(12, 7, 9)), circle(12, 12, 3.25))),
  account: i24(
    two(
      path(
        "M12 13.25a8 8 0 0 1 8 7.25a1.25 1.25 0 0 1 -1.25 1.25h-13.5a1.25 1.25 0 0 1 -1.25 -1.25a8 8 0 0 1 8 -7.25z",
      ),
      circle(12, 7, 4.5),
    ),
  ),
  palette: i24(
    two(
      path(
        "M12 3a9 9 0 0 0 0 18c1.5 0 2.3 -.9 2.3 -2.1c0 -1.4 -1.05 -1.75 -1.05 -2.9c0 -1 .8 -1.75 1.9 -1.75h2.1a3.75 3.75 0 0 0 3.75 -3.75c0 -4.2 -4 -7.5 -9 -7.5z",
      ),
      circle(7.25, 12.25, 1.75) + circle(10, 7.5, 1.75) + circle(15.4, 7.9, 1.75),
    ),
  ),
  power: i24(two(mutedLine("M7.25 6.75a7.5 7.5 0 1 0 9.5 0", 2.5), accentLine("M12 3.75v7.5"))),
  building: i24(
    two(
      path(
        "M6 3h7.5a1.5 1.5 0 0 1 1.5 1.5v16.5h-10.5v-16.5a1.5 1.5 0 0 1 1.5 -1.5zM16.25 9h2a1.5 1.5 0 0 1 1.5 1.5v10.5h-3.5z",
      ),
      rect(7, 6, 2, 2.25, 0.6) +
        rect(10.5, 6, 2, 2.25, 0.6) +
        rect(7, 10.25, 2, 2.25, 0.6) +
        rect(10.5, 10.25, 2, 2.25, 0.6) +
        path("M9.75 15a1.75 1.75 0 0 1 1.75 1.75v4.25h-3.5v-4.25a1.75 1.75 0 0 1 1.75 -1.75z"),
    ),
  ),
  card: i24(
    two(
      path(
        "M2.25 12h19.5v5.25a2.25 2.25 0 0 1 -2.25 2.25h-15a2.25 2.25 0 0 1 -2.25 -2.25zM4.5 4.5h15a2.25 2.25 0 0 1 2.25 2.25h-19.5a2.25 2.25 0 0 1 2.25 -2.25z",
      ),
      path("M2.25 7.75h19.5v3.25h-19.5z") + textLine(5, 14.5, 5),
    ),
  ),
  cloud: i24(
    two(
      path("M7 19.5a5 5 0 0 1 -.9 -9.9a6.25 6.25 0 0 1 12 -.6a5.3 5.3 0 0 1 -.85 10.5z"),
      accentLine("M12 16.75v-5.5M9.4 13.25l2.6 -2.5l2.6 2.5", 2.25),
    ),
  ),
  signOut: i24(
    two(
      mutedLine("M10.5 4.25h-4a2.25 2.25 0 0 0 -2.25 2.25v11a2.25 2.25 0 0 0 2.25 2.25h4", 2.5),
      accentLine("M10 12h9.5M15.75 7.75l4.25 4.25l-4.25 4.25"),
    ),
  ),
  home: i24(
    two(
      path("M5 12.9l7 -5.8l7 5.8v5.85a2.25 2.25 0 0 1 -2.25 2.25h-9.5a2.25 2.25 0 0 1 -2.25 -2.25z"),
      accentLine("M3.5 11l7.4 -6.3a1.7 1.7 0 0 1 2.2 0l7.4 6.3"),
    ),
  ),
  folder: i24(
    two(
      path(
        "M5.25 4h3.6a2.25 2.25 0 0 1 1.6 .65l1.6 1.6h6.7a2.25 2.25 0 0 1 2.25 2.25h-18v-2.25a2.25 2.25 0 0 1 2.25 -2.25z",
      ),
      path("M3 10h18v7.75a2.25 2.25 0 0 1 -2.25 2.25h-13.5a2.25 2.25 0 0 1 -2.25 -2.25z"),
    ),
  ),

  grid: i24(LINE_ICONS.grid),
  slide: i24(
    path("M5 5h14a2 2 0 0 1 2 2v10a2 2 0 0 1 -2 2h-14a2 2 0 0 1 -2 -2v-10a2 2 0 0 1 2 -2zM7 9h6M7 13h3"),
  ),
  fit: i24(LINE_ICONS.fit),
  history: i24(LINE_ICONS.history),
  file: i24(LINE_ICONS.file),
  pdf: i24(LINE_ICONS.pdf),
  googleSlides: i24(
    path(
      "M14 3v4a1 1 0 0 0 1 1h4M17 21h-10a2 2 0 0 1 -2 -2v-14a2 2 0 0 1 2 -2h7l5 5v11a2 2 0 0 1 -2 2zM8.5 12h7v5h-7z",
    ),
  ),
  pptx: i24(LINE_ICONS.pptx),
  swap: i24(LINE_ICONS.swap),
  chat: i24(LINE_ICONS.chat),
  panelLeft: i24(LINE_ICONS.panelLeft),
} satisfies Record<string, IconDef>;
