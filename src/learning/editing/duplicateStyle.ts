/*
 * Copies a style together with its library slides under new ids, then points the copy's mapping,
 * templates and components to the new slides. The copied style is returned, not stored.
 */
import { plainCopy } from "../../base/plainCopy";
import type { SlideLibrary } from "../../composition/library/slideLibrary";
import { newId } from "../../deck/model/schemas";
import type { Style } from "../../deck/style/styleSchema";

/** The copy gets reference slides of its own, so that it can be analysed again even if the original is deleted. */
export async function duplicateStyle(original: Style, library: SlideLibrary): Promise<Style> {
  const now = new Date().toISOString();
  const name = `${original.name} copy`;
  // The new id, name and times come after the spread, so that they replace the original's.
  const style = { ...plainCopy(original), id: newId("style"), name, createdAt: now, updatedAt: now };
  const entries = (await library.list()).filter(({ styleId }) => styleId === original.id);
  const copyIds = new Map(entries.map(({ id }) => [id, newId("lib")]));
  // References to slides that weren't among this style's library entries keep their id.
  const copyIdOf = (id: string) => copyIds.get(id) ?? id;

  for (const entry of style.mapping ?? []) entry.ref = copyIdOf(entry.ref);
  for (const template of style.slideTemplates) template.referenceIds = template.referenceIds.map(copyIdOf);
  for (const { source } of style.components) if (source) source.refs = source.refs.map(copyIdOf);
  if (entries.length > 0) {
    // Spreading makes new entry objects, so the original's entries keep their id and `styleId`.
    await library.add(entries.map((entry) => ({ ...entry, id: copyIdOf(entry.id), styleId: style.id })));
  }
  return style;
}
