/*
 * Checks the built-in components from their drawing to the elements placed on a slide. Most tests
 * take a component made for a theme, instantiate it in a frame with some content, and compare the
 * positions, sizes or colours that come out. The expected numbers follow from literals in the
 * drawings and from the painter's sizes, so a change there can require new numbers here. Others
 * check how a style's own components combine with the built-in ones, and whether texts contrast
 * enough with what lies behind them.
 */
import { expect, test } from "vitest";
import { boundingBox } from "../../deck/components/geometry";
import { instantiateComponent } from "../../deck/components/instantiate";
import { COMPONENT_KIND_IDS, getKind } from "../../deck/components/kinds";
import { componentSchema } from "../../deck/components/model";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import { checkContrast } from "../checks/contrastCheck";
import { builtinComponents, styleComponents } from "./styleComponents";

/**
 * Made once and shared by the tests, so none may change it; those that need a variant spread a
 * copy.
 */
const builtins = builtinComponents(DEFAULT_THEME);

test.each(builtins)(
  "$kind offers its kind's slots and stays in its frame with few and many items",
  (component) => {
    // Equal only if parsing neither drops a property nor fills in a default.
    expect(componentSchema.parse(component)).toEqual(component);
    const drawn = [...component.fixed, ...(component.item?.elements ?? [])].map(({ id }) => id);
    // Goes one way only: each slot needs a drawn element, but elements such as rules and panels
    // need no slot.
    expect(drawn).toEqual(expect.arrayContaining(component.slots.map(({ elementId }) => elementId)));
    // Sets, because a drawing may use a slot twice, as the org chart does with `title`.
    expect(new Set(component.slots.map(({ slot }) => slot))).toEqual(new Set(getKind(component.kind)?.slots));
    // Components without items have no limits, so both rounds run with an empty list.
    for (const count of [component.minItems ?? 0, component.maxItems ?? 0]) {
      const content = { items: Array(count).fill({}) };
      const { x, y, w, h } = boundingBox(
        instantiateComponent(component, { x: 0, y: 0, ...component.box }, content, { wireframe: true }),
      );
      // The largest overshoot past the left, top, right and bottom edges; it is negative or zero
      // inside the frame.
      expect(Math.max(-x, -y, x + w - component.box.w, y + h - component.box.h)).toBeLessThan(0.5);
    }
  },
);

test("a style's own component replaces the built-in of its kind; an example doesn't", () => {
  const own = { ...builtins[0], id: "own", kind: "kpi-tiles" as const };
  const example = { ...builtins[0], id: "example", kind: "banner" as const, example: true };
  // `banner` stays in this list, since the example of that kind must not displace its built-in.
  const others = COMPONENT_KIND_IDS.filter((kind) => kind !== "kpi-tiles" && kind !== "none");
  expect(styleComponents({ theme: DEFAULT_THEME, components: [example, own] }).map(({ id }) => id)).toEqual([
    "own",
    ...others.map((kind) => `builtin-${kind}`),
    "example",
  ]);
});

// The first row has no series, so the dark tone falls back to the accent; its tint is black mixed
// 93% towards white, 0.93 × 255 ≈ 237 or `ed`. In the second, the short `#00f` isn't mixed and
// gives the neutral tint.
test.each([
  [{ accent: "#000000", series: [] }, "#ededed", "#000000"],
  [{ accent: "#00f", series: ["#112233"] }, "#f1f5f9", "#112233"],
])("the theme colours %o give the tint %s and the dark tone %s", (colors, tint, dark) => {
  const drawn = builtinComponents({ ...DEFAULT_THEME, colors: { ...DEFAULT_THEME.colors, ...colors } });
  const backOf = (kind: string) => drawn.find((component) => component.kind === kind)?.fixed[0];
  expect([backOf("callout-panel"), backOf("divider-panel")]).toMatchObject([{ fill: tint }, { fill: dark }]);
});

test("one long item makes the same text of all items smaller, and leaves the drawing as it is", () => {
  const [timeline] = builtins.filter(({ kind }) => kind === "timeline");
  const sizes = (title: string) =>
    instantiateComponent(
      timeline,
      { x: 0, y: 0, ...timeline.box },
      { items: [{ title: "Start", label: "Q1" }, { title }, { title: "End" }] },
    ).flatMap((element) => (element.kind === "text" ? element.style.fontSize : []));
  // Only the first item has a label, so there is one date, at 11, and then three titles that
  // shrink together from 13.
  expect(sizes("x".repeat(40))).toEqual([11, 11.5, 11.5, 11.5]);
  // Runs after the long title on purpose: a drawing changed by that call would still give 11.5
  // here.
  expect(sizes("Short")).toEqual([11, 13, 13, 13]);
});

