import { DOCS_TOOLS, SHEETS_TOOLS, SLIDES_TOOLS } from "./addOnTools";
import { STUDIO_TOOLS } from "./studioTools";
import type { ToolDescriptor } from "./toolTypes";

/** The tools that a surface's runs are offered. An unknown surface gets those of Docs. */
export function toolsForSurface(surface: string): readonly ToolDescriptor[] {
  if (surface === "studio") return STUDIO_TOOLS;
  if (surface === "slides") return SLIDES_TOOLS;
  return surface === "sheets" ? SHEETS_TOOLS : DOCS_TOOLS;
}
