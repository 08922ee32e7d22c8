// A click on a mark of a custom chart starts a question about it. The chart's compiler describes each mark in its
// `aria-label`, as "Region: North; Sales: 120".

import { isNumericCell } from "../kernel/model/chartModel";

/** Most marks are labelled "… mark". Bars, points and circles have only their name, inside a container. */
const CUSTOM_MARK =
  '.pv-custom :is([aria-roledescription$="mark"], [aria-roledescription$="mark container"] > :not(g))[aria-label]';

export function watchCustomMarkClicks(
  drawing: Element,
  onDraft: (draft: string) => void,
  signal: AbortSignal,
) {
  drawing.addEventListener(
    "click",
    ({ target }) => {
      const label = target instanceof Element && target.closest(CUSTOM_MARK)?.getAttribute("aria-label");
      const draft = label && markDraftText(label);
      if (draft) onDraft(draft);
    },
    { signal },
  );
}

/** Ends with a colon and a space, after which the user types on. */
export function markDraftText(label: string): string | undefined {
  const texts: string[] = [];
  const figures: string[] = [];
  for (const entry of label.split("; ")) {
    const colon = entry.indexOf(": ");
    const value = colon > 0 ? entry.slice(colon + 2).trim() : "";
    if (isNumericCell(value)) figures.push(`${entry.slice(0, colon)} ${value}`);
    else if (value) texts.push(value);
  }
  const subject = texts.join(" / ") || figures.shift();
  return subject && `About ${subject}${figures.length > 0 ? ` (${figures.join(", ")})` : ""}: `;
}
