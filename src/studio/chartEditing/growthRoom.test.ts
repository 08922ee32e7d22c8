import { expect, test } from "vitest";
import { newSlide } from "../../deck/model/factories";
import type { Frame } from "../../deck/model/schemas";
import { picture } from "../../testing/slideElements";
import { growthRoom } from "./growthRoom";

const title: Frame = { x: 48, y: 26, w: 864, h: 50 };
const source: Frame = { x: 48, y: 490, w: 400, h: 16 };
const besides: Frame = { x: 500, y: 100, w: 412, h: 300 };
const backdrop: Frame = { x: 0, y: 0, w: 960, h: 540 };

test.each<[string, Frame, Frame[], Frame]>([
  ["the slide's margins", { x: 200, y: 150, w: 300, h: 200 }, [backdrop], { x: 48, y: 26, w: 864, h: 492 }],
  [
    "the elements beside it",
    { x: 48, y: 100, w: 400, h: 300 },
    [title, source, besides],
    { x: 48, y: 92, w: 436, h: 382 },
  ],
  [
    "the edges of the panel that it stands on",
    { x: 106, y: 106, w: 388, h: 188 },
    [title, source, { x: 100, y: 100, w: 420, h: 320 }],
    { x: 106, y: 106, w: 398, h: 298 },
  ],
  [
    "where it stands already",
    { x: 20, y: 75, w: 940, h: 440 },
    [title, source],
    { x: 20, y: 75, w: 940, h: 443 },
  ],
])("a chart grows up to %s", (_, chart, others, room) => {
  const elements = [chart, ...others].map(({ x, y, w, h }, i) => picture(String(i), [x, y, w, h]));
  expect(growthRoom(newSlide({ elements }), "0", chart)).toEqual(room);
});
