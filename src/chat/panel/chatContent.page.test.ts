/*
 * Checks how chat text becomes HTML and how attached images are prepared. The text cases serve
 * twice: each is compared with its exact HTML, and joined they are streamed into one element,
 * where redrawing must give the same as drawing afresh. Other tests cover which nodes survive a
 * redraw, the event of a guide link, and the size and type of an image.
 */
import { expect, test, vi } from "vitest";
import { element } from "../../ui/element";
import { GUIDE_LINK_EVENT } from "../guide/guideBook";
import { prepareChatImage } from "./chatImages";
import { renderChatMarkdown } from "./chatMarkdown";

function rendered(text: string, target = element("div")) {
  renderChatMarkdown(target, text);
  return target;
}

const CASES = [
  [
    "One\ntwo **bold** and `a**b**`\n \nNext",
    "<p>One<br>two <strong>bold</strong> and <code>a**b**</code></p><p>Next</p>",
  ],
  ["Lead\n## Head\nRest", "<p>Lead</p><p><strong>Head</strong></p><p>Rest</p>"],
  [
    "- a\n* b\n3) c\n4. d\nEnd",
    '<ul><li>a</li><li>b</li></ul><ol start="3"><li>c</li><li>d</li></ol><p>End</p>',
  ],
  [
    "See [it](https://a.example/x) now",
    '<p>See <a href="https://a.example/x" target="_blank" rel="noopener noreferrer">it</a> now</p>',
  ],
  ["[x](javascript:alert(1)) <img src=x>", "<p>[x](javascript:alert(1)) &lt;img src=x&gt;</p>"],
];

test.each(CASES)("%j", (text, html) => expect(rendered(text).innerHTML).toBe(html));

test.each([1, 3, 7])("streamed %i characters at a time, every step looks as if drawn whole", (step) => {
  const text = CASES.map(([each]) => each).join("\n\n");
  const target = element("div");
  // Each round redraws the same `target` with `step` more characters, while the expected HTML
  // comes from a fresh element. Cuts also fall inside markers such as `**`, so half-written syntax
  // is covered.
  for (let length = 0; length < text.length; length += step) {
    const shown = text.slice(0, length);
    expect(rendered(shown, target).innerHTML).toBe(rendered(shown).innerHTML);
  }
});

test("streaming keeps what hasn't changed, and recovers from a change from outside", () => {
  const target = rendered("First\n\nSecond");
  const [first, second] = target.children;
  // `toBe` compares nodes, not HTML: the paragraph that grew must still be the same element.
  expect(rendered("First\n\nSecond word", target).lastChild).toBe(second);
  expect(rendered("First\n\nSecond word **b**", target).firstChild).toBe(first);
  first.remove();
  expect(rendered("First\n\nSecond", target).innerHTML).toBe("<p>First</p><p>Second</p>");
});

test.each([
  ["undo-change", true],
  ["unknown", false],
])("a guide link to %s raises its event", (id, hasIcon) => {
  const target = rendered(`[Help](guide:${id})`);
  const listener = vi.fn();
  target.addEventListener(GUIDE_LINK_EVENT, listener);
  target.querySelector("a")?.click();
  // The empty hash shows that the click didn't navigate.
  expect([listener.mock.calls[0][0].detail, target.querySelector("svg") !== null, location.hash]).toEqual([
    { id },
    hasIcon,
    "",
  ]);
});

// The longer side is limited to 1568 pixels: 4000 x 3000 is scaled by 0.392 to 1568 x 1176, and
// for 10 x 10,000 the width of 1.568 rounds to 2. Noise barely compresses, so that PNG exceeds the
// length limit and becomes a JPEG of the same size.
test.each([
  [4000, 3000, false, "image/png", [1568, 1176]],
  [10, 10_000, false, "image/png", [2, 1568]],
  [900, 700, true, "image/jpeg", [900, 700]],
])("a PNG of %i x %i (noise: %s) travels as %s", async (width, height, isNoise, mimeType, size) => {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d")!;
  if (isNoise)
    context.putImageData(
      new ImageData(
        new Uint8ClampedArray(width * height * 4).map(() => Math.random() * 256),
        width,
      ),
      0,
      0,
    );
  const attachment = await prepareChatImage(await canvas.convertToBlob());
  const image = Object.assign(new Image(), { src: `data:${mimeType};base64,${attachment?.image.data}` });
  await image.decode();
  expect([attachment?.image.mimeType, [image.width, image.height]]).toEqual([mimeType, size]);
});

// The first is refused by its type, the second only when decoding fails.
test.each(["text/plain", "image/png"])("a text file of type %s is no attachment", async (type) => {
  expect(await prepareChatImage(new Blob(["words"], { type }))).toBeNull();
});
