import { distanceBetween, movedBy, type Point } from "../../base/rect";
import { parseGraphicId } from "../../chart/graphicId";
import { type DonutGeometry, type DonutSector, donutGeometry, EXPLODE_SHARE } from "../../chart/marks/donut";
import {
  doughnutHoleFromRadius,
  doughnutHoleLabel,
  PIE_SNAP_ANGLES,
  pointerAngle,
  polarPoint,
  type SliceEdge,
  snapPieRotation,
} from "../../chartView/drag/pie";
import { type PieGrip, renderPieHandle } from "../../chartView/overlay/pieHandle";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { patchPointSpec } from "../../kernel/model/specOverrides";
import type { ClientPoint, Drag, EditorCore } from "../core/editorCore";
import { onlySelected } from "../core/selectedParts";
import { beginLiveEdit, HandleDrags, showTooltip, travelSince } from "./handleDrag";
import { offersPlotGrips } from "./plotSize";

/** In chart units. */
const DRAG_THRESHOLD = 3;
const RADIANS_PER_DEGREE = Math.PI / 180;

interface Doughnut extends Pick<DonutGeometry, "outerRadius" | "innerRadius"> {
  centre: Point;
  /** The selected one. */
  slice?: DonutSector;
}

/** The change for a pointer at this point, and a hint to show beside it. */
type PieRule = (pointer: Point) => { change(spec: ChartSpec): void; hint?: string };

export function doughnutHandle(core: EditorCore): () => void {
  const drags = new HandleDrags(core);
  let isRotating = false;
  const onPointerDown = (kind: PieGrip["kind"], press: PointerEvent) => {
    isRotating = kind === "start" || kind === "end";
    drags.track(press, (from) => beginDoughnutDrag(core, kind, press, from));
  };
  return () => {
    const doughnut = drags.isOtherRunning ? undefined : shownDoughnut(core);
    if (!doughnut) return renderPieHandle(core.stage.chart.view, null);
    const angles = drags.isRunning && isRotating ? PIE_SNAP_ANGLES : [];
    renderPieHandle(core.stage.chart.view, {
      grips: pieGrips(doughnut),
      targets: angles.map((angle) =>
        polarPoint(doughnut.centre, angle * RADIANS_PER_DEGREE, doughnut.outerRadius),
      ),
      dragging: drags.isRunning,
      onPointerDown,
    });
  };
}

function beginDoughnutDrag(
  core: EditorCore,
  kind: PieGrip["kind"],
  press: ClientPoint,
  from: Point,
): Drag | undefined {
  const { stage } = core;
  const doughnut = shownDoughnut(core);
  const rule = doughnut && pieRule(doughnut, kind, from);
  if (!rule) return undefined;
  const edit = beginLiveEdit(core);
  let hasMoved = false;
  return {
    move(to, event) {
      const pointer = movedBy(from, travelSince(stage, press, to));
      hasMoved ||= distanceBetween(from, pointer) >= DRAG_THRESHOLD;
      if (!hasMoved) return;
      const { change, hint } = rule(pointer);
      edit.show(change);
      if (hint) showTooltip(stage, stage.clientToChart(event), [hint]);
    },
    drop() {
      showTooltip(stage);
      edit.commit();
    },
    cancel() {
      showTooltip(stage);
      edit.cancel();
    },
  };
}

/**
 * The doughnut whose grips are shown: with one selected slice, or where other charts would have the grips of their
 * plot.
 */
function shownDoughnut(core: EditorCore): Doughnut | undefined {
  const model = core.stage.chart.getRenderModel();
  if (model?.spec.type !== "donut") return undefined;
  const { cx, cy, outerRadius, innerRadius, sectors } = donutGeometry(model);
  const selected = onlySelected(core.selection);
  const part = selected && parseGraphicId(selected.id);
  const slice = part?.kind === "mark" ? sectors.find(({ series }) => series.id === part.seriesId) : undefined;
  const isShown = slice !== undefined || (offersPlotGrips(core) && sectors.length > 0);
  return isShown ? { centre: { x: cx, y: cy }, outerRadius, innerRadius, slice } : undefined;
}

function pieGrips(doughnut: Doughnut): PieGrip[] {
  const { centre, outerRadius, innerRadius, slice } = doughnut;
  const hole: PieGrip = {
    kind: "hole",
    ...polarPoint(holeCentre(doughnut), slice?.midAngle ?? Math.PI / 2, innerRadius),
  };
  if (!slice) return [hole];
  const onRim = (angle: number) => polarPoint(movedBy(centre, slice.shift), angle, outerRadius);
  return [
    hole,
    { kind: "start", ...onRim(slice.startAngle) },
    { kind: "end", ...onRim(slice.endAngle) },
    { kind: "mid", ...onRim(slice.midAngle) },
  ];
}

/** A slice that is pulled out takes its piece of the hole along. */
const holeCentre = ({ centre, innerRadius, slice }: Doughnut) =>
  slice && innerRadius > 0 ? movedBy(centre, slice.shift) : centre;

function pieRule(doughnut: Doughnut, kind: PieGrip["kind"], from: Point): PieRule | undefined {
  const { slice } = doughnut;
  if (kind === "hole") return holeRule(doughnut);
  return slice && (kind === "mid" ? explodeRule(doughnut, slice) : rotationRule(doughnut, slice, kind, from));
}

const holeRule =
  (doughnut: Doughnut): PieRule =>
  (pointer) => {
    const distance = distanceBetween(holeCentre(doughnut), pointer);
    const holePercent = doughnutHoleFromRadius(distance, doughnut.outerRadius, doughnut.innerRadius === 0);
    return {
      change: (spec) => Object.assign(spec, { donut: { ...spec.donut, holePercent } }),
      hint: doughnutHoleLabel(holePercent),
    };
  };

/** Between the rim and half the way out, the slice is as it was at the press. */
const explodeRule =
  ({ centre, outerRadius }: Doughnut, { key }: DonutSector): PieRule =>
  (pointer) => ({
    change(spec) {
      const radii = distanceBetween(centre, pointer) / outerRadius;
      if (radii > 1 + EXPLODE_SHARE / 2) patchPointSpec(spec, key, { exploded: true });
      else if (radii < 1) patchPointSpec(spec, key, { exploded: undefined });
    },
  });

function rotationRule({ centre }: Doughnut, slice: DonutSector, edge: SliceEdge, from: Point): PieRule {
  const edges = { start: slice.startAngle / RADIANS_PER_DEGREE, end: slice.endAngle / RADIANS_PER_DEGREE };
  const grabOffset = pointerAngle(centre, from) - edges[edge];
  return (pointer) => ({
    change(spec) {
      const snapped = snapPieRotation(edges, edge, pointerAngle(centre, pointer) - grabOffset);
      spec.donut = { holePercent: 0, ...spec.donut, rotation: { ...snapped, seriesId: slice.series.id } };
    },
  });
}
