/*
 * Checks exported pictures by decoding them and reading single pixels, so the real drawing path
 * runs from element to PNG. Test pictures are painted on a canvas in plain colours, which makes
 * cropping, margins and missing parts visible at known points. Coordinates in the checks are
 * pixels of the export: units of the slide or frame times the pixel ratio, which is 6 for single
 * elements unless a size limit lowers it.
 */
import { afterEach, expect, test, vi } from "vitest";
import { DEFAULT_THEME, newSlide } from "../deck/model/factories";
import type { ImageElement, ShapeElement, SlideElement } from "../deck/model/schemas";
import { dataUrlOfBlob } from "../platform/dataUrls";
import { chartOf } from "../testing/chartOf";
import { chartToExportPng, chartToSvg, imageToExportPng, shapeToExportPng, slideToPng } from "./imageExport";
import { renderSlide } from "./render/slideRenderer";

afterEach(() => vi.restoreAllMocks());

const frame = { id: "element", x: 0, y: 0 };

/**
 * Gives the decoded size and a reader of one pixel as red, green, blue and alpha from 0 to 255. A
 * file that can't be decoded rejects and fails the test.
 */
async function pixelsOf(png: string | null) {
  const image = new Image();
  image.src = png ?? "";
  await image.decode();
  const { naturalWidth: width, naturalHeight: height } = image;
  const context = new OffscreenCanvas(width, height).getContext("2d")!;
  context.drawImage(image, 0, 0);
  return { size: [width, height], at: (x: number, y: number) => [...context.getImageData(x, y, 1, 1).data] };
}

/** Left half red, right half blue. */
async function picture(width: number, height: number) {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d")!;
  context.fillStyle = "#ff0000";
  context.fillRect(0, 0, width / 2, height);
  context.fillStyle = "#0000ff";
  context.fillRect(width / 2, 0, width / 2, height);
  return URL.createObjectURL(await canvas.convertToBlob());
}

/**
 * The picture is four times as wide as high but the frame is square, so the two ways of fitting
 * give clearly different results.
 */
const image = async (fit: ImageElement["fit"]): Promise<ImageElement> => ({
  ...frame,
  kind: "image",
  w: 100,
  h: 100,
  src: await picture(200, 50),
  fit,
});

const RED = [255, 0, 0, 255];
const BLUE = [0, 0, 255, 255];

test("a slide's picture has its shapes, texts and pictures, wherever those are stored", async () => {
  // The missing picture below is reported with a warning, which is expected here.
  vi.spyOn(console, "warn").mockImplementation(() => {});
  const elements = [await image("cover"), { ...(await image("cover")), x: 300, src: "/no-such-picture.png" }];
  // The vertical tab and the lone surrogate aren't allowed in XML. Left in the markup, they would
  // keep the whole slide from loading as an SVG image.
  const words = {
    ...frame,
    kind: "text",
    role: "body",
    text: "Plan\v2026\ud83d",
    style: {},
    y: 200,
    w: 200,
    h: 40,
  } as const;
  const slide = newSlide({ background: "#0000ff", elements: [...elements, words] });
  const half = await pixelsOf(await slideToPng(slide, DEFAULT_THEME, { pixelRatio: 0.5 }));
  expect(half.size).toEqual([480, 270]);
  // At half size these are the slide's points (20, 50), (90, 50) and (350, 50). The last lies
  // where the missing picture was taken out, so the blue background shows.
  expect([half.at(10, 25), half.at(45, 25), half.at(175, 25)]).toEqual([RED, BLUE, BLUE]);
});

