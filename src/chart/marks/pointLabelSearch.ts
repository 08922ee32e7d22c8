import type { Point, Rect } from "../../base/rect";
import { BoxGrid } from "../labels/boxGrid";
import { type CrossingLine, type LineBox, lineBox, segmentHitsRect } from "../labels/crossingLines";
import {
  areaOutsidePlot,
  type LabelPlace,
  labelPlacementAt,
  overlapArea,
  placeInPlot,
  textRect,
} from "../labels/labelPlacement";
import type { PlotRect, Viewport } from "../layout/renderModel";

/** A point whose label looks for a place, or has one. */
export interface LabelledPoint extends Point {
  radius: number;
  size: Viewport;
  /** Distance between the point and its label. */
  gap: number;
  /** Where the user has placed the label; others keep clear of it. */
  fixedPlace?: LabelPlace;
}

export interface PointLabelPlace extends LabelPlace {
  /** The label is in the middle of its bubble. */
  isInside: boolean;
  /** The label is so far from its point that it has a leader line. */
  hasLeader: boolean;
  /** Every place that is near enough is taken. */
  isCrowded: boolean;
}

/** What labels keep clear of, besides each other. */
export interface PointLabelObstacles {
  boxes: readonly Rect[];
  /** Labels may stand on lines where there is no better place. */
  lines: readonly CrossingLine[];
}

/** Cost per square pixel that covers another label or point, or lies outside the plot. */
const OVERLAP_COST = 100;
const OUTSIDE_COST = 50;
/** Cost of each line through the label. */
const LINE_COST = 12;
const CROSSED_LEADER_COST = 25;
/** Cost of each point that the label's own leader line crosses. */
const CROSSED_COST = 15;
const LEADER_COST = 30;
const LEADER_ROW_COST = 2;
const LEADER_COST_PER_PX = 0.1;
/** How far from its point a label looks for a place on a leader line. */
interface LeaderReach {
  /** Up and down from the point, in heights of the label. */
  rows: readonly number[];
  maxPx: number;
  /** The line may cross no other one and no small point, but a bubble. */
  isClear: boolean;
}
const NEAR: LeaderReach = { rows: [0, 1, -1, 2, -2, 3, -3], maxPx: 50, isClear: false };
/** Farther places, for names that would otherwise be left out although the plot has room. */
const FAR: LeaderReach = { rows: [...NEAR.rows, 4, -4, 5, -5, 6, -6], maxPx: 240, isClear: true };
const ROW_GAP_PX = 2;
/** Between names side by side, which may be a little wider than estimated, and those over this length still more. */
const SPARE_WIDTH_PX = 2;
const LONG_NAME_PX = 72;
const LONG_NAME_SHARE = 0.1;
const LEADER_BOX_PX = 6;
/**
 * In a chart with more labels than this, labels only look for places nearby, and give up in regions where several
 * found none.
 */
const CROWD_COUNT = 200;
const MAX_FAILED_SEARCHES = 2;
const MOST_ROUNDS = 4;
const REGION_PX = 80;
/** Points up to this radius count as squares. */
const SMALL_MARK_PX = 5;
/** A label may touch others, but not cover them. */
const MAX_OVERLAP_PX2 = 4;

interface Candidate extends LabelPlace {
  cost: number;
  isInside?: boolean;
  hasLeader?: boolean;
}

/**
 * A place for the label of each point: in its bubble, on one of eight sides, or farther out on a line. Of all
 * places the one that covers and leaves the least wins. `points` are all that are drawn, labelled or not.
 */
export function placePointLabels(
  labelled: readonly LabelledPoint[],
  points: readonly (Point & { radius: number })[],
  plot: PlotRect,
  obstacles: PointLabelObstacles = { boxes: [], lines: [] },
): PointLabelPlace[] {
  const free = labelled.filter(({ fixedPlace }) => !fixedPlace);
  let order = free.toSorted((a, b) => a.y - b.y || a.x - b.x);
  let best: PointLabelPlace[] | undefined;
  let leastCrowded = Number.POSITIVE_INFINITY;
  for (let round = 0; round < (labelled.length > CROWD_COUNT ? 1 : MOST_ROUNDS); round++) {
    const places = placeInOrder(order, labelled, points, plot, obstacles);
    const isCrowded = (label: LabelledPoint) => places.get(label)?.isCrowded === true;
    const crowded = order.filter(isCrowded);
    if (crowded.length < leastCrowded) {
      leastCrowded = crowded.length;
      best = labelled.flatMap((label) => places.get(label) ?? []);
    }
    if (crowded.length === 0) break;
    // Whoever found no place chooses first in the next round.
    order = [...crowded, ...order.filter((label) => !isCrowded(label))];
  }
  return best ?? [];
}

