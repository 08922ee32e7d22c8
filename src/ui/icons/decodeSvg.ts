/**
 * The markup inside an SVG data URL, one character for each byte; null for any other text and for
 * base64 that does not decode.
 */
export function decodeSvgDataUrl(url: string): string | null {
  const comma = url.indexOf(",");
  if (!url.startsWith("data:image/svg+xml") || comma < 0) return null;
  const payload = url.slice(comma + 1);
  if (!url.slice(0, comma).includes(";base64"))
    return payload.replace(/%([0-9a-f]{2})/gi, (_, byte: string) => String.fromCharCode(parseInt(byte, 16)));
  try {
    return atob(payload);
  } catch (error) {
    console.warn("Plovinta: Unable to decode SVG icon", `${url.slice(0, 64)}…`, error);
    return null;
  }
}
