/*
 * Checks where freeContentArea puts new content on slides with a title, rules, other content or
 * parts of the master. Each case gives the elements and the exact frame expected.
 */
import { expect, test } from "vitest";
import { shape, text } from "../../deck/components/samples";
import type { SlideElement } from "../../deck/model/schemas";
import { freeContentArea } from "./freeContentArea";

const MASTER = { layer: "master" } as const;
const TITLE = text("title", 48, 40, 864, 52, "", { role: "title" });

// In the second case the title ends at 92, so the band starts at 100. The text ends at 348, and
// with a gap of 12 the space starts at 360 and is 912 - 360 = 552 wide. Below the text only 106
// points are left, less than the 120 required.
test.each<[string, SlideElement[], number[]]>([
  ["under a title and its rule", [TITLE, shape("rule", 48, 110, 864, 1)], [48, 119, 864, 399]],
  ["beside content", [TITLE, text("a", 48, 100, 300, 300, "")], [360, 100, 552, 418]],
  ["below content", [TITLE, text("a", 48, 100, 600, 60, "")], [48, 172, 864, 346]],
  ["over content that leaves no room", [TITLE, text("a", 100, 150, 760, 300, "")], [48, 100, 864, 418]],
  [
    "under a title that reaches below the logo",
    [TITLE, shape("logo", 920, 20, 30, 30, MASTER)],
    [48, 104, 864, 386],
  ],
  [
    "clear of a side band",
    [{ ...TITLE, x: 240, w: 660 }, shape("band", 0, 0, 220, 540, MASTER)],
    [240, 104, 660, 386],
  ],
  ["across a divider that leaves no band", [shape("divider", 480, 0, 1, 540)], [48, 26, 864, 492]],
])("new content goes %s", (_, elements, [x, y, w, h]) => {
  expect(freeContentArea({ elements })).toEqual({ x, y, w, h });
});
