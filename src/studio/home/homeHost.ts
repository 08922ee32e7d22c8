// The functions that Home needs from the Studio, and from style learning, which is loaded after Home is visible.
import type { SlideLibraryEntry } from "../../composition/library/libraryEntry";
import type { DeckTemplate, Style } from "../../deck/style/styleSchema";
import type { OnboardingHost } from "../../learning/onboarding/wizardApi";
import type { StylesPage, StylesPageHost } from "../../learning/stylePage/stylesPage";
import type { ToastAction } from "../../ui/messages/toast";
import type { RelaySetupMount } from "../shell/studioApi";

export type HomePage = "home" | "library" | "styles" | "setup" | "agent" | "settings" | "account";

/** Home never touches the open deck itself: every such action is the host's. */
export interface HomeHost {
  root: HTMLElement;
  newBlank(): void;
  buildDeck(brief?: string): void;
  fromDeckTemplate(style: Style, template: DeckTemplate): void;
  /** `from` is the screen rectangle of the card's thumbnail, which the slide grows out of. */
  open(deckId: string, from: DOMRect): void;
  rename(deckId: string, title: string): Promise<void>;
  onDeleted(deckId: string): void;
  /** Writes the open deck to storage. */
  flush(): Promise<void>;
  openProfile(): void;
  library: LibraryPageHost;
  styles: StylesPageHost;
  relaySetup(): RelaySetupMount | null;
  toast(message: string, action?: ToastAction): void;
  /** Without it Home offers neither Styles nor Setup. */
  loadLearning?: () => Promise<StyleLearning>;
}

export interface LibraryPageHost {
  flush(): Promise<void>;
  toast(message: string): void;
  /** Gives the current slide the entry's layout. */
  useInCurrentDeck(entry: SlideLibraryEntry): void;
}

/** The pages and the state of style learning. */
export interface StyleLearning {
  /** Called once; the page keeps its state between visits. */
  mountStylesPage(host: StylesPageHost): StylesPage;
  mountOnboarding(container: HTMLElement, host: OnboardingHost): { dispose(): void };
  mountSetupBanner(openSetup: () => void): { el: HTMLElement; dispose(): void };
  /** Resets an onboarding that is done or skipped; one in progress continues. */
  reopenOnboarding(): void;
  /** Whether a start may stay on the Home page, given the company names of all styles. */
  isOnboardingSettled(companyNames: string[]): boolean;
  isStyleAnalysisActive(): boolean;
}
