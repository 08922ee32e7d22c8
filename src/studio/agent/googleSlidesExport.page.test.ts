/*
 * Checks what an export hands to the relay and what it makes of the reply, with a stub as
 * `dispatch`. The pictures are really drawn, which is why this runs in a browser page.
 */
import { expect, test, vi } from "vitest";
import type { DispatchRequest } from "../../agent/protocol";
import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { shape } from "../../deck/components/samples";
import { newDeck, newSlide } from "../../deck/model/factories";
import { chart, picture } from "../../testing/slideElements";
import { createSlidesExporter } from "./googleSlidesExport";

/**
 * The bytes depend on how the browser draws, so only the start of the data address is compared.
 */
const PNG = expect.stringMatching(/^data:image\/png/);

test("what the add-on can't draw goes along as pictures, and the new presentation's address comes back", async () => {
  // Two of these differ only in their ids, which the exporter ignores when it looks for a picture
  // it has already drawn. Each must still get its own entry.
  const ornament = (id: string) => shape(id, 0, 0, 20, 20, { path: "M0 0L20 20L0 20Z", groupId: id });
  const deck = newDeck({
    slides: [
      newSlide({
        id: "a",
        elements: [ornament("one"), shape("plain", 0, 0, 9, 9), picture("broken", [0, 0, 9, 9])],
      }),
      newSlide({ id: "b", elements: [ornament("two"), chart("chart", [0, 0, 200, 100])] }),
    ],
  });
  const dispatch = vi.fn(async (_: DispatchRequest) => textResult({ url: "https://example.com/deck" }));
  expect(await createSlidesExporter({ dispatch })(deck)).toEqual({ url: "https://example.com/deck" });
  // The plain shape and the broken picture are in none of the lists, but still go along within the
  // deck.
  expect(dispatch.mock.calls[0][0]).toEqual({
    capability: "slides.exportDeck",
    tool: "export_deck",
    args: {
      deck,
      shapePngs: { "a:one": PNG, "b:two": PNG },
      chartPngs: { "b:chart": PNG },
      iconPngs: {},
      imagePngs: {},
    },
  });
});

// Here `dispatch` fulfils with `ok: false`; it is the exporter that turns this into a rejection.
test("a refusal is the export's error", async () => {
  const dispatch = async (): Promise<ActionResult> => ({ ok: false, error: "No add-on" });
  await expect(createSlidesExporter({ dispatch })(newDeck())).rejects.toThrow("No add-on");
});
