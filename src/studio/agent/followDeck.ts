import type { StudioApi } from "../shell/studioApi";

/** Calls back after each change of the open deck, and when another is opened. Returns what unsubscribes. */
export function followDeck(studio: StudioApi, listener: () => void): () => void {
  let leaveStore = studio.store.subscribe(listener);
  const leaveStudio = studio.onStoreChange((store) => {
    leaveStore();
    leaveStore = store.subscribe(listener);
    listener();
  });
  return () => {
    leaveStudio();
    leaveStore();
  };
}
