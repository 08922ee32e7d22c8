// The floating bar of the slide view: it chooses what the next press on the slide draws, and inserts charts, icons
// and shapes.
import { setDocumentColorsSource } from "../../chartToolbar/colors/recentColors";
import { chartStarters, chartStartersFor } from "../../kernel/factory/chartStarters";
import { applyChartFont } from "../../kernel/model/chartFont";
import { groundOfNew, groundsArriving } from "../../slides/render/chartColors";
import { element } from "../../ui/element";
import { rovingFocus } from "../../ui/focus/focus";
import { moveFocusByPlace } from "../../ui/focus/focusByPlace";
import { type IconName, iconSvg } from "../../ui/icons";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { shortcutText } from "../../ui/platform";
import {
  closePopover,
  openPopover,
  type PopoverHandle,
  popoverItem,
  popoverTitle,
} from "../../ui/popups/popover";
import type { AlignOp } from "../canvas/boxGeometry";
import type { SlideCanvas } from "../canvas/slideCanvas";
import { alignSelection, insertElement, insertElements } from "../elements/elementCommands";
import {
  cascadeCenterBox,
  DEFAULT_ELEMENT_SIZES,
  deckSwatchColors,
  newChartElement,
  newTableElement,
} from "../elements/elementFactories";
import type { PaletteCommands } from "../keys/studioKeys";
import type { StudioController } from "../studioController";
import type { StudioTool } from "../viewState";
import { createIconInserter } from "./iconInserter";
import { keepPalettePlace } from "./palettePosition";
import { createShapeGallery } from "./shapeGallery";

/**
 * Both values are also surfaces and the `opens` of a button, so `openSurface` can hand them on to
 * `openLibrary` unchanged.
 */
export type LibraryKind = "components" | "layouts";

export interface ToolPaletteOptions {
  /** Called once a chart was inserted and selected. */
  onChartInserted?: (elementId: string) => void;
  /** Opens the library of the user's templates next to a button; without it the palette doesn't offer it. */
  openLibrary?: (kind: LibraryKind, anchor: HTMLElement, onClose: () => void) => PopoverHandle;
}

/** The operations are those of the palette's buttons, for keys and for the tiles of an empty slide. */
export interface ToolPaletteHandle extends PaletteCommands {
  readonly el: HTMLElement;
  /** A starter by its id; an unknown id does nothing. */
  insertChartById(starterId: string): void;
  dispose(): void;
}

/** Opens next to its button; a second press closes it. */
type Surface = "shapes" | "chart" | "align" | "icons" | LibraryKind;

/**
 * An entry sets exactly one of `tool`, `opens` and `command`. `press` looks at `opens` first, then
 * at `command`, and takes whatever is left for a tool.
 */
interface PaletteEntry {
  icon: IconName;
  label: string;
  /** The key that does the same. */
  key?: string;
  /** The effect of a press: one of the following. */
  tool?: StudioTool;
  opens?: Surface;
  command?: "undo" | "redo";
}

/**
 * Each inner list is a group, set apart from the next by a separator. The keys are only shown in
 * the tips: changing one here changes the text, not what the key does.
 */
const PALETTE_GROUPS: readonly (readonly PaletteEntry[])[] = [
  [
    { icon: "pointer", label: "Select", key: "V", tool: "select" },
    { icon: "text", label: "Text", key: "T", tool: "text" },
    { icon: "rectangle", label: "Rectangle", key: "R", tool: "rect" },
    { icon: "oval", label: "Oval", key: "O", tool: "ellipse" },
    { icon: "line", label: "Line", key: "L", tool: "line" },
    { icon: "shapes", label: "More shapes", opens: "shapes" },
  ],
  [
    { icon: "chart", label: "Chart", key: "C", opens: "chart" },
    { icon: "table", label: "Table", key: "B", tool: "table" },
    { icon: "icons", label: "Icon", key: "I", opens: "icons" },
  ],
  [
    { icon: "components", label: "Components", opens: "components" },
    { icon: "layouts", label: "Layouts", opens: "layouts" },
  ],
  [{ icon: "sticker", label: "Sticker", key: "S", tool: "sticker" }],
  [{ icon: "alignLeft", label: "Align", key: "A", opens: "align" }],
  [
    { icon: "undo", label: "Undo", key: "⌘Z", command: "undo" },
    { icon: "redo", label: "Redo", key: "⇧⌘Z", command: "redo" },
  ],
];

