// A small presentation as another program writes it: a house style on its master, and a chart with its own data.
import { writeFileSync } from "node:fs";
import { join } from "node:path";
import PptxGenJS from "pptxgenjs";

/**
 * Each title becomes a slide, and the name becomes the file name, "Board update.pptx".
 */
export const SAMPLE = {
  name: "Board update",
  bandColor: "0B5D4B",
  titles: ["Revenue grew in every year", "Three ports carry the growth", "Margins follow next year"],
};

/** Returns the file's path. */
export async function writeSamplePresentation(folder) {
  const file = new PptxGenJS();
  file.layout = "LAYOUT_WIDE";
  // Positions are in inches. The title ends at 0.5 + 0.9 = 1.4, above the body that starts at 1.6.
  const title = { name: "title", type: "title", x: 0.6, y: 0.5, w: 12, h: 0.9, fontSize: 28, align: "left" };
  file.defineSlideMaster({
    title: "House",
    objects: [
      { rect: { x: 0, y: 0, w: "100%", h: 0.25, fill: { color: SAMPLE.bandColor } } },
      { placeholder: { options: title } },
    ],
  });
  const body = { x: 0.6, y: 1.6, w: 12, h: 5 };
  // `addText` returns its slide, so this yields the slides in the order of the titles. The
  // placeholder is found by the `name` given in the master, so the two must agree.
  const [first, ...others] = SAMPLE.titles.map((text) =>
    file.addSlide({ masterName: "House" }).addText(text, { placeholder: "title" }),
  );
  // Labels and values pair up by position: 2023 has 41.
  const revenue = { name: "Revenue", labels: ["2023", "2024", "2025"], values: [41, 52, 63] };
  first.addChart("bar", [revenue], { ...body, showValue: true });
  for (const slide of others) {
    const points = ["Volumes rose", "Prices held", "Costs fell"];
    slide.addText(
      points.map((text) => ({ text, options: { bullet: true } })),
      { ...body, valign: "top" },
    );
  }
  const path = join(folder, `${SAMPLE.name}.pptx`);
  writeFileSync(path, await file.write({ outputType: "nodebuffer" }));
  return path;
}
