// The style's record of each reference slide: its kind, its template and its components.

import { groupBy, maxBy } from "../../base/lists";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { shareWhere } from "../statistics";
import type { ComponentInstance, ReferenceSlide } from "./pipelineTypes";
import { sourceIdOf } from "./referenceSlides";

/** Least similarity for a match with a template of another kind. */
const LEAST_GRID_SIMILARITY = 0.6;

export function writeMapping(
  style: Style,
  slides: readonly ReferenceSlide[],
  instances: readonly ComponentInstance[],
): void {
  const instancesByRef = groupBy(instances, ({ ref }) => ref);
  style.mapping = slides.flatMap((slide) => {
    const { source, index, libraryId, kind, kindConfidence = 0 } = slide;
    if (!kind) return [];
    const templateId = templateForSlide(style.slideTemplates, slide);
    return {
      sourceId: style.sources.find(({ name }) => name === source)?.id ?? sourceIdOf(style, source),
      slideNo: index + 1,
      ref: libraryId,
      kind,
      kindConfidence: Math.round(kindConfidence * 100) / 100,
      ...(templateId && { templateId }),
      components: (instancesByRef.get(libraryId) ?? []).map(({ componentId, kind, frame, elementIds }) => ({
        componentId,
        kind,
        frame,
        elementIds,
      })),
    };
  });
}

/** The instances that an earlier run wrote into the mapping. */
export function mappedInstances({ mapping = [] }: Pick<Style, "mapping">): ComponentInstance[] {
  return mapping.flatMap(({ ref, components }) =>
    components.map(({ elementIds = [], ...instance }) => ({ ref, ...instance, elementIds })),
  );
}

/** The id of the template that was learned from the slide, else of the most similar one that fits. */
export function templateForSlide(
  templates: readonly SlideTemplate[],
  { libraryId, kind, signature }: SlideDescription & { libraryId?: string },
): string | undefined {
  const own = libraryId && templates.find(({ referenceIds }) => referenceIds.includes(libraryId));
  if (own) return own.id;

  const similarity = ({ grid }: SlideTemplate) => gridSimilarity(grid, signature.grid);
  const ofKind = templates.filter((template) => kind !== undefined && template.kind === kind);
  if (ofKind.length > 0) return maxBy(ofKind, similarity)?.id;

  const fitting = templates.filter(
    ({ archetype }) =>
      archetype === signature.archetype || [archetype, signature.archetype].includes("custom"),
  );
  const best = maxBy(fitting, similarity);
  return best && similarity(best) >= LEAST_GRID_SIMILARITY ? best.id : undefined;
}

/** The share of equal cells in two signature grids, among those that aren't empty in both. */
function gridSimilarity(a: string, b: string): number {
  const otherCells = b.replaceAll("/", "");
  const pairs = [...a.replaceAll("/", "")]
    .map((cell, i) => [cell, otherCells[i]])
    .filter(([cell, other]) => cell !== "." || other !== ".");
  return pairs.length === 0 ? 1 : shareWhere(pairs, ([cell, other]) => cell === other);
}
