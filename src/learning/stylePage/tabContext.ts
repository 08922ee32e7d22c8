import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import type { ToastAction } from "../../ui/messages/toast";

export const STYLE_TABS = [
  { id: "overview", label: "Overview" },
  { id: "sources", label: "Sources & analysis" },
  { id: "mapping", label: "Mapping" },
  { id: "slides", label: "Slide templates" },
  { id: "decks", label: "Deck templates" },
  { id: "writing", label: "Writing" },
  { id: "theme", label: "Theme & elements" },
] as const;

export type StyleTabId = (typeof STYLE_TABS)[number]["id"];

/** The data that a style's page provides to each of its tabs. */
export interface StyleTabContext {
  /** Tabs change it in place, then call `save`. */
  style: Style;
  /** The page's root element. */
  host: HTMLElement;
  save(): void;
  /** Builds the shown tab anew. */
  refresh(): void;
  toast(message: string, action?: ToastAction): void;
  useTemplate(template: SlideTemplate): void;
}

let shownTab: StyleTabId = "overview";

/** The same for every style, so that the tab stays when the user opens another one. */
export function currentStyleTab(): StyleTabId {
  return shownTab;
}

export function setStyleTab(id: StyleTabId): void {
  shownTab = id;
}
