// Home's Styles page: the list of styles, or one style's own page (`styleDetail`) with a module for each of its tabs.
// A page edits a `StyleDraft`, never the store's own record.

import { plainCopy } from "../../base/plainCopy";
import { slideLibrary } from "../../composition/library/slideLibrary";
import type { ProfileBuilder } from "../../deck/profile";
import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import { newStyle } from "../../deck/style/newStyle";
import { styleName } from "../../deck/style/styleName";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { element } from "../../ui/element";
import type { ToastAction } from "../../ui/messages/toast";
import { duplicateStyle } from "../editing/duplicateStyle";
import { StyleDraft } from "../editing/styleDraft";
import { morph } from "./heroTransition";
import { mountStyleDetail, type StyleActions } from "./styleDetail";
import { createStyleList } from "./styleList";
import { injectStylePageStyles } from "./stylePageStyles";
import { setStyleTab } from "./tabContext";

export interface StylesPage {
  el: HTMLElement;
  /** Shows the list, or the style with this id. */
  show(styleId?: string): Promise<void>;
  /** Saves the style that is open. */
  leave(): void;
}

export interface StylesPageHost {
  toast(message: string, action?: ToastAction): void;
  /** Whether the open deck already looks as the style says. */
  isDeckInStyle(style: Style): boolean;
  applyToDeck(style: Style): void;
  newDeck(style: Style): void;
  useTemplate(template: SlideTemplate): void;
  buildFromSite(): ProfileBuilder | null;
}

/**
 * Returns an empty element that `show` fills with either the list or one style's page. Home's
 * other parts are reached through `host` alone.
 */
export function mountStylesPage(host: StylesPageHost): StylesPage {
  injectStylePageStyles();
  const store = styleStore();
  const el = element("div", "pvs-hm-panel pvs-hm-panel--wide pvs-st");
  /** Kept after their page was left, since an analysis that was started there still updates the draft. */
  const drafts = new Map<string, StyleDraft>();
  // A snapshot of the store, oldest first, which `reload` replaces. `listed` searches it, so a
  // style just stored can't be opened until the next `reload`.
  let styles: Style[] = [];
  let openPage: { styleId: string; hero: HTMLElement } | undefined;

  const listed = (id: string) => styles.find((style) => style.id === id);
  const flush = () => Promise.all([...drafts.values()].map((draft) => draft.flush()));

  const actions: StyleActions = {
    isActive: (id) => store.activeId() === id,
    isDeckInStyle: host.isDeckInStyle,
    setDefault(id) {
      if (!listed(id)) return;
      store.setActive(id);
      host.toast("Default style set");
    },
    duplicate: (id) => withSaved(id, async (style) => add(await duplicateStyle(style, slideLibrary()))),
    remove,
    newDeck: (id) => withSaved(id, host.newDeck),
    applyToDeck: (id) => withSaved(id, host.applyToDeck),
  };
  const list = createStyleList({
    ...actions,
    open,
    // With two styles present the new one is called "Style 3".
    create: () => add(newStyle({ name: `Style ${styles.length + 1}` }), { isRenaming: true }),
  });

  async function reload() {
    // Gives 1, 0 or -1; styles with equal dates keep the order in which the store returned them.
    styles = (await store.all()).toSorted(
      (a, b) => Number(a.createdAt > b.createdAt) - Number(a.createdAt < b.createdAt),
    );
  }

  // Saves the drafts before reading the record, so a copy or a deck gets the latest edits. If the
  // style is gone by then, nothing happens.
  async function withSaved(id: string, use: (style: Style) => void | Promise<void>) {
    await flush();
    const style = await store.get(id);
    if (style) await use(style);
  }

  async function add(style: Style, { isRenaming = false } = {}) {
    await store.put(style);
    await reload();
    open(style.id, { isRenaming });
  }

  async function remove(id: string) {
    if (!listed(id)) return;
    if (styles.length === 1) return host.toast("Keep at least one style");
    // Closed before the record is read, so that undo gets the last edits, and dropped so that a
    // restored style starts with a new draft.
    await drafts.get(id)?.close();
    drafts.delete(id);
    const removed = await store.get(id);
    if (!removed) return;
    const wasDefault = actions.isActive(id);
    await store.remove(id);
    await reload();
    // The list is sorted by now, so the oldest remaining style becomes the default.
    if (wasDefault) store.setActive(styles.at(0)?.id ?? null);
    if (openPage?.styleId === id) await back();
    async function restore(style: Style) {
      // The id and creation date are unchanged, so the style returns to its former place. Nothing
      // is redrawn here; that is left to `followStore`.
      await store.put(plainCopy(style));
      if (wasDefault) store.setActive(id);
    }
    host.toast(`Deleted ${styleName(removed)}`, { label: "Undo", run: () => void restore(removed) });
  }

  function open(id: string, { from, isRenaming = false }: { from?: HTMLElement; isRenaming?: boolean } = {}) {
    const style = listed(id);
    if (style) morph(from, () => showStyle(style, isRenaming));
  }

  function showStyle(style: Style, isRenaming: boolean): HTMLElement {
    // An existing draft wins over `style`, since it may hold newer changes, and a second draft of
    // the same style could overwrite them.
    const draft = drafts.get(style.id) ?? new StyleDraft(store, style);
    drafts.set(style.id, draft);
    const { toast, useTemplate } = host;
    const page = mountStyleDetail({
      draft,
      actions,
      toast,
      useTemplate,
      buildFromSite: host.buildFromSite(),
      back,
    });
    openPage = { styleId: style.id, hero: page.hero };
    replaceView(page.el);
    if (isRenaming) page.startRenaming();
    return page.hero;
  }

  async function back() {
    // Kept before waiting, as `showList` clears `openPage` and the transition still needs the old
    // hero and the id of its card.
    const left = openPage;
    await flush();
    await reload();
    morph(left?.hero, () => {
      showList();
      return left && list.pictureOf(left.styleId);
    });
  }

  function showList() {
    openPage = undefined;
    list.draw(styles, { isEntering: true });
    replaceView(list.el);
  }

  function replaceView(view: HTMLElement) {
    el.replaceChildren(view);
    el.parentElement?.scrollTo(0, 0);
  }

  async function followStore() {
    await reload();
    // An open style page is left alone, so a save from its draft doesn't replace the view being
    // edited.
    if (!openPage && el.isConnected) list.draw(styles);
  }

  store.subscribe(() => void followStore());
  // `pagehide` also covers cases where browsers skip `beforeunload`, as when a phone discards a
  // tab. The save is started but can't be awaited here.
  for (const type of ["beforeunload", "pagehide"]) window.addEventListener(type, () => void flush());

  return {
    el,
    async show(styleId) {
      // Clears the old view first, so it can't be used during the waits below.
      el.replaceChildren();
      await flush();
      await ensureActiveStyle();
      await reload();
      const style = styleId === undefined ? undefined : listed(styleId);
      // An id that isn't in the store leads to the list as well.
      if (!style) return showList();
      // Set before the page is built, which happens in the next line. `open` leaves the tab as it
      // is.
      setStyleTab("overview");
      showStyle(style, false);
    },
    leave: () => void flush(),
  };
}
