// The look that a company's style gives new text boxes and tables.

import { isRecord } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import { withRoleTextStyle } from "../../deck/components/learnedLooks";
import type { DeckOp } from "../../deck/deckOps";
import {
  type Deck,
  type Slide,
  TEXT_ROLES,
  type TextBoxStyle,
  type TextRole,
} from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import type { Style } from "../../deck/style/styleSchema";
import { placeholderForRole } from "./learnedLayouts";
import { companyTable, newCellLooks } from "./tableLook";

/** In font sizes. */
const HIGHEST_ROW = 3;
export const BODY_ROLES: readonly TextRole[] = ["subtitle", "body", "bullets", "callout"];

/**
 * The role's style from the slide's layout if that has a place for it, else as learned by the style; both over the
 * master's defaults.
 */
export function templateRoleStyle(
  style: Style,
  slide: Pick<Slide, "templateId" | "layoutId"> | undefined,
  role: TextRole,
): TextBoxStyle {
  const layoutId =
    slide?.layoutId ?? style.slideTemplates.find(({ id }) => id === slide?.templateId)?.layoutId;
  const layout = style.layouts?.find(({ id }) => id === layoutId);
  const placeholder = layout && placeholderForRole(layout, role);
  const looks = style.elements.text;
  // The lists of a company that has shown none look like its paragraphs.
  const lookRole = role === "bullets" && !looks.bullets ? "body" : role;
  const own = placeholder?.style ?? withRoleTextStyle({}, lookRole, looks);
  const textClass = role === "title" ? "title" : BODY_ROLES.includes(role) ? "body" : "other";
  // A master's body text nearly always has bullets, which a subtitle or a paragraph must not inherit.
  return plainCopy({ ...style.textDefaults?.[textClass], ...own, bullets: role === "bullets" || undefined });
}

/**
 * Gives the role's look to texts that are added or change their role, and the company's look to new tables. What an
 * operation itself sets wins.
 */
export function styleNewElementOps(ops: readonly DeckOp[], deck: Deck, style: Style): DeckOp[] {
  return ops.map((op) => {
    if (op.op !== "addElement" && op.op !== "updateElement") return op;
    const slide = findSlide(deck, op.slideId);
    if (op.op === "addElement") {
      if (op.element.kind === "table") return { ...op, element: withTableLook(op.element, style) };
      return op.element.kind === "text" ? { ...op, element: withRoleStyle(op.element, style, slide) } : op;
    }
    const element = slide && findElement(slide, op.elementId);
    return element?.kind === "text" && element.role !== op.patch.role
      ? { ...op, patch: withRoleStyle(op.patch, style, slide) }
      : op;
  });
}

/** Fields with an unknown role or a malformed style pass as they are, so that applying them names the fault. */
function withRoleStyle(
  fields: Record<string, unknown>,
  style: Style,
  slide: Slide | undefined,
): Record<string, unknown> {
  const role = TEXT_ROLES.find((known) => known === fields.role);
  const own = fields.style ?? {};
  if (!role || !isRecord(own)) return fields;
  const given = Object.entries(own).filter(([, value]) => value !== undefined && value !== null);
  // Where the style has no size for the role, the theme's holds, not that of the former role.
  const roleStyle = { fontSize: undefined, ...templateRoleStyle(style, slide, role) };
  return { ...fields, style: { ...roleStyle, ...Object.fromEntries(given) } };
}

/** A table that brings a look for its cells keeps it. */
function withTableLook(fields: Record<string, unknown>, style: Style): Record<string, unknown> {
  const sample = companyTable(style);
  const { rows, cells, style: own = {}, h } = fields;
  const isPlain = !cells && Array.isArray(rows) && rows.every(Array.isArray) && isRecord(own);
  if (!sample || !isPlain) return fields;
  const { fontSize = style.elements.table.fontSize } = sample.style;
  // The rows share the height that the table was given, as far as they still look like rows.
  const rowHeight = typeof h === "number" ? Math.min(h / rows.length, HIGHEST_ROW * fontSize) : undefined;
  return {
    ...(rowHeight && { rowHeights: rows.map(() => rowHeight) }),
    ...fields,
    style: { ...sample.style, ...own },
    cells: newCellLooks(rows, sample),
  };
}
