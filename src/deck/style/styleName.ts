import type { Style } from "./styleSchema";

/** The name under which a style is listed. */
export function styleName({ name }: Pick<Style, "name">): string {
  return name.trim() || "Untitled style";
}
