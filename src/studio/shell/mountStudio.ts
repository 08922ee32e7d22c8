// The whole Studio page inside one element.

import type { Deck } from "../../deck/model/schemas";
import { element } from "../../ui/element";
import { closePopover } from "../../ui/popups/popover";
import { mountSlideCanvas } from "../canvas/slideCanvas";
import { createChartEditHost } from "../chartEditing/chartEditHost";
import { firstDeck, startDeckLifecycle } from "../decks/deckLifecycle";
import type { PresentationReader } from "../decks/importPresentation";
import { chartExportMenuItems } from "../exports/chartExportMenu";
import { startChartSync } from "../exports/chartSync";
import { mountContextBar } from "../formatBar/contextBar";
import type { StyleLearning } from "../home/homeHost";
import { toggleShortcutSheet } from "../keys/shortcutSheet";
import { bindStudioKeys } from "../keys/studioKeys";
import { mountToolPalette } from "../palette/toolPalette";
import { mountEmptySlideTiles } from "../sorter/emptySlideTiles";
import { mountSlideSorter } from "../sorter/slideSorter";
import { mountStickerLayer, placeSticker } from "../stickers/stickerLayer";
import { StudioController } from "../studioController";
import { injectBoardStyles } from "../styles/boardStyles";
import { injectStudioStyles } from "../styles/studioStyles";
import { openTemplateLibrary } from "../templates/templatePopover";
import { mountThemePanel } from "../themePanel";
import { keepFocusOnSlide } from "./barParts";
import { createBottomBar } from "./bottomBar";
import { createChatColumn } from "./chatColumn";
import { connectHome } from "./connectHome";
import { createStudioApi } from "./createStudioApi";
import { refuseFileDrops } from "./refuseFileDrops";
import type { StudioApi } from "./studioApi";
import { createTopBar, type OverflowItem } from "./topBar";
import { switchViews } from "./viewSwitch";

/**
 * With none of these set, the Studio keeps its decks and starts on Home.
 */
export interface StudioMountOptions {
  /** Opened in place of the last one. */
  deck?: Deck;
  /** False keeps nothing, and ignores what other devices change. */
  storage?: boolean;
  /** False keeps Home closed at the start. It also stays closed without storage. */
  home?: boolean;
  /** Loads the Styles and Setup pages, once Home has appeared. Without it nothing leads to them. */
  loadLearning?: () => Promise<StyleLearning>;
  /** At the end of the "More" menu. */
  overflowItems?: readonly OverflowItem[];
  /** Fills the end of the top bar. */
  topbarExtras?(extras: HTMLElement): void;
  /**
   * Gets the same object that `mountStudio` returns.
   */
  onReady?(studio: StudioApi): void;
}

/**
 * Replaces what is in `root` with the Studio and returns the interface to it. The controller is
 * made first, since nearly all parts take it, then the canvas, which many of the others build on,
 * and Home near the end. Callbacks that are handed out earlier refer to `home` and `chartHost`
 * before these exist, so no part may call them while it is being mounted.
 */
