import { expect, test, vi } from "vitest";
import type { AgentAsker } from "../../composition/agents/agentAsker";
import { text } from "../../deck/components/samples";
import { newSlide } from "../../deck/model/factories";
import { newStyle } from "../../deck/style/newStyle";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { referenceSlides, runOptions } from "../../testing/houseDecks";
import { LearningRun } from "../pipeline/learningRun";
import { learnSlideTemplate } from "./learnSlideTemplate";

test("an agent names a bare layout by its boxes, and hears nothing of what its slides show", async () => {
  const frame = { x: 40, y: 120, w: 880, h: 360 };
  const layout: StyleLayout = {
    ...{ id: "l", name: "Content", uses: {} },
    placeholders: [{ type: "obj", role: "body", frame, style: { bullets: true } }],
  };
  const reply = { name: "Plain list", usage: "For points", fixes: [{ element: 1, remove: true }] };
  const ask = vi.fn<AgentAsker["ask"]>(async () => JSON.stringify(reply));
  const renderPng = vi.fn(async () => "");
  const run = new LearningRun(newStyle(), [], { ask }, runOptions({ renderPng }));
  const members = referenceSlides([
    newSlide({
      layoutId: layout.id,
      elements: [text("t", 40, 30, 500, 40, "Market map", { role: "title" })],
    }),
  ]);
  const template = await learnSlideTemplate(
    { members, archetype: "custom", kind: "text-page", layoutLevel: true },
    1,
    1,
    { run, takenNames: new Set(), layouts: [layout] },
  );

  expect(template).toMatchObject({ name: "Plain list", usage: "For points", kind: "text-page" });
  expect(template.slide.elements.at(-1)).toMatchObject({ role: "bullets", ...frame });
  expect(ask.mock.calls).toEqual([
    [expect.stringContaining('layout "Content"'), { images: [], mode: "write" }],
  ]);
  expect(ask.mock.calls[0][0]).not.toContain("Market map");
  expect(renderPng).not.toHaveBeenCalled();
});
