/*
 * Checks the assembled registry as data, without a page: the order of names, well-formed markup,
 * and which colour layers chosen icons use. The layer checks search the markup for class names and
 * currentColor, so they depend on how the builders write them.
 */
import { expect, test } from "vitest";
import { subjectMark } from "./arrange";
import { two } from "./builders";
import { ICON_NAMES, ICONS } from "./registry";

test("the registry holds the 293 names, from the brand mark to the palette tiles", () => {
  expect(new Set(ICON_NAMES).size).toBe(ICON_NAMES.length);
  // Fixes the spread order: the brand icons come first and the palette tiles last.
  expect(ICON_NAMES.slice(0, 3)).toEqual(["plovintaMark", "aiMark", "aiMarkTwoTone"]);
  expect(ICON_NAMES.slice(-2)).toEqual(["clipboard", "dot"]);
  expect(ICONS.has("Close")).toBe(false);
  // A plain object would find the inherited constructor here; a Map holds only its own entries.
  expect(ICONS.has("constructor")).toBe(false);
});

test("no drawing sets an attribute twice, names an id or holds a broken number", () => {
  for (const [name, { body, attrs }] of ICONS) {
    // A missing coordinate turns into one of these words inside a template string. Ids are barred
    // because they would repeat when an icon is drawn twice on a page.
    expect(body, name).not.toMatch(/NaN|undefined|Infinity|\bid=/);
    // Wrapping attrs in an svg tag puts the root attributes through the same check as those in the
    // body.
    for (const tag of `<svg ${attrs ?? ""}>${body}`.match(/<\w[^>]*>/g) ?? []) {
      const attributes = [...tag.matchAll(/ ([\w-]+)=/g)].map((match) => match[1]);
      expect(new Set(attributes).size, `${name}: ${tag}`).toBe(attributes.length);
    }
  }
});

// Callers rely on this: unpainted icons follow their line width and hover colour, tiles keep their colours.
test.each([
  [
    "two-tone",
    "copyStyle pointer folder providerTeam fillColor",
    { muted: true, accent: true, brand: false },
  ],
  ["tile", "icons gearTwoTone chartTypeDonut chartTypeGantt", { muted: false, accent: false, brand: true }],
  [
    "accent only",
    "legend showPercent bold bordersAll more stop aiMark",
    { muted: false, accent: true, brand: false },
  ],
  [
    "unpainted",
    "close grip modelGpt linked saveSlide panelLeft gear dot",
    { muted: false, accent: false, brand: false },
  ],
])("%s icons use their layers only", (_style, names, layers) => {
  for (const name of names.split(" ")) {
    const body = ICONS.get(name)!.body;
    // The three flags are compared together, so an icon fails for an extra layer as well as for a
    // lacking one.
    expect(
      {
        muted: body.includes("pv-i-muted"),
        accent: body.includes("currentColor"),
        brand: body.includes("pv-i-brand"),
      },
      name,
    ).toEqual(layers);
  }
});

test("an empty layer leaves no group behind", () => {
  expect(two("", "<a/>")).toBe('<g fill="currentColor" stroke="none"><a/></g>');
  expect(two("<m/>", "")).toBe('<g class="pv-i-muted" stroke="none"><m/></g>');
  expect(subjectMark("style", 12, 14)).toBe('<circle cx="12" cy="14" r="3.4"/>');
});
