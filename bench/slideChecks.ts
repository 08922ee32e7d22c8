/*
 * Times the style check and the layout check together on one slide. The template and the slide
 * come from the same two sources, chrome labels and cards, but the slide's cards are shifted and
 * recoloured. That gives the checks differences to work through.
 */
import { checkSlideLayout } from "../src/composition/checks/layoutCheck";
import { checkSlideStyle } from "../src/composition/checks/styleCheck";
import { icon, shape, text } from "../src/deck/components/samples";
import { newSlide } from "../src/deck/model/factories";
import type { SlideElement } from "../src/deck/model/schemas";
import { newStyle } from "../src/deck/style/newStyle";
import { templateOf } from "../src/testing/slideTemplates";
import { medianMs } from "./support/measure";

/** Both checks of a slide on which every element has left its place, in a style of 40 templates. */
export async function run() {
  const chrome = [0, 1, 2].map((i) =>
    text(`chrome-${i}`, 300 * i, 520, 200, 14, `Label ${i}`, { layer: "master" }),
  );
  const template = templateOf([...chrome, ...cards(0)]);
  // Forty copies of one template, told apart by their ids.
  const style = newStyle({
    slideTemplates: Array.from({ length: 40 }, (_, i) => ({ ...template, id: `t${i}` })),
  });
  const slide = newSlide({ status: "built", elements: [...chrome, ...cards(4)] });
  const check = () => [
    checkSlideStyle(slide, template, style),
    checkSlideLayout(slide, { reference: template.slide, before: template.slide }),
  ];
  return [{ name: "check style and layout of 60 elements", goalMs: 16, ms: await medianMs(check) }];
}

function cards(offset: number): SlideElement[] {
  return Array.from({ length: 20 }, (_, i) => {
    // Five columns and four rows. The offset moves all cards sideways but only the odd ones down:
    // with offset 4, card 7 goes from (398, 190) to (402, 194).
    const [x, y] = [48 + 175 * (i % 5) + offset, 90 + 100 * Math.floor(i / 5) + offset * (i % 2)];
    // The text of odd cards grows as well, from 12 to 16 at offset 4.
    const style = { fontSize: 12 + offset * (i % 2), color: "#0f172a" };
    return [
      shape(`card-${i}`, x, y, 165, 90, { fill: offset ? "#7f1d48" : "#f1f5f9" }),
      text(`text-${i}`, x + 8, y + 8, 150, 74, "**Fleet** grows by a fifth in the Nordics. ".repeat(3), {
        style,
      }),
      icon(`icon-${i}`, x + 8, y + 8, 16, "#2563eb"),
    ];
  }).flat();
}
