import { isRecord } from "../../base/fieldsOf";
import { formatIssues } from "./formatIssues";
import { newOutlineSlide, newStorylineSlide, relaidStorylineSlide } from "./planningSlides";
import {
  type Deck,
  deckSchema,
  legacyOutlineSchema,
  type Slide,
  type Sticker,
  type StickerReply,
  themeSchema,
} from "./schemas";
import { isStorylineSlide } from "./slideReads";

/**
 * A stored or received deck, checked and brought up to date. The value given stays as it is; fields that no
 * schema declares are dropped. Throws when it isn't a deck.
 */
export function parseDeck(value: unknown): Deck {
  const checked = deckSchema.safeParse(withOutlineAsSlides(value));
  if (!checked.success) throw new Error(`Invalid deck: ${formatIssues(checked.error.issues)}`);
  const deck = checked.data;
  const slides = deck.slides.map(withNestedReplies);
  const planning = deck.mode === "flow" && isPlanning(deck.phase);
  if (planning && !slides.some(isStorylineSlide)) {
    slides.unshift(newStorylineSlide(deck.theme, {}, deck.brief));
  }
  return { ...deck, slides: slides.map(relaidStorylineSlide) };
}

/** Early decks kept their outline beside the slides; its items become slides or give theirs what they lack. */
function withOutlineAsSlides(value: unknown): unknown {
  if (!isRecord(value) || !("outline" in value)) return value;
  const { outline: storedOutline, ...deck } = value;
  const outline = legacyOutlineSchema.safeParse(storedOutline);
  const theme = themeSchema.safeParse(deck.theme);
  if (!outline.success || !theme.success || !Array.isArray(deck.slides)) return deck;
  const slides: unknown[] = [...deck.slides];
  for (const [i, { note, ...item }] of outline.data.entries()) {
    const slide = slides[i];
    if (isPlanning(deck.phase) && !hasElements(slide)) {
      const planned = newOutlineSlide({ ...item, notes: note }, theme.data);
      slides[i] = isRecord(slide) ? { ...planned, id: slide.id, stickers: slide.stickers ?? [] } : planned;
    } else if (isRecord(slide)) {
      slides[i] = {
        ...slide,
        section: slide.section ?? item.section,
        archetype: slide.archetype ?? item.archetype,
      };
    }
  }
  return { ...deck, slides };
}

/**
 * In old decks, an agent's reply was a sticker of its own: resolved, and pinned 28 to the right of the one it answers.
 */
function withNestedReplies(slide: Slide): Slide {
  if (!slide.stickers.some(isOldReply)) return slide;
  const replies = new Map<Sticker, StickerReply[]>();
  const stickers = slide.stickers.filter((sticker) => {
    if (!isOldReply(sticker)) return true;
    const parent = slide.stickers.find(
      (other) =>
        !isOldReply(other) &&
        other.y === sticker.y &&
        other.x === sticker.x - 28 &&
        other.anchorId === sticker.anchorId,
    );
    if (!parent) return true;
    const { id, text, createdAt } = sticker;
    replies.set(parent, [...(replies.get(parent) ?? []), { id, author: "ai", text, createdAt }]);
    return false;
  });
  return {
    ...slide,
    stickers: stickers.map((sticker) => {
      const added = replies.get(sticker);
      return added ? { ...sticker, replies: [...(sticker.replies ?? []), ...added] } : sticker;
    }),
  };
}

function isOldReply(sticker: Sticker): boolean {
  return sticker.author === "ai" && sticker.resolved && !sticker.include;
}

function isPlanning(phase: unknown): boolean {
  return phase === "storyline" || phase === "outline";
}

function hasElements(slide: unknown): boolean {
  return isRecord(slide) && Array.isArray(slide.elements) && slide.elements.length > 0;
}
