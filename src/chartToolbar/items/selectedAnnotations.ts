import type { Annotation, ChartSpec } from "../../kernel/model/chartModel";
import type { BarContext } from "./itemTypes";
import { selectedValues } from "./selectionKinds";

/** The selected annotations in a draft of the spec, to be changed in place. One deleted meanwhile is left out. */
export function selectedAnnotations({ annotations }: ChartSpec, context: BarContext): Annotation[] {
  return selectedValues(context, "annoIndex").flatMap((index) => annotations?.[index] ?? []);
}
