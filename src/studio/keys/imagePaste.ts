/*
 * Puts the first image file on the clipboard onto the current slide. The caller gets its answer at
 * once, judged from the clipboard's files alone, while reading, decoding and inserting go on
 * asynchronously. A picture that turns out to be unreadable is therefore reported by a toast after
 * true was returned.
 */
import { newId } from "../../deck/model/schemas";
import { insertElement } from "../elements/elementCommands";
import { cascadeCenterBox } from "../elements/elementFactories";
import type { StudioController } from "../studioController";

const LARGEST = { w: 520, h: 300 };
const LEAST_SIDE = 24;

/** Puts a pasted picture on the current slide. False when the clipboard holds none. */
export function pasteImage(controller: StudioController, { clipboardData }: ClipboardEvent): boolean {
  const file = [...(clipboardData?.files ?? [])].find(({ type }) => type.startsWith("image/"));
  if (!file) return false;
  insertPicture(controller, file).catch((error) => {
    console.error("[studio] the pasted picture can't be read", error);
    controller.toast("That picture could not be read");
  });
  return true;
}

async function insertPicture(controller: StudioController, file: File): Promise<void> {
  const src = await dataUrlOf(file);
  const picture = new Image();
  picture.src = src;
  await picture.decode();
  const slide = controller.slide();
  if (!slide) return;
  const { naturalWidth, naturalHeight } = picture;
  // The 1 keeps small pictures from being enlarged: 2000 × 1000 is scaled by 0.26 to 520 × 260,
  // while 100 × 50 keeps its size.
  const scale = Math.min(1, LARGEST.w / naturalWidth, LARGEST.h / naturalHeight);
  // The minimum holds for each side separately: a strip of 2000 × 20 gets a box of 520 × 24, not
  // 520 × 5.
  const side = (natural: number) => Math.max(LEAST_SIDE, Math.round(natural * scale));
  const box = cascadeCenterBox(slide, side(naturalWidth), side(naturalHeight));
  insertElement(controller, { id: newId("im"), kind: "image", ...box, src, fit: "contain" });
}

function dataUrlOf(file: File): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });
}
