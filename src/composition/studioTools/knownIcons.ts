import { SAMPLE_ICON } from "../../deck/components/kinds";
import type { SlideElement } from "../../deck/model/schemas";
import { loadIconIndex } from "../../slides/icons/iconLibrary";
import type { ToolCall } from "./toolCall";

interface WithKnownIcons {
  elements: SlideElement[];
  notes: string[];
}

/**
 * An icon that the library doesn't have is drawn as nothing. The function returned puts the sample in its place, which
 * is replaced once somebody chooses an icon, and names it in a note.
 */
export async function iconCheck({
  args,
  host,
}: ToolCall): Promise<(elements: SlideElement[]) => WithKnownIcons> {
  const namesIcons = JSON.stringify(args.content ?? "").includes('"icon');
  if (!namesIcons) return (elements) => ({ elements, notes: [] });
  const known = new Set<string>((await (host.iconIndex?.() ?? loadIconIndex())).map(({ i }) => i));
  return (elements) => {
    const unknown = new Set<string>();
    const checked = elements.map((element) => {
      if (element.kind !== "icon" || element.iconId === SAMPLE_ICON || known.has(element.iconId))
        return element;
      unknown.add(element.iconId);
      return { ...element, iconId: SAMPLE_ICON };
    });
    const names = [...unknown].map((id) => `"${id}"`).join(", ");
    const note = `no icon ${names}: a dot stands in its place. Find an id with search_icons and set it with apply_ops {iconId}.`;
    return { elements: checked, notes: unknown.size > 0 ? [note] : [] };
  };
}
