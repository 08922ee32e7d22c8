// Messages for screen readers.
import { injectStyle } from "../style/injectStyle";

const pendingTexts = new WeakMap<Element, number>();

/** Speaks a short message; of several within 60 ms only the last is spoken. */
export function announce(message: string, options: { assertive?: boolean; doc?: Document } = {}) {
  const { assertive = false, doc = document } = options;
  injectStyle("pv-ui-live-styles", LIVE_STYLES, doc);
  const region = liveRegion(doc, assertive);
  const view = doc.defaultView ?? window;
  // a text that was there before is only read again when the region was empty in between
  region.textContent = "";
  view.clearTimeout(pendingTexts.get(region));
  pendingTexts.set(
    region,
    view.setTimeout(() => {
      region.textContent = message;
    }, 60),
  );
}

function liveRegion(doc: Document, assertive: boolean) {
  const politeness = assertive ? "assertive" : "polite";
  const id = `pv-ui-live-${politeness}`;
  const present = doc.getElementById(id);
  if (present) return present;
  const region = doc.createElement("div");
  region.id = id;
  region.className = "pv-ui-live";
  region.role = assertive ? "alert" : "status";
  region.ariaLive = politeness;
  region.ariaAtomic = "true";
  region.dataset.qdNoDrag = "true";
  (doc.body ?? doc.documentElement).append(region);
  return region;
}

const LIVE_STYLES = `
.pv-ui-live {
  position: fixed;
  width: 1px;
  height: 1px;
  margin: -1px;
  padding: 0;
  border: 0;
  overflow: hidden;
  clip-path: inset(50%);
  white-space: nowrap;
}
`;
