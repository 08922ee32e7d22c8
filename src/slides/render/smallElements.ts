import { isImageReference } from "../../deck/model/imageReference";
import type { IconElement, ImageElement, PlaceholderElement } from "../../deck/model/schemas";
import { shownAddress } from "../../deck/storage/pictureAddresses";
import { parseIconId } from "../icons/iconIds";
import { findIcon, iconRenderOptions, iconSvgMarkup } from "../icons/iconLibrary";

/** Settles when the icon is drawn. One that can't be found or loaded leaves its box empty. */
export async function renderIconElement(node: HTMLElement, icon: IconElement): Promise<void> {
  const box = appendBox(node, "pvr-icon");
  const id = parseIconId(icon.iconId);
  if (!id) return;
  try {
    const record = await findIcon(id.library, id.name);
    if (record) box.innerHTML = iconSvgMarkup(record, iconRenderOptions(id.library, icon));
  } catch (error) {
    console.warn("[slides] icon not drawn", icon.iconId, error);
  }
}

export function renderImageElement({ src, fit, name }: ImageElement): HTMLElement {
  const box = document.createElement("div");
  box.className = "pvr-image";
  if (isImageReference(src)) {
    box.classList.add("is-missing");
    return box;
  }
  const image = document.createElement("img");
  image.alt = name ?? "";
  image.draggable = false;
  image.style.objectFit = fit;
  image.src = shownAddress(src);
  box.append(image);
  return box;
}

/** The box of something still to come, with its label where there is room and notes on what it will show. */
export function renderPlaceholderElement(placeholder: PlaceholderElement): HTMLElement {
  const { tone, label, notes } = placeholder;
  const box = document.createElement("div");
  box.className = `pvr-ph tone-${tone}`;
  box.classList.toggle("has-notes", notes.length > 0);
  if (hasRoomForLabel(placeholder)) appendBox(box, "pvr-ph-label").textContent = label;
  if (notes.length > 0) {
    const list = document.createElement("ul");
    for (const note of notes) {
      const item = document.createElement("li");
      item.textContent = note;
      list.append(item);
    }
    box.append(list);
  }
  return box;
}

export function hasRoomForLabel({ label, w, h }: PlaceholderElement): boolean {
  const longestWord = Math.max(...label.split(/\s+/).map((word) => word.length));
  return (w >= 7 * label.length + 8 && h >= 16) || (h >= 48 && w >= 7 * longestWord + 24);
}

function appendBox(parent: HTMLElement, className: string): HTMLElement {
  const box = document.createElement("div");
  box.className = className;
  parent.append(box);
  return box;
}