/**
 * `alignMenu` recognises the operations that need three elements by the beginning "dist" of their
 * name, so a new one of that kind has to follow it.
 */
const ALIGN_COMMANDS: readonly { op: AlignOp; label: string; icon: IconName }[] = [
  { op: "left", label: "Align left", icon: "alignLeft" },
  { op: "center", label: "Align centre", icon: "alignCenter" },
  { op: "right", label: "Align right", icon: "alignRight" },
  { op: "top", label: "Align top", icon: "alignTop" },
  { op: "middle", label: "Align middle", icon: "alignMiddle" },
  { op: "bottom", label: "Align bottom", icon: "alignBottom" },
  { op: "dist-h", label: "Distribute horizontally", icon: "distributeHorizontal" },
  { op: "dist-v", label: "Distribute vertically", icon: "distributeVertical" },
];

/** What the outline of a Harvey ball adds to its diameter. */
const OUTLINE_PX = 4;

/** Appends the palette to `main`, over the canvas. */
export function mountToolPalette(
  controller: StudioController,
  canvas: SlideCanvas,
  main: HTMLElement,
  options: ToolPaletteOptions = {},
): ToolPaletteHandle {
  // Ends the listeners of the grip, the focus handling and the icon inserter together on dispose.
  const mounted = new AbortController();
  const { signal } = mounted;
  // The popover that is open now, if any. The icon panel is never recorded here, as it keeps its
  // own state in `icons.isOpen`.
  let open: { surface: Surface; popover: PopoverHandle } | undefined;
  // `refresh` reads `buttons`, which is set further down, so this callback must not run before
  // mounting has got that far.
  const icons = createIconInserter(controller, signal, () => refresh());

  // Needs a slide and a known starter and otherwise does nothing. The font of the deck is written
  // into the freshly built model before the element is made from it. The callback runs only if the
  // insertion succeeded, so it never gets the id of a chart that isn't there.
  const insertChartById = (starterId: string) => {
    const slide = controller.slide();
    const starter = chartStarters.find(({ id }) => id === starterId);
    if (!slide || !starter) return;
    const model = starter.build();
    const { theme } = controller.deck;
    applyChartFont(model.spec, theme.fontBody);
    // Only Harvey balls have this size; a ball of 72 gets a frame of 76 by 76. Other charts take
    // the default size.
    const ballPx = model.spec.harveyBall?.ballPx;
    // A drawing fills its frame: in any other, the ball would be larger or smaller than its size says.
    const [w, h] = ballPx ? [ballPx + OUTLINE_PX, ballPx + OUTLINE_PX] : DEFAULT_ELEMENT_SIZES.chart;
    const chart = newChartElement(model, cascadeCenterBox(slide, w, h));
    if (insertElement(controller, chart)) options.onChartInserted?.(chart.id);
  };
  const insertTable = () => {
    const slide = controller.slide();
    if (!slide) return;
    const [w, h] = DEFAULT_ELEMENT_SIZES.table;
    const { theme } = controller.deck;
    const box = cascadeCenterBox(slide, w, h);
    // Slide, theme and box are settled at the time of the command, while the ground is worked out
    // only when this runs. After a wait, the table is therefore still meant for the slide on which
    // it was asked for.
    const insert = () =>
      insertElements(controller, [newTableElement(theme, box, groundOfNew(slide, theme, box))], slide);
    // If grounds are still arriving, the insertion waits for them, because the table's look
    // depends on what lies behind it. Otherwise the table is there as soon as the call returns.
    const arriving = groundsArriving(slide);
    if (arriving) void arriving.then(insert);
    else insert();
  };

  const toggle = (surface: Surface) => {
    // Has to be read before closing, since closing runs `onClose`, which clears `open`. Read
    // afterwards it would always be false, and a second press would open the surface again.
    const wasOpen = open?.surface === surface;
    closePopover();
    // The icon panel isn't a popover and toggles itself; an open popover has been closed by now.
    if (surface === "icons") {
      icons.toggle();
      return;
    }
    // A library that isn't offered has no button, so there is nothing to open it next to and the
    // call ends here.
    const anchor = buttons.find(({ entry }) => entry.opens === surface)?.el;
    if (wasOpen || !anchor) return;
    // Also runs when the popover closes in another way than by its button, so that the button
    // doesn't stay lit.
    const onClose = () => {
      open = undefined;
      refresh();
    };
    open = { surface, popover: openSurface(surface, anchor, onClose) };
    refresh();
  };
  const openSurface = (
    surface: Exclude<Surface, "icons">,
    anchor: HTMLElement,
    onClose: () => void,
  ): PopoverHandle => {
    switch (surface) {
      case "shapes": {
        const gallery = createShapeGallery(controller.state.shapePreset, (shapePreset) => {
          closePopover();
          controller.setState({ shapePreset, tool: "shape" });
        });
        const popover = openPopover(anchor, gallery.el, { className: "pvs-pop-shapes", onClose });
        // Only now, after the popover has put the gallery into the document; an element outside it
        // can't take the focus.
        gallery.focus();
        return popover;
      }
      case "chart": {
        const popover = openPopover(anchor, chartMenu(insertChartById), {
          className: "pvs-pop-chart",
          onClose,
        });
        moveFocusByPlace(popover.el, ".pvs-pop-item", signal);
        return popover;
      }
      case "align":
        return openPopover(anchor, alignMenu(controller), { className: "pvs-pop-align", onClose });
      default:
        // Only the two libraries get here. Without `openLibrary` they have no button, and `toggle`
        // returns before calling this.
        return options.openLibrary!(surface, anchor, onClose);
    }
  };

  // Pressing the tool that is already active puts it down and goes back to select.
  const press = ({ tool, opens, command }: PaletteEntry) => {
    if (opens) toggle(opens);
    else if (command) controller[command]();
    else controller.setState({ tool: controller.state.tool === tool ? "select" : tool });
  };
  const isOffered = ({ opens }: PaletteEntry) =>
    (opens !== "components" && opens !== "layouts") || options.openLibrary !== undefined;
  // A group that loses all its entries is dropped, or two separators would stand side by side.
  const groups = PALETTE_GROUPS.map((group) =>
    group.filter(isOffered).map((entry) => ({
      entry,
      el: toolButton(entry, () => void controller.afterEditing(() => press(entry))),
    })),
  ).filter((group) => group.length > 0);
  const buttons = groups.flat();

  const grip = element("button", "pvs-tb-grip");
  grip.type = "button";
  grip.innerHTML = studioIconHtml("grip", 14);
  grip.ariaLabel = "Move toolbar";
  grip.title = "Drag to move, double-click to anchor";
  const rows = groups.map((group) => group.map(({ el }) => el));
  const el = element("div", "pvs-toolbar pvs-float", grip, ...withSeparators(rows));
  el.role = "toolbar";
  el.ariaLabel = "Tools";
  // Must come before `keepPalettePlace`, which measures the palette at once; outside the document
  // its size would be zero.
  main.append(el);
  keepPalettePlace({ palette: el, grip, canvas, signal });
  // The grip has another class and stays out of this, because the arrow keys move the palette when
  // it has the focus.
  rovingFocus(el, ".pvs-tb-btn", signal, "horizontal");

  // Brings all buttons in line with the controller, the open popover and the icon panel. It works
  // from the current state alone, so it can be called at any time after mounting and as often as
  // needed.
  function refresh() {
    const { tool } = controller.state;
    const { canUndo, canRedo } = controller.store;
    for (const { entry, el } of buttons) {
      const { opens, command } = entry;
      const isOpen = opens === "icons" ? icons.isOpen : opens !== undefined && opens === open?.surface;
      // "More shapes" has no tool of its own and is lit while a preset is being drawn.
      const isTool = entry.tool === tool || (opens === "shapes" && DRAWS_PRESET.has(tool));
      el.classList.toggle("is-active", isOpen || isTool);
      // Buttons that open something or run a command get no pressed state, as they aren't switches
      // for a tool.
      if (entry.tool) el.ariaPressed = String(isTool);
      if (command === "undo") el.disabled = !canUndo;
      if (command === "redo") el.disabled = !canRedo;
    }
  }
  const subscriptions = [
    controller.on("state", refresh),
    controller.on("deck", refresh),
    controller.on("store", refresh),
  ];
  refresh();
  // A function rather than a list, so that the colours are those of the theme at the time they are
  // asked for.
  setDocumentColorsSource(() => deckSwatchColors(controller.deck.theme));

  return {
    el,
    openChart: () => toggle("chart"),
    openIcon: () => toggle("icons"),
    openAlign: () => toggle("align"),
    insertHarvey: () => insertChartById("harveyBall"),
    insertTable,
    insertChartById,
    // The subscriptions don't know the signal and have to be ended one by one.
    dispose: () => {
      mounted.abort();
      for (const unsubscribe of subscriptions) unsubscribe();
      el.remove();
    },
  };
}

