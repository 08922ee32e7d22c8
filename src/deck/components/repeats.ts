// Finds the part of a drawing that repeats: one card of a row, one line of a list.
import type { Frame, SlideElement } from "../model/schemas";
import { boundingBox, inReadingOrder, isHairline, isNear } from "./geometry";

export type Axis = "x" | "y";

export interface Repeat {
  /** The first one, placed relative to its own top left corner. */
  item: { elements: SlideElement[]; w: number; h: number };
  count: number;
  axis: Axis;
  /** Distance from the start of one item to the start of the next. */
  pitch: number;
  /** The elements of each item, where they stand. */
  members: SlideElement[][];
  /** Elements that belong to no item. */
  rest: SlideElement[];
  region: Frame;
}

interface Cluster {
  elements: SlideElement[];
  /** Around all of them but the hairlines, which may stick out. */
  box: Frame;
}

/** The repeat that explains more of the drawing, down or across; down when they tie. */
export function detectRepeat(elements: readonly SlideElement[]): Repeat | null {
  if (elements.length < 2) return null;
  const down = detectRepeatAlong(elements, "y");
  const across = detectRepeatAlong(elements, "x");
  const explained = (repeat: Repeat | null) => (repeat ? repeat.count * repeat.members[0].length : 0);
  return explained(across) > explained(down) ? across : down;
}

/** The longest run of alike groups at even steps along the axis. */
export function detectRepeatAlong(elements: readonly SlideElement[], axis: Axis): Repeat | null {
  const clusters = clustersAlong(elements, axis);
  const run = longestRun(clusters, axis);
  if (run.length < 2) return null;
  const [first] = run;
  const members = run.map((cluster) => cluster.elements);
  const taken = new Set(members.flat());
  return {
    item: {
      elements: first.elements.map((element) => ({
        ...element,
        x: element.x - first.box.x,
        y: element.y - first.box.y,
      })),
      w: first.box.w,
      h: first.box.h,
    },
    count: run.length,
    axis,
    pitch: (run[run.length - 1].box[axis] - first.box[axis]) / (run.length - 1),
    members,
    rest: elements.filter((element) => !taken.has(element)),
    region: boundingBox(run.map((cluster) => cluster.box)),
  };
}

function clustersAlong(elements: readonly SlideElement[], axis: Axis): Cluster[] {
  const size = axis === "x" ? "w" : "h";
  const cross = axis === "x" ? "h" : "w";
  const longest = 0.6 * boundingBox(elements)[size];
  const candidates = elements.filter((element) => !isHairline(element) && element[size] <= longest);
  const clusters: Cluster[] = [];
  for (const element of candidates.sort((a, b) => a[axis] - b[axis])) {
    const last = clusters.at(-1);
    const overlap = last ? last.box[axis] + last.box[size] - element[axis] : 0;
    if (last && overlap > 0.12 * Math.min(element[size], last.box[size])) {
      last.elements.push(element);
      last.box = boundingBox([last.box, element]);
    } else {
      const { x, y, w, h } = element;
      clusters.push({ elements: [element], box: { x, y, w, h } });
    }
  }
  for (const rule of elements.filter(isHairline)) {
    const liesWithin = (from: number, to: number) =>
      rule[axis] >= from - 2 && rule[axis] + rule[size] <= to + 2;
    const end = ({ box }: Cluster) => box[axis] + box[size];
    const owner =
      clusters.find((cluster) => liesWithin(cluster.box[axis], end(cluster))) ??
      clusters.find((cluster, i) => {
        const next = clusters[i + 1];
        return next && liesWithin(end(cluster), next.box[axis]) && rule[cross] >= 0.6 * cluster.box[cross];
      });
    owner?.elements.push(rule);
  }
  return clusters;
}

function longestRun(clusters: readonly Cluster[], axis: Axis): Cluster[] {
  let longest: Cluster[] = [];
  for (const [start, first] of clusters.entries()) {
    const run = [first];
    for (const next of clusters.slice(start + 1)) {
      const firstStep = (run[1] ?? next).box[axis] - first.box[axis];
      const step = next.box[axis] - run[run.length - 1].box[axis];
      if (!isNear(step, firstStep, 0.06, 2) || !areAlike(first, next)) break;
      run.push(next);
    }
    if (run.length > longest.length) longest = run;
  }
  return longest;
}

function areAlike(a: Cluster, b: Cluster): boolean {
  const [ours, theirs] = [a, b].map(({ elements }) =>
    inReadingOrder(elements.filter((element) => !isHairline(element))),
  );
  return (
    ours.length === theirs.length &&
    haveSameSize(a.box, b.box) &&
    ours.every((element, i) => {
      const other = theirs[i];
      return (
        haveSameForm(element, other) &&
        haveSameSize(element, other) &&
        isNear(element.x - a.box.x, other.x - b.box.x, 0.06, 3) &&
        isNear(element.y - a.box.y, other.y - b.box.y, 0.06, 3)
      );
    })
  );
}

function haveSameSize(a: Frame, b: Frame): boolean {
  return isNear(a.w, b.w, 0.06, 1.5) && isNear(a.h, b.h, 0.06, 1.5);
}

function haveSameForm(a: SlideElement, b: SlideElement): boolean {
  if (a.kind === "shape" && b.kind === "shape") return a.shape === b.shape;
  if (a.kind === "text" && b.kind === "text") return a.role === b.role;
  return a.kind === b.kind;
}
