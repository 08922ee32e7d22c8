// Home covers the whole Studio: a sidebar, and one page at a time in the main area. A page is built when it is
// entered, and its subscriptions end with the signal of that visit.
import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import type { StylesPage } from "../../learning/stylePage/stylesPage";
import { element } from "../../ui/element";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";
import { createAccountPage } from "./accountPage";
import type { HomeHost, HomePage, StyleLearning } from "./homeHost";
import { createHomePage, type HomePageView } from "./homePage";
import { injectHomeStyles } from "./homeStyles";
import { onDemand } from "./onDemand";
import { createSettingsPage } from "./settingsPage";
import { createSidebar } from "./sidebar";

/** The deck's card flies to its place from the screen rectangle `from`. */
export interface FlyIn {
  deckId: string;
  from: DOMRect;
}

export interface HomeHandle {
  /** `styleId` opens that style on the Styles page. */
  open(page?: HomePage, styleId?: string, fly?: FlyIn): void;
  close(): void;
  /** Also true while Home fades out. */
  isOpen(): boolean;
  dispose(): void;
}

const FADE_OUT_MS = 220;

export function mountHome(host: HomeHost): HomeHandle {
  injectHomeStyles();
  const end = new AbortController();
  /** What was typed on the Home page, kept between visits. */
  const typed = { search: "" };
  let page: HomePage = "home";
  let visit = new AbortController();
  let homePage: HomePageView | undefined;
  let stylesPage: StylesPage | undefined;
  let hideTimer: ReturnType<typeof setTimeout> | undefined;
  let isFirstRunChecked = false;

  const reportLoadFailure = (error: unknown) => {
    console.error("[studio] a page of Home could not be loaded", error);
    host.toast("That page could not be loaded");
  };
  const learning = host.loadLearning && onDemand(host.loadLearning, reportLoadFailure);
  const loadLibrary = async () => (await import("./libraryPage")).mountLibraryPage(host.library, end.signal);
  const library = onDemand(loadLibrary, reportLoadFailure);

  const main = element("main", "pvs-hm-main");
  const overlay = element("div", "pvs-hm");
  overlay.hidden = true;
  const sidebar = createSidebar(overlay, {
    hasLearning: learning !== undefined,
    onNavigate: (target) => (target === "setup" ? runSetup() : navigate(target)),
    signal: end.signal,
  });
  overlay.append(sidebar.el, main);
  host.root.append(overlay);

  function navigate(target: HomePage, styleId?: string) {
    if (page === "styles" && target !== "styles") stylesPage?.leave();
    page = target;
    endVisit();
    sidebar.show(page);
    main.classList.toggle("pvs-hm-page", page === "settings" || page === "account");
    main.scrollTop = 0;
    showPage(visit.signal, styleId);
  }

  function endVisit() {
    visit.abort();
    visit = new AbortController();
    homePage = undefined;
    main.replaceChildren();
  }

  function showPage(signal: AbortSignal, styleId?: string) {
    switch (page) {
      case "home":
        return showHomePage(signal);
      case "library":
        return library.use(signal, ({ el, show }) => {
          main.append(el);
          show();
        });
      case "styles":
        return learning?.use(signal, ({ mountStylesPage }) => {
          stylesPage ??= mountStylesPage(host.styles);
          main.append(stylesPage.el);
          void stylesPage.show(styleId);
        });
      case "setup":
        return learning?.use(signal, (loaded) => showSetup(loaded, signal));
      case "agent":
        return showAgentSetup(signal);
      case "settings":
        return main.append(createSettingsPage(learning && { openProfile: host.openProfile, runSetup }));
      case "account":
        return main.append(createAccountPage(signal));
    }
  }

  function showHomePage(signal: AbortSignal) {
    const isPaused = () => learning?.loaded?.isStyleAnalysisActive() ?? false;
    const view = createHomePage(host, { typed, isPaused, signal });
    homePage = view;
    main.append(view.el);
    view.focus();
    const showBanner = () =>
      learning?.use(signal, ({ mountSetupBanner }) => {
        const banner = mountSetupBanner(runSetup);
        view.welcome.append(banner.el);
        signal.addEventListener("abort", () => banner.dispose());
      });
    // A late banner pushes the cards down, also one that is flying in: only the first visit waits for the paint.
    if (learning?.loaded) showBanner();
    else afterPaint(signal, showBanner);
  }

  function showSetup({ mountOnboarding }: StyleLearning, signal: AbortSignal) {
    const wizard = mountOnboarding(main, {
      toast: (message) => host.toast(message),
      buildFromSite: host.styles.buildFromSite,
      buildDeck: () => host.buildDeck(),
      newDeckInStyle: host.styles.newDeck,
      exit: () => navigate("home"),
    });
    signal.addEventListener("abort", () => wizard.dispose());
  }

  function showAgentSetup(signal: AbortSignal) {
    const container = element("div");
    main.append(element("div", "pvs-hm-panel pvs-hm-agent", element("h1", "", "Agent setup"), container));
    const panel = host.relaySetup()?.(container);
    if (panel) signal.addEventListener("abort", () => panel.dispose());
    else container.append(element("div", "pvs-hm-none", "Agent setup is not available in this build"));
  }

  function runSetup() {
    learning?.use(visit.signal, ({ reopenOnboarding }) => {
      reopenOnboarding();
      navigate("setup");
    });
  }

  /** Opens Setup for a new user, unless they have opened another page in the meantime. */
  async function checkFirstRun({ isOnboardingSettled }: StyleLearning, signal: AbortSignal) {
    try {
      await ensureActiveStyle();
      const companyNames = (await styleStore().all()).map(({ company }) => company.name);
      if (!signal.aborted && !overlay.inert && !isOnboardingSettled(companyNames)) navigate("setup");
    } catch (error) {
      console.warn("[studio] the styles can't be read:", error);
    }
  }

  function setLeaving(isLeaving: boolean) {
    clearTimeout(hideTimer);
    overlay.classList.toggle("is-leaving", isLeaving);
    overlay.inert = isLeaving;
  }

  function hide() {
    setLeaving(false);
    overlay.hidden = true;
    endVisit();
  }

  return {
    open(target = "home", styleId, fly) {
      // Most saves are in the list at once; one with new pictures takes a moment.
      void host.flush().then(() => homePage?.decks.refresh());
      setLeaving(false);
      // Without a deck to fade from, as at the start, the editor must not show through.
      if (overlay.hidden) overlay.classList.toggle("is-opaque", !fly);
      overlay.hidden = false;
      navigate(target, styleId);
      if (fly && !prefersReducedMotion()) homePage?.decks.flyIn(fly.deckId, fly.from);
      if (target !== "home" || fly || isFirstRunChecked) return;
      isFirstRunChecked = true;
      const { signal } = visit;
      afterPaint(signal, () => learning?.use(signal, (loaded) => void checkFirstRun(loaded, signal)));
    },
    close() {
      if (overlay.hidden) return;
      if (page === "styles") stylesPage?.leave();
      if (prefersReducedMotion()) return hide();
      setLeaving(true);
      hideTimer = setTimeout(hide, FADE_OUT_MS);
    },
    isOpen: () => !overlay.hidden,
    dispose() {
      if (!overlay.hidden && page === "styles") stylesPage?.leave();
      hide();
      end.abort();
      overlay.remove();
    },
  };
}

function afterPaint(signal: AbortSignal, run: () => void): void {
  requestAnimationFrame(() => setTimeout(() => !signal.aborted && run()));
}
