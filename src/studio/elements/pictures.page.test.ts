import { expect, test } from "vitest";
import { DeckStore } from "../../deck/deckStore";
import { newDeck } from "../../deck/model/factories";
import { unstoredImages } from "../../deck/storage/deckImages";
import { bindDeckCloud } from "../../deck/storage/deckStorage";
import { CloudServer } from "../../testing/cloudServer";
import { StudioController } from "../studioController";
import { pastePicture } from "./pictures";

test("a pasted picture is on the device before it is shown", async () => {
  const cloud = new CloudServer().device();
  bindDeckCloud(cloud);
  await cloud.ready();
  const canvas = new OffscreenCanvas(60, 60);
  const context = canvas.getContext("2d")!;
  const noise = context.createImageData(60, 60).data.map(() => Math.random() * 256);
  context.putImageData(new ImageData(noise, 60), 0, 0);
  const pasted = new DataTransfer();
  pasted.items.add(new File([await canvas.convertToBlob()], "photo.png", { type: "image/png" }));

  const controller = new StudioController(document.body, new DeckStore(newDeck()));
  const shown = new Promise((resolve) => controller.on("deck", (deck) => resolve(unstoredImages(deck))));
  pastePicture(controller, pasted);
  expect(await shown).toEqual([]);
  expect(controller.elements([...controller.state.selection])).toMatchObject([{ kind: "image", w: 60 }]);
});
