// The built-in components without a repeated item.

import type { TextBoxStyle } from "../../deck/model/schemas";
import type { Drawings } from "./builtinComponent";

/**
 * Everything is in `fixed`, so no slot is scoped to an item. Entries without slots are valid,
 * because `makeBuiltinComponent` falls back to an empty list. Backgrounds come first in `fixed`; a
 * test reads the first element of `callout-panel` and `divider-panel` as their background, so that
 * order has to stay.
 */
export const SINGLE_DRAWINGS = {
  // The capitals and the spacing must be given here, as the painter's text boxes default to
  // neither. The size is a constant and doesn't grow with the theme's body text.
  kicker: (p) => ({
    box: { w: 400, h: 18 },
    fixed: [
      p.t("k", "body", 0, 0, 400, 18, "Where does growth come from?", {
        fontSize: 10.5,
        fontWeight: 700,
        color: p.accentInk,
        valign: "middle",
        uppercase: true,
        letterSpacing: 0.6,
      }),
    ],
    slots: [["k", "label"]],
  }),

  "section-header": (p) => ({
    box: { w: 400, h: 30 },
    fixed: [
      p.t("h", "body", 0, 0, 400, 26, "Market drivers", {
        fontSize: Math.max(14, p.body),
        fontWeight: 700,
        valign: "bottom",
      }),
      p.s("rule", "rect", 0, 28, 400, 1.5, p.accent),
    ],
    slots: [["h", "title"]],
  }),

  "so-what-arrow": (p) => ({
    box: { w: 40, h: 300 },
    fixed: [
      p.s("rail", "rect", 19, 0, 2, 300, p.rule),
      p.s("badge", "ellipse", 4, 134, 32, 32, p.accent),
      p.icon("chevron", 10, 140, 20, "tb:chevron-right", p.inkOn(p.accent)),
    ],
  }),

  "callout-panel": (p) => ({
    box: { w: 300, h: 180 },
    fixed: [
      p.panel("panel", 0, 0, 300, 180),
      p.t("head", "body", 16, 8, 268, 28, "Takeaway", p.smallHeading()),
      p.t("points", "bullets", 16, 40, 268, 128, "First point\nSecond point\nThird point", {
        fontSize: p.body,
        valign: "top",
        lineHeight: 1.4,
        bullets: true,
      }),
    ],
    slots: [
      ["head", "title"],
      ["points", "body"],
    ],
  }),

  "tag-pill": (p) => ({
    box: { w: 96, h: 22 },
    fixed: [
      p.s("pill", "roundRect", 0, 0, 96, 22, p.tint(0.88), {
        text: "Phase 1",
        textStyle: p.chipLabel(10.5),
      }),
    ],
    slots: [["pill", "label"]],
  }),

  "divider-panel": (p) => ({
    box: { w: 320, h: 540 },
    fixed: [
      p.s("panel", "rect", 0, 0, 320, 540, p.dark),
      p.s("mark", "rect", 32, 214, 72, 3, p.inkOn(p.dark)),
      p.t("head", "title", 32, 232, 256, 120, "Section title", {
        fontSize: 28,
        fontWeight: 700,
        color: p.inkOn(p.dark),
        valign: "top",
        lineHeight: 1.2,
      }),
      p.t("note", "body", 32, 362, 256, 80, "", {
        fontSize: p.body + 1,
        color: p.tint(0.78, p.dark, p.inkOn(p.dark)),
        valign: "top",
      }),
    ],
    slots: [
      ["head", "title"],
      ["note", "body"],
    ],
  }),

  // The message is a text box of its own, because a shape's label would be centred and this one is
  // aligned left. It has the bar's full height and a middle alignment, which centres it
  // vertically, and margins of 20 at both ends: 20 + 824 + 20 = 864. Its colour has to come from
  // `inkOn`, since the default text colour is meant for paper, not for the accent.
  banner: (p) => ({
    box: { w: 864, h: 48 },
    fixed: [
      p.s("bar", "rect", 0, 0, 864, 48, p.accent),
      p.t("msg", "body", 20, 0, 824, 48, "The key message in one sentence", {
        fontSize: p.body + 3,
        fontWeight: 600,
        color: p.inkOn(p.accent),
        valign: "middle",
      }),
    ],
    slots: [["msg", "title"]],
  }),

  // The quotation mark has no slot and so isn't replaced by content. Its line height of 1 lets a
  // 54 high line fit the box of 56; the default of 1.35 would need about 73. The words start at
  // 60, just right of the mark's end at 56, and the speaker's line follows 8 below them. The
  // speaker takes the `title` slot, the words take `body`.
  quote: (p) => ({
    box: { w: 560, h: 120 },
    fixed: [
      p.s("bar", "rect", 0, 0, 3, 120, p.accent),
      p.t("mark", "body", 16, 0, 40, 56, "“", {
        fontSize: 54,
        fontWeight: 700,
        color: p.accentInk,
        valign: "top",
        lineHeight: 1,
      }),
      p.t("words", "body", 60, 8, 500, 76, "A short, concrete statement in the speaker's own words", {
        fontSize: p.body + 4,
        italic: true,
        valign: "top",
      }),
      p.t("who", "body", 60, 92, 500, 20, "Name, role, company", {
        fontSize: Math.max(11, 0.65 * p.body),
        color: p.muted,
        valign: "middle",
      }),
    ],
    slots: [
      ["words", "body"],
      ["who", "title"],
    ],
  }),

  "estimate-box": (p) => ({
    box: { w: 200, h: 80 },
    fixed: [
      p.s("frame", "rect", 0, 0, 200, 80, "transparent", { stroke: p.muted, strokeWidth: 1.2, dash: "dash" }),
      p.t("note", "body", 8, 4, 184, 14, "Estimate", {
        fontSize: 9.5,
        color: p.muted,
        valign: "middle",
        italic: true,
      }),
    ],
    slots: [["note", "label"]],
  }),

  "highlight-frame": (p) => ({
    box: { w: 400, h: 260 },
    fixed: [
      p.s("frame", "rect", 0, 0, 400, 260, "transparent", {
        stroke: p.accent,
        strokeWidth: 1.5,
        dash: "dash",
      }),
      p.t("note", "body", 10, 6, 200, 14, "", {
        fontSize: 10,
        fontWeight: 700,
        color: p.accentInk,
        valign: "middle",
      }),
    ],
    slots: [["note", "label"]],
  }),

  "annotation-arrow": (p) => ({
    box: { w: 230, h: 64 },
    fixed: [
      p.t("note", "body", 0, 0, 172, 64, "What to notice here", {
        fontSize: p.body - 0.5,
        color: p.muted,
        align: "right",
        valign: "middle",
        italic: true,
      }),
      p.s("pointer", "arrow", 178, 26, 52, 12, "transparent", { stroke: p.accent, strokeWidth: 1.5 }),
    ],
    slots: [["note", "body"]],
  }),

  "image-frame": (p) => ({
    box: { w: 400, h: 260 },
    fixed: [
      p.s("frame", "rect", 0, 0, 400, 260, p.tint(0.9, p.muted), {
        stroke: p.rule,
        strokeWidth: 1,
        text: "Image",
        textStyle: p.label(p.muted, p.body, 500),
      }),
    ],
    slots: [["frame", "label"]],
  }),

  "footer-chrome": (p) => {
    // Shared by all four texts. Whatever differs must come after the spread, as the page number's
    // size of 9.5 does, or 8.5 would win.
    const small: TextBoxStyle = { fontSize: 8.5, color: p.muted, valign: "middle" };
    // The texts lie side by side without touching: 0 to 170, 190 to 630, 660 to 810 and 820 to
    // 864. Their roles matter beyond the font: `bodyTexts` in ruleKind.ts leaves out `footer` and
    // `source`, but would count a text with the role `body` as content. The logo's text is empty
    // until its slot is filled.
    return {
      box: { w: 864, h: 24 },
      fixed: [
        p.s("rule", "rect", 0, 0, 864, 1, p.rule),
        p.t("conf", "footer", 0, 6, 170, 14, "Confidential", {
          ...small,
          fontWeight: 700,
          uppercase: true,
          letterSpacing: 0.4,
        }),
        p.t("src", "source", 190, 6, 440, 14, "Source: company data", small),
        p.t("logo", "footer", 660, 6, 150, 14, "", { ...small, fontWeight: 700, align: "right" }),
        p.t("page", "footer", 820, 6, 44, 14, "1", { ...small, fontSize: 9.5, align: "right" }),
      ],
      slots: [
        ["conf", "tag"],
        ["src", "body"],
        ["logo", "label"],
        ["page", "number"],
      ],
    };
  },

  // The bar fills its box exactly and nothing in it can be filled, hence no slots.
  decoration: (p) => ({ box: { w: 96, h: 4 }, fixed: [p.s("bar", "rect", 0, 0, 96, 4, p.accent)] }),
} satisfies Drawings;
