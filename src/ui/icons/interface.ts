/*
 * Collects the general interface icons, each as a view box with markup and, for some, root
 * attributes. The bulk wrap generated line drawings through i24, and the rest are written out here
 * because they need a solid shape, a fixed line width or another grid. A drawing that names no
 * paint takes its colour and line width from the root when rendered, which is how close and gear
 * can follow a requested stroke. Hard-coding a paint in such a body would cut it off from that.
 */
import { gearOutline, type IconDef, i24, path } from "./builders";
import { LINE_ICONS } from "./lineIcons.generated";

/**
 * The disc carries no paint, so one shape serves both the outlined and the filled icon. A stroke
 * is centred on its path, so the outline's width of 2 covers radius 7 to 9 around the edge at 8.
 */
const DISC = '<circle cx="12" cy="12" r="8"/>';

/**
 * Dots and blocks that must stay solid, as in more and stop, set a fill and switch the stroke off
 * in the markup. The caret does the reverse and fixes its stroke at 1.4. The grip's dots sit 5
 * apart both ways, at x 2.5 and 7.5 and y 3, 8 and 13, which centres them in the 10 by 16 box. The
 * .01 long strokes in gateway show as dots only when the line caps are round. The crown uses an
 * inline style, which outranks presentation attributes on the same element.
 */
export const interfaceIcons = {
  close: i24(LINE_ICONS.close),
  check: i24(LINE_ICONS.check),
  checkCircle: i24(LINE_ICONS.checkCircle),
  infoCircle: i24(LINE_ICONS.infoCircle),
  warning: i24(LINE_ICONS.warning),
  ellipsis: i24(LINE_ICONS.ellipsis),
  plus: i24(LINE_ICONS.plus),
  minus: i24(LINE_ICONS.minus),
  chevronDown: i24(LINE_ICONS.chevronDown),
  chevronRight: i24(LINE_ICONS.chevronRight),
  chevronLeft: i24(LINE_ICONS.chevronLeft),
  sparkle: i24(
    '<path class="pv-i-subtle-stroke" d="M12 3.5c.7 4.9 3.6 7.8 8.5 8.5c-4.9 .7 -7.8 3.6 -8.5 8.5c-.7 -4.9 -3.6 -7.8 -8.5 -8.5c4.9 -.7 7.8 -3.6 8.5 -8.5z"/>',
    'fill="none" stroke-width="1.6" stroke-linecap="round" stroke-linejoin="round"',
  ),
  caret: {
    viewBox: "0 0 10 6",
    body: '<path d="M1.5 1.25l3.5 3.5l3.5 -3.5" stroke="currentColor" stroke-width="1.4" stroke-linecap="round" stroke-linejoin="round"/>',
    attrs: 'fill="none"',
  },
  arrowRight: i24(LINE_ICONS.arrowRight),
  arrowUp: i24(LINE_ICONS.arrowUp),
  arrowDown: i24(LINE_ICONS.arrowDown),
  search: i24(LINE_ICONS.search),
  filter: i24(LINE_ICONS.filter),
  more: i24(
    '<g fill="currentColor" stroke="none"><circle cx="5" cy="12" r="1.9"/><circle cx="12" cy="12" r="1.9"/><circle cx="19" cy="12" r="1.9"/></g>',
  ),
  grip: {
    viewBox: "0 0 10 16",
    body: [3, 8, 13]
      .map((y) => `<circle cx="2.5" cy="${y}" r="1.25"/><circle cx="7.5" cy="${y}" r="1.25"/>`)
      .join(""),
  },
  star: i24(LINE_ICONS.star),
  copy: i24(LINE_ICONS.copy),
  edit: i24(LINE_ICONS.edit),
  trash: i24(LINE_ICONS.trash),
  refresh: i24(LINE_ICONS.refresh),
  sync: i24(LINE_ICONS.sync),
  spinner: i24(LINE_ICONS.spinner),
  external: i24(LINE_ICONS.external),
  openUpRight: i24(LINE_ICONS.openUpRight),
  lock: i24(LINE_ICONS.lock),
  image: i24(LINE_ICONS.image),
  attach: i24(LINE_ICONS.attach),
  stop: i24('<rect x="5.5" y="5.5" width="13" height="13" rx="2.5" fill="currentColor" stroke="none"/>'),
  upload: i24(LINE_ICONS.upload),
  pause: i24(LINE_ICONS.pause),
  play: i24(LINE_ICONS.play),
  flask: i24(LINE_ICONS.flask),
  code: i24(LINE_ICONS.code),
  wrench: i24(LINE_ICONS.wrench),
  scan: i24(LINE_ICONS.scan),
  logOut: i24(LINE_ICONS.logOut),
  mail: i24(LINE_ICONS.mail),
  linkedin: i24(LINE_ICONS.linkedin),
  twitter: i24(LINE_ICONS.twitter),
  users: i24(LINE_ICONS.users),
  compare: i24(LINE_ICONS.compare),
  feedbackPen: i24(LINE_ICONS.feedbackPen),
  memory: i24(LINE_ICONS.memory),
  gateway: {
    viewBox: "0 0 16 16",
    body:
      '<rect x="2" y="9" width="12" height="4.5" rx="1.5"/>' +
      path(
        "M4.75 11.25v.01M7.25 11.25v.01M11.25 9v-2.5M9.25 4.75a2.75 2.75 0 0 1 4 0M7.5 3a5.25 5.25 0 0 1 7.5 0",
      ),
  },
  gear: { viewBox: "0 0 16 16", body: `${path(gearOutline(8, 5, 6.6))}<circle cx="8" cy="8" r="2"/>` },
  iconOutline: i24(DISC, 'fill="none" stroke="currentColor" stroke-width="2"'),
  iconFilled: i24(DISC, 'fill="currentColor"'),
  pipette: i24(
    '<g fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round">' +
      path("M13 7.5l-8.4 8.4a2 2 0 0 0 -.6 1.4v2.7h2.7a2 2 0 0 0 1.4 -.6l8.4 -8.4") +
      '</g><path d="M11.3 5.8l6.9 6.9M14.75 9.25l3 -3" fill="none" stroke="currentColor" stroke-width="2.4" stroke-linecap="round"/>' +
      '<path d="M14.6 7.1l2.2 -2.2a1.65 1.65 0 0 1 2.3 2.3l-2.2 2.2z" fill="currentColor" stroke="currentColor" stroke-width="1.5" stroke-linejoin="round"/>',
  ),
  crown: i24(
    path(
      "M4.1 7.3l4.1 3.3l3 -5a.95 .95 0 0 1 1.6 0l3 5l4.1 -3.3a.95 .95 0 0 1 1.5 .95l-1.7 9a1.5 1.5 0 0 1 -1.5 1.25h-12.4a1.5 1.5 0 0 1 -1.5 -1.25l-1.7 -9a.95 .95 0 0 1 1.5 -.95z",
    ),
    'style="fill:currentColor;stroke:none"',
  ),
} satisfies Record<string, IconDef>;
