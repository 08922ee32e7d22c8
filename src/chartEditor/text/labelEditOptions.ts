// The data that the label editor needs of a label, and its callbacks. The editor doesn't use the chart's document.

import type { GraphicId } from "../../chart/graphicId";
import type { LabelPart, LabelTokenKind } from "../../kernel/model/chartModel";
import type { AnchorEdge, TextLook, TextPlace } from "./textPlace";

export interface LabelContent {
  /** The label's present content. */
  template: LabelPart[];
  /** The content of a label without its own. */
  defaultTemplate: LabelPart[];
  /** The texts of the tokens; those that don't apply to this label are absent. */
  fieldText: Partial<Record<LabelTokenKind, string>>;
}

export interface LabelEditTarget extends LabelContent {
  look: TextLook;
  place: TextPlace;
  anchorEdge: AnchorEdge;
  /** The label is an ellipse. */
  isBubble?: boolean;
  /** The chart's data has a place for a number that replaces the whole label. Otherwise that number is its text. */
  takesNumber: boolean;
  /** The value is printed as its share of a sum, and a share isn't the figure in the cell. */
  showsShare?: boolean;
}

export interface LabelInlineEditOptions {
  /** Return undefined to prevent the edit. */
  resolve(id: GraphicId): LabelEditTarget | undefined;
  /**
   * Called after the editor has closed, only if the content has changed. Undefined restores the default, an empty list
   * removes the label.
   */
  commitTemplate(id: GraphicId, template: LabelPart[] | undefined): void;
  /** The text is a figure, with its unit if one was typed. */
  commitValue(id: GraphicId, text: string): void;
  /** The value's field was emptied. */
  deleteLabel(id: GraphicId): void;
  onEditingChange(id: GraphicId | null): void;
  /** Enter has ended the edit. */
  onSubmitted?(): void;
  /** A key has closed the editor, and nothing has the focus. */
  returnFocus(): void;
  /** The content or the place has changed. */
  onContentResize?(id: GraphicId): void;
  /** Whether the editor stays open when this element is pressed or takes the focus. */
  retainsFocus?(element: Element): boolean;
}
