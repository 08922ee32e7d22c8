import { expect, test } from "vitest";
import { shape } from "../components/samples";
import { bulletLevelStyle, bulletLine, parseBulletLine } from "./bullets";
import { DEFAULT_THEME, newDeck, newSlide } from "./factories";
import { newStorylineSlide, relaidStorylineSlide, titleBodyFrames } from "./planningSlides";
import type { SlideElement } from "./schemas";
import { slideNumber, visibleSlides } from "./slideReads";

test("bullet lines carry their level in leading tabs", () => {
  expect(parseBulletLine(`${"\t".repeat(10)}deep`)).toEqual({ level: 8, text: "deep", plain: false });
  expect(parseBulletLine("\t\u2060no bullet")).toEqual({ level: 1, text: "no bullet", plain: true });
  expect(bulletLine(-1, "top")).toBe("top");
  expect(bulletLevelStyle({ bulletIndent: 10 }, 2)).toMatchObject({ bullet: 46, hang: 13 });
  expect(bulletLevelStyle({ indent: 9, levels: [{ indent: 30 }] }, 1)).toMatchObject({ bullet: 30, hang: 9 });
});

test("the storyline slide has no number and shows only in the flow", () => {
  const [storyline, first, second] = [newSlide({ kind: "storyline" }), newSlide(), newSlide()];
  const deck = newDeck({ slides: [storyline, first, second] });
  expect([storyline, first, second].map((slide) => slideNumber(deck, slide))).toEqual([
    { n: 1, total: 2 },
    { n: 1, total: 2 },
    { n: 2, total: 2 },
  ]);
  expect(visibleSlides(deck)).toEqual([first, second]);
  expect(visibleSlides({ ...deck, mode: "flow" })).toHaveLength(3);
});

test("title and body keep clear of logo and footer", () => {
  expect(titleBodyFrames()).toEqual({
    title: { x: 48, y: 52, w: 864, h: 58 },
    body: { x: 48, y: 122, w: 864, h: 368 },
  });
  const logo: SlideElement = {
    id: "l",
    kind: "image",
    layer: "master",
    x: 800,
    y: 40,
    w: 90,
    h: 30,
    src: "x",
    fit: "contain",
  };
  const footer: SlideElement = {
    id: "f",
    kind: "text",
    layer: "master",
    role: "footer",
    x: 48,
    y: 460,
    w: 200,
    h: 20,
    text: "",
    style: {},
  };
  const frames = titleBodyFrames(undefined, [logo, footer]);
  expect(frames.title.w).toBe(740);
  expect(frames.body.h).toBe(330);
});

test.each<[string, [number, number, number, number], number[]]>([
  ["a picture ground", [120, 0, 720, 540], [280, 540, 378]],
  ["a band at the left", [0, 0, 260, 540], [280, 540, 378]],
  ["a band at the right", [840, 0, 120, 540], [48, 780, 378]],
  ["a logo at the foot", [48, 460, 80, 40], [48, 864, 340]],
])("title and body keep clear of %s", (_, frame, [x, w, h]) => {
  const master = shape("m", ...frame, { layer: "master" });
  expect(titleBodyFrames({ x: 280, y: 40, w: 540, h: 60 }, [master])).toEqual({
    title: { x, y: 40, w, h: 60 },
    body: { x, y: 112, w, h },
  });
});

test("a title stays on its band, and runs over a watermark that it only touches", () => {
  const title = { x: 180, y: 40, w: 600, h: 60 };
  const band = shape("band", 178, 38, 604, 64, { layer: "master" });
  const watermark = shape("mark", 444, 92, 396, 400, { layer: "master" });
  expect(titleBodyFrames(title, [band]).title).toEqual(title);
  const storyline = newStorylineSlide(DEFAULT_THEME, { title: { ...title, style: {} }, chrome: [band] });
  expect(relaidStorylineSlide(storyline)).toBe(storyline);
  expect(titleBodyFrames(title, [watermark]).title).toEqual({ x: 48, y: 40, w: 864, h: 60 });
});

test("the body keeps clear of a band that underlines the title", () => {
  const band = shape("m", 100, 104, 300, 10, { layer: "master" });
  expect(titleBodyFrames(undefined, [band]).body.y).toBe(126);
});
