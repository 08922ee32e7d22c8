import { beforeEach, describe, expect, test, vi } from "vitest";
import { DeckStore } from "../deck/deckStore";
import { newDeck, newSlide } from "../deck/model/factories";
import type { Slide } from "../deck/model/schemas";
import { StudioController } from "./studioController";

const shape = (id: string) =>
  ({
    kind: "shape",
    id,
    shape: "rect",
    x: 0,
    y: 0,
    w: 10,
    h: 10,
    fill: "#111111",
    stroke: "#111111",
    strokeWidth: 0,
  }) as const;

function studio(slides: Slide[], mode: "playground" | "flow" = "playground"): StudioController {
  const root = document.body.appendChild(document.createElement("div"));
  return new StudioController(root, new DeckStore(newDeck({ mode, slides })));
}

beforeEach(() => {
  document.body.replaceChildren();
  localStorage.clear();
});

describe("what is shown", () => {
  test("follows the deck: a removed slide, element or undo never leaves a dangling selection", () => {
    const controller = studio([newSlide({ id: "s-1", elements: [shape("a")] }), newSlide({ id: "s-2" })]);
    const heard: string[][] = [];
    controller.on("state", (fields) => heard.push([...fields]));
    controller.select(["a"]);
    controller.apply([{ op: "removeElement", slideId: "s-1", elementId: "a" }]);
    controller.store.apply([{ op: "removeSlide", slideId: "s-1" }]);
    expect(controller.state.slideId).toBe("s-2");
    expect(heard).toEqual([["selection"], ["selection"], ["slideId"]]);
  });

  test("undo and redo show the slide that they change", () => {
    const controller = studio([newSlide({ id: "s-1", elements: [shape("a")] }), newSlide({ id: "s-2" })]);
    controller.apply([{ op: "removeElement", slideId: "s-1", elementId: "a" }]);
    controller.go("s-2");
    controller.undo();
    expect(controller.state.slideId).toBe("s-1");
    controller.go("s-2");
    controller.redo();
    expect(controller.state.slideId).toBe("s-1");
  });

  test("the slide with the brief that comes back with an undo isn't taken for a changed one", () => {
    const controller = studio(
      [newSlide({ id: "brief", kind: "storyline" }), newSlide({ id: "s-1" })],
      "flow",
    );
    controller.go("s-1");
    controller.closeDeckFlow();
    controller.undo();
    expect([controller.deck.mode, controller.state.slideId]).toEqual(["flow", "s-1"]);
  });

  test("equal values announce nothing", () => {
    const controller = studio([newSlide({ id: "s-1" })]);
    const listener = vi.fn();
    controller.on("state", listener);
    controller.setBusy("s-1", false);
    controller.select([]);
    expect(listener).not.toHaveBeenCalled();
  });
});

describe("edits", () => {
  test("by the user mark element and built slide as edited in one step; by an agent they don't", () => {
    const slides = [newSlide({ id: "s-1", status: "built", elements: [shape("a")] })];
    const move = [{ op: "updateElement" as const, slideId: "s-1", elementId: "a", patch: { x: 5 } }];
    const byAgent = studio(slides);
    byAgent.apply(move, "agent");
    expect([byAgent.slide()?.status, byAgent.elements(["a"])[0].edited]).toEqual(["built", undefined]);
    const byUser = studio(slides);
    byUser.apply(move);
    expect([byUser.slide()?.status, byUser.elements(["a"])[0].edited]).toEqual(["edited", true]);
    byUser.undo();
    expect(byUser.slide()?.status).toBe("built");
  });

  test("that are refused become a toast", () => {
    vi.spyOn(console, "error").mockImplementation(() => {});
    const controller = studio([newSlide({ id: "s-1" })]);
    expect(controller.apply([{ op: "removeElement", slideId: "s-1", elementId: "gone" }])).toBeNull();
    expect(controller.root.textContent).toContain("op 0:");
  });
});

test("the slide with the brief is the current one in the deck flow alone", () => {
  const slides = () => [newSlide({ id: "brief", kind: "storyline" }), newSlide({ id: "first" })];
  expect(studio(slides()).state.slideId).toBe("first");
  expect(studio(slides(), "flow").state.slideId).toBe("brief");
});

test("a version that the program makes holds what is being typed, and the editor goes on", () => {
  const controller = studio([newSlide({ id: "s-1" })]);
  const end = vi.fn(() => true);
  controller.editors.add({ end, held: () => [{ op: "setDeck", patch: { title: "Typed" } }] });
  controller.noteVersion("Generated");
  expect(controller.store.versions).toMatchObject([{ label: "Generated", deck: { title: "Typed" } }]);
  expect(end).not.toHaveBeenCalled();
  expect(controller.deck.title).not.toBe("Typed");
});

test("leaving the deck flow keeps a slide to edit, and coming back returns to the remembered one", () => {
  const controller = studio([newSlide({ id: "s-1", kind: "storyline" })], "flow");
  controller.setState({ view: "grid" });
  controller.closeDeckFlow();
  expect([controller.deck.mode, controller.slides().length]).toEqual(["playground", 1]);
  controller.setState({ view: "slide" });
  controller.resumeDeckFlow();
  expect([controller.state.slideId, controller.state.view]).toEqual(["s-1", "grid"]);
});

test("a listener that throws neither fails the edit nor keeps it from the listeners after it", () => {
  const logged = vi.spyOn(console, "error").mockImplementation(() => undefined);
  const slide = newSlide();
  const controller = studio([slide]);
  const save = vi.fn();
  controller.on("deck", () => {
    throw new Error("painting failed");
  });
  controller.on("deck", save);
  expect(controller.apply([{ op: "addElement", slideId: slide.id, element: shape("a") }])).not.toBeNull();
  expect(save).toHaveBeenCalledOnce();
  expect(logged).toHaveBeenLastCalledWith("[studio] a listener failed:", expect.any(Error));
  logged.mockRestore();
});
