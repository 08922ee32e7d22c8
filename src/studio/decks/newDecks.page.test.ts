/*
 * Checks how new decks get their slides and look: from the steps of a deck template, and from the
 * active style together with the user's settings. The second test goes through the real style
 * store and settings, which it shares with other code on the page.
 */
import { expect, test } from "vitest";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import { styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { getStudioSettings, setStudioSettings } from "../../platform/userState";
import { templateOf } from "../../testing/slideTemplates";
import { deckFromDeckTemplate, newDeckFromActiveStyle } from "./newDecks";

test("a deck template gives a slide for each template that the style still has, on that template's ground", () => {
  const cover = templateOf([], { id: "cover", slide: newSlide({ background: "#14213d" }) });
  const style = newStyle({ slideTemplates: [cover, templateOf([], { id: "text" })] });
  // No slide template has the id "deleted", so that step is dropped without a gap: three steps
  // give two slides, in the order of the sequence.
  const sequence = ["cover", "deleted", "text"].map((templateId) => ({ templateId, purpose: "" }));
  const { slides } = deckFromDeckTemplate(style, {
    id: "review",
    name: "Review",
    usage: "",
    sections: [],
    sequence,
  });

  expect(slides.map(({ background }) => background)).toEqual(["#14213d", undefined]);
  // Wireframes are grey, and nothing but the deck flow builds them.
  expect(slides.map(({ status }) => status)).not.toContain("wireframe");
});

test("the user's font and accent are those of new decks, until a style has learned a company's", async () => {
  const theme = { ...DEFAULT_THEME, fontBody: "Calibri" };
  // The first style has the default theme and no sources, so the settings fill it in. In the
  // second, a different body font alone counts as a look of its own, which keeps the default
  // accent too.
  const [empty, learned] = [newStyle({ name: "Default" }), newStyle({ theme })];
  const settings = getStudioSettings();
  setStudioSettings({ font: "Georgia", accent: "#c00000" });
  const looks = [];
  for (const style of [empty, learned]) {
    await styleStore().put(style);
    styleStore().setActive(style.id);
    const { fontBody, colors } = newDeckFromActiveStyle().theme;
    looks.push([fontBody, colors.accent]);
  }
  expect(looks).toEqual([
    ["Georgia", "#c00000"],
    ["Calibri", DEFAULT_THEME.colors.accent],
  ]);
  // Both outlast the test, so they are put back for whatever runs next.
  styleStore().setActive(null);
  setStudioSettings(settings);
});
