// The placeholder texts that replace a company's own words in its templates.

import type { TextRole } from "../../deck/model/schemas";

export const PLACEHOLDER_TEXTS: Readonly<Record<Exclude<TextRole, "bullets">, string>> = {
  title: "Action title that states the message",
  subtitle: "Subtitle",
  tracker: "Section",
  source: "Source: ",
  body: "Text",
  label: "Label",
  callout: "Key takeaway",
  footer: "",
};

export const KICKER_TEXT = "Question this slide answers";

/** Shorter texts for small boxes, from long to short. */
export const SHORTER_TEXTS: Partial<Record<TextRole, readonly string[]>> = {
  title: ["Key message", "Title"],
  callout: ["Takeaway"],
};

const COMMENT_LINES = ["First comment", "Second comment", "Third comment", "Fourth comment", "Fifth comment"];

/** At most five lines. */
export function commentLines(count = 3): string {
  return COMMENT_LINES.slice(0, count).join("\n");
}

/** Whether a text consists only of placeholder texts. */
export function isPlaceholderText(text: string): boolean {
  return text.split("\n").every((line) => NEUTRAL_LINES.has(line.trim()));
}

const NEUTRAL_LINES: ReadonlySet<string> = new Set([
  ...Object.values(PLACEHOLDER_TEXTS).map((line) => line.trim()),
  ...Object.values(SHORTER_TEXTS).flat(),
  ...COMMENT_LINES,
  KICKER_TEXT,
]);
