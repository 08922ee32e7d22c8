// A picture of the slide that the next start opens with. The window shows it while the Studio's scripts still load:
// desktop/pages/firstPicture.js.

import { slideNumber, visibleSlides } from "../../deck/model/slideReads";
import { lastDeckId } from "../../deck/storage/deckStorage";
import { onSessionChange } from "../../platform/session/session";
import { currentSession } from "../../platform/session/storedSession";
import { renderSlide, whenSlideReady } from "../../slides/render/slideRenderer";
import type { StudioApi } from "../shell/studioApi";

const KEY = "pvs:first-picture";
/** Drawing the slide takes some milliseconds, which nobody misses in a pause. */
const PAUSE_MS = 2000;
/** A slide full of photos would take longer to read than the Studio to start. */
const LONGEST_PICTURE = 1_500_000;

/** To be called when the Studio has just been drawn: a later start places its slide in the same way. */
export function keepFirstPicture(root: HTMLElement, studio: StudioApi): void {
  const size = `${innerWidth} × ${innerHeight}`;
  const [before, after] = surroundings(root.querySelector(".pvs-surface"), root);
  let timer: ReturnType<typeof setTimeout> | undefined;

  async function draw() {
    const { deck } = studio.store;
    const slide = visibleSlides(deck)[0];
    if (!slide || lastDeckId() !== deck.id) return;
    const node = renderSlide(slide, deck.theme, { mode: "edit", page: slideNumber(deck, slide) });
    await whenSlideReady(node);
    if (deck !== studio.store.deck || !currentSession()) return;
    const sheets = [...document.querySelectorAll("head style")].map(({ textContent }) => textContent);
    const html = `<style>${sheets.join("\n")}</style>${before}${node.outerHTML}${after}`;
    if (html.length < LONGEST_PICTURE) keep(JSON.stringify({ size, html }));
  }

  const drawSoon = () => {
    clearTimeout(timer);
    timer = setTimeout(() => void draw(), PAUSE_MS);
  };
  /** An old picture would show for a moment what the deck no longer is. */
  const changed = () => {
    keep(null);
    drawSoon();
  };
  let stop = studio.store.subscribe(changed);
  studio.onStoreChange((store) => {
    stop();
    stop = store.subscribe(changed);
    changed();
  });
  onSessionChange(() => currentSession() ?? keep(null));
  drawSoon();
}

function keep(picture: string | null): void {
  try {
    if (picture === null) localStorage.removeItem(KEY);
    else localStorage.setItem(KEY, picture);
  } catch {
    // Without room for it, the next start shows the slide a moment later.
  }
}

/** The tags of the elements around one, from the root on, with nothing beside it. */
function surroundings(inner: Element | null, root: HTMLElement): [before: string, after: string] {
  let [before, after] = ["", ""];
  for (let node = inner; node; node = node === root ? null : node.parentElement) {
    const shell = node.cloneNode(false) as HTMLElement;
    shell.removeAttribute("id");
    shell.inert = true;
    before = shell.outerHTML.replace(/<\/\w+>$/, "") + before;
    after += `</${shell.localName}>`;
  }
  return [before, after];
}
