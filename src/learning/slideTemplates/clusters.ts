// Sorts the reference slides into the clusters that become templates. No pass changes the clusters that it is given.

import { groupBy, maxBy } from "../../base/lists";
import { createPause } from "../../base/pause";
import { isFrameKind, type SlideKindId } from "../../composition/slideKinds";
import { isOnSlide } from "../../deck/components/geometry";
import type { Slide, SlideElement } from "../../deck/model/schemas";
import type { StyleLayout } from "../../deck/style/styleSchema";
import type { ReferenceSlide } from "../pipeline/pipelineTypes";
import { meanOf, mostCommon } from "../statistics";
import { isBlankLayout, layoutKind } from "./layoutContent";
import { representativeSlide, slideSimilarity } from "./similarity";

export interface TemplateCluster {
  /** In the order in which they joined. */
  members: ReferenceSlide[];
  archetype: string;
  kind: SlideKindId | undefined;
  /** The members that only resemble the others. They don't shape the template. */
  examples?: ReferenceSlide[];
  /** The members share nothing but their PowerPoint layout. */
  layoutLevel?: true;
}

const CONTENT_THRESHOLD = 0.5;
/** Covers and dividers have few boxes, so different designs soon look alike. */
const FRAME_THRESHOLD = 0.8;
const MEMBERS_COMPARED = 8;
const MERGE_THRESHOLD = 0.9;
const ABSORB_THRESHOLD = 0.4;

/** The members with the duplicates that were folded into them. */
function clusterWeight({ members }: Pick<TemplateCluster, "members">): number {
  return members.reduce((sum, { also }) => sum + 1 + also.length, 0);
}

export function templateMembers({ members, examples, layoutLevel }: TemplateCluster): ReferenceSlide[] {
  return layoutLevel || !examples ? members : members.filter((member) => !examples.includes(member));
}

export function templateStrength(cluster: TemplateCluster): { decks: number; slides: number } {
  const members = templateMembers(cluster);
  return { decks: new Set(members.map(({ source }) => source)).size, slides: clusterWeight({ members }) };
}

/** Groups slides of one kind whose layouts look alike. The largest cluster comes first. */
export async function clusterSlideTemplates(slides: readonly ReferenceSlide[]): Promise<TemplateCluster[]> {
  const pause = createPause();
  const clusters: TemplateCluster[] = [];
  for (const slide of slides) {
    await pause();
    let best: TemplateCluster | undefined;
    let bestMean = isFrameKind(slide.kind) ? FRAME_THRESHOLD : CONTENT_THRESHOLD;
    for (const cluster of clusters) {
      if (cluster.kind !== slide.kind) continue;
      const mean = meanOf(
        cluster.members.slice(0, MEMBERS_COMPARED).map((other) => slideSimilarity(slide, other)),
      );
      if (mean >= bestMean) [best, bestMean] = [cluster, mean];
    }
    if (best) best.members.push(slide);
    else clusters.push(clusterOf(slide));
  }
  for (const cluster of clusters) {
    cluster.archetype =
      mostCommon(cluster.members.map(({ signature }) => signature.archetype)) ?? cluster.archetype;
  }
  return clusters.sort((a, b) => b.members.length - a.members.length);
}

/** Joins content clusters that hold nearly the same slide from different decks. The heaviest comes first. */
export async function mergeClustersAcrossDecks(
  clusters: readonly TemplateCluster[],
): Promise<TemplateCluster[]> {
  const pause = createPause();
  async function shareASlide(a: TemplateCluster, b: TemplateCluster): Promise<boolean> {
    for (const slide of b.members) {
      await pause();
      const isTwin = (other: ReferenceSlide) =>
        other.source !== slide.source && slideSimilarity(slide, other) >= MERGE_THRESHOLD;
      if (a.members.some(isTwin)) return true;
    }
    return false;
  }

  const merged = clusters.map(copyOf);
  for (const [i, cluster] of merged.entries()) {
    if (isFrameKind(cluster.kind)) continue;
    for (const other of merged.slice(i + 1)) {
      if (other.kind !== cluster.kind || !(await shareASlide(cluster, other))) continue;
      cluster.members.push(...other.members);
      merged.splice(merged.indexOf(other), 1);
    }
  }
  return heaviestFirst(merged);
}

/**
 * A slide that was seen once joins the pattern that it resembles, else the plain pages of its PowerPoint layout,
 * else the other such slides on that layout. What they show is then left out: only the layout becomes a template.
 */
