// The whole Studio page inside one element.

import type { Deck } from "../../deck/model/schemas";
import { element } from "../../ui/element";
import { closePopover } from "../../ui/popups/popover";
import { mountSlideCanvas } from "../canvas/slideCanvas";
import { firstDeck, startDeckLifecycle } from "../decks/deckLifecycle";
import type { PresentationReader } from "../decks/importPresentation";
import { chartExportMenuItems } from "../exports/chartExportMenu";
import { startChartSync } from "../exports/chartSync";
import { mountContextBar } from "../formatBar/contextBar";
import { toggleShortcutSheet } from "../keys/shortcutSheet";
import { bindStudioKeys } from "../keys/studioKeys";
import { mountToolPalette } from "../palette/toolPalette";
import { mountEmptySlideTiles } from "../sorter/emptySlideTiles";
import { mountSlideSorter } from "../sorter/slideSorter";
import { StudioController } from "../studioController";
import { injectBoardStyles } from "../styles/boardStyles";
import { injectStudioStyles } from "../styles/studioStyles";
import { mountThemePanel } from "../themePanel";
import { keepFocusOnSlide } from "./barParts";
import { createBottomBar } from "./bottomBar";
import { createChatColumn } from "./chatColumn";
import { createStudioApi } from "./createStudioApi";
import { refuseFileDrops } from "./refuseFileDrops";
import type { StudioApi } from "./studioApi";
import { createTopBar, type OverflowItem } from "./topBar";
import { switchViews } from "./viewSwitch";

export interface StudioMountOptions {
  /** Opened in place of the last one. */
  deck?: Deck;
  /** False keeps nothing, and ignores what other devices change. */
  storage?: boolean;
  /** At the end of the "More" menu. */
  overflowItems?: readonly OverflowItem[];
  /** Fills the end of the top bar. */
  topbarExtras?(extras: HTMLElement): void;
  onReady?(studio: StudioApi): void;
}

export function mountStudio(root: HTMLElement, options: StudioMountOptions = {}): StudioApi {
  const { deck, storage = true, overflowItems = [], topbarExtras, onReady } = options;
  injectStudioStyles();
  injectBoardStyles();
  const end = new AbortController();
  const { signal } = end;
  const first = firstDeck({ deck, storage });
  root.replaceChildren();
  root.classList.add("pvs-root");
  const controller = new StudioController(root, first.store, first.maxPhase);
  startChartSync(controller, signal);

  const main = element("div", "pvs-main");
  const canvas = mountSlideCanvas(controller, {
    chartMenuItems: (chart) => chartExportMenuItems(controller, chart),
  });
  canvas.el.classList.add("pvs-layer", "is-on");
  const lifecycle = startDeckLifecycle(controller, first, {
    storage,
    startTextEdit: (elementId) => canvas.startTextEdit(elementId),
    openProfile: () => undefined,
  });
  const themePanel = mountThemePanel(controller, main);

  const chat = createChatColumn(controller, main, signal);
  const bottomBar = createBottomBar(controller, canvas, chat.pill);
  const showShortcuts = () => toggleShortcutSheet(root, chat.isThere() ? new Set(["chat"]) : new Set());
  const topBar = createTopBar(controller, {
    lifecycle,
    overflowItems,
    topbarExtras,
    showShortcuts,
    toggleTheme: () => themePanel.toggle(),
    importPresentation: () => void lifecycle.importPresentation(readPptx),
    signal,
  });
  main.append(canvas.el);
  refuseFileDrops(root, signal);
  const palette = mountToolPalette(controller, canvas, main);
  const tiles = mountEmptySlideTiles(controller, canvas, palette);
  const contextBar = mountContextBar(controller, canvas, { blocked: () => false });
  main.append(contextBar, topBar.el, bottomBar.el);
  root.append(element("div", "pvs-app", chat.el, main));
  const field = canvas.el.querySelector<HTMLElement>(".pvs-field")!;
  for (const shellBar of [topBar.el, bottomBar.el]) keepFocusOnSlide(shellBar, field);
  const sorter = mountSlideSorter(controller);
  sorter.el.classList.add("pvs-layer");
  canvas.board.append(sorter.el);
  switchViews(controller, canvas, sorter);

  const unbindKeys = bindStudioKeys(controller, canvas, palette, {
    toggleGrid: () => controller.setState({ view: controller.state.view === "grid" ? "slide" : "grid" }),
    stepSlide: bottomBar.stepSlide,
    showShortcuts,
    blocked: () => root.querySelector(COVER) !== null,
    goHome: topBar.openDecks,
    focusChat: chat.focus,
  });

  const studio = createStudioApi(controller, chat.slot, () => {
    lifecycle.dispose();
    end.abort();
    unbindKeys();
    themePanel.close();
    closePopover();
    for (const part of [tiles, sorter, palette, canvas]) part.dispose();
    root.replaceChildren();
    root.classList.remove("pvs-root");
  });
  onReady?.(studio);
  return studio;
}

/** Over the slide, whose keys rest as long. */
const COVER = ".pvs-sheet-scrim:not(.is-out)";

/** The reader is loaded with the first import. */
const readPptx: PresentationReader = async (bytes, options) => {
  const { importPptx } = await import("../../slides/pptxRead/importPptx");
  return importPptx(bytes, options);
};
