// The built-in components whose items stand below each other or in a grid.

import { SAMPLE_ICON } from "../../deck/components/kinds";
import type { SlideElement, TextBoxStyle } from "../../deck/model/schemas";
import { type Drawing, type Drawings, PER_ITEM } from "./builtinComponent";
import type { ComponentPainter } from "./painter";

/**
 * The texts beside the numbers and icons end at this edge through literal sums, 44 + 516 and 60 +
 * 500, so a new width needs new text widths too.
 */
const LIST_WIDTH = 560;
const LEAD_SAMPLE = "Lead statement";
const DETAIL_SAMPLE = "Supporting line with the evidence";

/**
 * Slots refer to elements by `id`, so the two must be renamed together; `disc` and `sep` have no
 * slot and are mere decoration. The list heights hold whole rows: 4 × 60 + 3 × 12 = 276, and 5 ×
 * 44 + 4 × 8 = 252 for the agenda.
 */
export const LIST_DRAWINGS = {
  "numbered-list": (p) => ({
    ...column({ h: 276, itemHeight: 60, gap: 12 }, [
      p.s("badge", "ellipse", 0, 2, 28, 28, p.accent, {
        text: "1",
        textStyle: p.label(p.inkOn(p.accent), 12, 700),
      }),
      p.t("lead", "body", 44, 0, 516, 22, LEAD_SAMPLE, leadStyle(p)),
      p.t("detail", "body", 44, 23, 516, 37, DETAIL_SAMPLE, detailStyle(p)),
    ]),
    slots: [
      ["badge", "number", PER_ITEM],
      ["lead", "title", PER_ITEM],
      ["detail", "body", PER_ITEM],
    ],
  }),

  "icon-list": (p) => ({
    ...column({ h: 280, itemHeight: 64, gap: 8 }, [
      p.s("disc", "ellipse", 0, 10, 44, 44, p.tint(0.88)),
      p.icon("glyph", 11, 21, 22, SAMPLE_ICON, p.accentInk),
      p.t("lead", "body", 60, 8, 500, 22, LEAD_SAMPLE, leadStyle(p)),
      p.t("detail", "body", 60, 30, 500, 32, DETAIL_SAMPLE, detailStyle(p)),
    ]),
    slots: [
      ["glyph", "icon", PER_ITEM],
      ["lead", "title", PER_ITEM],
      ["detail", "body", PER_ITEM],
    ],
  }),

  "agenda-list": (p) => ({
    ...column({ h: 252, itemHeight: 44, gap: 8 }, [
      p.t("no", "body", 0, 0, 44, 44, "1", {
        fontSize: 22,
        fontWeight: 700,
        color: p.accentInk,
        valign: "middle",
      }),
      p.t("name", "body", 60, 0, 500, 44, "Section", { fontSize: 16, valign: "middle" }),
      p.s("sep", "rect", 60, 43, 500, 1, p.rule),
    ]),
    slots: [
      ["no", "number", PER_ITEM],
      ["name", "title", PER_ITEM],
    ],
  }),

  "matrix-2x2": (p) => {
    const axis: TextBoxStyle = { fontSize: 10.5, fontWeight: 600, color: p.muted, valign: "middle" };
    // One quadrant, drawn from its own top left corner rather than that of the whole matrix.
    const elements = [
      p.panel("quad", 0, 0, 424, 136),
      p.t("lead", "body", 14, 12, 396, 20, "Quadrant", {
        fontSize: p.body + 0.5,
        fontWeight: 700,
        color: p.accentInk,
        valign: "top",
      }),
      p.t("detail", "body", 14, 36, 396, 92, "What sits here and what to do about it", {
        fontSize: p.body,
        valign: "top",
      }),
    ];
    // Two quadrants and a gap fill the region both ways: 2 × 424 + 16 = 864 and 2 × 136 + 16 =
    // 288. It spans y 22 to 310, which keeps it clear of the axis labels at 0 to 16 and 314 to
    // 330. Those are fixed, so their slots are filled once and lack `PER_ITEM`.
    return {
      box: { w: 864, h: 330 },
      fixed: [
        p.t("yAxis", "body", 0, 0, 424, 16, "Vertical axis", axis),
        p.t("xAxis", "body", 440, 314, 424, 16, "Horizontal axis", { ...axis, align: "right" }),
      ],
      item: {
        elements,
        w: 424,
        h: 136,
        axis: "grid",
        columns: 2,
        gap: 16,
        region: { x: 0, y: 22, w: 864, h: 288 },
      },
      slots: [
        ["yAxis", "tag"],
        ["xAxis", "label"],
        ["lead", "title", PER_ITEM],
        ["detail", "body", PER_ITEM],
      ],
    };
  },
} satisfies Drawings;

/**
 * Gives only the box and the item; the caller spreads them and adds its slots. The elements must
 * fit in `itemHeight`, as nothing here checks it.
 */
function column(
  { h, itemHeight, gap }: { h: number; itemHeight: number; gap: number },
  elements: SlideElement[],
): Pick<Drawing, "box" | "item"> {
  const w = LIST_WIDTH;
  return {
    box: { w, h },
    item: { elements, w, h: itemHeight, axis: "y", gap, region: { x: 0, y: 0, w, h } },
  };
}

/** The line is tight, or the lead of six rows would shrink below the size of its detail. */
function leadStyle({ body }: ComponentPainter): TextBoxStyle {
  return { fontSize: body + 1, fontWeight: 700, valign: "top", lineHeight: 1.15 };
}

/**
 * Sets no line height, so the painter's 1.35 applies, unlike in the lead.
 */
function detailStyle({ body, muted }: ComponentPainter): TextBoxStyle {
  return { fontSize: body, color: muted, valign: "top" };
}