export async function absorbOneOffSlides(
  clusters: readonly TemplateCluster[],
  layouts: readonly StyleLayout[] = [],
): Promise<{ clusters: TemplateCluster[]; absorbed: number; layoutLevel: number }> {
  const pause = createPause();
  const patterns = clusters.filter((cluster) => clusterWeight(cluster) > 1).map(copyOf);
  const onLayouts = new Map<string, TemplateCluster>();
  const alone: TemplateCluster[] = [];
  let absorbed = 0;
  for (const oneOff of clusters.filter((cluster) => clusterWeight(cluster) === 1)) {
    await pause();
    const [slide] = oneOff.members;
    const { layoutId } = slide.slide;
    const pattern = resemblingPattern(slide, patterns) ?? plainPattern(slide, patterns);
    if (pattern) {
      addExample(pattern, slide);
      absorbed++;
    } else if (!isFrameKind(slide.kind) && layoutId) {
      const layout = layouts.find(({ id }) => id === layoutId);
      const isBlank = layout && isBlankLayout(layout);
      const key = isBlank ? `${layoutId}|${slide.kind}` : layoutId;
      const shared = onLayouts.get(key);
      if (!shared) onLayouts.set(key, isBlank ? clusterOf(slide) : layoutCluster(slide, layout));
      else if (isBlank) addExample(shared, slide);
      else shared.members.push(slide);
    } else {
      alone.push(oneOff);
    }
  }
  return {
    clusters: heaviestFirst([...patterns, ...onLayouts.values(), ...alone]),
    absorbed,
    layoutLevel: [...onLayouts.values()].filter(({ layoutLevel }) => layoutLevel).length,
  };
}

/** Every slide kind keeps a cluster and every deck its own covers and dividers, also beyond `maxTemplates`. */
export function pickTemplateClusters(
  clusters: readonly TemplateCluster[],
  maxTemplates: number,
): TemplateCluster[] {
  const kept = new Set<TemplateCluster>();
  for (const [kind, ofKind] of groupBy(clusters, (cluster) => cluster.kind)) {
    const coveredDecks = new Set<string>();
    for (const cluster of isFrameKind(kind) ? ofKind : ofKind.slice(0, 1)) {
      if (cluster.members.every(({ source }) => coveredDecks.has(source))) continue;
      kept.add(cluster);
      for (const { source } of cluster.members) coveredDecks.add(source);
    }
  }
  for (const cluster of clusters) if (kept.size < maxTemplates) kept.add(cluster);
  return clusters.filter((cluster) => kept.has(cluster));
}

function resemblingPattern(
  slide: ReferenceSlide,
  patterns: readonly TemplateCluster[],
): TemplateCluster | undefined {
  const closest = (candidates: readonly TemplateCluster[], counts = (_member: ReferenceSlide) => true) => {
    const scored = candidates.map((cluster) => ({
      cluster,
      score: Math.max(
        0,
        ...cluster.members.filter(counts).map((member) => slideSimilarity(slide, member, true)),
      ),
    }));
    const best = maxBy(scored, ({ score }) => score);
    return best && best.score >= ABSORB_THRESHOLD ? best.cluster : undefined;
  };
  const ofKind = patterns.filter(({ kind }) => kind === slide.kind);
  if (isFrameKind(slide.kind)) {
    return closest(ofKind.filter(({ members }) => members.some(({ source }) => source === slide.source)));
  }
  const { layoutId } = slide.slide;
  const sameKind = closest(ofKind);
  if (sameKind || !layoutId) return sameKind;
  return closest(
    patterns.filter(({ kind }) => !isFrameKind(kind)),
    (member) => member.slide.layoutId === layoutId && hasChart(member) === hasChart(slide),
  );
}

const hasChart = ({ slide }: ReferenceSlide) => slide.elements.some(({ kind }) => kind === "chart");

/** A pattern whose slides have nothing but the texts of the slide's own layout. */
function plainPattern(
  { kind, slide }: ReferenceSlide,
  patterns: readonly TemplateCluster[],
): TemplateCluster | undefined {
  if (isFrameKind(kind) || !slide.layoutId) return undefined;
  return patterns.find((cluster) => {
    const typical = representativeSlide(templateMembers(cluster)).slide;
    return !isFrameKind(cluster.kind) && typical.layoutId === slide.layoutId && isPlainPage(typical);
  });
}

function isPlainPage({ elements }: Slide): boolean {
  const own = elements.filter((element) => element.layer !== "master" && isOnSlide(element));
  const isPlaced = (element: SlideElement) => element.kind === "text" && element.ph !== undefined;
  return own.every(isPlaced) && own.some((element) => element.kind === "text" && element.role === "bullets");
}

function addExample(cluster: TemplateCluster, slide: ReferenceSlide): void {
  cluster.members.push(slide);
  cluster.examples = [...(cluster.examples ?? []), slide];
}

function layoutCluster(slide: ReferenceSlide, layout: StyleLayout | undefined): TemplateCluster {
  return {
    members: [slide],
    archetype: "custom",
    kind: layout ? layoutKind(layout) : "other",
    layoutLevel: true,
  };
}

function clusterOf(slide: ReferenceSlide): TemplateCluster {
  return { members: [slide], archetype: slide.signature.archetype, kind: slide.kind };
}

function copyOf(cluster: TemplateCluster): TemplateCluster {
  return { ...cluster, members: [...cluster.members] };
}

function heaviestFirst(clusters: TemplateCluster[]): TemplateCluster[] {
  return clusters.sort((a, b) => clusterWeight(b) - clusterWeight(a));
}
