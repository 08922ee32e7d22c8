import { measuringFor } from "../../kernel/text/textMeasure";
import type { ChartScales, RenderModel } from "./renderModel";

/** Computes once per model and scales, so that painters, collision checks and drags share one result. */
export function memoByModel<T>(
  compute: (model: RenderModel, scales: ChartScales) => T,
): (model: RenderModel, scales: ChartScales) => T {
  const byScales = new WeakMap<ChartScales, (model: RenderModel) => T>();
  return (model, scales) => {
    const computeOnce = byScales.get(scales) ?? memoByRenderModel((each) => compute(each, scales));
    byScales.set(scales, computeOnce);
    return computeOnce(model);
  };
}

/** The same for what depends on the model alone. */
export function memoByRenderModel<T>(compute: (model: RenderModel) => T): (model: RenderModel) => T {
  const results = new WeakMap<RenderModel, { value: T }>();
  return (model) => {
    const result = results.get(model) ?? {
      value: measuringFor(model.spec.text?.family, () => compute(model)),
    };
    results.set(model, result);
    return result.value;
  };
}

/** The same for what also depends on a length, of which fitting the plot tries several. */
export function memoByLength<T>(
  compute: (model: RenderModel, lengthPx: number) => T,
): (model: RenderModel, lengthPx: number) => T {
  const resultsOf = memoByRenderModel(() => new Map<number, T>());
  return (model, lengthPx) => {
    const results = resultsOf(model);
    const result =
      results.get(lengthPx) ?? measuringFor(model.spec.text?.family, () => compute(model, lengthPx));
    results.set(lengthPx, result);
    return result;
  };
}
