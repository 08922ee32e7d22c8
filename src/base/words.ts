/** A text on one line: runs of white space become one blank, and the ends are trimmed. */
export function collapseSpaces(text: string): string {
  return text.replace(/\s+/g, " ").trim();
}

/** A text of at most `length` characters; one that had to be cut ends in "…". */
export function cutText(text: string, length: number): string {
  return text.length > length ? `${text.slice(0, length - 1)}…` : text;
}
