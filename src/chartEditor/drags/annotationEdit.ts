import type { Annotation } from "../../kernel/model/chartModel";
import { withoutUnset } from "../../kernel/model/specOverrides";
import type { EditorCore } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";

/** Stores an annotation as it was dropped, without the fields that are set to undefined. */
export function commitAnnotation(core: Pick<EditorCore, "document">, index: number, dropped: Annotation) {
  commitDragDrop(core, ({ annotations }) => {
    if (annotations?.[index]?.type === dropped.type) annotations[index] = withoutUnset(dropped);
  });
}
