// The findings of the style check, and the operations that correct them.

import { groupBy } from "../../base/lists";
import { textStyleOf, textStylePatch, withFontSize } from "../../deck/components/elementWords";
import type { DeckOp } from "../../deck/deckOps";
import type { Frame, Slide, SlideElement, TextBoxStyle } from "../../deck/model/schemas";
import { findElement } from "../../deck/model/slideReads";
import type { TextBudget } from "../templates/textBudgets";

export type StyleArea =
  "title" | "text" | "palette" | "extra" | "overflow" | "component" | "shape" | "chrome";

/** Holds one of the three. */
export interface StyleFix {
  /** Text-style fields to set; one that is given as undefined is removed. */
  text?: TextBoxStyle;
  set?: Partial<Frame & Record<"fill" | "stroke" | "color", string>>;
  add?: SlideElement;
}

export interface StyleFinding {
  /** For missing chrome, the id of the template's element. */
  elementId: string;
  area: StyleArea;
  property: string;
  /** Both as they are shown to a reader. */
  expected: string;
  actual: string;
  fix?: StyleFix;
  /** The beginning of the element's words, where the agent has to rewrite or move them. */
  text?: string;
  /** The capacity of an overflowing box. */
  budget?: TextBudget;
}

/** Missing chrome is added at the back. Fixes for deleted elements are skipped. */
export function styleFindingsToOps(slide: Slide, findings: readonly StyleFinding[]): DeckOp[] {
  const slideId = slide.id;
  const insertions = findings
    .flatMap(({ fix }) => fix?.add ?? [])
    .map((element, index): DeckOp => ({ op: "addElement", slideId, element, index }));
  const changes = findings.filter(({ fix }) => fix && !fix.add);
  const updates = [...groupBy(changes, ({ elementId }) => elementId)].flatMap(
    ([elementId, own]): DeckOp[] => {
      const element = findElement(slide, elementId);
      if (!element) return [];
      const patch: Record<string, unknown> = Object.assign({}, ...own.map(({ fix }) => fix?.set));
      const text = mergedTextFixes(own);
      if (Object.keys(text).length > 0) {
        const resized = text.fontSize ? withFontSize(element, text.fontSize) : element;
        Object.assign(patch, textStylePatch(element, { ...textStyleOf(resized), ...text }));
      }
      return [{ op: "updateElement", slideId, elementId, patch }];
    },
  );
  return [...insertions, ...updates];
}

/** The findings that only an agent can mend. */
export function openStyleFindings(findings: readonly StyleFinding[]): StyleFinding[] {
  return findings.filter(({ fix }) => !fix);
}

/** Later fixes win. */
export function mergedTextFixes(findings: readonly StyleFinding[]): TextBoxStyle {
  return Object.assign({}, ...findings.map(({ fix }) => fix?.text));
}
