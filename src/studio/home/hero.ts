/*
 * Builds the top of the Home page: a drawing, a question that types itself, and the composer it is
 * handed. The word in the question comes from an index in storage that moves on with each call.
 * The title stacks a complete, invisible layer and a growing one, both filled by the same
 * function, and a timer drives the growth until the text is complete or the signal is aborted.
 */
import { readStored, writeStored } from "../../platform/storedValue";
import { element } from "../../ui/element";
import { prefersReducedMotion } from "../../ui/popups/popupMotion";

const HERO_WORDS = ["deck", "chart", "board update", "pitch"];
const WORD_KEY = "pvs:home:word";
const CHARACTER_MS = 38;
const CARET_LINGER_MS = 600;

const DRAWING = `<svg class="pvs-hm-art" viewBox="0 0 72 72" aria-hidden="true">
  <rect class="pvs-hm-bar" x="16" y="42" width="9" height="16" rx="2"/>
  <rect class="pvs-hm-bar" x="31" y="30" width="9" height="28" rx="2"/>
  <rect class="pvs-hm-bar" x="46" y="16" width="9" height="42" rx="2"/>
  <path class="pvs-hm-baseline" d="M10 58H62" pathLength="1"/>
  <g class="pvs-hm-pen">
    <path class="pvs-hm-pen-barrel" d="M9 -14L22 -27L27 -22L14 -9Z"/>
    <path class="pvs-hm-pen-tip" d="M0 0L3 -8L9 -14L14 -9L8 -3Z"/>
  </g>
</svg>`;

/** The drawing and the self-typing question above the composer. Each call uses the next word. */
export function createHero(composer: HTMLElement, signal: AbortSignal): HTMLElement {
  const hero = element("div", "pvs-hm-hero");
  hero.innerHTML = DRAWING;
  hero.append(typingTitle(["What should your next ", nextHeroWord(), " show?"], signal), composer);
  return hero;
}

function nextHeroWord(): string {
  const last = Number.parseInt(readStored(WORD_KEY) ?? "", 10);
  // A missing or unreadable entry parses to NaN, which fails the comparison and starts at 0. After
  // index 3 comes (3 + 1) % 4 = 0.
  const index = last >= 0 ? (last + 1) % HERO_WORDS.length : 0;
  // If the index can't be stored, the first word is used.
  return HERO_WORDS[writeStored(WORD_KEY, String(index)) ? index : 0];
}

type TitleParts = readonly [before: string, word: string, after: string];

/** The text is typed over an invisible copy of itself, which reserves its width. */
function typingTitle(parts: TitleParts, signal: AbortSignal): HTMLElement {
  const text = parts.join("");
  const ghost = titleLayer("pvs-hm-type-ghost");
  showCharacters(ghost, parts, text.length);
  const title = element("h1", "pvs-hm-title", ghost);
  // Both layers are hidden from assistive technology, so the label is what gets read, once and
  // complete.
  title.ariaLabel = text;
  // With reduced motion the full layer is simply made visible, and no timer starts.
  if (prefersReducedMotion()) {
    ghost.classList.add("is-shown");
    return title;
  }

  const typed = title.appendChild(titleLayer("pvs-hm-type is-typing"));
  let count = 0;
  // "What should your next deck show?" has 32 characters, so it takes about 1.2 seconds at 38 ms
  // each.
  const typing = setInterval(() => {
    showCharacters(typed, parts, ++count);
    if (count < text.length) return;
    clearInterval(typing);
    setTimeout(() => typed.classList.add("is-done"), CARET_LINGER_MS);
  }, CHARACTER_MS);
  signal.addEventListener("abort", () => clearInterval(typing));
  return title;
}

function titleLayer(className: string): HTMLElement {
  const layer = element("span", className);
  layer.ariaHidden = "true";
  return layer;
}

function showCharacters(layer: HTMLElement, [before, word, after]: TitleParts, count: number): void {
  // Cuts a part to what `count` has reached, given where the part starts. With "deck" and a count
  // of 24, the 22 characters before it are complete, the word shows "de" and the rest is empty.
  // Without the `max`, a negative end would make `slice` count from the back.
  const shown = (part: string, start: number) => part.slice(0, Math.max(0, count - start));
  const highlighted = element("span", "pvs-hm-word", shown(word, before.length));
  layer.replaceChildren(shown(before, 0), highlighted, shown(after, before.length + word.length));
}
