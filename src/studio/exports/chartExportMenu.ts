/*
 * Builds the popover rows that hand out one chart as a picture, an SVG, embed code or a paste for
 * Google Slides. Nothing is drawn until a row is clicked: its task then renders the chart in the
 * slide's settled colours, and a shared wrapper turns the outcome into a toast. The two rows that
 * need a hosted copy ask the controller's chart sync for its id, which uploads the chart first.
 */
import type { ChartElement } from "../../deck/model/schemas";
import { blobOfDataUrl } from "../../platform/dataUrls";
import { desktopBridge } from "../../platform/desktopBridge";
import { chartToExportPng, chartToSvg } from "../../slides/imageExport";
import { settledChartColors } from "../../slides/render/chartColors";
import type { IconName } from "../../ui/icons";
import { studioIconHtml } from "../../ui/icons/studioIcon";
import { popoverDivider, popoverItem } from "../../ui/popups/popover";
import type { StudioController } from "../studioController";
import { chartSyncFor } from "./chartSync";
import { hostedChartPngUrl } from "./hostedCharts";
import { saveExportFile } from "./saveFile";

/** False when the user cancelled. */
type Task = () => Promise<unknown>;

const NOT_EXPORTED = "Could not export the chart";
const NOT_HOSTED = "Needs a connection to host the chart";

/** Rows of a popover that copy a chart, save it, or share a hosted copy of it. */
export function chartExportMenuItems(controller: StudioController, chart: ChartElement): HTMLElement[] {
  const { theme } = controller.deck;
  // There must be a current slide when the rows are built. It is kept with the theme, so a picture
  // shows the slide as it was when the menu opened.
  const slide = controller.slide()!;
  const colors = () => settledChartColors(slide, theme, chart);
  const png = async () => chartToExportPng(chart, await colors());
  const svg = async () => chartToSvg(chart, await colors());
  const link = () => chartSyncFor(controller).link(chart);
  const name = `plovinta-${chart.spec.type}`;

  const row = (label: string, icon: IconName, run: Task, success = "Copied", failure = NOT_EXPORTED) =>
    popoverItem(
      label,
      async () => {
        try {
          // Only an exact `false` counts as a cancel and stays silent. Copy tasks resolve to
          // undefined, so they get their toast.
          if ((await run()) !== false) controller.toast(success);
        } catch (error) {
          console.error("[chart export]", error);
          controller.toast(failure);
        }
      },
      { icon: studioIconHtml(icon, 14) },
    );
  const save = async (data: Blob, extension: string) =>
    (await saveExportFile({ name: `${name}.${extension}`, data, type: data.type, extension })) !== null;

  return [
    row("Copy image", "copy", async () => copyPng(await png())),
    row("Copy SVG", "copy", async () => navigator.clipboard.writeText(await svg())),
    row("Download PNG", "file", async () => save(blobOfDataUrl(await png()), "png"), "Saved"),
    row(
      "Download SVG",
      "file",
      async () => save(new Blob([await svg()], { type: "image/svg+xml" }), "svg"),
      "Saved",
    ),
    popoverDivider(),
    row(
      "Copy embed code",
      "external",
      async () => navigator.clipboard.writeText(chartEmbedSnippet(hostedChartPngUrl(await link()), chart.w)),
      "Copied",
      NOT_HOSTED,
    ),
    row(
      "Copy for Google Slides",
      "googleSlides",
      async () => {
        // Both must succeed before the clipboard is touched, so no picture is pasted without its
        // hosted id.
        const [picture, id] = await Promise.all([png(), link()]);
        await copyItem({
          "image/png": blobOfDataUrl(picture),
          "text/html": new Blob([slidesClipboardHtml(picture, chart, id)], { type: "text/html" }),
        });
      },
      "Copied",
      NOT_HOSTED,
    ),
  ];
}

/** Markup for the source of a web page. */
function chartEmbedSnippet(address: string, width: number): string {
  // The height follows the width, so the picture keeps its proportions where a narrow page shrinks
  // it.
  return `<img src="${address}" alt="Chart" width="${Math.round(width)}" style="max-width:100%;height:auto">`;
}

/** The Google Slides add-on recognises hosted charts by their alternative text. */
function slidesClipboardHtml(
  address: string,
  { w, h }: Pick<ChartElement, "w" | "h">,
  hostedId: string,
): string {
  return `<img src="${address}" width="${Math.round(w)}" height="${Math.round(h)}" alt="Plovinta:${hostedId}">`;
}

async function copyPng(png: string): Promise<void> {
  const bridge = desktopBridge();
  // The bridge reports a refusal in its result instead of throwing. The throw here is what leads
  // to the row's failure toast.
  if (!bridge) await copyItem({ "image/png": blobOfDataUrl(png) });
  else if (!(await bridge.copyPng(png)).ok) throw new Error("The desktop didn't take the picture");
}

/**
 * One item with several types is one thing in several forms, from which the paste target picks.
 */
const copyItem = (content: Record<string, Blob>) => navigator.clipboard.write([new ClipboardItem(content)]);
