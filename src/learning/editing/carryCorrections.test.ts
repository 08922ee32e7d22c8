/*
 * Checks which parts of a learned style follow when a colour, font, size or footer is corrected.
 * Most tests change the style through `corrected`, which copies the former looks, applies the
 * change, runs `carryCorrections` and returns the places to inspect. The sample style uses the
 * same values for several purposes, so the tests also show what must stay as it was.
 */
import { expect, test } from "vitest";
import { plainCopy } from "../../base/plainCopy";
import { shape, text } from "../../deck/components/samples";
import { newStyle } from "../../deck/style/newStyle";
import type { Style } from "../../deck/style/styleSchema";
import { templateOf } from "../../testing/slideTemplates";
import { carryCorrections } from "./carryCorrections";

const [petrol, orange, red] = ["#0b4f4a", "#f28c28", "#c00000"];

/** Titles and the first series are petrol, as is a band; words and an outline are black. */
function learnedStyle(): Style {
  // The shared values are deliberate: both fonts are Calibri, petrol is accent and first series
  // colour, and black is both the text colour and the band's outline. A correction that went by
  // value alone would reach too much.
  const plain = newStyle();
  const theme = {
    ...{ ...plain.theme, fontHeading: "Calibri", fontBody: "Calibri", titleSize: 32, bodySize: 18 },
    colors: { ...plain.theme.colors, accent: petrol, text: "#000000", series: [petrol, orange] },
  };
  const style = newStyle({ theme });
  // Orange occurs only among the series colours, so a change there can reach it without competing
  // with the accent.
  style.elements.chart.singleColor = orange;
  style.elements.text = {
    title: { fontFamily: "Calibri", color: petrol, fontSize: 32 },
    body: { fontFamily: "Calibri", color: "#000000", fontSize: 18 },
  };
  const elements = [
    shape("band", 0, 0, 960, 40, { fill: petrol, stroke: "#000000" }),
    text("title", 40, 40, 800, 60, "Title", { role: "title", style: { ...style.elements.text.title } }),
    text("body", 40, 140, 800, 60, "Text", { role: "body", style: { ...style.elements.text.body } }),
  ];
  return { ...style, slideTemplates: [templateOf(elements)] };
}

function corrected(correct: (style: Style) => void) {
  const style = learnedStyle();
  // Must be a copy made before `correct`, which changes the style in place. With a mere reference,
  // former and present would be equal and `carryCorrections` would return at once.
  const former = plainCopy({ theme: style.theme, elements: style.elements });
  correct(style);
  carryCorrections(style, former);
  const [band, title, body] = style.slideTemplates[0].slide.elements;
  const { text: looks, chart, table } = style.elements;
  return { band, title, body, looks, chart, table };
}

// The body also used Calibri, but its role takes its font from `fontBody`, which didn't change.
test("a heading font and a title size reach the titles alone", () => {
  const { title, body, looks } = corrected(({ theme }) =>
    Object.assign(theme, { fontHeading: "Georgia", titleSize: 28 }),
  );
  expect(looks).toMatchObject({
    title: { fontFamily: "Georgia", fontSize: 28 },
    body: { fontFamily: "Calibri" },
  });
  expect([title, body]).toMatchObject([
    { style: { fontFamily: "Georgia", fontSize: 28 } },
    { style: { fontFamily: "Calibri", fontSize: 18 } },
  ]);
});

test("a body font reaches the charts, and a role's size its boxes on templates", () => {
  const { title, body, chart } = corrected(({ theme, elements }) => {
    theme.fontBody = "Georgia";
    // Only the role's look changes here, not `theme.bodySize`. The box on the template had the
    // former 18, so it follows to 16.
    elements.text.body = { ...elements.text.body, fontSize: 16 };
  });
  expect(chart.fontFamily).toBe("Georgia");
  expect([title, body]).toMatchObject([
    { style: { fontFamily: "Calibri", fontSize: 32 } },
    { style: { fontFamily: "Georgia", fontSize: 16 } },
  ]);
});

// Doesn't use `corrected`, because the footer has to be set before the former looks are copied.
// Both boxes hold the same words, so only the role can tell them apart.
test("a footer reaches the templates, and no text that merely reads like it", () => {
  const style = learnedStyle();
  style.theme.footer = "Report Q2";
  const words = (role: "footer" | "body") => text(role, 40, 500, 400, 20, "Report Q2", { role });
  style.slideTemplates = [templateOf([words("footer"), words("body")])];
  const former = plainCopy({ theme: style.theme, elements: style.elements });
  style.theme.footer = "Report Q3";
  carryCorrections(style, former);
  expect(style.slideTemplates[0].slide.elements).toMatchObject([
    { text: "Report Q3" },
    { text: "Report Q2" },
  ]);
});

test("the text colour changes words, the accent drawings too, a series colour charts and what has it alone", () => {
  const inText = corrected(({ theme }) => Object.assign(theme.colors, { text: red }));
  // The band's black outline stays, since the text colour is taken out of the map for drawings
  // unless it is the accent too.
  expect([inText.body, inText.band, inText.chart]).toMatchObject([
    { style: { color: red } },
    { fill: petrol, stroke: "#000000" },
    { labelColor: red },
  ]);
  const inAccent = corrected(({ theme }) => Object.assign(theme.colors, { accent: red }));
  // For drawings the accent claims petrol first, so the band turns red. For charts the series
  // colours come first and keep petrol, while the highlight follows the accent separately.
  expect([inAccent.title, inAccent.band, inAccent.chart]).toMatchObject([
    { style: { color: red } },
    { fill: red },
    { highlightColor: red, seriesColors: [petrol, orange] },
  ]);
  // Replaces both series colours in place, and they are matched by position. Petrol changed to
  // green there, but the band keeps it because the accent still has it. The single colour was
  // orange, the second series colour, so it becomes red.
  const inSeries = corrected(({ elements }) => elements.chart.seriesColors.splice(0, 2, "#00aa00", red));
  expect([inSeries.band, inSeries.chart]).toMatchObject([{ fill: petrol }, { singleColor: red }]);
});

test("headers and lines of tables follow the theme's muted and rule colours", () => {
  const { table, chart } = corrected(({ theme }) =>
    Object.assign(theme.colors, { muted: "#9fb3c8", rule: "#33506b" }),
  );
  expect(table).toMatchObject({ headerColor: "#9fb3c8", ruleColor: "#33506b" });
  // The chart's own muted colour wasn't corrected, and for charts it is looked up before the
  // theme's colours, so it stays.
  expect(chart.mutedColor).toBe("#cbd5e1");
});
