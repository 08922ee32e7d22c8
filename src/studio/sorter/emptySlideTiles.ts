// What an empty slide offers to start with.
import type { ToolPalette } from "../palette/toolPalette";
import type { StudioController } from "../studioController";

/** Into the stage; `buildDeck` opens the deck builder, and without it there is no button for it. */
export function mountEmptySlideTiles(
  _controller: StudioController,
  stage: HTMLElement,
  _palette: Pick<ToolPalette, "insertChart" | "insertTable">,
  _buildDeck?: () => void,
): { dispose(): void } {
  const el = document.createElement("div");
  el.className = "pvs-empty";
  stage.append(el);
  return { dispose: () => el.remove() };
}
