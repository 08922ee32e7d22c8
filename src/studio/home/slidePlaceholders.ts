/*
 * Turns a slide's elements into a wireframe, one new element for each old one and in the same
 * order. Text goes through `emptiedText`, shapes lose their words, and other content becomes a
 * placeholder in the same box. Every result gets a new id, so it can't clash with the slide it
 * came from.
 */
import { plainCopy } from "../../base/plainCopy";
import {
  newId,
  type PlaceholderElement,
  type Slide,
  type SlideElement,
  type TextElement,
  type TextRole,
} from "../../deck/model/schemas";

type PlaceholderLook = Pick<PlaceholderElement, "intent" | "label" | "tone">;

/** The texts that stay texts. A footer keeps its own words. */
const PLACEHOLDER_TEXTS: Partial<Record<TextRole, string>> = {
  title: "Action title that states the message",
  subtitle: "Subtitle",
  tracker: "Section",
  source: "Source: ",
  footer: "",
};
const TEXT_LABELS: Partial<Record<TextRole, string>> = { bullets: "Bullets", callout: "Callout" };

/**
 * A library slide as a wireframe: titles become prompts, shapes lose their text, content becomes placeholders. Its
 * chrome, such as a picture that fills the slide, stays.
 */
export function slideToPlaceholders({ slide }: { slide: Slide }): SlideElement[] {
  return slide.elements.map((element) => {
    // Checked before the kind, so that text and pictures of the master layer keep their content.
    if (element.layer === "master") return { ...plainCopy(element), id: newId("el") };
    switch (element.kind) {
      case "text":
        return emptiedText(element);
      case "shape": {
        // `text` and `textStyle` are taken out only to keep them from `shape`.
        const { text, textStyle, ...shape } = plainCopy(element);
        return { ...shape, id: newId("el") };
      }
      case "chart": {
        const intent = element.spec.type === "harveyBall" ? "harvey" : "chart";
        return placeholder(element, { intent, label: "Chart", tone: "blue" });
      }
      case "table":
        return placeholder(element, { intent: "table", label: "Table", tone: "blue" });
      case "image":
        return placeholder(element, { intent: "image", label: "Image", tone: "blue" });
      default:
        return placeholder(element, { intent: "visual", label: "Icon", tone: "blue" });
    }
  });
}

function emptiedText(element: TextElement): SlideElement {
  // A role without an entry becomes a placeholder. The footer's entry only has to exist, as its
  // value isn't used: the footer keeps `element.text`.
  const prompt = PLACEHOLDER_TEXTS[element.role];
  if (prompt === undefined)
    return placeholder(element, {
      intent: "text",
      label: TEXT_LABELS[element.role] ?? "Text",
      tone: "ghost",
    });
  // `text` and `id` follow the spread, so they override the copied ones while the rest stays.
  return { ...plainCopy(element), id: newId("el"), text: element.role === "footer" ? element.text : prompt };
}

/**
 * Takes over only the box and the rotation. A rotation of 15 is kept; 0 or none leaves the
 * property out.
 */
function placeholder({ x, y, w, h, rotation }: SlideElement, look: PlaceholderLook): PlaceholderElement {
  return {
    id: newId("ph"),
    kind: "placeholder",
    x,
    y,
    w,
    h,
    ...(rotation && { rotation }),
    ...look,
    notes: [],
  };
}
