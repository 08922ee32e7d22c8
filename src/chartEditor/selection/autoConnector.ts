import { graphicId } from "../../chart/graphicId";
import { DEFAULT_MUTED_COLOR } from "../../kernel/factory/annotationDefaults";
import type { EditorCore } from "../core/editorCore";
import { commitDragDrop } from "../core/edits";
import { setFocused } from "../core/selectedParts";

/** Puts a connector that can be edited in place of the automatic one after this column, and selects it. */
export function materializeAutoConnector(core: EditorCore, categoryIndex: number) {
  const index = core.document.drawn.spec.annotations?.length ?? 0;
  commitDragDrop(core, (spec) => {
    spec.annotations ??= [];
    spec.annotations.push({
      type: "connector",
      from: { categoryIndex, at: "end" },
      to: { categoryIndex: categoryIndex + 1, at: "start" },
      line: { color: DEFAULT_MUTED_COLOR, width: 1, dash: [4, 3] },
    });
  });
  setFocused(core.selection, [graphicId.annotation(index, "connector")]);
}
