/*
 * Mounts the tiles on a deck of one empty slide and follows their `is-on` class while the tool,
 * the busy mark and the slide's elements change. The palette is mocked, so the chart tile only
 * reports its call.
 */
import { expect, test, vi } from "vitest";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import { StudioController } from "../studioController";
import { mountEmptySlideTiles } from "./emptySlideTiles";

test("the tiles stand on an empty slide until something is done there", () => {
  const stage = document.body.appendChild(document.createElement("div"));
  const controller = new StudioController(stage, new DeckStore(newDeck({ slides: [newSlide({ id: "a" })] })));
  const palette = { insertChartById: vi.fn(), insertTable: vi.fn() };
  const startTextEdit = vi.fn();
  const tiles = mountEmptySlideTiles(controller, { stage, startTextEdit }, palette);
  const isOn = () => stage.querySelector(".pvs-empty")?.classList.contains("is-on");
  const press = (label: string) =>
    [...stage.querySelectorAll("button")].find(({ textContent }) => textContent === label)?.click();
  // Without `buildDeck` there is no build button, so the text is the labels alone.
  expect([isOn(), stage.textContent]).toEqual([true, "BarLineWaterfallDonutTableText"]);
  controller.setState({ tool: "rect" });
  expect(isOn()).toBe(false);
  controller.setState({ tool: "select" });
  controller.setBusy("a", true);
  expect(isOn()).toBe(false);
  controller.setBusy("a", false);
  // The mock inserts nothing, so the slide is still empty and the tiles stay on for the press of
  // "Text".
  press("Waterfall");
  expect(palette.insertChartById).toHaveBeenCalledWith("waterfall");
  press("Text");
  const [text] = controller.elements();
  expect([isOn(), text.kind]).toEqual([false, "text"]);
  expect(startTextEdit).toHaveBeenCalledWith(text.id);
  tiles.dispose();
  stage.remove();
});
