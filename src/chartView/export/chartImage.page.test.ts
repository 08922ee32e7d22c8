/*
 * Checks exported pictures and markup of a chart in a real page, by decoding the files and reading
 * their pixels, bytes and elements. Each test starts with a fresh view that holds a red bar and,
 * in the focus layer, a blue rectangle over the whole chart, so anything of the editor that slips
 * into an export shows up as blue. The font test replaces fetch to count requests and to simulate
 * a failing server.
 */
import fontUrl from "@fontsource/arimo/files/arimo-latin-400-normal.woff2?url";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { chartOf } from "../../testing/chartOf";
import type { D3ChartAdapter } from "../chartView";
import { createChartView } from "../createChartView";
import { exportChartImage, serializeChartSvg } from "./chartImage";
import { pageFontFaceCss } from "./pageFonts";
import { setPngDensity } from "./pngDensity";

let view: D3ChartAdapter;

beforeEach(() => {
  document.body.replaceChildren();
  view = createChartView(document.body, { width: 300, height: 200 });
  const { table, spec } = chartOf("stackedBar", [[10, 20]], { series: { S1: { color: "#ff0000" } } });
  view.renderFromModel(table, spec);
  // Covers the full 300 by 200, so it would colour even the empty corner at (1, 1) that the tests
  // read.
  view.view.layers.focus.append("rect").attr("width", 300).attr("height", 200).attr("fill", "#0000ff");
});
afterEach(() => {
  view.dispose();
  // Puts back the fetch, console and FontFace methods that the font test replaces.
  vi.restoreAllMocks();
});

/** Reads pixels of a picture: red, green, blue and opacity at a point. */
async function pixelsOf(dataUrl: string) {
  const image = new Image();
  image.src = dataUrl;
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  // Nothing is painted under the image, so its transparent pixels read as 0, 0, 0, 0.
  const context = new OffscreenCanvas(width, height).getContext("2d")!;
  context.drawImage(image, 0, 0);
  return { width, height, at: (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data] };
}

const bytesOf = async (dataUrl: string) => new Uint8Array(await (await fetch(dataUrl)).arrayBuffer());

/** Pixels per metre of every density chunk, and where the first stands. */
function densities(png: Uint8Array) {
  // One character for each byte, so that an index in the text is also an offset in the file.
  const text = Array.from(png, (byte) => String.fromCharCode(byte)).join("");
  // Offsets count from the start of the buffer, so the array must begin there, as those from
  // bytesOf and setPngDensity do.
  const view = new DataView(png.buffer);
  return [...text.matchAll(/pHYs/g)].map(({ index }) => ({ at: index, density: view.getUint32(index + 4) }));
}

test("a PNG shows the chart alone, in any size, and tells how large it is on paper", async () => {
  const { width, height, x, y } = view.getContentBounds();
  const bar = view.localRectsForId("bar:S1:1")[0];
  // Density is 96 dots per inch times the ratio, over 0.0254 metres: 192 / 0.0254 gives 7559 for
  // the default ratio of 2, and 240 / 0.0254 gives 9449 for 2.5.
  for (const [pixelRatio, density] of [
    [undefined, 7559],
    [2.5, 9449],
  ] as const) {
    const ratio = pixelRatio ?? 2;
    const png = await view.getDataURL({ pixelRatio });
    const pixels = await pixelsOf(png);
    expect([pixels.width, pixels.height]).toEqual([Math.round(width * ratio), Math.round(height * ratio)]);
    // The picture begins at the corner of the content bounds, not at the chart's origin, hence the
    // subtraction. Five units inward keeps the point off the bar's blurred edge.
    expect(pixels.at((bar.x - x + 5) * ratio, (bar.y - y + 5) * ratio)).toEqual([255, 0, 0, 255]);
    expect(pixels.at(1, 1)).toEqual([0, 0, 0, 0]);
    // The chunk starts at 33, right after the header, and its type follows four bytes of length:
    // 37.
    expect(densities(await bytesOf(png))).toEqual([{ at: 37, density }]);
  }
  // The export strips a clone, so the drawing on screen keeps its focus layer.
  expect(view.view.svg.querySelector(".pv-focus rect")).not.toBeNull();
});

test("a PNG that has a density gets the new one alone, and other files stay as they are", async () => {
  const png = await bytesOf(await view.getDataURL());
  const once = setPngDensity(png, 96);
  // 96 / 0.0254 is 3779.5, rounded to 3780, which is 0ec4 in the bytes below.
  expect(densities(once)).toEqual([{ at: 37, density: 3780 }]);
  // The old chunk is cut out and one of the same 21 bytes put in, so the length can't change.
  expect(once.length).toBe(png.length);
  // Readers refuse chunks with a wrong checksum; this one was computed by another program.
  expect([...once.subarray(33, 54)].map((byte) => byte.toString(16).padStart(2, "0")).join("")).toBe(
    "000000097048597300000ec400000ec401952b0e1b",
  );
  const jpeg = await bytesOf(await view.getDataURL({ type: "jpeg" }));
  // Compares identity: a file without the PNG signature comes back as the same array, not as a
  // copy.
  expect(setPngDensity(jpeg, 96)).toBe(jpeg);
});

