import { beforeEach, expect, test, vi } from "vitest";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import { StudioController } from "../studioController";
import { tableRows } from "./pastedText";
import { pasteFromElsewhere } from "./pasting";
import { replacePicture } from "./pictures";

let controller: StudioController;

beforeEach(() => {
  const root = document.body.appendChild(document.createElement("div"));
  controller = new StudioController(root, new DeckStore(newDeck({ slides: [newSlide()] })));
});

function paste(text: string, html = ""): boolean {
  const data = new DataTransfer();
  data.setData("text/plain", text);
  if (html) {
    data.setData("text/html", html);
    data.items.add(new File(["picture of the cells"], "image.png", { type: "image/png" }));
  }
  return pasteFromElsewhere(controller, data);
}

test.each([
  [
    "a\tb\n\t2",
    [
      ["a", "b"],
      ["", "2"],
    ],
  ],
  [
    '"two\nlines"\t"say ""hi"""\n3\t',
    [
      ["two\nlines", 'say "hi"'],
      ["3", ""],
    ],
  ],
  ["one\n\ttwo", undefined],
  ["plain", undefined],
])("cells in %j", (text, expected) => expect(tableRows(text)).toEqual(expected));

test("the markup of a drawing becomes a picture", async () => {
  paste('<svg xmlns="http://www.w3.org/2000/svg" width="100" height="50"/>');
  await expect.poll(() => controller.slide()?.elements).toMatchObject([{ kind: "image", w: 100, h: 50 }]);
});

test("cells become a table, other words a text box that holds them all; signs of the markup stay signs", () => {
  expect(paste("\r\n")).toBe(false);
  paste("Item\tQ1\r\n{5:a}\t2\r\n");
  paste(`**Note**\n${"A sentence that goes on for a while. ".repeat(4)}`);
  const [table, text] = controller.slide()?.elements ?? [];
  expect(table).toMatchObject({
    kind: "table",
    w: 240,
    rows: [
      ["Item", "Q1"],
      ["\\{5:a\\}", "2"],
    ],
  });
  expect(text).toMatchObject({ kind: "text", w: 480, text: expect.stringContaining("\\*\\*Note\\*\\*\n") });
  expect(text.h).toBeGreaterThan(60);
});

test("a column and a single cell of a spreadsheet are texts, not the picture that comes with them", () => {
  paste("Item\r\n\u0007Sales\r\n", "<table><tr><td>Item</td></tr><tr><td>Sales</td></tr></table>");
  paste("42\r\n", "<table><tr><td>42</td></tr></table>");
  expect(controller.slide()?.elements).toMatchObject([
    { kind: "table", rows: [["Item"], ["Sales"]] },
    { kind: "text", text: "42" },
  ]);
});

test("another picture stands whole in the middle of the old one's place", async () => {
  const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100"/>';
  controller.apply([
    {
      op: "addElement",
      slideId: controller.state.slideId,
      element: { id: "im", kind: "image", x: 10, y: 10, w: 300, h: 100, src: "data:,", fit: "contain" },
    },
  ]);
  const click = vi.spyOn(HTMLInputElement.prototype, "click").mockImplementation(function (
    this: HTMLInputElement,
  ) {
    const { items, files } = new DataTransfer();
    items.add(new File([drawing], "new.svg", { type: "image/svg+xml" }));
    this.files = files;
    this.dispatchEvent(new Event("change"));
  });
  await replacePicture(controller, "im");
  click.mockRestore();
  const [picture] = controller.elements(["im"]);
  expect(picture).toMatchObject({ x: 110, y: 10, w: 100, h: 100 });
  expect(picture).toHaveProperty("src", expect.stringMatching(/^data:image\/svg/));
});
