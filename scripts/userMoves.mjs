// Shared by the ways of the smoke run: places in the Studio, and actions of its user.
import { readFileSync } from "node:fs";
import { join } from "node:path";
import { strFromU8, unzipSync } from "fflate";

export const HOME = ".pvs-hm";
export const OPEN_SLIDE = ".pvs-surface .pvr-slide";
export const SLIDE_CHART = ".pvs-surface .pvr-el svg";
export const CHART_EDITOR = "[data-qd-chart-root]";

export const SALES_CHART = {
  chart_type: "clusteredBar",
  table: { categories: ["North", "South"], series: [{ name: "Sales" }], values: [[7, 5]] },
};

export function press(within, name) {
  return within.getByRole("button", { name, exact: true }).click();
}

export async function newDeck(page, name) {
  await page.getByRole("button", { name: "Blank slide" }).click();
  await page.locator(HOME).waitFor({ state: "hidden" });
  await page.getByLabel("Deck title").fill(name);
  await page.keyboard.press("Enter");
  return page;
}

export async function openDeck(page, name) {
  await page.locator(HOME).getByText(name, { exact: true }).click();
  await page.locator(HOME).waitFor({ state: "hidden" });
  return page;
}

/** Switches from the grid of all slides to the current one. */
export function showSlide(page) {
  return page.locator('button[data-view="slide"]').click();
}

export async function writeOnSlide(page, text) {
  await page.keyboard.press("t");
  const slide = await page.locator(".pvs-surface").boundingBox();
  await page.mouse.click(slide.x + slide.width * 0.1, slide.y + slide.height * 0.08);
  await page.keyboard.type(text);
  await page.keyboard.press("Escape");
}

/** Leaves the note open. */
export async function stickNote(page, text) {
  await page.keyboard.press("s");
  await page.locator(".pvs-surface").click({ position: { x: 300, y: 200 } });
  await page.keyboard.type(text);
}

/** Opens the datasheet of the chart in the editor, and selects its first figure. */
export async function goToFirstFigure(page) {
  await press(page, "Data");
  for (const key of ["ArrowDown", "ArrowRight"]) await page.keyboard.press(key);
}

/** Edits the first chart, and types into its panel for the axis with this name on it. */
export async function typeAxisTitle(page, axisName, text) {
  await page.locator(SLIDE_CHART).first().dblclick();
  await page.locator(CHART_EDITOR).getByText(axisName).click();
  await press(page, "More options");
  await page.getByRole("textbox", { name: "Axis title" }).fill(text);
}

/** The chat names its agent once it has found one, also behind Home. */
export function waitForAgent(page) {
  return page.locator(".pv-chat-composer", { hasText: "Claude Code" }).waitFor({ state: "attached" });
}

export async function ask(page, message) {
  await page.getByPlaceholder("Ask about this deck").fill(message);
  await page.keyboard.press("Enter");
}

/** Returns the files of the presentation by their paths, as text. */
export async function exportPowerPoint(page, folder, name) {
  await exportAs(page, "PowerPoint", name);
  const files = Object.entries(unzipSync(readFileSync(join(folder, `${name}.pptx`))));
  return Object.fromEntries(files.map(([path, bytes]) => [path, strFromU8(bytes)]));
}

/** Returns the number of pages. */
export async function exportPdf(page, folder, name) {
  await exportAs(page, "PDF", name);
  return readFileSync(join(folder, `${name}.pdf`), "latin1").match(/\/Type\s*\/Page\b/g)?.length;
}

/** The drawings of an exported presentation's charts, one after the other. */
export function chartsOf(files) {
  return Object.entries(files)
    .flatMap(([path, text]) => (/^ppt\/media\/.+\.svg$/.test(path) ? [text] : []))
    .join("\n");
}

async function exportAs(page, format, name) {
  await press(page, "Export");
  await page.getByRole("radio", { name: format }).click();
  await press(page.getByRole("dialog"), "Export");
  await page.getByText(`Exported ${name}`).waitFor();
  await press(page, "Close");
}
