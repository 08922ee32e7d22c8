/*
 * Runs a search box over the icon index and draws the matches. The index is loaded once, before
 * the listener is attached; each input then searches it, looks up at most 60 icons together and
 * replaces the whole result list.
 */
import { type IconIndexEntry, parseIconId } from "../../src/slides/icons/iconIds";
import {
  findIcon,
  iconRenderOptions,
  iconSvgMarkup,
  loadIconIndex,
} from "../../src/slides/icons/iconLibrary";
import { searchIconIndex } from "../../src/slides/icons/iconSearch";

/** The icons for slides, found by words. */
export async function show(host: HTMLElement): Promise<void> {
  host.innerHTML = `<style>
    input { font: inherit; padding: 8px 14px; width: 320px; border: 1px solid #ccc; border-radius: 18px; }
    .found { display: grid; grid-template-columns: repeat(auto-fill, 104px); gap: 20px 12px; margin-top: 24px; }
    figure { margin: 0; text-align: center; font-size: 11px; color: #666; }
    figure svg { height: 40px; max-width: 56px; color: #1f2937; }
  </style><input type="search" value="chart" aria-label="Search icons"><div class="found"></div>`;
  const input = host.querySelector("input")!;
  const found = host.querySelector<HTMLElement>(".found")!;
  const index = await loadIconIndex();
  const update = async () => {
    const figures = await Promise.all(searchIconIndex(index, input.value, { limit: 60 }).map(figure));
    found.innerHTML = figures.join("");
  };
  input.addEventListener("input", update);
  // Draws the results for the word already in the box, before anything is typed.
  await update();
}

/**
 * `map` passes the position as the second argument, and it decides the style: odd positions ask
 * for filled and even ones leave the style unset, so one search shows both.
 */
async function figure(entry: IconIndexEntry, position: number): Promise<string> {
  const { library, name } = parseIconId(entry.i)!;
  const record = (await findIcon(library, name))!;
  const element = { color: record.h ?? "", iconStyle: position % 2 ? ("filled" as const) : undefined };
  return `<figure>${iconSvgMarkup(record, iconRenderOptions(library, element))}<br>${entry.d}</figure>`;
}
