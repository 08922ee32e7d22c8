import { deckCloud, onDecksChanged } from "../../deck/storage/deckStorage";

/** A connection that is back sooner is not worth a word. */
const PATIENCE_MS = 3000;

/** Calls back when decks can't be kept in step with the web service, and when they can again. Returns how to stop. */
export function watchOutOfStep(listener: (isOutOfStep: boolean) => void): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const follow = () => {
    clearTimeout(timer);
    const cloud = deckCloud();
    if (cloud?.status() === "offline" || cloud?.unsent() === "refused")
      timer = setTimeout(listener, PATIENCE_MS, true);
    else listener(false);
  };
  const unsubscribe = onDecksChanged((id) => id === "" && follow());
  follow();
  return () => {
    clearTimeout(timer);
    unsubscribe();
  };
}
