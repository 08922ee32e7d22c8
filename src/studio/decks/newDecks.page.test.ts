import { expect, test } from "vitest";
import { newSlide } from "../../deck/model/factories";
import { newStyle } from "../../deck/style/newStyle";
import { templateOf } from "../../testing/slideTemplates";
import { deckFromDeckTemplate } from "./newDecks";

test("a deck template gives a slide for each template that the style still has, on that template's ground", () => {
  const cover = templateOf([], { id: "cover", slide: newSlide({ background: "#14213d" }) });
  const style = newStyle({ slideTemplates: [cover, templateOf([], { id: "text" })] });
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
