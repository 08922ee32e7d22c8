// Pictures that come from outside: pasted, dropped on the slide or chosen as files.
import { blobToDataUrl, loadImage } from "../../chartView/export/rasterize";
import { newId } from "../../deck/model/schemas";
import { chooseFiles } from "../../ui/chooseFile";
import type { SlideCanvas } from "../canvas/slideCanvas";
import type { StudioController } from "../studioController";
import { insertElement } from "./elementCommands";
import { cascadeCenterBox } from "./elementFactories";

interface Point {
  x: number;
  y: number;
}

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
      console.error("[studio] a picture can't be read", error);
      controller.toast("That picture could not be read");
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
