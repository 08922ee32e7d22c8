/*
 * Builds the pill row once and returns its element with an update function, which rewrites the
 * pill's text and dot from the context it is given. The guide button is left out when there is no
 * function to open the guide.
 */
import { element, withAttributes } from "../../ui/element";
import type { BarContext } from "../items/itemTypes";
import { attempt } from "./attempt";
import { plainButton, setText } from "./button";
import { iconSlot } from "./icons";
import { selectionPillText } from "./selectionPill";

/** The row above the bar: the name of the selection and, where there is a guide, the button that opens it. */
export function createPills(openGuide: (() => void) | undefined) {
  const dot = element("span", "pv-fbar-pill-dot");
  const text = element("span", "pv-fbar-pill-text");
  const pill = withAttributes(element("div", "pv-fbar-pill", dot, text), { role: "status" });
  const el = element("div", "pv-fbar-pills", pill);
  if (openGuide) {
    const guide = el.appendChild(
      plainButton("pv-fbar-guide", {}, iconSlot("aiMark"), "Ask the guide for help"),
    );
    guide.addEventListener("click", () => openGuide());
  }
  return {
    el,
    update(context: BarContext) {
      // If the text can't be worked out, the pill reads "Chart" and has no dot.
      const shown = attempt(() => selectionPillText(context), { text: "Chart" });
      setText(text, shown.text);
      dot.toggleAttribute("hidden", shown.dot === undefined);
      // Null removes the property, so no earlier series colour lingers.
      dot.style.setProperty("--dot", shown.dot ?? null);
    },
  };
}