const DRAWS_PRESET: ReadonlySet<StudioTool> = new Set(["shape", "chevron"]);

/**
 * Built anew for each opening, because a fragment is empty once its content has been put into the
 * page.
 */
function chartMenu(insert: (starterId: string) => void): Node {
  const menu = new DocumentFragment();
  const items = chartStartersFor().map(({ id, label, icon }) =>
    popoverItem(label, () => insert(id), { icon: `<span class="pvs-starter-ic">${iconSvg(icon)}</span>` }),
  );
  menu.append(popoverTitle("Chart type"), ...items);
  return menu;
}

function alignMenu(controller: StudioController): Node {
  const menu = new DocumentFragment();
  // Counted when the menu opens. With two elements the six ways to align are enabled and the two
  // ways to distribute are not; with none, everything is disabled.
  const count = controller.elements().length;
  const items = ALIGN_COMMANDS.map(({ op, label, icon }) =>
    popoverItem(label, () => alignSelection(controller, op), {
      icon: studioIconHtml(icon, 16),
      disabled: count < (op.startsWith("dist") ? 3 : 1),
    }),
  );
  menu.append(popoverTitle("Align"), ...items);
  return menu;
}

function toolButton({ icon, label, key }: PaletteEntry, onClick: () => void): HTMLButtonElement {
  const button = element("button", "pvs-tb-btn");
  button.type = "button";
  button.ariaLabel = label;
  // Replaces the whole content of the button, so the tip has to be appended afterwards.
  button.innerHTML = iconSvg(icon);
  const tip = element("span", "pvs-tip", label);
  if (key) tip.append(element("span", "pvs-sk", shortcutText(key)));
  // The button already has its name from the label; read out as well, the tip would repeat it.
  tip.ariaHidden = "true";
  button.append(tip);
  button.addEventListener("click", onClick);
  return button;
}

/**
 * Separators stand only between groups: groups of 2, 1 and 1 buttons give six elements, two of
 * them separators.
 */
function withSeparators(groups: readonly HTMLElement[][]): HTMLElement[] {
  return groups.flatMap((group, i) => (i === 0 ? group : [element("span", "pvs-sep"), ...group]));
}
