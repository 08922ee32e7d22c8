import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartSpec } from "../../kernel/model/chartModel";
import type { EditorCore, SelectedPart } from "../core/editorCore";
import { annotationIndexOf, editTarget } from "../core/selectedParts";
import { getValueAtPath } from "../properties/displayDefaults";
import { writePath } from "../properties/modelPaths";

/** Makes the selected texts bold, or normal when all of them are. Returns false when none has a weight to set. */
export function toggleFocusedBold({ document, selection, stage }: EditorCore): boolean {
  const { drawn } = document;
  const targets = selection.focused.flatMap((part): ModelPath[] => {
    const text = textPath(drawn.spec, part);
    return text ? [[...text, "style", "fontWeight"]] : [];
  });
  if (targets.length === 0) return false;
  const areBold = targets.every((path) => getValueAtPath(drawn, path, stage.palette) === "bold");
  document.edit((draft) => {
    for (const path of targets) writePath(draft, path, areBold ? "normal" : "bold");
  });
  return true;
}

/** The path of the text's style. Captions have none. */
function textPath({ annotations }: ChartSpec, part: SelectedPart): ModelPath | undefined {
  const { context } = part;
  const { path } = editTarget(part);
  switch (context.selectionCategory) {
    case "label":
      return context.type === "ChartCaptionSpec" ? undefined : path;
    case "axis":
      return [...path, "labels"];
    case "annotation": {
      const type = annotations?.[annotationIndexOf(context) ?? -1]?.type;
      return type && type !== "axisBreak" && type !== "connector" ? [...path, "label"] : undefined;
    }
    case "shape":
      return undefined;
  }
}
