// The tiles on an empty slide, with ways to start.

import { CHART_STARTERS } from "../../deck/model/slideCards";
import { chartStarters } from "../../kernel/factory/chartStarters";
import { groundOfNew } from "../../slides/render/chartColors";
import { element } from "../../ui/element";
import { iconSvg } from "../../ui/icons";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import type { SlideCanvas } from "../canvas/slideCanvas";
import { insertElement } from "../elements/elementCommands";
import { cascadeCenterBox, DEFAULT_ELEMENT_SIZES, newTextElement } from "../elements/elementFactories";
import type { ToolPaletteHandle } from "../palette/toolPalette";
import type { StudioController } from "../studioController";

/** Into the canvas's stage; `buildDeck` opens the deck builder, and without it there is no button for it. */
export function mountEmptySlideTiles(
  controller: StudioController,
  canvas: Pick<SlideCanvas, "stage" | "startTextEdit">,
  palette: Pick<ToolPaletteHandle, "insertChartById" | "insertTable">,
  buildDeck?: () => void,
): { dispose(): void } {
  // Unlike the other tiles, this one makes its element itself instead of asking the palette, so it
  // has the id that `startTextEdit` needs.
  const insertText = () => {
    const slide = controller.slide();
    if (!slide) return;
    const [w, h] = DEFAULT_ELEMENT_SIZES.text;
    const { theme } = controller.deck;
    const box = cascadeCenterBox(slide, w, h);
    const text = newTextElement(theme, box, "Text", groundOfNew(slide, theme, box));
    // If the insertion reports failure, no editing starts, since the id would belong to nothing in
    // the deck.
    if (insertElement(controller, text)) canvas.startTextEdit(text.id);
  };
  // A starter without an icon yields an empty array, which `flatMap` drops, so it gets no tile.
  const charts = CHART_STARTERS.flatMap(({ id, label }) => {
    const icon = chartStarters.find((starter) => starter.id === id)?.icon;
    if (!icon) return [];
    return tile(`<span class="pvs-starter-ic">${iconSvg(icon)}</span>`, label, () =>
      palette.insertChartById(id),
    );
  });
  const tiles = [
    ...charts,
    tile(studioIconHtml("table", 22), "Table", () => palette.insertTable()),
    tile(studioIconHtml("text", 22), "Text", insertText),
  ];
  // In this loop `tile` is a button and hides the function of the same name.
  for (const [i, tile] of tiles.entries()) tile.style.setProperty("--i", String(i));
  const el = element("div", "pvs-empty", element("div", "pvs-empty-row", ...tiles));
  if (buildDeck) {
    const build = element("button", "pvs-empty-build");
    build.type = "button";
    build.innerHTML = `${studioIconHtml("aiMark", 16, "pvs-aimark")}Build a deck`;
    build.addEventListener("click", buildDeck);
    el.append(build);
  }
  canvas.stage.append(el);

  const refresh = () => {
    const slide = controller.slide();
    const { tool, busy } = controller.state;
    // Without a slide the first comparison is already false, so `busy[slide.id]` is never read.
    const isOn =
      slide?.elements.length === 0 &&
      tool === "select" &&
      busy[slide.id] === undefined &&
      controller.deck.mode !== "flow";
    el.classList.toggle("is-on", isOn);
    // The class sits on the root and is set only if there is a build button to be seen.
    controller.root.classList.toggle("has-empty-cta", isOn && buildDeck !== undefined);
  };
  const subscriptions = [
    controller.on("deck", refresh),
    controller.on("state", refresh),
    controller.on("store", refresh),
  ];
  refresh();
  return {
    // The root outlives the tiles, so its class has to be taken off by hand. Unsubscribing comes
    // first, so that no later `refresh` puts it back.
    dispose: () => {
      for (const unsubscribe of subscriptions) unsubscribe();
      controller.root.classList.remove("has-empty-cta");
      el.remove();
    },
  };
}

/**
 * `icon` is parsed as HTML, so it must be markup from the code, while the label is appended as
 * plain text. The order matters: setting `innerHTML` after the label would erase it.
 */
function tile(icon: string, label: string, onClick: () => void): HTMLButtonElement {
  const button = element("button", "pvs-empty-tile");
  button.type = "button";
  button.innerHTML = icon;
  button.append(label);
  button.addEventListener("click", onClick);
  return button;
}