test("a JPEG stands on white, or on the colour asked for", async () => {
  const white = await pixelsOf(await view.getDataURL({ type: "jpeg" }));
  expect(white.at(1, 1)).toEqual([255, 255, 255, 255]);
  const black = await pixelsOf(await view.getDataURL({ type: "jpeg", backgroundColor: "#000000" }));
  expect(black.at(1, 1)).toEqual([0, 0, 0, 255]);
});

test("SVG markup stands alone, with nothing of the editor in it", () => {
  const { width } = view.getContentBounds();
  const markup = view.toSvgString({ backgroundColor: "#ffffff" });
  const svg = new DOMParser().parseFromString(markup, "image/svg+xml").documentElement;
  // Neither data attributes nor the blue of the focus layer may remain.
  expect(markup).not.toMatch(/data-|#0000ff/);
  expect(svg.getAttribute("width")).toBe(String(width));
  expect(svg.hasAttribute("style")).toBe(false);
  expect(svg.firstElementChild?.getAttribute("fill")).toBe("#ffffff");
  // The lookahead stays within the opening tag and wants the space before "width=", so the width
  // inside the style doesn't count.
  expect(serializeChartSvg(view.view.svg, { responsive: true })).toMatch(
    new RegExp(`^<svg(?![^>]* width=)[^>]* style="width:100%;max-width:${width}px;`),
  );
});

test("a drawing that is no valid picture is refused", async () => {
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  // XML allows no double hyphen in a comment, yet the serializer writes it out, so the failure
  // comes only when the image is loaded.
  svg.append(document.createComment("--"));
  await expect(exportChartImage(svg)).rejects.toThrow("Failed to load serialized SVG");
});

test("pictures bring the fonts that their texts use; a font that failed is asked for again", async () => {
  const style = document.createElement("style");
  // Only the Latin face of Used Font is needed: "Sales" has no Greek letter, the repeated rule
  // collapses into the first, and Other Font is a mere fallback.
  style.textContent = `
    @font-face { font-family: "Used Font"; src: url(/used-latin.woff2); unicode-range: U+0000-00FF; }
    @font-face { font-family: "Used Font"; src: url(/used-greek.woff2); unicode-range: U+0370-03FF; }
    @font-face { font-family: "Used Font"; src: url(/used-latin.woff2); unicode-range: U+0000-00FF; }
    @font-face { font-family: "Other Font"; src: url(/other.woff2); }`;
  document.body.append(style);
  // Must run before fetch is replaced. It has to be a real font, because a file that can't be
  // unpacked is left out.
  const font = await (await fetch(fontUrl)).blob();
  const asked: string[] = [];
  let isOnline = false;
  vi.spyOn(console, "warn").mockImplementation(() => {});
  vi.spyOn(globalThis, "fetch").mockImplementation(async (address) => {
    asked.push(new URL(String(address)).pathname);
    // A slice without arguments has no type, so the file gets "font/woff2" from the export itself,
    // as the pattern below expects.
    return isOnline ? new Response(font.slice()) : new Response(null, { status: 503 });
  });
  const svg = document.createElementNS("http://www.w3.org/2000/svg", "svg");
  svg.innerHTML = `<text font-family="'Used Font', 'Other Font', Arial">Sales</text>`;
  expect(await pageFontFaceCss(svg)).toBe("");
  isOnline = true;
  expect((await pageFontFaceCss(svg)).match(/url\("data:font\/woff2;base64,/g)).toHaveLength(1);
  // Watched only from here on, so the call counted belongs to the third export, which unpacks the
  // kept file again without fetching it.
  const unpacked = vi.spyOn(FontFace.prototype, "load");
  await pageFontFaceCss(svg);
  expect(unpacked).toHaveBeenCalled();
  // One request failed and one succeeded. The two equal rules share a load, and the third export
  // asks for nothing.
  expect(asked).toEqual(["/used-latin.woff2", "/used-latin.woff2"]);
});

test("texts with characters that XML can't hold stop neither picture nor markup", async () => {
  const { table, spec } = chartOf("stackedBar", [[10, 20]]);
  // A vertical tab, a null, half a surrogate pair and U+FFFF, none of which XML 1.0 permits.
  view.renderFromModel(table, { ...spec, title: { text: "Revenue\v2026\0 \ud83d\uffff" } });
  expect((await pixelsOf(await view.getDataURL())).width).toBeGreaterThan(100);
  const markup = new DOMParser().parseFromString(view.toSvgString(), "image/svg+xml");
  expect(markup.documentElement.textContent).toContain("Revenue");
  // DOMParser doesn't throw on malformed XML but returns a document with this element.
  expect(markup.querySelector("parsererror")).toBeNull();
});