test("a large picture is shown under a short address, the same each time, and gets into a slide's picture", async () => {
  const canvas = new OffscreenCanvas(60, 60);
  const context = canvas.getContext("2d")!;
  // Random green values hardly compress, so the file stays large for its 3600 pixels. Red is
  // always 255 and blue always 0, which the checks at the end rely on.
  for (let i = 0; i < 3600; i++) {
    context.fillStyle = `rgb(255 ${Math.floor(Math.random() * 256)} 0)`;
    context.fillRect(i % 60, Math.floor(i / 60), 1, 1);
  }
  const src = await dataUrlOfBlob(await canvas.convertToBlob());
  const square = { ...frame, w: 100, h: 100 };
  const elements: SlideElement[] = [
    { ...square, kind: "image", src, fit: "cover" },
    {
      ...square,
      id: "shape",
      kind: "shape",
      shape: "rect",
      x: 200,
      fill: "none",
      stroke: "none",
      strokeWidth: 0,
      fillImage: src,
    },
  ];
  const slide = newSlide({ elements });
  const drawn = renderSlide(slide, DEFAULT_THEME, { mode: "static" });
  const addresses = [drawn.querySelector("img")!.src, drawn.querySelector("image")!.getAttribute("href")];
  // The picture element and the shape's fill have the same source and must share one address.
  expect(addresses).toEqual([expect.stringMatching(/^blob:/), addresses[0]]);
  const { at } = await pixelsOf(await slideToPng(slide, DEFAULT_THEME, { pixelRatio: 1 }));
  // The points are the centres of the image and of the shape. Blue at 0 tells the shape's fill
  // from a white ground, which red alone wouldn't.
  expect([at(50, 50)[0], at(250, 50)[0], at(250, 50)[2]]).toEqual([255, 255, 0]);
});

test("a chart's picture starts as sharp as its size allows", async () => {
  const { table, spec } = chartOf("stackedBar", [[10, 20]], { axes: { x: { line: {}, labels: {} } } });
  const sizeOf = async (w: number, h: number) => {
    const png = await chartToExportPng(
      { ...frame, kind: "chart", w, h, table, spec },
      { palette: ["#ff0000"] },
    );
    return (await pixelsOf(png)).size;
  };
  const [width, height] = await sizeOf(240, 135);
  // A precision of -0.5 allows a difference of about 1.6 units, since the drawn size may not be
  // exact.
  expect([width / 6, height / 6]).toEqual([expect.closeTo(240, -0.5), expect.closeTo(135, -0.5)]);
  // The side limit gives 4096 / 3000, about 1.37 pixels per unit. That is already below the
  // minimum ratio of 2, so the first attempt is returned whatever its file size.
  const [longest] = await sizeOf(3000, 1000);
  expect(longest).toBeGreaterThan(4080);
  expect(longest).toBeLessThanOrEqual(4100);
  // The hidden chart must be gone from the page once its picture is made.
  expect(document.querySelector(".pv-d3-chart")).toBeNull();

  const svg = await chartToSvg(
    { ...frame, kind: "chart", w: 240, h: 135, table, spec },
    { palette: ["#ff0000"] },
  );
  // The s flag lets the dot cross line breaks in the markup.
  expect(svg).toMatch(/^<svg .*#ff0000/s);
});

test("a shape's picture has room for what reaches out of its frame", async () => {
  const shape: ShapeElement = {
    ...frame,
    kind: "shape",
    shape: "rect",
    w: 100,
    h: 50,
    fill: "#ff0000",
    stroke: "#0000ff",
    strokeWidth: 3,
  };
  const pixels = await pixelsOf(await shapeToExportPng(shape));
  // A margin of 3 on each side makes 106 by 56 units, times 6 pixels.
  expect(pixels.size).toEqual([636, 336]);
  // The corner lies in the empty margin. Pixel 18 is unit 3, the frame's left edge, on which the
  // stroke is centred; pixel 318 is the middle of the shape.
  expect([pixels.at(0, 0)[3], pixels.at(18, 168), pixels.at(318, 168)]).toEqual([0, BLUE, RED]);
});

test("a picture is cropped to its frame or stands in it whole; one that can't be loaded gives none", async () => {
  const cover = await pixelsOf(await imageToExportPng(await image("cover")));
  // Covering scales the picture by 12 to 2400 by 600 and cuts 900 pixels off each side, so the
  // border between the colours stays in the middle.
  expect([cover.at(10, 10), cover.at(590, 590)]).toEqual([RED, BLUE]);
  const contain = await pixelsOf(await imageToExportPng(await image("contain")));
  // Containing scales it by 3 to 600 by 150, which leaves transparent bands of 225 pixels above
  // and below.
  expect([contain.at(10, 10)[3], contain.at(10, 300), contain.at(590, 300)]).toEqual([0, RED, BLUE]);
  const missing = { ...(await image("cover")), src: "/no-such-picture.png" };
  expect(await imageToExportPng(missing)).toBeNull();
});
