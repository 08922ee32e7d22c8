import type { SlideLibraryEntry } from "../../../composition/library/libraryEntry";
import { slideLibrary } from "../../../composition/library/slideLibrary";
import type { SlideTemplate, Style } from "../../../deck/style/styleSchema";
import { element } from "../../../ui/element";
import type { StyleTabContext } from "../tabContext";

export function tabElement(extraClass: string, ...content: HTMLElement[]): HTMLElement {
  return element("div", `pvs-st-tab ${extraClass}`.trim(), ...content);
}

/** Without a heading when that is empty. */
export function card(heading: string, ...content: HTMLElement[]): HTMLElement {
  return element("section", "pvs-st-card", ...(heading ? [element("h3", "", heading)] : []), ...content);
}

export function emptyNote(text: string): HTMLElement {
  return element("p", "pvs-st-empty", text);
}

export function templateName({ name }: SlideTemplate): string {
  return name || "Untitled template";
}

/** Returns a listener that writes its value into a field of the style and saves. */
export function writeTo<Target, Key extends keyof Target>(
  { save }: { save(): void },
  target: Target,
  key: Key,
): (value: Target[Key]) => void {
  return (value) => {
    target[key] = value;
    save();
  };
}

/** Removes the item from its list, and offers to restore it in its place. Returns false if it was removed already. */
export function deleteWithUndo<Item extends { id: string }>(
  { style, save, refresh, toast }: StyleTabContext,
  listOf: (style: Style) => Item[],
  id: string,
  message: string,
): boolean {
  const index = listOf(style).findIndex((item) => item.id === id);
  if (index < 0) return false;
  const removed = listOf(style).splice(index, 1);
  save();
  refresh();
  function undo() {
    // An analysis may have brought it back by now.
    if (!listOf(style).some((item) => item.id === id)) listOf(style).splice(index, 0, ...removed);
    save();
    refresh();
  }
  toast(message, { label: "Undo", run: undo });
  return true;
}

/** Fills the container once the slide library is read. */
export function fillFromLibrary(
  container: HTMLElement,
  content: (entries: readonly SlideLibraryEntry[]) => HTMLElement[],
): HTMLElement {
  slideLibrary()
    .list()
    .then((entries) => container.append(...content(entries)))
    .catch((error) => {
      console.warn("[styles] the slide library can't be read:", error);
      container.append(emptyNote("Library unavailable"));
    });
  return container;
}
