import { loadImage } from "../../chartView/export/rasterize";
import { newId } from "../../deck/model/schemas";
import { findSlide } from "../../deck/model/slideReads";
import { storePicture } from "../../deck/storage/deckStorage";
import { shownAddress } from "../../deck/storage/pictureAddresses";
import { dataUrlOfBlob } from "../../platform/dataUrls";
import type { StudioController } from "../studioController";
import { insertElements } from "./elementCommands";
import { cascadeCenterBox } from "./elementFactories";

const LARGEST = { w: 520, h: 300 };
const LEAST_SIDE = 24;

/** Puts a pasted picture on the current slide. False when the clipboard holds none. */
export function pastePicture(controller: StudioController, data: DataTransfer): boolean {
  const file = [...data.files].find(({ type }) => type.startsWith("image/"));
  if (!file) return false;
  insertPicture(controller, file).catch((error: unknown) => {
    console.error("[studio] a picture can't be read", error);
    controller.toast("That picture could not be read");
  });
  return true;
}

async function insertPicture(controller: StudioController, file: File): Promise<void> {
  const { store } = controller;
  const slide = controller.slide();
  // A copy, as the file on the disk may be changed or deleted while its picture is still shown.
  const bytes = new Blob([await file.arrayBuffer()], { type: file.type });
  const src = await dataUrlOfBlob(bytes);
  const { naturalWidth, naturalHeight } = await loadImage(shownAddress(src, bytes));
  await storePicture(src); // what is shown outlives a crash
  if (!slide || store !== controller.store) return;
  const scale = Math.min(1, LARGEST.w / naturalWidth, LARGEST.h / naturalHeight);
  const side = (natural: number) => Math.max(LEAST_SIDE, Math.round(natural * scale));
  const box = cascadeCenterBox(
    findSlide(controller.deck, slide.id) ?? slide,
    side(naturalWidth),
    side(naturalHeight),
  );
  insertElements(controller, [{ id: newId("im"), kind: "image", ...box, src, fit: "contain" }], slide);
}