function placeInOrder(
  order: readonly LabelledPoint[],
  labelled: readonly LabelledPoint[],
  points: readonly (Point & { radius: number })[],
  plot: PlotRect,
  { boxes, lines }: PointLabelObstacles,
): ReadonlyMap<LabelledPoint, PointLabelPlace> {
  const room: Room = {
    plot,
    marks: new BoxGrid(points.flatMap(markBoxes)),
    labels: new BoxGrid(boxes.map(withSpareWidth)),
    lines,
    leaders: new BoxGrid(),
    fullRegions: new Map(),
    maxFailedSearches: labelled.length > CROWD_COUNT ? MAX_FAILED_SEARCHES : Number.POSITIVE_INFINITY,
  };
  const places = new Map<LabelledPoint, PointLabelPlace>();
  const settle = (label: LabelledPoint, place: PointLabelPlace) => {
    places.set(label, place);
    if (place.isCrowded) return;
    room.labels.add(withSpareWidth(textRect(place, label.size)));
    if (!place.hasLeader) return;
    room.leaders.add(lineBox({ x1: place.x, y1: place.y, x2: label.x, y2: label.y, width: 1 }));
  };

  for (const label of labelled) {
    const { fixedPlace } = label;
    if (!fixedPlace) continue;
    const isInside = fixedPlace.x === label.x && fixedPlace.y === label.y;
    settle(label, { ...fixedPlace, isInside, hasLeader: false, isCrowded: false });
  }
  for (const label of order) {
    const near = leaderPlace(label, room, NEAR);
    const canGoFar = near.isCrowded && labelled.length <= CROWD_COUNT;
    const far = canGoFar ? leaderPlace(label, room, FAR) : near;
    settle(label, far.isCrowded ? near : far);
  }
  return places;
}

function withSpareWidth({ x, width, ...box }: Rect): Rect {
  const spare = SPARE_WIDTH_PX + LONG_NAME_SHARE * Math.max(0, width - LONG_NAME_PX);
  return { ...box, x: x - spare, width: width + 2 * spare };
}

/** The places that are taken already. */
interface Room {
  plot: PlotRect;
  marks: BoxGrid<MarkBox>;
  labels: BoxGrid;
  lines: readonly CrossingLine[];
  /** Lines that lead to labels. */
  leaders: BoxGrid<LineBox>;
  /** How many labels found no place, by the region of their point. */
  fullRegions: Map<string, number>;
  maxFailedSearches: number;
}

function leaderPlace(label: LabelledPoint, room: Room, reach: LeaderReach): PointLabelPlace {
  const { size } = label;
  const { plot, marks, labels, lines, leaders } = room;
  const countThrough = (some: readonly CrossingLine[], box: Rect) =>
    some.filter((line) => segmentHitsRect(line, box)).length;
  /** Above `limit` it needn't be exact. */
  const overlapOf = (box: Rect, limit: number, isInside = false) => {
    let area = 0;
    for (const other of labels.meeting(box)) area += overlapArea(box, other);
    if (area > limit) return area;
    for (const other of marks.meeting(box)) {
      if (!isInside || !isSamePlace(other.mark, label)) area += overlapArea(box, other);
    }
    return area;
  };
  /** Cost of the label's leader line; undefined where it would run through another label. */
  const leaderCost = (place: LabelPlace) => {
    let cost = 0;
    for (const box of leaderBoxes(place, label)) {
      if (labels.meeting(box).length > 0) return undefined;
      const crossed = marks
        .meeting(box)
        .filter(({ mark }) => !isSamePlace(mark, label) && mark.radius <= label.radius);
      const isCrossing = () => leaders.meeting(box).some(({ line }) => segmentHitsRect(line, box));
      const runsThroughPoint = crossed.some(({ mark }) => mark.radius <= SMALL_MARK_PX);
      if (reach.isClear && (runsThroughPoint || isCrossing())) return undefined;
      cost += CROSSED_COST * crossed.length;
    }
    return cost;
  };

  let best: Candidate | undefined;
  let leastCost = Number.POSITIVE_INFINITY;
  let leastOverlap = 0;
  for (const candidate of candidates(label, room, reach)) {
    // Candidates are sorted by their basic costs.
    if (candidate.cost >= leastCost) break;
    const box = textRect(candidate, size);
    let cost = candidate.cost + OUTSIDE_COST * areaOutsidePlot(box, plot, { across: 0, down: 0 });
    const overlap = overlapOf(box, (leastCost - cost) / OVERLAP_COST, candidate.isInside);
    cost += OVERLAP_COST * overlap;
    if (cost >= leastCost) continue;
    const leadersNear = leaders.meeting(box).map(({ line }) => line);
    cost += LINE_COST * countThrough(lines, box) + CROSSED_LEADER_COST * countThrough(leadersNear, box);
    const crossed = candidate.hasLeader ? leaderCost(candidate) : 0;
    if (crossed === undefined) continue;
    cost += crossed;
    if (cost < leastCost) [best, leastCost, leastOverlap] = [candidate, cost, overlap];
  }
  const usual = { ...labelPlacementAt("right", label, label.radius + label.gap), cost: 0 };
  const { cost: _, isInside = false, hasLeader = false, ...place }: Candidate = best ?? usual;
  const isCrowded = leastOverlap > MAX_OVERLAP_PX2;
  if (isCrowded) room.fullRegions.set(regionOf(label), (room.fullRegions.get(regionOf(label)) ?? 0) + 1);
  return { ...place, isInside, hasLeader, isCrowded };
}

