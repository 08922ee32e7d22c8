import { componentModelToElements, slidesPageToElements } from "../../composition/googlePages/pageElements";
import { pageChartIds, parseComponentModel, parseSlidesPage } from "../../composition/googlePages/pageModel";
import { newSlide } from "../../deck/model/factories";
import { insertElements } from "../elements/elementCommands";
import { getHostedChart } from "../exports/hostedCharts";
import type { StudioController } from "../studioController";
import { getComponent, getLayout } from "./templateClient";

/** Adds a component to the current slide and selects it. Returns false when nothing was added; a failed fetch rejects. */
export async function insertLibraryComponent(
  controller: StudioController,
  templateId: string,
): Promise<boolean> {
  const { store } = controller;
  const slide = controller.slide();
  const model = parseComponentModel((await getComponent(templateId)).model);
  if (!model) throw new Error("This component has no content");
  if (store !== controller.store) return false;
  return insertElements(controller, componentModelToElements(model, { theme: controller.deck.theme }), slide);
}

/** Adds a layout as a new slide after the current one and shows it. */
export async function insertLibraryLayout(
  controller: StudioController,
  templateId: string,
): Promise<boolean> {
  const { store } = controller;
  const page = parseSlidesPage((await getLayout(templateId)).model);
  if (!page) throw new Error("This layout has no content");
  const charts = await fetchCharts(pageChartIds(page));
  if (store !== controller.store) return false;
  const { deck, state } = controller;
  const slide = newSlide({ status: "edited", ...slidesPageToElements(page, { theme: deck.theme, charts }) });
  const index = deck.slides.findIndex(({ id }) => id === state.slideId) + 1;
  if (!(await controller.afterEditing((whole) => whole.apply([{ op: "addSlide", slide, index }]))))
    return false;
  controller.setState({ slideId: slide.id, selection: [], tool: "select" });
  return true;
}

/** A chart that can't be fetched is left out, and becomes a placeholder on the slide. */
async function fetchCharts(ids: readonly string[]): Promise<Map<string, unknown>> {
  const charts = new Map<string, unknown>();
  const fetchChart = async (id: string) => {
    try {
      charts.set(id, (await getHostedChart(id)).model);
    } catch (error) {
      console.warn("[studio] a layout's chart could not be fetched", error);
    }
  };
  await Promise.all(ids.map(fetchChart));
  return charts;
}
