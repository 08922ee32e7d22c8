/*
 * Sends a deck through the PowerPoint format and draws what comes back. `show` builds a file
 * picker, a text area and a slide area, then exports the consulting deck and passes the result to
 * `read`, the same function that a chosen file goes through. `read` writes its progress and then
 * its summary into the text area.
 */
import { chartToExportPng } from "../../src/slides/imageExport";
import { importPptx } from "../../src/slides/pptxRead/importPptx";
import { exportPptx } from "../../src/slides/pptxWrite/exportPptx";
import { renderSlide } from "../../src/slides/render/slideRenderer";
import { CONSULTING_DECK } from "../consultingDeck";

/** How a PowerPoint file comes in: first the consulting deck, exported and read again, then any file chosen. */
export async function show(host: HTMLElement) {
  const input = document.createElement("input");
  input.type = "file";
  input.accept = ".pptx";
  const notes = document.createElement("pre");
  const slides = document.createElement("div");
  slides.style.cssText = "display:flex; flex-wrap:wrap; gap:24px";
  document.body.style.background = "#e9ecf1";
  host.append(input, notes, slides);

  const read = async (file: ArrayBuffer | Uint8Array) => {
    const start = performance.now();
    const { deck, warnings } = await importPptx(file, {
      onProgress: (done, total) => {
        notes.textContent = `${done} of ${total} slides`;
      },
    });
    // The time is taken before any slide is drawn, so it covers the import alone.
    const time = `${deck.title}: ${deck.slides.length} slides in ${Math.round(performance.now() - start)} ms`;
    notes.textContent = [time, ...warnings].join("\n");
    const total = deck.slides.length;
    const drawn = deck.slides.map((slide, i) =>
      renderSlide(slide, deck.theme, { mode: "static", page: { n: i + 1, total }, scale: 0.75 }),
    );
    // Reached only when the import and the drawing have succeeded. A chosen file that fails to
    // import leaves the earlier slides in place, with the error in the notes.
    slides.replaceChildren(...drawn);
  };
  input.addEventListener("change", async () => {
    const file = input.files?.[0];
    if (file) await read(await file.arrayBuffer()).catch((error) => (notes.textContent = String(error)));
  });
  const palette = CONSULTING_DECK.theme.colors.series;
  await read(
    await exportPptx(CONSULTING_DECK, { chartPng: (chart) => chartToExportPng(chart, { palette }) }),
  );
}
