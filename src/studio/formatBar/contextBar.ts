// The small bar next to the selection that offers what fits it.
import type { Size } from "../../base/rect";
import { boundingBox } from "../../deck/components/geometry";
import type { Frame, IconElement, SlideElement } from "../../deck/model/schemas";
import { element } from "../../ui/element";
import { clampInto } from "../../ui/popups/placement";
import { boxesOverlap } from "../canvas/boxGeometry";
import { visibleBox } from "../canvas/rotation";
import type { SlideCanvas } from "../canvas/slideCanvas";
import {
  deleteSelection,
  type ElementPatch,
  groupSelection,
  groupState,
  patchSelection,
  ungroupSelection,
} from "../elements/elementCommands";
import type { StudioController } from "../studioController";
import type { StateField } from "../viewState";
import { type BarItem, createBar } from "./barControls";
import { trackCellFocus } from "./cellFocus";
import { chartItems } from "./chartSection";
import { injectFormatBarStyles } from "./formatBarStyles";
import { shapeItems } from "./shapeSection";
import { buildSwatchGrid } from "./swatchPanel";
import { type TableSectionParts, tableItems } from "./tableSection";
import { textItems } from "./textSection";

/**
 * The hooks are asked when the bar is placed or drawn; a change in what blocked() answers doesn't
 * by itself bring the bar up to date.
 */
export interface ContextBarHooks {
  /** A chart editor covers the slide. */
  blocked(): boolean;
  /** Opens the chart editor on a chart; without it the bar doesn't offer that. */
  editChart?(elementId: string): void;
}

/** The caller adds the bar to the main area, over the canvas. */
export function mountContextBar(
  controller: StudioController,
  canvas: SlideCanvas,
  hooks: ContextBarHooks,
): HTMLElement {
  injectFormatBarStyles();
  const el = element("div", "pvs-ctx pvs-fb pvs-float");
  el.role = "toolbar";
  el.ariaLabel = "Format";
  el.hidden = true;
  // The callback runs on each press before the control acts, so open editors are ended before a
  // command changes the deck.
  const draw = createBar(el, () => controller.editors.end());
  let isCanvasBusy = false;

  // Shows or hides the bar and moves it, leaving its controls as they are. That makes it enough
  // for changes of the view, while refresh draws the controls first.
  const place = () => {
    const { selection, view, tool } = controller.state;
    const isShown =
      selection.length > 0 && view === "slide" && tool === "select" && !isCanvasBusy && !hooks.blocked();
    // Must come before the measuring below: a hidden element has an offsetWidth and offsetHeight
    // of 0.
    el.hidden = !isShown;
    if (!isShown) return;
    // Set before the bar is measured, as it can change both width and height. It leaves GAP_PX
    // free on either side.
    el.style.maxWidth = `${canvas.el.offsetWidth - 2 * GAP_PX}px`;
    const origin = canvas.el.getBoundingClientRect();
    // Obstacles are measured in window coordinates, so the canvas origin is subtracted to compare
    // them with the selection. During the first refresh the bar may have no parent yet, and the
    // list is then empty.
    const taken = [...(el.parentElement?.querySelectorAll(".pvs-toolbar") ?? [])].map((obstacle) => {
      const { left, top, width, height } = obstacle.getBoundingClientRect();
      return { x: left - origin.left, y: top - origin.top, w: width, h: height };
    });
    const { left, top } = barPosition({
      taken,
      selection: canvas.toScreen(boundingBox(controller.elements().map(visibleBox))),
      bar: { width: el.offsetWidth, height: el.offsetHeight },
      area: { width: canvas.el.offsetWidth, height: canvas.el.offsetHeight },
    });
    el.style.left = `${left}px`;
    el.style.top = `${top}px`;
  };
  const refresh = () => {
    // sectionItems relies on this check: with no elements its comparison of counts would be 0 ===
    // 0, and it would build text controls for a missing element. Drawing an empty list also closes
    // an open panel.
    const isEmpty = controller.elements().length === 0 || controller.state.view !== "slide";
    draw(isEmpty ? [] : barItems({ controller, canvas, hooks, focus }));
    // After draw, because the bar's size depends on the controls in it.
    place();
    // by then the canvas has drawn the slide
    requestAnimationFrame(focus.mark);
  };
  // refresh uses focus and focus needs refresh as its callback. This works because refresh isn't
  // called before the constant has its value.
  const focus = trackCellFocus(controller, canvas, refresh);

  // Changes to other state fields affect neither the controls nor the place, so they cause no
  // redraw.
  const relevant: readonly StateField[] = ["selection", "tool", "view", "slideId"];
  controller.on("state", (changed) => {
    if (relevant.some((field) => changed.includes(field))) refresh();
  });
  controller.on("deck", refresh);
  canvas.onView(place);
  // The bar is hidden during a gesture and is placed anew, with current values, when it ends.
  canvas.onGesture((busy) => {
    isCanvasBusy = busy;
    refresh();
  });
  // The slide keeps the focus, and with it the keys that move and delete the selection.
  el.addEventListener("mousedown", (event) => event.preventDefault());
  refresh();
  return el;
}

