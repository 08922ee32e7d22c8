// How the property panels reach the document. Spread `modelAccess(…)` into the options of `CompactEditorPopup`.
import { plainCopy } from "../../base/plainCopy";
import { defaultTrendlineStyle } from "../../chart/annotations/trendlines";
import type { PropertyHost } from "../../chartToolbar/properties/editorContext";
import type { ModelPath } from "../../chartView/chartViewState";
import { type ChartModel, secondaryAxisSpec } from "../../kernel/model/chartModel";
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
        keepLooks(draft, fanOutPaths(path, editPaths()), palette());
        setValueAtPath(draft, path, value, editPaths());
      }),
    onFormatChange: (path, change) =>
      document.edit((draft) => {
        const targets = targetPaths(draft, path, editPaths());
        keepLooks(draft, targets, palette());
        changeFormats(draft, targets, change);
      }),
  };
}

function keepLooks(draft: ChartModel, targets: readonly ModelPath[], palette: Palette) {
  for (const target of targets) {
    keepTrendlineLook(draft, target, palette);
    keepSecondAxisLook(draft, target);
  }
}

/** Lines, ticks, grid and labels of the second value axis replace those of the first, after which it looks. */
function keepSecondAxisLook({ spec: { axes } }: ChartModel, [, list, axis, part, field]: ModelPath) {
  if (list !== "axes" || axis !== "y2" || field === undefined || !axes) return;
  const name = (["line", "ticks", "grid", "labels"] as const).find((each) => each === part);
  if (name && !axes.y2?.[name]) axes.y2 = { ...axes.y2, [name]: plainCopy(secondaryAxisSpec(axes)?.[name]) };
}

/** A trendline's own style replaces its default whole, so the first field written would lose dashes and colour. */
function keepTrendlineLook({ table, spec }: ChartModel, path: ModelPath, palette: Palette) {
  const [, list, index, part, field] = path;
  if (list !== "annotations" || part !== "line" || field === undefined) return;
  const annotation = spec.annotations?.[Number(index)];
  if (annotation?.type !== "trendline") return;
  annotation.line ??= defaultTrendlineStyle(seriesColor(spec, table, annotation.seriesId, palette));
}
