export function blobOfDataUrl(url: string): Blob {
  const comma = url.indexOf(",");
  const header = url.slice("data:".length, comma);
  const content = url.slice(comma + 1);
  const type = header.split(";")[0] || "application/octet-stream";
  if (!header.endsWith(";base64")) return new Blob([percentDecoded(content)], { type });
  const characters = atob(content);
  const bytes = new Uint8Array(characters.length);
  for (let i = 0; i < characters.length; i++) bytes[i] = characters.charCodeAt(i);
  return new Blob([bytes], { type });
}

/** The browser writes the text: doing so here would keep the page busy for a tenth of a second with each photo. */
export function dataUrlOfBlob(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(blob);
  });
}

/** Drawings are often written into the address as they are, lone percent signs included. */
function percentDecoded(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}
