// What the label editor is told about a label, and how it reports back. It knows nothing of the chart's document.

import type { GraphicId } from "../../chart/graphicId";
import type { LabelPart, LabelTokenKind } from "../../kernel/model/chartModel";
import type { AnchorEdge, TextLook, TextPlace } from "./textPlace";

export interface LabelContent {
  /** What the label shows now. */
  template: LabelPart[];
  /** What it shows without content of its own. */
  defaultTemplate: LabelPart[];
  /** What the tokens print; those that don't apply to this label are absent. */
  fieldText: Partial<Record<LabelTokenKind, string>>;
}

export interface LabelEditTarget extends LabelContent {
  look: TextLook;
  place: TextPlace;
  anchorEdge: AnchorEdge;
  /** It stands in an ellipse. */
  isBubble?: boolean;
  /** A number typed for the value has a place in the chart's data. Otherwise it is text like any other. */
  takesNumber: boolean;
}

export interface LabelInlineEditOptions {
  /** Without an answer the editor doesn't open. */
  resolve(id: GraphicId): LabelEditTarget | undefined;
  /** Only for changed content, after the editor has closed. None means the default, an empty one no label. */
  commitTemplate(id: GraphicId, template: LabelPart[] | undefined): void;
  commitValue(id: GraphicId, value: number): void;
  /** The value's field was emptied. */
  deleteLabel(id: GraphicId): void;
  onEditingChange(id: GraphicId | null): void;
  /** Enter has ended the edit. */
  onSubmitted?(): void;
  /** The content or the place has changed. */
  onContentResize?(id: GraphicId): void;
  /** Whether the editor stays open when this element is pressed or takes the focus. */
  retainsFocus?(element: Element): boolean;
}
