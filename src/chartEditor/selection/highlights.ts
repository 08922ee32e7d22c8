// Keeps rings, tints and the hover tip in step with the selection and the pointer. None of it paints the chart.

import { TRANSITION_MS, transitionsRun } from "../../chart/draw/transitions";
import type { GraphicId } from "../../chart/graphicId";
import { drawHoverRing, drawRangePreview, drawSelectionRings } from "../../chartView/overlay/rings";
import type { EditorCore, SelectedPart } from "../core/editorCore";
import { selectedPart } from "../core/selectedParts";
import type { ClickMemory } from "./clickMemory";
import { FocusOverlay } from "./focusOverlay";
import { isShape } from "./focusTargets";
import { computeRangeSelection, resolveRangeAnchor } from "./range";
import { focusBoxes, type GripsOf, hoverRings, rangePreviewRings, selectionRings } from "./rings";
import { createTinter, hoverTints, previewTintPatch, selectionTints, type Tint } from "./tints";

/** More rings than this wait for gliding parts to arrive: measuring them in every frame would make the glide jerk. */
const MAX_FOLLOWING_RINGS = 100;

/**
 * The listeners below share one overlay, one tinter and isShiftDown, which decides whether a range
 * preview is worked out. The events differ in how much they redraw: a changed selection redraws
 * everything, a hover leaves the selection rings alone, and a pointer move only shifts the tip.
 */
export function showHighlights(core: EditorCore, clicks: ClickMemory, gripsOf: GripsOf) {
  const { selection, stage, signal } = core;
  const { focus } = stage.chart.view.layers;
  const overlay = new FocusOverlay();
  const tint = createTinter(stage.chart);
  let isShiftDown = false;

  const drawTints = () => {
    const range = isShiftDown ? previewRange(core, clicks) : [];
    drawRangePreview(focus, rangePreviewRings(core, range));
    // Hover, preview and selection tints go out in one call, so a call with Shift up carries no
    // preview and the earlier one disappears.
    tint([
      ...hoverTints(selection),
      ...range.flatMap(({ id }) => rangePreviewTint(core, id)),
      ...selectionTints(selection),
    ]);
  };
  const drawHover = () => {
    drawHoverRing(focus, hoverRings(core));
    overlay.setTip(hoverTipLines(core), selection.pointer);
    drawTints();
  };
  const updateFocusOverlay = (onlyMoved: boolean) => {
    const boxes = focusBoxes(core);
    drawSelectionRings(focus, selectionRings(core, gripsOf), { onlyMoved });
    overlay.sync(boxes);
  };
  const drawAll = () => {
    updateFocusOverlay(false);
    drawHover();
  };

  for (const event of ["selection", "painted", "typing", "dragged", "gesture"] as const)
    core.on(event, drawAll);
  core.on("hover", drawHover);
  core.on("pointer", () => selection.pointer && overlay.moveTip(selection.pointer));
  // The boxes sit in client coordinates, so scrolling the page moves the chart away from under
  // them and they must be measured again. The rings live in a layer of the chart and move with it.
  core.on("frame", () => overlay.sync(focusBoxes(core)));
  followGlides(core, () => updateFocusOverlay(true));

  const onShiftStateChanged = (isDown: boolean) => {
    const wasDown = isShiftDown;
    isShiftDown = isDown;
    // Pressing Shift draws nothing by itself: the preview comes with the next hover. Releasing it
    // must redraw, since no hover may follow.
    if (wasDown && !isDown) drawTints();
  };
  for (const type of ["keydown", "keyup"] as const) {
    document.addEventListener(type, ({ key }) => key === "Shift" && onShiftStateChanged(type === "keydown"), {
      signal,
    });
  }
  // A Shift released while another window has the focus sends no keyup here, and the preview would
  // stay on.
  window.addEventListener("blur", () => onShiftStateChanged(false), { signal });
  signal.addEventListener("abort", () => overlay.dispose());
}

/** The parts that a click with Shift on the hovered part would add to the selection. */
function previewRange({ selection, document }: EditorCore, { rangeAnchorId }: ClickMemory): SelectedPart[] {
  const { hoveredId: id, parts, focused } = selection;
  const context = id === undefined ? undefined : parts.get(id)?.context;
  const anchor = context && resolveRangeAnchor(selection, rangeAnchorId, context);
  // Shift adds a Gantt part by itself.
  if (id === undefined || !anchor || document.drawn.spec.type === "gantt") return [];
  // Parts already selected are left out: with bar:S1:0 selected and bar:S2:1 hovered, the block
  // has four bars and three are returned.
  const selected = new Set(focused.map((part) => part.id));
  const range = computeRangeSelection(selection, document.drawn.spec, anchor, selectedPart(id, context));
  return range.filter((part) => !selected.has(part.id));
}

function rangePreviewTint({ selection }: EditorCore, id: GraphicId): Tint[] {
  const item = selection.parts.get(id)?.item;
  return item ? [{ id, style: previewTintPatch(item) }] : [];
}

/** The series and the plain value of the mark under the pointer. */
function hoverTipLines({ selection: { hoveredId, parts }, document }: EditorCore): string[] | undefined {
  const { table, spec } = document.drawn;
  const context = hoveredId === undefined ? undefined : parts.get(hoveredId)?.context;
  if (!context || !isShape(context) || spec.type === "gantt") return undefined;
  // A missing index becomes -1, a place that no array has, so the lookup gives undefined and no
  // tip shows. A value of 0 still shows as 0; only a missing value or an empty text hides the tip.
  const { seriesIndex = -1, categoryIndex = -1 } = context;
  const name = table.series[seriesIndex]?.name;
  const value = table.values[seriesIndex]?.[categoryIndex] ?? "";
  return name === undefined || value === "" ? undefined : [name, String(value)];
}

function followGlides(core: EditorCore, moveRings: () => void) {
  let frame = 0;
  let arrivesAt = 0;
  const follow = () => {
    frame = requestAnimationFrame((now) => {
      const count = core.selection.focused.length;
      // The loop ends here and starts again only with a later rendered event.
      if (count === 0 || count > MAX_FOLLOWING_RINGS) return;
      moveRings();
      // Checked after the rings have moved, so the last pass runs at or after the arrival time and
      // leaves them at their final places.
      if (now < arrivesAt) follow();
    });
  };
  core.on("rendered", () => {
    // A render in mid-glide replaces the running loop and sets a new arrival time. Without the
    // cancel, two loops would move the rings.
    cancelAnimationFrame(frame);
    arrivesAt = performance.now() + TRANSITION_MS;
    if (transitionsRun()) follow();
  });
  core.signal.addEventListener("abort", () => cancelAnimationFrame(frame));
}
