const SIGNATURE = [137, 80, 78, 71, 13, 10, 26, 10];
/** The signature and the header chunk, which comes first in every file. */
const HEADER_END = 33;
const INCH_IN_METRES = 0.0254;

/** Stores the intended resolution in a PNG file. Other files are returned unchanged. */
export function setPngDensity(png: Uint8Array<ArrayBuffer>, dpi: number): Uint8Array<ArrayBuffer> {
  const isPng = png.length >= HEADER_END && SIGNATURE.every((byte, i) => png[i] === byte);
  if (!isPng || chunkType(png, SIGNATURE.length) !== "IHDR") return png;
  const kept = [png.subarray(0, HEADER_END), densityChunk(Math.round(dpi / INCH_IN_METRES))];
  const lengths = new DataView(png.buffer, png.byteOffset, png.byteLength);
  let from = HEADER_END;
  for (let at = HEADER_END; at + 8 <= png.length; ) {
    const end = at + 12 + lengths.getUint32(at);
    if (chunkType(png, at) === "pHYs") {
      kept.push(png.subarray(from, at));
      from = end;
    }
    at = end;
  }
  kept.push(png.subarray(from));
  return joined(kept);
}

const chunkType = (png: Uint8Array, at: number) => String.fromCharCode(...png.subarray(at + 4, at + 8));

/** Length, type, pixels per metre in both directions, the unit "metre", and the checksum. */
function densityChunk(pixelsPerMetre: number): Uint8Array<ArrayBuffer> {
  const chunk = new Uint8Array(21);
  const view = new DataView(chunk.buffer);
  view.setUint32(0, 9);
  chunk.set(new TextEncoder().encode("pHYs"), 4);
  view.setUint32(8, pixelsPerMetre);
  view.setUint32(12, pixelsPerMetre);
  view.setUint8(16, 1);
  view.setUint32(17, crc32(chunk.subarray(4, 17)));
  return chunk;
}

/** The checksum of PNG chunks, over type and data. */
function crc32(bytes: Uint8Array): number {
  let rest = 0xffffffff;
  for (const byte of bytes) {
    rest ^= byte;
    for (let bit = 0; bit < 8; bit++) rest = (rest >>> 1) ^ (rest & 1 ? 0xedb88320 : 0);
  }
  return ~rest >>> 0;
}

function joined(parts: readonly Uint8Array[]): Uint8Array<ArrayBuffer> {
  const whole = new Uint8Array(parts.reduce((length, part) => length + part.length, 0));
  let at = 0;
  for (const part of parts) {
    whole.set(part, at);
    at += part.length;
  }
  return whole;
}
