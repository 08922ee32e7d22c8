// Ways in which the elements of one slide belong together: by lying close, by repeating, by lining up.

import { groupBy } from "../../base/lists";
import { center, frameArea, isNear, SLIDE_AREA } from "../../deck/components/geometry";
import type { Axis } from "../../deck/components/repeats";
import type { Frame, SlideElement } from "../../deck/model/schemas";
import { allText, elementsFrame, rotatedBounds, typeCodes } from "./elementTraits";

export interface ElementCluster {
  elements: SlideElement[];
  box: Frame;
}

/** A row runs along x, a column along y. */
export const AXES = {
  x: { length: "w", cross: "y", breadth: "h" },
  y: { length: "h", cross: "x", breadth: "w" },
} as const;

const ROWS_THEN_COLUMNS = ["x", "y"] as const;
/** The widest gap between neighbours in a row, and in a column. */
const MOST_GAP = { x: 40, y: 24 };
const LEAST_PICTURES = { x: 2, y: 3 };

export function clusterOf(elements: SlideElement[]): ElementCluster {
  return { elements, box: elementsFrame(elements) };
}

/** Chains of elements that are at most `gap` points apart; a lone element is one too. Large panels take no part. */
export function proximityClusters(elements: readonly SlideElement[], gap: number): ElementCluster[] {
  const small = elements
    .map((element) => ({ element, box: rotatedBounds(element) }))
    .filter(({ box }) => frameArea(box) <= 0.25 * SLIDE_AREA);
  const isClose = (a: Frame, b: Frame) => gapAlong(a, b, "x") ** 2 + gapAlong(a, b, "y") ** 2 <= gap ** 2;
  return connectedGroups(small, "x", gap, isClose).map((group) =>
    clusterOf(group.map(({ element }) => element)),
  );
}

/** The elements of each set of clusters that look alike and line up. Each member is compared with the set's first. */
export function* alignedCongruentSets(clusters: readonly ElementCluster[]): Generator<SlideElement[]> {
  const signed = clusters.map(({ elements, box }) => ({
    elements,
    box,
    middle: center(box),
    signature: typeCodes(elements),
  }));
  const bySignature = groupBy(signed, ({ signature }) => signature);
  for (const axis of ROWS_THEN_COLUMNS) {
    const { cross, breadth } = AXES[axis];
    const used = new Set<ElementCluster>();
    for (const seed of signed) {
      if (used.has(seed)) continue;
      const line = seed.middle[cross];
      const reach = 0.3 * seed.box[breadth];
      const set = (bySignature.get(seed.signature) ?? []).filter(
        (other) =>
          Math.abs((axis === "x" ? other.middle.y : other.middle.x) - line) <= reach &&
          isNear(other.box.w, seed.box.w, 0.12, 4) &&
          isNear(other.box.h, seed.box.h, 0.2, 6) &&
          !used.has(other),
      );
      if (set.length < 2) continue;
      for (const member of set) used.add(member);
      yield set.flatMap(({ elements }) => elements);
    }
  }
}

/** The elements of each row or column of small clusters, alike or not. */
export function* clusterRows(clusters: readonly ElementCluster[]): Generator<SlideElement[]> {
  const small = clusters.filter(({ box }) => frameArea(box) <= 0.06 * SLIDE_AREA);
  for (const axis of ROWS_THEN_COLUMNS) {
    const { cross, breadth } = AXES[axis];
    const isInLine = (a: Frame, b: Frame) =>
      Math.abs(center(a)[cross] - center(b)[cross]) <= 0.35 * Math.max(a[breadth], b[breadth]);
    for (const group of connectedGroups(small, axis, MOST_GAP[axis], isInLine)) {
      const elements = group.flatMap((cluster) => cluster.elements);
      if (group.length >= 2 && !allText(elements)) yield elements;
    }
  }
}

/** Rows and columns of pictures of a logo's size, however far apart. */
export function* pictureRows(pictures: readonly SlideElement[]): Generator<SlideElement[]> {
  const middles = pictures
    .filter(({ w, h }) => w <= 170 && h <= 90)
    .map((picture) => ({ picture, box: { ...center(picture), w: 0, h: 0 } }));
  for (const axis of ROWS_THEN_COLUMNS) {
    for (const group of connectedGroups(middles, AXES[axis].cross, 8, () => true)) {
      if (group.length >= LEAST_PICTURES[axis]) yield group.map(({ picture }) => picture);
    }
  }
}

/**
 * Joins the items whose boxes are at most `reach` apart along the axis and pass `belongTogether`. Groups and their
 * members keep the order of the list. Only neighbours along the axis are compared, since drawings can be huge.
 */
function connectedGroups<T extends { box: Frame }>(
  items: readonly T[],
  axis: Axis,
  reach: number,
  belongTogether: (a: Frame, b: Frame) => boolean,
): T[][] {
  const sets = new UnionFind(items.length);
  const sorted = items
    .map(({ box }, index) => ({ box, index, start: box[axis] }))
    .sort((a, b) => a.start - b.start);
  for (const [i, { box, index, start }] of sorted.entries()) {
    const end = start + box[AXES[axis].length];
    for (let j = i + 1; j < sorted.length && sorted[j].start - end <= reach; j++) {
      const other = sorted[j];
      if (sets.find(index) !== sets.find(other.index) && belongTogether(box, other.box))
        sets.join(index, other.index);
    }
  }
  const groups = groupBy(items.keys(), (index) => sets.find(index));
  return [...groups.values()].map((indexes) => indexes.map((index) => items[index]));
}

/** 0 when the boxes overlap along the axis. */
function gapAlong(a: Frame, b: Frame, axis: Axis): number {
  return axis === "x"
    ? Math.max(0, a.x - b.x - b.w, b.x - a.x - a.w)
    : Math.max(0, a.y - b.y - b.h, b.y - a.y - a.h);
}

/** Disjoint sets of the numbers from 0 to `size` − 1. */
class UnionFind {
  readonly #parents: number[];

  constructor(size: number) {
    this.#parents = Array.from({ length: size }, (_, i) => i);
  }

  find(member: number): number {
    const parents = this.#parents;
    let root = member;
    while (parents[root] !== root) {
      parents[root] = parents[parents[root]];
      root = parents[root];
    }
    return root;
  }

  join(a: number, b: number): void {
    this.#parents[this.find(a)] = this.find(b);
  }
}
