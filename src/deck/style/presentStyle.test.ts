import { expect, test } from "vitest";
import { plainCopy } from "../../base/plainCopy";
import { templateOf } from "../../testing/slideTemplates";
import { shape, text } from "../components/samples";
import { newStyle } from "./newStyle";
import { presentStyle } from "./presentStyle";
import type { Style } from "./styleSchema";

const [petrol, orange, red] = ["#0b4f4a", "#f28c28", "#c00000"];

/** Titles, a band and the first series are petrol; other words and an outline are black. */
function learnedStyle(): Style {
  const plain = newStyle().theme;
  const theme = {
    ...{ ...plain, fontHeading: "Georgia", fontBody: "Calibri", titleSize: 32, bodySize: 18 },
    colors: { ...plain.colors, accent: petrol, text: "#000000", series: [petrol, orange] },
  };
  const style = newStyle({ theme });
  style.elements.chart.singleColor = orange;
  style.elements.text = {
    title: { fontFamily: "Georgia", color: petrol, fontSize: 32 },
    body: { fontFamily: "Calibri", color: "#000000", fontSize: 18 },
  };
  const elements = [
    shape("band", 0, 0, 960, 40, { fill: petrol, stroke: "#000000" }),
    text("title", 40, 40, 800, 60, "Title", { role: "title", style: { ...style.elements.text.title } }),
    text("body", 40, 140, 800, 60, "Text", { role: "body", style: { ...style.elements.text.body } }),
  ];
  const learned = plainCopy({ sourceThemes: [], theme, elements: style.elements });
  return { ...style, learned, slideTemplates: [templateOf(elements)] };
}

function corrected(correct: (style: Style) => void) {
  const style = learnedStyle();
  correct(style);
  const { elements, slideTemplates } = presentStyle(style);
  const [band, title, body] = slideTemplates[0].slide.elements;
  return { band, title, body, looks: elements.text, chart: elements.chart };
}

test("a corrected font or size reaches templates, looks and charts", () => {
  const inFonts = corrected(({ theme }) => {
    Object.assign(theme, { fontHeading: "Arial", fontBody: "Verdana", titleSize: 28 });
  });
  const [heading, words] = [{ fontFamily: "Arial", fontSize: 28 }, { fontFamily: "Verdana" }];
  expect(inFonts).toMatchObject({
    title: { style: heading },
    body: { style: { ...words, fontSize: 18 } },
    looks: { title: heading, body: words },
    chart: words,
  });
  const inSizes = corrected(({ elements }) => {
    elements.text.body = { ...elements.text.body, fontSize: 16 };
  });
  expect(inSizes).toMatchObject({ title: { style: { fontSize: 32 } }, body: { style: { fontSize: 16 } } });
});

test("a corrected colour reaches what has it, and the controls of charts keep their own values", () => {
  const inAccent = corrected(({ theme }) => Object.assign(theme.colors, { accent: red }));
  expect(inAccent).toMatchObject({
    band: { fill: red, stroke: "#000000" },
    title: { style: { color: red } },
    looks: { title: { color: red } },
    chart: { highlightColor: petrol, seriesColors: [petrol, orange] },
  });
  const inText = corrected(({ theme }) => Object.assign(theme.colors, { text: red }));
  expect(inText).toMatchObject({
    title: { style: { color: petrol } },
    body: { style: { color: red } },
    chart: { labelColor: red },
  });
  const inSeries = corrected(({ theme }) => Object.assign(theme.colors, { series: [petrol, "#00aa00"] }));
  expect(inSeries.chart).toMatchObject({ singleColor: "#00aa00" });
});

test("a colour that is tried and put back leaves no trace", () => {
  const style = learnedStyle();
  const before = plainCopy(style);
  style.theme.colors.accent = "#000000";
  expect(presentStyle(style).slideTemplates).not.toEqual(before.slideTemplates);
  style.theme.colors.accent = petrol;
  expect(style).toEqual(before);
  expect(presentStyle(style)).toEqual(before);
});
