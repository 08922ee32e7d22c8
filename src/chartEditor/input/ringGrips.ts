/*
 * Collects the grips for the ring around a selected part by asking a list of rules and merging
 * their answers into one object.
 */
import { parseGraphicId } from "../../chart/graphicId";
import type { RingGrips } from "../../chartView/overlay/textBoxRing";
import type { SelectedPart } from "../core/editorCore";
import { moveCrossGrip } from "../drags/partDrags";
import type { Editor } from "../editor";
import { legendSizeGrips } from "../handles/legendSize";
import { rotationKnob } from "../handles/rotation";
import type { PointerInput } from "./rules";

/** Gives the grips that a feature adds to the ring of a selected text or legend. */
export type RingGripRule = (editor: Editor, hit: NonNullable<PointerInput["hit"]>) => RingGrips | undefined;

const RING_GRIP_RULES: readonly RingGripRule[] = [moveCrossGrip, legendSizeGrips, rotationKnob];

/**
 * A rule that returns undefined adds nothing. If two rules give the same key, the later one in the
 * list wins. An id that can't be parsed yields no grips.
 */
export function ringGripsOf(editor: Editor, { id, context }: SelectedPart): RingGrips {
  const part = parseGraphicId(id);
  const grips: RingGrips = {};
  if (part) for (const rule of RING_GRIP_RULES) Object.assign(grips, rule(editor, { id, part, context }));
  return grips;
}
