/*
 * Shows what the analysis recognised, as one section for each source deck with a tile for each
 * slide. The mapping comes from the style but the slide pictures from the slide library, so the
 * tab returns an empty container at once and fills it when the library is read. The two are joined
 * by the mapping's `ref`, and the tab changes nothing in the style.
 */
import { groupBy } from "../../../base/lists";
import type { SlideLibraryEntry } from "../../../composition/library/libraryEntry";
import { slideKindName } from "../../../composition/slideKinds";
import { SLIDE_HEIGHT, SLIDE_WIDTH } from "../../../deck/model/schemas";
import type { SlideMapping, Style } from "../../../deck/style/styleSchema";
import { element } from "../../../ui/element";
import { percentText } from "../../statistics";
import { slidePicture } from "../../widgets/slidePicture";
import type { StyleTabContext } from "../tabContext";
import { emptyNote, fillFromLibrary, tabElement } from "./tabParts";

/**
 * Exclusive: a confidence of 0.49 is marked as low, 0.5 is not.
 */
const LOW_KIND_CONFIDENCE = 0.5;

/** Every reference slide with what was recognised on it. */
export function mappingTab({ style }: StyleTabContext): HTMLElement {
  if (!style.mapping?.length)
    return tabElement("", emptyNote("No mapping yet. Analyse decks under Sources & analysis."));
  const bySource = groupBy(style.mapping, ({ sourceId }) => sourceId);
  const map = fillFromLibrary(element("div", "pvs-st-map"), (entries) => {
    const slides = new Map(entries.map((entry) => [entry.id, entry]));
    return [...bySource].map(([sourceId, mappings]) => {
      const tiles = mappings
        .toSorted((a, b) => a.slideNo - b.slideNo)
        .flatMap((mapping) => {
          // A slide that the library no longer has gets no tile. Its deck keeps the heading, even
          // with no tiles left.
          const entry = slides.get(mapping.ref);
          return entry ? [mappingTile(style, mapping, entry)] : [];
        });
      // The mapping can name a source that is no longer in the style's list, hence the general
      // name.
      const name = style.sources.find(({ id }) => id === sourceId)?.name ?? "Deck";
      return element(
        "section",
        "pvs-st-map-deck",
        element("h3", "", name),
        element("div", "pvs-st-map-grid", ...tiles),
      );
    });
  });
  return tabElement("", map);
}

function mappingTile(style: Style, mapping: SlideMapping, { slide, theme }: SlideLibraryEntry): HTMLElement {
  const { slideNo, kind, kindConfidence, templateId, components } = mapping;
  const boxes = element("div", "pvs-st-map-boxes", ...components.map(componentBox));
  const chip = element("span", "pvs-st-map-kind", slideKindName(kind));
  chip.classList.toggle("is-low", kindConfidence < LOW_KIND_CONFIDENCE);
  chip.title = percentText(kindConfidence);
  const template = style.slideTemplates.find(({ id }) => id === templateId)?.name ?? "";
  const tile = element(
    "figure",
    "pvs-st-map-tile",
    element("div", "pvs-st-map-art", slidePicture(slide, theme, slideNo), boxes),
    element(
      "figcaption",
      "pvs-st-map-cap",
      element("b", "", String(slideNo)),
      chip,
      element("span", "pvs-st-map-tpl", template),
    ),
  );
  tile.dataset.slide = String(slideNo);
  return tile;
}

/**
 * Positions are percentages of the slide's size, so the boxes fit the picture at whatever size it
 * is drawn. An `x` of a quarter of SLIDE_WIDTH gives a `left` of 25%.
 */
function componentBox({ kind, frame: { x, y, w, h } }: SlideMapping["components"][number]): HTMLElement {
  const share = (length: number, whole: number) => `${(length / whole) * 100}%`;
  const box = element("span", "pvs-st-map-box");
  Object.assign(box.style, {
    left: share(x, SLIDE_WIDTH),
    top: share(y, SLIDE_HEIGHT),
    width: share(w, SLIDE_WIDTH),
    height: share(h, SLIDE_HEIGHT),
  });
  box.dataset.kind = kind.replaceAll("-", " ");
  return box;
}
