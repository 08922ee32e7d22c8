// Sends a deck to the Google Slides add-on, which builds the presentation. Elements that it can't draw are sent as
// pictures.

import type { ActionResult } from "../../agent/tools/toolTypes";
import { fieldsOf } from "../../base/fieldsOf";
import { parseJson } from "../../base/parseJson";
import type { RelayClient } from "../../chat/connection/relayClient";
import type { Deck, SlideElement } from "../../deck/model/schemas";
import { shapeNeedsPicture } from "../../slides/googleShapes";
import {
  chartToExportPng,
  iconToExportPng,
  imageToExportPng,
  shapeToExportPng,
} from "../../slides/imageExport";
import { settledChartColors } from "../../slides/render/chartColors";
import type { SlidesExporter } from "../shell/studioApi";

/** PNG data addresses by "<slide id>:<element id>". */
type Pictures = Record<`${"chart" | "icon" | "shape" | "image"}Pngs`, Record<string, string>>;
type Dispatcher = Pick<RelayClient, "dispatch">;

/** The relay's own limit: the user may have to sign in to Google first. */
const EXPORT_TIMEOUT_MS = 300_000;

export function createSlidesExporter(relay: Dispatcher): SlidesExporter {
  return async (deck) => {
    const answer = await exportToGoogleSlides(relay, deck);
    if (!answer.ok) throw new Error(answer.error);
    const [first] = answer.content;
    const { url } = fieldsOf(first?.type === "text" && parseJson(first.text));
    return typeof url === "string" ? { url } : undefined;
  };
}

/** Returns the add-on's reply unchanged. */
export async function exportToGoogleSlides(relay: Dispatcher, deck: Deck): Promise<ActionResult> {
  const args = { deck, ...(await exportPictures(deck)) };
  return relay.dispatch({ capability: "slides.exportDeck", tool: "export_deck", args }, EXPORT_TIMEOUT_MS);
}

async function exportPictures({ slides, theme }: Deck): Promise<Pictures> {
  const pictures: Pictures = { chartPngs: {}, iconPngs: {}, shapePngs: {}, imagePngs: {} };
  /** A master's logo and ornaments stand on every slide. */
  const drawn = new Map<string, string | null>();
  async function drawOnce<Kind extends SlideElement>(
    element: Kind,
    draw: (element: Kind) => Promise<string | null>,
  ) {
    const key = JSON.stringify({ ...element, id: "", groupId: "", groupName: "" });
    if (!drawn.has(key)) drawn.set(key, await draw(element).catch(leaveOut));
    return drawn.get(key);
  }

  for (const slide of slides) {
    for (const element of slide.elements) {
      const add = (list: Record<string, string>, png: string | null | undefined) => {
        if (png) list[`${slide.id}:${element.id}`] = png;
      };
      if (element.kind === "chart")
        add(
          pictures.chartPngs,
          await chartToExportPng(element, await settledChartColors(slide, theme, element)),
        );
      else if (element.kind === "icon") add(pictures.iconPngs, await iconToExportPng(element));
      else if (element.kind === "shape" && shapeNeedsPicture(element))
        add(pictures.shapePngs, await drawOnce(element, shapeToExportPng));
      else if (element.kind === "image" && element.src.startsWith("data:"))
        add(pictures.imagePngs, await drawOnce(element, imageToExportPng));
    }
  }
  return pictures;
}

/** The add-on does what it can for an element without a picture. */
function leaveOut(error: unknown): null {
  console.warn("[studio agent] an element can't be drawn for Google Slides:", error);
  return null;
}
