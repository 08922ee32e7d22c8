// Pictures that come from outside: pasted, dropped on the slide or chosen as files.
import type { Point } from "../../base/rect";
import { blobToDataUrl, loadImage } from "../../chartView/export/rasterize";
import { type Frame, newId } from "../../deck/model/schemas";
import { findElement, findSlide } from "../../deck/model/slideReads";
import { chooseFiles } from "../../ui/controls/chooseFile";
import { roundTenth } from "../canvas/boxGeometry";
import type { SlideCanvas } from "../canvas/slideCanvas";
import type { StudioController } from "../studioController";
import { insertElement } from "./elementCommands";
import { cascadeCenterBox } from "./elementFactories";

const LARGEST = { w: 520, h: 300 };
const LEAST_SIDE = 24;

/** Puts a pasted picture on the current slide. False when the clipboard holds none. */
export function pastePicture(controller: StudioController, data: DataTransfer): boolean {
  const pictures = picturesIn(data).slice(0, 1);
  void insertPictures(controller, pictures);
  return pictures.length > 0;
}

export async function choosePictures(controller: StudioController): Promise<void> {
  await insertPictures(controller, await chooseFiles("image/*", { multiple: true }));
}

/** Another picture comes into the place of the old one. */
export async function replacePicture(controller: StudioController, elementId: string): Promise<void> {
  const slideId = controller.slide()?.id;
  const [file] = await chooseFiles("image/*");
  if (!file || !slideId) return;
  try {
    const src = await blobToDataUrl(file);
    const { naturalWidth, naturalHeight } = await loadImage(src);
    const slide = findSlide(controller.deck, slideId);
    const old = slide && findElement(slide, elementId);
    if (old?.kind !== "image") return;
    const patch = { src, ...(old.fit === "contain" && fitInto(old, naturalWidth / naturalHeight)) };
    controller.apply([{ op: "updateElement", slideId, elementId, patch }]);
  } catch (error) {
    tellUnreadable(controller, error);
  }
}

/** Files that are dropped elsewhere in `root` do nothing, where the browser would open them. */
export function bindPictureDrop(
  controller: StudioController,
  canvas: Pick<SlideCanvas, "el" | "clientToStage">,
  root: HTMLElement,
  signal: AbortSignal,
): void {
  const takes = ({ target }: DragEvent) =>
    controller.state.view === "slide" && target instanceof Node && canvas.el.contains(target);
  const follow = (event: DragEvent) => {
    const { dataTransfer } = event;
    if (!dataTransfer?.types.includes("Files")) return;
    event.preventDefault();
    dataTransfer.dropEffect = takes(event) ? "copy" : "none";
  };
  root.addEventListener("dragenter", follow, { signal });
  root.addEventListener("dragover", follow, { signal });
  root.addEventListener(
    "drop",
    (event) => {
      if (!event.dataTransfer?.types.includes("Files")) return;
      event.preventDefault();
      const pictures = takes(event) ? picturesIn(event.dataTransfer) : [];
      void insertPictures(controller, pictures, canvas.clientToStage(event.clientX, event.clientY));
    },
    { signal },
  );
}

function picturesIn(data: DataTransfer | null): File[] {
  return [...(data?.files ?? [])].filter(({ type }) => type.startsWith("image/"));
}

/** `at` is the middle of the first; without it they stand in the middle of the slide. */
export async function insertPictures(
  controller: StudioController,
  files: readonly File[],
  at?: Point,
): Promise<void> {
  for (const file of files) {
    try {
      await insertPicture(controller, file, file === files[0] ? at : undefined);
    } catch (error) {
      tellUnreadable(controller, error);
    }
  }
}

async function insertPicture(controller: StudioController, file: File, at?: Point): Promise<void> {
  const src = await blobToDataUrl(file);
  const picture = await loadImage(src);
  const slide = controller.slide();
  if (!slide) return;
  const { naturalWidth, naturalHeight } = picture;
  const scale = Math.min(1, LARGEST.w / naturalWidth, LARGEST.h / naturalHeight);
  const side = (natural: number) => Math.max(LEAST_SIDE, Math.round(natural * scale));
  const [w, h] = [side(naturalWidth), side(naturalHeight)];
  const box = at
    ? { x: Math.round(at.x - w / 2), y: Math.round(at.y - h / 2), w, h }
    : cascadeCenterBox(slide, w, h);
  insertElement(controller, { id: newId("im"), kind: "image", ...box, src, fit: "contain" });
}

function tellUnreadable(controller: StudioController, error: unknown): void {
  console.error("[studio] a picture can't be read", error);
  controller.toast("That picture could not be read");
}

/** The largest box of this shape in the middle of the frame. */
function fitInto({ x, y, w, h }: Frame, aspectRatio: number): Frame {
  const width = Math.min(w, h * aspectRatio);
  const height = width / aspectRatio;
  const box = { x: x + (w - width) / 2, y: y + (h - height) / 2, w: width, h: height };
  return { x: roundTenth(box.x), y: roundTenth(box.y), w: roundTenth(box.w), h: roundTenth(box.h) };
}