test("cards keep their own setting in a dark lecture theme with learned looks", () => {
  const theme = {
    ...DEFAULT_THEME,
    bodySize: 32,
    colors: { ...DEFAULT_THEME.colors, background: "#004690" },
  };
  const [cards] = builtinComponents(theme).filter(({ kind }) => kind === "card-row");
  // The skipped second element is the heading; no tag is given, so no pill comes before it.
  const [card, , body] = instantiateComponent(
    cards,
    { x: 0, y: 0, ...cards.box },
    { items: [{ title: "Tariffs", body: "Forty lanes are priced below their cost" }] },
    { theme, textStyles: { body: { align: "right", wrap: false } } },
  );
  // The body size of 32 is capped at 20, and the learned alignment and wrapping lose to the
  // painter's explicit ones.
  expect([card, body]).toMatchObject([
    { fill: "#004690" },
    { style: { fontSize: 20, align: "left", wrap: true } },
  ]);
});

test("cards have a tag only where one is given, and no hole in its place", () => {
  const [cards] = builtins.filter(({ kind }) => kind === "card-row");
  const titleTops = (...tags: (string | undefined)[]) => {
    const items = tags.map((tag) => ({ tag, title: "Tariffs" }));
    const drawn = instantiateComponent(cards, { x: 0, y: 0, ...cards.box }, { items });
    return drawn.filter(({ name }) => name?.endsWith(".tag") || name?.endsWith(".title")).map(({ y }) => y);
  };
  expect(titleTops(undefined, undefined)).toEqual([16, 16]);
  // One tag keeps both headings at 48, so that they stay level across the row.
  expect(titleTops("Now", undefined)).toEqual([16, 48, 48]);
});

test.each(["#ffd400", "#38bdf8", "#002756", "#ffffff"])(
  "words on the accent %s, and in it, can be read on light and dark slides",
  (accent) => {
    for (const [background, text] of [
      ["#ffffff", "#111827"],
      ["#004690", "#ffff00"],
    ]) {
      // With the accent as the only series colour, the fills in the dark tone are tested with it
      // too.
      const colors = { ...DEFAULT_THEME.colors, accent, series: [accent], background, text };
      const theme = { ...DEFAULT_THEME, colors };
      for (const component of builtinComponents(theme)) {
        const frame = { x: 0, y: 0, ...component.box };
        const elements = instantiateComponent(component, frame, {}, { theme, wireframe: true });
        // The kind is compared as well, so that a failure names the component.
        expect([component.kind, checkContrast(newSlide({ elements }), text)]).toEqual([component.kind, []]);
      }
    }
  },
);

test("narrow chevrons are labelled small enough for their longest word", () => {
  const [steps] = builtins.filter(({ kind }) => kind === "process-chevrons");
  const items = ["Analyse", "Prioritise", "Agree", "Track"].map((title) => ({ title }));
  const drawn = instantiateComponent(steps, { x: 0, y: 0, w: 420, h: 230 }, { items });
  // Also demands exactly four elements: without a body, no detail box may be drawn.
  expect(drawn).toMatchObject(Array(4).fill({ textStyle: { fontSize: 13 } }));
});

test("rows in a tall frame stand in its middle, little higher than they are drawn", () => {
  const items = ["Analyse", "Offer", "Negotiate", "Roll out"].map((title) => ({
    ...{ title, label: title },
    body: "Find the lanes that lose margin",
  }));
  for (const kind of ["process-chevrons", "timeline", "card-row", "kpi-tiles"]) {
    const [row] = builtins.filter((component) => component.kind === kind);
    const drawn = instantiateComponent(row, { x: 48, y: 100, w: 864, h: 400 }, { items });
    const { y, h } = boundingBox(drawn);
    // Compares the space above with that below, in a frame from 100 to 500. Chevrons drawn 150
    // high may grow to 225, which would leave 87.5 on either side.
    expect([kind, h <= 1.5 * row.box.h, Math.abs(y - 100 - (500 - y - h)) < 4]).toEqual([kind, true, true]);
  }
});

test("a figure stays on one line with its unit", () => {
  const [tiles] = builtins.filter(({ kind }) => kind === "kpi-tiles");
  const items = ["13 Mio. EUR", "+38 %", "4.2"].map((value) => ({ value }));
  const drawn = instantiateComponent(tiles, { x: 0, y: 0, w: 588, h: 110 }, { items });
  const figures = drawn.filter(({ name }) => name?.endsWith(".value"));
  // The longest figure sets the size for all, so even the short `+38 %` drops from 34 to 22.5.
  // Non-breaking spaces hold number and unit together.
  expect(figures).toMatchObject([
    { text: "13\u00a0Mio.\u00a0EUR" },
    { text: "+38\u00a0%", style: { fontSize: 22.5 } },
    { text: "4.2" },
  ]);
});
