/** A JPEG of 1600 × 1200 pixels, another one for each seed. */
export async function photoUrl(seed: number): Promise<string> {
  const canvas = new OffscreenCanvas(1600, 1200);
  const pen = canvas.getContext("2d");
  for (let i = 0; pen && i < 4000; i++) {
    // The seed shifts the colours and, below, the horizontal steps, so the same seed paints the
    // same rectangles again.
    pen.fillStyle = `hsl(${(seed * 40 + i * 7) % 360} 60% ${30 + (i % 40)}%)`;
    pen.fillRect((i * 137 * (seed + 1)) % 1600, (i * 91) % 1200, 60, 40);
  }
  const blob = await canvas.convertToBlob({ type: "image/jpeg", quality: 0.9 });
  return `data:image/jpeg;base64,${base64(new Uint8Array(await blob.arrayBuffer()))}`;
}

export function base64(bytes: Uint8Array): string {
  let text = "";
  // Goes in pieces, since spreading a whole photo into one call would pass too many arguments.
  for (let at = 0; at < bytes.length; at += 8192)
    text += String.fromCharCode(...bytes.subarray(at, at + 8192));
  return btoa(text);
}
