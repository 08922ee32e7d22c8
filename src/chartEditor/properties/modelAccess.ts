// How the property panels reach the document. Spread `modelAccess(…)` into the options of `CompactEditorPopup`.
import { defaultTrendlineStyle } from "../../chart/annotations/trendlines";
import type { PropertyHost } from "../../chartToolbar/properties/editorContext";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel } from "../../kernel/model/chartModel";
import { type Palette, seriesColor } from "../../kernel/model/palette";
import { getValueAtPath } from "./displayDefaults";
import { changeFormats } from "./labelFormats";
import { fanOutPaths, isMixedAtPath, setValueAtPath, targetPaths } from "./modelPaths";

export interface ModelAccessOptions {
  document: {
    readonly drawn: ChartModel;
    edit(change: (draft: ChartModel) => void): void;
  };
  /** The distinct paths of the selected parts. */
  editPaths(): readonly ModelPath[];
  palette(): Palette;
  /** The colour under the chart; white when absent. */
  ground?: string;
}

export type ModelAccess = Required<
  Pick<PropertyHost, "getValue" | "isMixed" | "onChange" | "onFormatChange">
>;

export function modelAccess({ document, editPaths, palette, ground }: ModelAccessOptions): ModelAccess {
  return {
    getValue: (path) => getValueAtPath(document.drawn, path, palette(), ground),
    isMixed: (path) => isMixedAtPath(document.drawn, path, editPaths(), palette()),
    onChange: (path, value) =>
      document.edit((draft) => {
        for (const target of fanOutPaths(path, editPaths())) keepTrendlineLook(draft, target, palette());
        setValueAtPath(draft, path, value, editPaths());
      }),
    onFormatChange: (path, change) =>
      document.edit((draft) => changeFormats(draft, targetPaths(draft, path, editPaths()), change)),
  };
}

/** A trendline's own style replaces its default whole, so the first field written would lose dashes and colour. */
function keepTrendlineLook({ table, spec }: ChartModel, path: ModelPath, palette: Palette) {
  const [, list, index, part, field] = path;
  if (list !== "annotations" || part !== "line" || field === undefined) return;
  const annotation = spec.annotations?.[Number(index)];
  if (annotation?.type !== "trendline") return;
  annotation.line ??= defaultTrendlineStyle(seriesColor(spec, table, annotation.seriesId, palette));
}
