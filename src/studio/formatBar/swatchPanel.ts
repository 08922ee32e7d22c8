// The colours that the bar's panels offer: the deck's, Plovinta's, recent ones, none and any other.
import { openCustomColor } from "../../chartToolbar/colors/colorMenu";
import { editorAccentColors } from "../../chartToolbar/colors/colorOptions";
import {
  recordRecentColor,
  sessionRecentColors,
  useColorSession,
} from "../../chartToolbar/colors/recentColors";
import type { ColorEntry, SwatchEntry } from "../../chartToolbar/colors/swatchEntries";
import { createSwatchGrid } from "../../chartToolbar/colors/swatchGrid";
import { isHexColor } from "../../deck/themeOps";
import { element } from "../../ui/element";
import { closePopover } from "../../ui/popups/popover";
import { deckSwatchColors } from "../elements/elementFactories";
import type { StudioController } from "../studioController";
import type { BarPanel } from "./barControls";

export interface ColorControl {
  /** "none" without a colour. */
  current: () => string;
  /** Offers to have no colour, under this name. */
  noneLabel?: string;
  onPick: (color: string) => void;
}

const MAX_RECENTS = 9;
const DEFAULT_CUSTOM = "#2563eb";

/** `button` is the one that the panel opens under. */
export function buildSwatchGrid(
  controller: StudioController,
  button: Element,
  { current, noneLabel, onPick }: ColorControl,
): BarPanel {
  useColorSession("studio");
  const shown = () => (current() === "none" ? "transparent" : current().toLowerCase());
  const pickCustom = () => {
    closePopover();
    const dragged = controller.liveEdit();
    openCustomColor({
      // beside what takes the colour, not over it
      anchor: controller.root.querySelector(".pvs-sel-group, .pvs-sel-box") ?? button,
      initialColor: isHexColor(current()) ? current() : DEFAULT_CUSTOM,
      onConfirm: (color) => dragged.run(() => onPick(color)),
    });
  };
  const grids = swatchGroups(controller, noneLabel).map(({ label, entries }) => {
    const grid = createSwatchGrid(entries, {
      isSelected: (color) => color.toLowerCase() === shown(),
      onPick: (color) => {
        recordRecentColor(color);
        onPick(color === "transparent" ? "none" : color);
      },
      onPickCustom: pickCustom,
    });
    grid.el.role = "listbox";
    grid.el.ariaLabel = label || "More colours";
    return { label, grid };
  });
  return {
    content: grids.flatMap(({ label, grid }) =>
      label ? [element("div", "qd-swatch-grid-label", label), grid.el] : [grid.el],
    ),
    refresh: () => {
      for (const { grid } of grids) grid.refresh();
    },
  };
}

interface SwatchGroup {
  label: string;
  entries: SwatchEntry[];
}

/** A colour stands in the first group that has it. */
function swatchGroups({ deck }: StudioController, noneLabel: string | undefined): SwatchGroup[] {
  const taken = new Set<string>();
  const firstSeen = (colors: readonly string[]) =>
    colors.filter((color) => {
      const key = color.toLowerCase();
      return !taken.has(key) && taken.add(key);
    });
  const named = (
    label: string,
    colors: readonly string[],
    more?: (color: string) => Partial<ColorEntry>,
  ): SwatchGroup => ({
    label,
    entries: firstSeen(colors).map((color) => ({ color, label: color.toUpperCase(), ...more?.(color) })),
  });
  const none: SwatchEntry[] = noneLabel ? [{ color: "transparent", label: noneLabel }] : [];
  return [
    named("Deck", deckSwatchColors(deck.theme), (color) => ({ label: `Deck ${color.toUpperCase()}` })),
    named("Plovinta", editorAccentColors()),
    named("Recent", sessionRecentColors().slice(0, MAX_RECENTS), () => ({ source: "recent" })),
    { label: "", entries: [...none, { picker: true, label: "Custom colour" } as const] },
  ].filter(({ entries }) => entries.length > 0);
}