export function mountStudio(root: HTMLElement, options: StudioMountOptions = {}): StudioApi {
  const { deck, storage = true, loadLearning, overflowItems = [], topbarExtras, onReady } = options;
  const startsOnHome = storage && options.home !== false;
  injectStudioStyles();
  injectBoardStyles();
  // Ends the listeners of the parts that take `signal`. Parts with a `dispose` of their own are
  // disposed of by name at the bottom.
  const end = new AbortController();
  const { signal } = end;
  const first = firstDeck({ deck, storage });
  root.replaceChildren();
  root.classList.add("pvs-root");
  const controller = new StudioController(root, first.store, first.maxPhase);
  startChartSync(controller, signal);

  const main = element("div", "pvs-main");
  // `editChart` can be passed here because function declarations are hoisted. It uses `chartHost`,
  // which is made further down, so it must not run before that.
  const canvas = mountSlideCanvas(controller, {
    startsInactive: startsOnHome,
    openChartEditor: editChart,
    chartMenuItems: (chart) => chartExportMenuItems(controller, chart),
    placeSticker: (point) => placeSticker(controller, point),
  });
  // The slide and the grid are two layers of one board. The slide starts switched on, while the
  // sorter gets its layer class without `is-on`.
  canvas.el.classList.add("pvs-layer", "is-on");
  const stickers = mountStickerLayer(controller, canvas.stage, canvas.clientToStage);
  // Stays undefined without `loadLearning`, which is how the menu knows to leave the item out. The
  // inner arrow puts off the reading of `home`: read right here, before its declaration, it would
  // throw.
  const openProfile = loadLearning && (() => home.openProfile());
  const lifecycle = startDeckLifecycle(controller, first, {
    storage,
    startTextEdit: (elementId) => canvas.startTextEdit(elementId),
    openProfile,
  });
  const themePanel = mountThemePanel(controller, main);

  const chat = createChatColumn(controller, main, signal);
  const chartHost = createChartEditHost(controller, canvas, {
    hasChat: chat.isThere,
    openChat: chat.focus,
    signal,
    onOpenChange: (isOpen) => root.classList.toggle("has-chart-editor", isOpen),
  });
  function editChart(elementId: string) {
    // Opened first, so that the bar for a selected chart isn't built only to be replaced by the editor.
    void chartHost.open(elementId);
    controller.select([elementId]);
  }
  const bottomBar = createBottomBar(controller, canvas, chat.pill);
  const showShortcuts = () => toggleShortcutSheet(root, { hasChat: chat.isThere() });
  const topBar = createTopBar(controller, {
    lifecycle,
    goHome: () => home.open(),
    openProfile,
    manageStyles: loadLearning && (() => home.open("styles")),
    overflowItems,
    topbarExtras,
    showShortcuts,
    toggleTheme: () => themePanel.toggle(),
    importPresentation: () => void lifecycle.importPresentation(readPptx),
    signal,
  });
  main.append(canvas.el);
  refuseFileDrops(root, signal);
  const palette = mountToolPalette(controller, canvas, main, {
    onChartInserted: editChart,
    openLibrary: (kind, anchor, onClose) => openTemplateLibrary(controller, anchor, kind, onClose),
  });
  const tiles = mountEmptySlideTiles(controller, canvas, palette, () => controller.openDeckFlow());
  const contextBar = mountContextBar(controller, canvas, { blocked: chartHost.isOpen, editChart });
  main.append(contextBar, topBar, bottomBar.el);
  // One wrapper holds the chat and the main area, so that both can be made inert together while
  // Home covers them.
  const editor = root.appendChild(element("div", "pvs-app", chat.el, main));
  // The `!` relies on the canvas having built its `.pvs-field` by now.
  const field = canvas.el.querySelector<HTMLElement>(".pvs-field")!;
  for (const shellBar of [topBar, bottomBar.el, palette.el]) keepFocusOnSlide(shellBar, field);
  const sorter = mountSlideSorter(controller);
  sorter.el.classList.add("pvs-layer");
  canvas.board.append(sorter.el);
  switchViews(controller, canvas, sorter);
  // Takes the lifecycle, the canvas, the sorter and the editor, so it can't be made earlier. The
  // callbacks above that open Home work from here on.
  const home = connectHome(controller, {
    lifecycle,
    canvas,
    sorter,
    editor,
    loadLearning,
  });

  const unbindKeys = bindStudioKeys(controller, canvas, palette, {
    // From the grid this leads back to the slide, and from anything else to the grid.
    toggleGrid: () => controller.setState({ view: controller.state.view === "grid" ? "slide" : "grid" }),
    stepSlide: bottomBar.stepSlide,
    showShortcuts,
    // A function and not a value, because the answer changes while the Studio is open. The search
    // covers the whole document, since a dialog needn't be inside `root`.
    blocked: () => chartHost.isOpen() || document.querySelector(COVER) !== null,
    goHome: () => home.open(),
    focusChat: chat.focus,
  });

  // The last argument is what `dispose` runs, and its order matters. Editors end first, while the
  // deck, the lifecycle and the canvas they work with are still there. Home, the stickers and the
  // lifecycle go before the canvas, which they were given when they were made. `root` belongs to
  // the caller, so it is emptied but stays in the page.
  const studio = createStudioApi(controller, chat.slot, editChart, () => {
    controller.editors.end(true);
    for (const part of [home, stickers, lifecycle]) part.dispose();
    end.abort();
    unbindKeys();
    themePanel.close();
    closePopover();
    for (const part of [tiles, sorter, palette, canvas]) part.dispose();
    root.replaceChildren();
    root.classList.remove("pvs-root");
  });
  // Called before Home opens, so that listeners added in `onReady` are in place by then.
  onReady?.(studio);
  if (startsOnHome) home.openAtStart();
  return studio;
}

/** While one of these covers the slide, its shortcuts are disabled. */
const COVER = ".pvs-sheet-scrim:not(.is-out), .pvs-hm:not([hidden], .is-leaving), .pv-ui-dialog-scrim";

/** The reader is loaded with the first import. */
const readPptx: PresentationReader = async (bytes, options) => {
  // Later imports get the same module again, because the platform keeps what a dynamic `import`
  // has loaded.
  const { importPptx } = await import("../../slides/pptxRead/importPptx");
  return importPptx(bytes, options);
};
