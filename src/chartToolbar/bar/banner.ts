import { element } from "../../ui/element";
import { announce } from "../../ui/messages/announce";
import { PLACEMENT_STATE_EVENT, type PlacementController } from "../commands/placementController";
import { plainButton, restartAnimation, setText } from "./button";

const BANNER_REJECT_MS = 1600;
const BANNER_MESSAGE_MS = 2400;

export interface PlacementBannerOptions {
  layer: HTMLElement;
  /** The chart's frame, on which the placement announces its state. */
  root: HTMLElement;
  placement: Pick<PlacementController, "disarm" | "isActive">;
  signal: AbortSignal;
}

/** Tells the user where to click while a tool is armed; also shows short notices. */
export function createPlacementBanner({ layer, root, placement, signal }: PlacementBannerOptions) {
  const message = element("span", "", "Click on the chart to place");
  const cancel = plainButton("", {}, "Esc to cancel");
  const banner = element("div", "pv-place-banner", element("span", "pv-place-dot"), message, cancel);
  layer.append(banner);
  let timer: number | undefined;
  let showsNotice = false;

  const showOpen = () => banner.classList.toggle("is-open", placement.isActive() || showsNotice);

  function shake(durationMs: number) {
    showOpen();
    restartAnimation(banner, "is-rejected");
    clearTimeout(timer);
    timer = window.setTimeout(calm, durationMs);
  }

  function calm() {
    clearTimeout(timer);
    showsNotice = false;
    banner.classList.remove("is-rejected");
    showOpen();
  }

  cancel.addEventListener("click", (event) => {
    event.preventDefault();
    event.stopPropagation();
    placement.disarm();
    calm();
  });
  root.addEventListener(
    PLACEMENT_STATE_EVENT,
    ({ detail }) => {
      // Every render announces the idle state, also that of the edit which a notice is about.
      if (detail.message) {
        setText(message, detail.message);
        if (showsNotice) calm();
      }
      if (detail.rejected) shake(BANNER_REJECT_MS);
      else showOpen();
    },
    { signal },
  );
  signal.addEventListener("abort", () => clearTimeout(timer));

  return {
    showMessage(text: string) {
      setText(message, text);
      announce(text, { assertive: true });
      showsNotice = true;
      shake(BANNER_MESSAGE_MS);
    },
  };
}
