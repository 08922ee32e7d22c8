import { expect, test } from "vitest";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { SlideElement, TextBoxStyle } from "../../deck/model/schemas";
import { exportPptx } from "../pptxWrite/exportPptx";
import { importPptx } from "./importPptx";

const picture = () => {
  const canvas = document.createElement("canvas");
  canvas.getContext("2d")?.fillRect(0, 0, 150, 150);
  return canvas.toDataURL();
};

test("a deck that was exported comes back with its texts, shapes, tables, pictures and notes", async () => {
  const elements: SlideElement[] = [
    {
      ...{ id: "title", kind: "text", role: "title", x: 48, y: 30, w: 864, h: 64 },
      ...{
        text: "Freight **holds** the margin back",
        style: { fontSize: 24, fontWeight: 400, color: "#13233a" },
      },
    },
    {
      ...{ id: "list", kind: "text", role: "bullets", x: 48, y: 120, w: 300, h: 200, rotation: 10 },
      ...{ text: "One\n\tTwo \\*starred\\*\n{#ff0000:Three}", style: { fontSize: 14, color: "#3d4b5d" } },
    },
    {
      ...{ id: "shape", kind: "shape", shape: "rect", preset: "hexagon", adj: { adj: 30000 } },
      ...{ x: 400, y: 120, w: 120, h: 80, fill: "#0f766e", stroke: "#0b2545", strokeWidth: 2, dash: "dash" },
      ...{ text: "Gate", textStyle: { fontSize: 13, color: "#ffffff" } },
    },
    {
      ...{ id: "line", kind: "shape", shape: "line", x: 400, y: 240, w: 150, h: 2, rotation: 30 },
      ...{ fill: "transparent", stroke: "#0b2545", strokeWidth: 1.5, headEnd: "oval", tailEnd: "triangle" },
    },
    {
      ...{
        id: "path",
        kind: "shape",
        shape: "line",
        x: 600,
        y: 240,
        w: 100,
        h: 50,
        path: "M0 0 L500 0 L500 1000",
      },
      ...{ fill: "transparent", stroke: "#0b2545", strokeWidth: 1, tailEnd: "arrow" },
    },
    {
      ...{
        id: "table",
        kind: "table",
        header: false,
        x: 48,
        y: 340,
        w: 300,
        h: 60,
        style: { raw: true, fontSize: 12 },
      },
      ...{
        rows: [
          ["Risks\n•\ta\n\u2003–\tb\n7.\tc", ""],
          ["b", "c"],
        ],
        colWidths: [200, 100],
        rowHeights: [30, 30],
      },
      ...{
        cells: {
          "0,0": { span: [1, 2], fill: "#e2f1ee", align: "center", hang: 20 },
          "0,1": { covered: true },
          "1,0": { vertical: "up" },
          "1,1": { vertical: "down" },
        },
      },
    },
    { id: "image", kind: "image", x: 700, y: 120, w: 100, h: 50, src: picture(), fit: "cover" },
  ];
  const notes = "First line\nSecond & last";
  const slides = [newSlide({ elements, notes, background: "#fafafa" }), newSlide({ hidden: true })];
  const file = await exportPptx(newDeck({ title: "Growth", slides }), { chartPng: async () => picture() });
  const { deck, warnings } = await importPptx(file);

  expect(warnings).toEqual(["Animations and transitions are not imported"]);
  expect(deck).toMatchObject({
    title: "Growth",
    slides: [{ notes, background: "#fafafa" }, { hidden: true }],
  });
  // Ids are new; colours, names and styles that the file spells out are more than the slide had.
  const withoutId = ({ id: _, ...element }: SlideElement) => element;
  const [image, ...others] = elements.map(withoutId).reverse();
  const [readImage, ...readOthers] = deck.slides[0].elements.map(withoutId).reverse();
  expect(readOthers).toMatchObject(others);
  expect(readImage).toMatchObject({ ...image, src: expect.stringMatching(/^data:image\//) });
});

test("texts come back with their capitals, page numbers, spacers and lists", async () => {
  const numbers: TextBoxStyle = {
    ...{ bullets: true, bulletStyle: "number", firstNumber: 6, indent: 20 },
    levels: [{ indent: 20, hang: 14, bulletChar: "–" }],
  };
  const texts: [string, TextBoxStyle][] = [
    ["Page {page}, *draft*", { uppercase: true }],
    ["Above\n{6:\u00a0}\nBelow\u2028the gap", { wrap: false, hanging: 20 }],
    ["One\n\tTwo\n\t\u2060\u00a0\nThree", { bullets: true, levels: [{ fontSize: 9, color: "#e77d23" }] }],
    ["Six\n\tdash\n\u2060heading\n{18:Seven}", numbers],
  ];
  const elements = texts.map(([text, style], i): SlideElement => {
    const frame = { x: 40, y: 40 + 100 * i, w: 300, h: 80 };
    return { ...frame, id: `t${i}`, kind: "text", role: "body", text, style: { fontSize: 12, ...style } };
  });
  const table = {
    ...elements[0],
    id: "table",
    kind: "table",
    header: true,
    rows: [["**Q1** {page}"]],
    style: {},
  };
  const slides = [newSlide({ elements: [...elements, table as SlideElement] })];
  const { deck } = await importPptx(
    await exportPptx(newDeck({ slides }), { chartPng: async () => picture() }),
  );
  expect(deck.slides[0].elements).toMatchObject([
    ...texts.map(([text, style]) => ({ text, style })),
    { rows: [["Q1 {page}"]], header: true },
  ]);
});
