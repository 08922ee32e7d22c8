// The fields that a style stores for a template besides its slide, and its default name.

import { groupBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import { cutText } from "../../base/words";
import { getArchetype } from "../../composition/archetypes/slideArchetypes";
import { judgeElements, type SlideDescription, slideContent } from "../../composition/classify/describeSlide";
import { isFrameKind, slideKindName } from "../../composition/slideKinds";
import { countWordsAndFigures } from "../../composition/templates/textBudgets";
import { newId, type Slide } from "../../deck/model/schemas";
import { elementPlainText } from "../../deck/model/slideReads";
import type { SlideTemplate } from "../../deck/style/styleSchema";
import { median } from "../statistics";
import { type TemplateCluster, templateMembers, templateStrength } from "./clusters";
import { representativeSlide } from "./similarity";
import { isFramingText } from "./templateText";

export type TemplateNaming = Pick<SlideTemplate, "name" | "usage">;

export const MOST_EXAMPLE_TITLES = 4;
/**
 * Frame kinds that have no entry here become "custom" in templateArchetype, so a new frame kind
 * needs a row only if it has an archetype of its own.
 */
const FRAME_ARCHETYPES = new Map<string, string>([
  ["cover", "title"],
  ["section-divider", "divider"],
  ["appendix-divider", "divider"],
]);

/**
 * Two lists of slides are at work: the typical slide, titles and median word count come from
 * templateMembers, while referenceIds name cluster.members. The slide is passed in ready-made, but
 * its grid and layoutId are read from the representative again, so it should be built from the
 * same cluster. Templates at layout level get no word count.
 */
export function makeSlideTemplate(
  cluster: TemplateCluster,
  { name, usage }: TemplateNaming,
  slide: Slide,
): SlideTemplate {
  const members = templateMembers(cluster);
  const representative = representativeSlide(members);
  const strength = templateStrength(cluster);
  return plainCopy({
    id: newId("tpl"),
    name,
    usage,
    archetype: templateArchetype(cluster),
    grid: representative.signature.grid,
    slide,
    referenceIds: cluster.members.map(({ libraryId }) => libraryId),
    titleExample: representative.title || undefined,
    titles: templateTitles(representative, members),
    contentWords: cluster.layoutLevel ? undefined : Math.round(median(members.map(contentWords))),
    strength,
    pattern: strength.decks >= 2 || strength.slides >= 2,
    layoutLevel: cluster.layoutLevel,
    kind: cluster.kind,
    layoutId: representative.slide.layoutId,
    agenda: cluster.kind === "agenda" ? members.find(({ agendaLook }) => agendaLook)?.agendaLook : undefined,
  });
}

/**
 * Titles and other framing texts are left out, so that the count measures the body alone. With
 * members of 10, 14 and 40 words, the template's median is 14, which one crowded slide can't
 * shift.
 */
function contentWords({ slide }: SlideDescription): number {
  const written = judgeElements(slide).filter((element) => !isFramingText(element));
  return written.reduce((sum, element) => sum + countWordsAndFigures(elementPlainText(element)), 0);
}

/**
 * Archetypes are guessed from the area that is covered, so one large list of bullets passes for a matrix, and a picture
 * behind a closing line for a chart. Slides that frame a deck have that of their kind.
 */
export function templateArchetype({ archetype, kind, members }: TemplateCluster): string {
  // Decided before any boxes are counted, since a frame slide has few of them and would fail the
  // test below.
  if (kind && isFrameKind(kind)) return FRAME_ARCHETYPES.get(kind) ?? "custom";
  const known = getArchetype(archetype);
  if (!known || known.bare) return archetype;
  const boxes = members.map(({ slide }) => judgeElements(slide).filter((element) => !isFramingText(element)));
  // For an archetype with four slots the limit is 2: members with 1, 1 and 3 boxes have a median
  // of 1 and become "custom", while a median of exactly 2 keeps the guess.
  return median(boxes.map(({ length }) => length)) < known.slots.length / 2 ? "custom" : archetype;
}

/**
 * Goes from the most telling source to the least: the layout, the kind of slide, the archetype and
 * at last a count of what the typical slide holds.
 */
export function defaultTemplateName(cluster: TemplateCluster): TemplateNaming {
  const { kind, members, layoutLevel } = cluster;
  if (layoutLevel) return layoutNaming(kind);
  const typical = representativeSlide(templateMembers(cluster));
  // These are the first two types met across all members, not the two most frequent.
  const chartTypes = chartTypesOf(members).slice(0, 2);
  const withCharts = chartTypes.length > 0 ? ` with ${chartTypes.join(", ")}` : "";
  if (kind && kind !== "other") {
    const name = slideKindName(kind);
    // An empty title makes the && yield an empty string, so the usage then simply ends after the
    // charts.
    return {
      name,
      usage: `${name}${withCharts}${typical.title && `, like "${cutText(typical.title, 60)}"`}`,
    };
  }
  // Asks for the corrected archetype, so that a cluster with too few boxes isn't named after a
  // grid that it doesn't fill.
  const known = getArchetype(templateArchetype(cluster));
  if (known) return { name: known.name, usage: known.description.replace(/\.$/, "") };

  const { charts, pictures, tables, shapes } = slideContent(typical.slide);
  // Pictures count as "chart" too: a picture beside a table gives "Chart and table slide". Up to
  // three shapes are ignored.
  const parts = [
    charts.length + pictures.length > 0 && "chart",
    tables.length > 0 && "table",
    shapes.length > 3 && "shapes",
  ];
  const content = parts.filter(Boolean).join(" and ") || "Text";
  return {
    name: `${content[0].toUpperCase()}${content.slice(1)} slide`,
    usage: `${content} layout${withCharts}`,
  };
}

/** Without examples: what the slides show isn't on the template. */
function layoutNaming(kind: TemplateCluster["kind"]): TemplateNaming {
  if (kind === "other") return { name: "Open page", usage: "A title over free space for any content" };
  const name = slideKindName(kind);
  return { name, usage: `${name} without any drawing` };
}

/** The decks take turns, so that the examples don't all come from one. */
function templateTitles(representative: SlideDescription, members: readonly SlideDescription[]): string[] {
  const decks = groupBy([representative, ...members], ({ source }) => source);
  // A title's turn is its position within its own deck. Titles A1, A2, A3 of one deck and B1 of
  // another come out as A1, B1, A2, A3, because the sort is stable and keeps the order of decks
  // within a turn.
  return [...decks.values()]
    .flatMap((slides) => distinctTitles(slides).map((title, turn) => ({ title, turn })))
    .sort((a, b) => a.turn - b.turn)
    .slice(0, MOST_EXAMPLE_TITLES)
    .map(({ title }) => title);
}

export function distinctTitles(slides: readonly SlideDescription[]): string[] {
  // Trimming comes before the Set, so titles that differ only in outer spaces count once.
  return [...new Set(slides.map(({ title }) => title.trim()))].filter((title) => title !== "");
}

export function chartTypesOf(slides: readonly SlideDescription[]): string[] {
  return [...new Set(slides.flatMap(({ chartTypes }) => chartTypes))];
}
