import { expect, test } from "vitest";
import { applyOps } from "./deckOps";
import { newDeck, newSlide } from "./model/factories";
import type { Deck, SlideElement } from "./model/schemas";
import { themeChangeOps } from "./themeOps";

const frame = { x: 0, y: 0, w: 100, h: 100 };
const OLD_ACCENT = "#2563EB";

const elements: SlideElement[] = [
  {
    ...frame,
    id: "title",
    kind: "text",
    role: "title",
    text: OLD_ACCENT,
    style: { fontFamily: "Inter", fontSize: 21 },
  },
  { ...frame, id: "mark", kind: "icon", iconId: "tb:check", color: OLD_ACCENT, name: OLD_ACCENT },
  { ...frame, id: "footer", kind: "text", role: "footer", text: "Draft", style: { fontFamily: "Arial" } },
  { ...frame, id: "label", kind: "text", role: "label", text: "Note", style: { fontFamily: "Arial" } },
  { ...frame, id: "own", kind: "text", role: "footer", text: "Mine", style: { fontFamily: "Georgia" } },
  {
    ...frame,
    id: "table",
    kind: "table",
    rows: [["A"]],
    header: true,
    style: { fontFamily: "Arial" },
  },
  {
    ...frame,
    id: "chart",
    kind: "chart",
    table: { categories: [OLD_ACCENT], series: [{ id: "S1", name: "A" }], values: [[1]] },
    spec: {
      version: "2.0.0",
      type: "line",
      data: { kind: "embedded" },
      series: { S1: { color: OLD_ACCENT } },
      title: { text: OLD_ACCENT, color: "black" },
      axes: { x: { labels: { visible: true } } },
    },
  },
];

function sample(): Deck {
  const deck = newDeck({ slides: [newSlide({ id: "s", elements })] });
  deck.theme.footer = "Draft";
  return deck;
}

function changed(patch: Parameters<typeof themeChangeOps>[1]) {
  const deck = sample();
  const ops = themeChangeOps(deck, patch);
  const after = applyOps(deck, ops).deck.slides[0].elements;
  return Object.fromEntries(
    after.filter((element, i) => element !== elements[i]).map((element) => [element.id, element]),
  );
}

test("a new accent recolours what had the old one, and no text that reads like it", () => {
  const accent = "#ff0000";
  const after = changed({ colors: { accent, series: ["#000000"] } });
  expect(Object.keys(after)).toEqual(["mark", "chart"]);
  expect(after.mark).toEqual({ ...elements[1], color: accent });
  expect(after.chart).toMatchObject({
    table: { categories: [OLD_ACCENT] },
    spec: { series: { S1: { color: accent } }, title: { text: OLD_ACCENT } },
  });
});

test("a new rule colour changes the theme alone", () => {
  expect(themeChangeOps(sample(), { colors: { rule: "#111111" } })).toHaveLength(1);
});

test("black that was picked on white paper can turn light on a dark one", () => {
  const { chart } = changed({ colors: { background: "#101828" } });
  expect(chart).toMatchObject({ spec: { title: { color: "#000000" } } });
});

test("the white bubble of an arrow isn't taken for the white text of a dark theme", () => {
  const deck = sample();
  const style = { color: "#000000", background: "#ffffff" };
  const [chart] = deck.slides[0].elements.filter((element) => element.kind === "chart");
  const ends = { from: { categoryIndex: 0 }, to: { categoryIndex: 0 } };
  chart.spec.annotations = [{ type: "cagr", ...ends, label: { style } }];
  Object.assign(deck.theme.colors, { background: "#0f172a", text: "#ffffff" });
  const ops = themeChangeOps(deck, { colors: { background: "#ffffff", text: "#0f172a" } });
  const after = applyOps(deck, ops).deck.slides[0].elements.find(({ id }) => id === "chart");
  expect(after).toMatchObject({ spec: { annotations: [{ label: { style } }] } });
});

test("fonts, title size and footer follow the theme where they came from it", () => {
  const after = changed({ fontHeading: "Georgia", fontBody: "Calibri", titleSize: 30, footer: "Final" });
  expect(after).toMatchObject({
    title: { style: { fontFamily: "Georgia", fontSize: 30 } },
    footer: { text: "Final", style: { fontFamily: "Calibri" } },
    label: { style: { fontFamily: "Calibri" } },
    table: { style: { fontFamily: "Calibri" } },
    chart: {
      spec: { axes: { x: { labels: { style: { fontFamily: "Calibri, Carlito, Arial, sans-serif" } } } } },
    },
  });
  expect(after.own).toBeUndefined();
});
