/** Paints on a canvas of whole pixels, at least one, and encodes it. */
export function paintedFile(
  width: number,
  height: number,
  paint: (context: CanvasRenderingContext2D) => void,
  type: "image/png" | "image/jpeg" = "image/png",
): Promise<Blob> {
  const canvas = takeCanvas();
  canvas.width = Math.max(1, Math.round(width));
  canvas.height = Math.max(1, Math.round(height));
  const context = canvas.getContext("2d");
  if (!context) throw new Error("Failed to acquire 2D canvas context");
  paint(context);
  return new Promise((resolve, reject) =>
    canvas.toBlob((file) => {
      if (file) resolve(file);
      else reject(new Error(`A picture of ${canvas.width} × ${canvas.height} pixels is too large`));
      keepCanvas(canvas);
    }, type),
  );
}

/**
 * Filling the memory of a new canvas takes longer than encoding a picture: the last one serves the next picture, if
 * that comes soon. A new size clears it, be it the same as before.
 */
let kept: { canvas: HTMLCanvasElement; timer: number } | undefined;
const KEPT_MS = 2000;

function takeCanvas(): HTMLCanvasElement {
  const canvas = kept?.canvas ?? document.createElement("canvas");
  clearTimeout(kept?.timer);
  kept = undefined;
  return canvas;
}

function keepCanvas(canvas: HTMLCanvasElement) {
  clearTimeout(kept?.timer);
  const drop = () => {
    kept = undefined;
  };
  kept = { canvas, timer: window.setTimeout(drop, KEPT_MS) };
}

/** A data URL: from any other address, markup with HTML in it would lock the canvas it is drawn on. */
export const loadSvg = (markup: string) =>
  loadImage(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(markup)}`);

export async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = address;
  await image.decode();
  return image;
}
