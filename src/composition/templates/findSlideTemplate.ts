import type { SlideTemplate, Style } from "../../deck/style/styleSchema";

/** Finds a template by its id or by its name, which agents often send instead. */
export function findSlideTemplate(
  { slideTemplates }: Pick<Style, "slideTemplates">,
  reference: string | undefined,
): SlideTemplate | undefined {
  if (!reference) return undefined;
  const fold = (name: string) => name.trim().toLowerCase();
  return (
    slideTemplates.find(({ id }) => id === reference) ??
    slideTemplates.find(({ name }) => fold(name) === fold(reference))
  );
}
