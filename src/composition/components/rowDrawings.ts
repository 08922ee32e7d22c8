// The built-in components whose items are side by side.

import type { SlideElement } from "../../deck/model/schemas";
import { type Drawing, type Drawings, evenItemWidth, PER_ITEM } from "./builtinComponent";

/**
 * An entry gets its item width from `row`, so inner widths are written relative to `w`, while
 * heights are literals that must agree with the `h` passed in. With four chevrons that overlap by
 * 12, `w` is (864 + 36) / 4 = 225, and the detail below spans 10 to 201. Entries are functions of
 * the painter, so colours and text sizes follow the theme each time they are called.
 */
export const ROW_DRAWINGS = {
  "tracker-breadcrumb": (p) => ({
    ...row({ w: 450, h: 22, count: 3, gap: -8 }, (w) => [
      p.s("tab", "chevron", 0, 0, w, 22, p.tint(0.88), {
        text: "Chapter",
        textStyle: p.label(p.accentInk, 10),
      }),
    ]),
    slots: [["tab", "label", PER_ITEM]],
  }),

  "process-chevrons": (p) => ({
    ...row({ w: 864, h: 150, count: 4, gap: -12 }, (w) => [
      p.s("step", "chevron", 0, 0, w, 56, p.dark, {
        text: "Step",
        textStyle: p.label(p.inkOn(p.dark), p.body + 1),
      }),
      p.t("detail", "body", 10, 68, w - 34, 80, "One line on what happens in this step", {
        fontSize: p.body,
        valign: "top",
      }),
    ]),
    slots: [
      ["step", "title", PER_ITEM],
      ["detail", "body", PER_ITEM],
    ],
  }),

  "card-row": (p) => ({
    ...row({ w: 864, h: 200, count: 3, gap: 16 }, (w) => [
      p.s("card", "roundRect", 0, 0, w, 200, p.paper, { stroke: p.rule, strokeWidth: 1 }),
      p.s("pill", "roundRect", 16, 16, 84, 20, p.tint(0.88), {
        text: "Option",
        textStyle: p.chipLabel(10),
      }),
      p.t("lead", "body", 16, 48, w - 32, 40, "Card heading", {
        fontSize: p.body + 3,
        fontWeight: 700,
        valign: "top",
        lineHeight: 1.25,
      }),
      p.t("detail", "body", 16, 94, w - 32, 94, "What this option is and why it matters", {
        fontSize: p.body,
        color: p.muted,
        valign: "top",
      }),
    ]),
    slots: [
      ["pill", "tag", PER_ITEM],
      ["lead", "title", PER_ITEM],
      ["detail", "body", PER_ITEM],
    ],
  }),

  "kpi-tiles": (p) => ({
    ...row({ w: 588, h: 110, count: 3, gap: 16 }, (w) => [
      p.panel("tile", 0, 0, w, 110),
      p.t("figure", "body", 16, 12, w - 32, 50, "48%", {
        fontSize: 34,
        fontWeight: 700,
        color: p.accentInk,
        valign: "bottom",
        lineHeight: 1.1,
      }),
      p.t("caption", "body", 16, 68, w - 32, 34, "Share of revenue", {
        fontSize: p.body,
        color: p.muted,
        valign: "top",
      }),
    ]),
    slots: [
      ["figure", "value", PER_ITEM],
      ["caption", "label", PER_ITEM],
    ],
  }),

  "value-chips": (p) => ({
    ...row({ w: 560, h: 26, count: 5, gap: 10 }, (w) => [
      p.s("chip", "roundRect", 0, 0, w, 26, p.paper, {
        stroke: p.accent,
        strokeWidth: 1,
        text: "+12%",
        textStyle: p.chipLabel(11),
      }),
    ]),
    slots: [["chip", "value", PER_ITEM]],
  }),

  // The chip is centred in the row, with 3 above and below its 10. It has no slot, so content
  // fills only the name, which starts 6 to the right of it.
  legend: (p) => ({
    ...row({ w: 528, h: 16, count: 4, gap: 16 }, (w) => [
      p.s("chip", "rect", 0, 3, 10, 10, p.dark),
      p.t("name", "body", 16, 0, w - 16, 16, "Series", { fontSize: 11, valign: "middle" }),
    ]),
    slots: [["name", "label", PER_ITEM]],
  }),

  // The line is fixed because it also has to cross the gaps between items. Its middle, 29 + 1, is
  // that of the dots, 24 + 6, so both must move together. The date shrinks with the body size but
  // not below 11: a body of 20 gives 13, one of 12 would give 7.8 and so gets 11.
  timeline: (p) => ({
    ...row({ w: 864, h: 120, count: 4, gap: 16 }, (w) => [
      p.s("dot", "ellipse", 0, 24, 12, 12, p.accent),
      p.t("date", "body", 0, 0, w, 18, "Q1 2026", {
        fontSize: Math.max(11, 0.65 * p.body),
        fontWeight: 700,
        color: p.muted,
        valign: "middle",
      }),
      p.t("lead", "body", 0, 44, w, 20, "Milestone", {
        fontSize: p.body + 1,
        fontWeight: 700,
        valign: "top",
      }),
      p.t("detail", "body", 0, 66, w - 8, 52, "What happens and who owns it", {
        fontSize: p.body - 0.5,
        color: p.muted,
        valign: "top",
      }),
    ]),
    fixed: [p.s("line", "rect", 0, 29, 864, 2, p.rule)],
    slots: [
      ["date", "label", PER_ITEM],
      ["lead", "title", PER_ITEM],
      ["detail", "body", PER_ITEM],
    ],
  }),

  "org-chart": (p) => {
    // Without a gap the items touch, and their bars join into one unbroken line. Each is 700 / 3,
    // about 233.33 wide.
    const w = evenItemWidth(700, 3, 0);
    // The stub is 2 wide and starts at `w / 2 - 1`, so it meets the node in its middle. As the
    // items touch, the node's margin of 10 on either side is what leaves 20 between neighbouring
    // nodes.
    const elements = [
      p.s("bar", "rect", 0, 0, w, 2, p.rule),
      p.s("stub", "rect", w / 2 - 1, 0, 2, 22, p.rule),
      p.panel("node", 10, 22, w - 20, 88),
      p.t("lead", "body", 20, 31, w - 40, 20, "Function", {
        fontSize: p.body + 0.5,
        fontWeight: 700,
        valign: "top",
      }),
      p.t("detail", "body", 20, 53, w - 40, 52, "Scope and owner", {
        fontSize: p.body - 1,
        color: p.muted,
        valign: "top",
      }),
    ];
    // Built without `row`, since the items begin below a fixed root. The trunk is centred under
    // the root at 350, half of 700, and runs from 52 to 80, where the item region and its bars
    // start; 80 + 110 is the height of the box. `halfBars` refers to the bar by its id. The root
    // and the leads both take a `title` slot, but only the leads take it once for each item.
    return {
      box: { w: 700, h: 190 },
      fixed: [
        p.s("root", "roundRect", 240, 0, 220, 52, p.dark, {
          text: "Leadership",
          textStyle: p.label(p.inkOn(p.dark), p.body + 1, 700),
        }),
        p.s("trunk", "rect", 349, 52, 2, 28, p.rule),
      ],
      item: {
        elements,
        w,
        h: 110,
        axis: "x",
        gap: 0,
        region: { x: 0, y: 80, w: 700, h: 110 },
        halfBars: ["bar"],
      },
      slots: [
        ["root", "title"],
        ["lead", "title", PER_ITEM],
        ["detail", "body", PER_ITEM],
      ],
    };
  },

  "logo-row": (p) => ({
    ...row({ w: 864, h: 48, count: 5, gap: 24 }, (w) => [
      p.s("slot", "roundRect", 0, 0, w, 48, p.paper, {
        stroke: p.rule,
        strokeWidth: 1,
        text: "Logo",
        textStyle: p.label(p.muted, 11),
      }),
    ]),
    slots: [["slot", "label", PER_ITEM]],
  }),
} satisfies Drawings;

/** A box that `count` items fill from edge to edge. */
function row(
  { w, h, count, gap }: { w: number; h: number; count: number; gap: number },
  drawItem: (itemWidth: number) => SlideElement[],
): Pick<Drawing, "box" | "item"> {
  // Worked out before drawing, since the elements need it: three cards with gaps of 16 get (864 -
  // 32) / 3, about 277.33 each.
  const itemWidth = evenItemWidth(w, count, gap);
  // The count isn't kept in the result, only the width that follows from it. The gap is passed on
  // unchanged, so overlapping items keep their negative one.
  return {
    box: { w, h },
    item: { elements: drawItem(itemWidth), w: itemWidth, h, axis: "x", gap, region: { x: 0, y: 0, w, h } },
  };
}
