/** The layers of the interface from bottom to top. Style sheets take their `z-index` from here. */
export const Z_INDEX = {
  /** Over its siblings, inside one widget. */
  raised: 1,
  /** Review notes on a slide. */
  note: 8,
  /** Editors that lie on a slide. */
  editor: 12,
  /** Tools that float over the board. */
  tools: 20,
  /** The format bar of a selection. */
  formatBar: 25,
  /** The window's own bars. */
  chrome: 30,
  /** Side panels. */
  panel: 40,
  /** Covers the whole editor. */
  cover: 60,
  menu: 80,
  timelineMenu: 90,
  popover: 100,
  sheet: 200,
  /** The floating chat, over all content of the page that holds it. */
  floatingChat: 2147483000,
  /** The datasheet and the cards of a spreadsheet link, under the popups that they open. */
  floating: 2147483646,
  /** Dialogs, popups, tips and toasts, over whatever page holds them. */
  top: 2147483647,
} as const;