function* candidates(label: LabelledPoint, room: Room, reach: LeaderReach): Generator<Candidate> {
  const { x, y, radius, size } = label;
  if (size.width <= radius && size.height <= radius) {
    yield { ...labelPlacementAt("middle", { x, y }, 0), cost: 0, isInside: true };
  }
  yield* sidePlaces(label, room.plot);
  if ((room.fullRegions.get(regionOf(label)) ?? 0) >= room.maxFailedSearches) return;
  for (const row of reach.rows) yield* leaderPlaces(label, row, room, reach.maxPx);
}

const regionOf = ({ x, y }: Point) => `${Math.floor(x / REGION_PX)},${Math.floor(y / REGION_PX)}`;

/** The eight places around a point, moved into the plot. Most labels take the first. */
function* sidePlaces(label: LabelledPoint, plot: PlotRect): Generator<Candidate, void> {
  const { gap, size } = label;
  let cost = 0;
  for (const place of placesAround(label)) {
    cost += 1;
    yield { ...placeInPlot(place, size, plot, { across: gap / 2, down: gap / 2 }), cost };
  }
}

function* placesAround(label: LabelledPoint): Generator<LabelPlace, void> {
  const { x, y, radius, gap } = label;
  for (const side of ["right", "left", "below", "above"] as const) {
    yield labelPlacementAt(side, label, radius + gap);
  }
  // The corner of the text comes as near to a round mark as the other places do.
  const aslant = radius * Math.SQRT1_2 + gap / 2;
  for (const verticalAnchor of ["bottom", "top"] as const) {
    const cornerY = verticalAnchor === "top" ? y + aslant : y - aslant;
    yield { x: x + aslant, y: cornerY, textAnchor: "start", verticalAnchor };
    yield { x: x - aslant, y: cornerY, textAnchor: "end", verticalAnchor };
  }
}

/** The next free place to the right and to the left of the point, some rows above or below it. */
function leaderPlaces(
  label: LabelledPoint,
  row: number,
  { marks, labels, plot }: Room,
  maxPx: number,
): Candidate[] {
  const { x, radius, gap, size } = label;
  const { width, height } = size;
  const y = label.y + row * (height + ROW_GAP_PX);
  const reach = radius + gap;
  const longest = reach + maxPx + width;
  const band = { x: x - longest, y: y - height / 2, width: 2 * longest, height };
  const taken = [...marks.meeting(band), ...labels.meeting(band)];

  return ([1, -1] as const).flatMap((direction): Candidate[] => {
    let start = reach;
    let hasMoved = true;
    while (hasMoved && start - reach <= maxPx) {
      hasMoved = false;
      for (const box of taken) {
        // Distances from the point, counted outward.
        const near = direction > 0 ? box.x - x : x - box.x - box.width;
        if (near >= start + width || near + box.width <= start) continue;
        start = near + box.width + gap;
        hasMoved = true;
      }
    }
    const slide = start - reach;
    if (slide > maxPx) return [];
    const place: LabelPlace = {
      x: x + direction * start,
      y,
      textAnchor: direction > 0 ? "start" : "end",
      verticalAnchor: "middle",
    };
    return [
      {
        ...placeInPlot(place, size, plot, { across: gap / 2, down: gap / 2 }),
        cost: LEADER_COST + LEADER_ROW_COST * Math.abs(row) + LEADER_COST_PER_PX * slide,
        hasLeader: row !== 0 || slide > 0.5,
      },
    ];
  });
}

/** Part of what a mark covers. */
interface MarkBox extends Rect {
  mark: Mark;
}

type Mark = Point & { radius: number };

/** A bubble leaves the corners of its square free. */
function markBoxes(mark: Mark): MarkBox[] {
  const { x, y, radius } = mark;
  const box = (across: number, down: number): MarkBox => ({
    x: x - across * radius,
    y: y - down * radius,
    width: 2 * across * radius,
    height: 2 * down * radius,
    mark,
  });
  if (radius <= 0) return [];
  return radius <= SMALL_MARK_PX
    ? [box(0.8, 0.8)]
    : [box(1, 0.4), box(Math.SQRT1_2, Math.SQRT1_2), box(0.4, 1)];
}

const isSamePlace = (a: Point, b: Point) => a.x === b.x && a.y === b.y;

/** Small boxes along a leader line, from the label to just before its point. */
function leaderBoxes(place: LabelPlace, point: LabelledPoint): Rect[] {
  const [dx, dy] = [point.x - place.x, point.y - place.y];
  const length = Math.hypot(dx, dy) - point.radius;
  const count = Math.max(0, Math.floor(length / LEADER_BOX_PX));
  return Array.from({ length: count }, (_, index) => {
    const share = ((index + 0.5) * LEADER_BOX_PX) / Math.hypot(dx, dy);
    const half = LEADER_BOX_PX / 2;
    return {
      x: place.x + share * dx - half,
      y: place.y + share * dy - half / 2,
      width: 2 * half,
      height: half,
    };
  });
}
