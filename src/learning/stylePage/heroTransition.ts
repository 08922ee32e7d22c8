import { prefersReducedMotion } from "../../ui/popups/popupMotion";

const TRANSITION_NAME = "pvs-style-hero";

/** Changes the view with `update`, while `from` turns into the element that `update` returns. */
export function morph(from: HTMLElement | undefined, update: () => HTMLElement | undefined): void {
  if (!("startViewTransition" in document) || prefersReducedMotion()) return void update();
  let to: HTMLElement | undefined;
  setName(from, TRANSITION_NAME);
  const { ready, finished } = document.startViewTransition(() => {
    setName(from, "");
    to = update();
    setName(to, TRANSITION_NAME);
  });
  // A transition that is skipped, as in a hidden window, rejects; its update has run all the same.
  void Promise.allSettled([ready, finished]).then(() => setName(to, ""));
}

function setName(target: HTMLElement | undefined, name: string): void {
  target?.style.setProperty("view-transition-name", name);
}