interface BarParts extends TableSectionParts {
  hooks: ContextBarHooks;
}

/**
 * Puts the section's own controls first, then grouping, then Delete. Each separator comes with the
 * group before it, so the bar never starts with one: a text and a shape that can be grouped give
 * Group, separator, Delete.
 */
function barItems(parts: BarParts): BarItem[] {
  const { controller } = parts;
  const own = sectionItems(parts, controller.elements());
  const groups = groupState(controller);
  // Typed by the states that groupState returns, so a new state fails to compile until it has an
  // entry here.
  const group: Record<typeof groups, BarItem[]> = {
    "can-group": [{ icon: "group", label: "Group", run: () => groupSelection(controller) }, "separator"],
    grouped: [{ icon: "ungroup", label: "Ungroup", run: () => ungroupSelection(controller) }, "separator"],
    none: [],
  };
  return [
    ...own,
    ...(own.length > 0 ? (["separator"] as const) : []),
    ...group[groups],
    { icon: "trash", label: "Delete", isDanger: true, run: () => deleteSelection(controller) },
  ];
}

/** The items for the kind of the selected elements; none if they are of several kinds. */
function sectionItems(parts: BarParts, elements: readonly SlideElement[]): BarItem[] {
  const { controller, hooks } = parts;
  const texts = elements.filter((element) => element.kind === "text");
  // Equal counts mean that all are texts. This needs at least one element, which refresh makes
  // sure of.
  if (texts.length === elements.length) return textItems(controller, texts[0]);
  const shapes = elements.filter((element) => element.kind === "shape");
  if (shapes.length === elements.length) return shapeItems(controller, shapes);
  const [only, other] = elements;
  // Texts and shapes can be edited several at a time; charts, tables and icons have controls only
  // when one is selected alone.
  if (other) return [];
  if (only.kind === "chart") return chartItems(controller, only, hooks.editChart);
  if (only.kind === "table") return tableItems(parts, only);
  return only.kind === "icon" ? iconItems(controller, only) : [];
}

function iconItems(controller: StudioController, { id, iconId, iconStyle, color }: IconElement): BarItem[] {
  const patch = (fields: ElementPatch) => patchSelection(controller, () => fields);
  // Reads the icon at the time of the call, so an open palette can show the colour after an undo.
  // The colour from when the item was built serves only if the icon can't be found.
  const current = () => {
    const [icon] = controller.elements([id]);
    return icon?.kind === "icon" ? icon.color : color;
  };
  // The label names what a press will do, not the present state. It changes with each press, and
  // since createBar knows buttons by label, the switch gets a new element each time.
  const isFilled = iconStyle === "filled";
  const style: BarItem = {
    icon: isFilled ? "iconFilled" : "iconOutline",
    label: isFilled ? "Switch to outline" : "Switch to filled",
    run: () => patch({ iconStyle: isFilled ? "outline" : "filled" }),
  };
  return [
    {
      icon: "fillColor",
      label: "Colour",
      color,
      panel: (button) =>
        buildSwatchGrid(controller, button, { current, onPick: (picked) => patch({ color: picked }) }),
    },
    ...(iconId.startsWith("tb:") ? [style] : []),
  ];
}

interface BarPositionInput {
  selection: Frame;
  bar: Size;
  area: Size;
  /** Areas that the bar must not cover. */
  taken: readonly Frame[];
}

/**
 * Used twice: between the bar and the selection, and as the least distance from the sides of the
 * canvas.
 */
const GAP_PX = 12;
/**
 * The smallest top that the bar may have, whether it stands above or below the selection.
 */
const TOP_BAR_PX = 64;
const BOTTOM_BAR_PX = 70;

/** Above the selection, or below it where something is in the way. In px of the canvas. */
export function barPosition({ selection, bar, area, taken }: BarPositionInput): {
  left: number;
  top: number;
} {
  const centred = selection.x + selection.w / 2 - bar.width / 2;
  const left = clampInto(centred, bar.width, area.width, GAP_PX);
  const above = { x: left, y: selection.y - bar.height - GAP_PX, w: bar.width, h: bar.height };
  // A selection at y 80 with a bar 44 high gives 80 - 44 - 12 = 24, less than 64, so the bar goes
  // below even when nothing is in the way.
  const isFree = above.y >= TOP_BAR_PX && !taken.some((box) => boxesOverlap(above, box));
  const top = isFree ? above.y : selection.y + selection.h + GAP_PX;
  // The lower limit is applied first and the upper one last, so the upper one wins on a low
  // canvas: with a height of 100 and a bar of 44, the lower limit is -14 and the result 64. A
  // selection that fills the window gets the bar inside it this way.
  return { left, top: Math.max(TOP_BAR_PX, Math.min(top, area.height - bar.height - BOTTOM_BAR_PX)) };
}
