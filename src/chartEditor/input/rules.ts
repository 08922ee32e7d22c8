// Order is data: presses, clicks and keys each have a list of rules, and the first rule that takes an event ends its
// way. A feature adds a line to a list.

import type { GraphicId, GraphicPart } from "../../chart/graphicId";
import type { GraphicContext } from "../../chartView/chartViewState";
import type { Editor } from "../editor";

/** Returns true when it has taken the input. */
export type Rule<Input> = (editor: Editor, input: Input) => boolean;

export interface PointerInput<Event extends MouseEvent = MouseEvent> {
  event: Event;
  target: Element;
  /** The editable part under the pointer; none on the empty chart. */
  hit?: Hit;
}

export interface Hit {
  id: GraphicId;
  part: GraphicPart;
  context: GraphicContext;
}

export const offer = <Input>(rules: readonly Rule<Input>[], editor: Editor, input: Input): boolean =>
  rules.some((rule) => rule(editor, input));

export function consume(event: Event) {
  event.preventDefault();
  event.stopPropagation();
}
