// How the property panels reach the document. Spread `modelAccess(…)` into the options of `CompactEditorPopup`.
import type { PropertyHost } from "../../chartToolbar/properties/editorContext";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel } from "../../kernel/model/chartModel";
import type { Palette } from "../../kernel/model/palette";
import { getValueAtPath } from "./displayDefaults";
import { isMixedAtPath, setValueAtPath } from "./modelPaths";

export interface ModelAccessOptions {
  document: {
    readonly drawn: ChartModel;
    edit(change: (draft: ChartModel) => void): void;
  };
  /** The distinct paths of the selected parts. */
  editPaths(): readonly ModelPath[];
  palette(): Palette;
}

export type ModelAccess = Required<Pick<PropertyHost, "getValue" | "isMixed" | "onChange">>;

export function modelAccess({ document, editPaths, palette }: ModelAccessOptions): ModelAccess {
  return {
    getValue: (path) => getValueAtPath(document.drawn, path, palette()),
    isMixed: (path) => isMixedAtPath(document.drawn, path, editPaths(), palette()),
    onChange: (path, value) => document.edit((draft) => setValueAtPath(draft, path, value, editPaths())),
  };
}
