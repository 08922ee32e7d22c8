// The floating bar of the slide view: it chooses what the next press on the slide draws, and inserts charts, icons
// and shapes.
import { chartStarters } from "../../kernel/factory/chartStarters";
import type { PopoverHandle } from "../../ui/popover";
import type { SlideCanvas } from "../canvas/slideCanvas";
import { insertElement } from "../elements/elementCommands";
import {
  cascadeCenterBox,
  DEFAULT_ELEMENT_SIZES,
  newChartElement,
  newTableElement,
} from "../elements/elementFactories";
import type { PaletteCommands } from "../keys/studioKeys";
import type { StudioController } from "../studioController";

export type LibraryKind = "components" | "layouts";

export interface ToolPaletteOptions {
  /** Called once a chart was inserted and selected. */
  onChartInserted?: (elementId: string) => void;
  /** Opens the library of the user's templates next to a button; without it the palette doesn't offer it. */
  openLibrary?: (kind: LibraryKind, anchor: HTMLElement, onClose: () => void) => PopoverHandle;
  /** The slide has a layer for review stickers; without it the palette doesn't offer them. */
  hasStickers?: boolean;
}

/** The operations are those of the palette's buttons, for keys and for the tiles of an empty slide. */
export interface ToolPalette extends PaletteCommands {
  readonly el: HTMLElement;
  /** A starter by its id; an unknown id does nothing. */
  insertChart(starterId: string): void;
  dispose(): void;
}

/** `main` is what the palette may be dragged over; it is appended there. */
export function mountToolPalette(
  controller: StudioController,
  _canvas: SlideCanvas,
  main: HTMLElement,
  options: ToolPaletteOptions = {},
): ToolPalette {
  const el = document.createElement("div");
  el.className = "pvs-toolbar";
  main.append(el);

  const insertChart = (starterId: string) => {
    const slide = controller.slide();
    const starter = chartStarters.find(({ id }) => id === starterId);
    if (!slide || !starter) return;
    const [w, h] = DEFAULT_ELEMENT_SIZES[starterId === "harveyBall" ? "harvey" : "chart"];
    const chart = newChartElement(starter.build(), cascadeCenterBox(slide, w, h));
    if (insertElement(controller, chart)) options.onChartInserted?.(chart.id);
  };
  return {
    el,
    openChart: () => {},
    openIcon: () => {},
    openAlign: () => {},
    insertHarvey: () => insertChart("harveyBall"),
    insertTable: () => {
      const slide = controller.slide();
      const [w, h] = DEFAULT_ELEMENT_SIZES.table;
      if (slide)
        insertElement(controller, newTableElement(controller.deck.theme, cascadeCenterBox(slide, w, h)));
    },
    insertChart,
    dispose: () => el.remove(),
  };
}
