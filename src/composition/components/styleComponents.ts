// The components that a deck offers: those its style has learned, and a built-in drawing for every other kind.
// `deck/components/instantiate` places them on slides.

import { COMPONENT_KIND_IDS, type ComponentKindId } from "../../deck/components/kinds";
import type { Component } from "../../deck/components/model";
import type { Theme } from "../../deck/model/schemas";
import type { Style } from "../../deck/style/styleSchema";
import { type Drawing, makeBuiltinComponent } from "./builtinComponent";
import { LIST_DRAWINGS } from "./listDrawings";
import { ComponentPainter } from "./painter";
import { ROW_DRAWINGS } from "./rowDrawings";
import { SINGLE_DRAWINGS } from "./singleDrawings";

const builtinComponentDrawings: Record<ComponentKindId, (paint: ComponentPainter) => Drawing | undefined> = {
  ...ROW_DRAWINGS,
  ...LIST_DRAWINGS,
  ...SINGLE_DRAWINGS,
  none: () => undefined,
};

/** The style's own components, the built-ins of the kinds it lacks, and last its examples. */
export function styleComponents(
  style: Pick<Style, "components" | "theme">,
  theme = style.theme,
): Component[] {
  const own = style.components.filter(({ example }) => !example);
  const missing = builtinComponents(theme).filter(
    ({ kind }) => !own.some((component) => component.kind === kind),
  );
  return [...own, ...missing, ...style.components.filter(({ example }) => example)];
}

/** In the order of the kinds. */
export function builtinComponents(theme: Theme): Component[] {
  const paint = new ComponentPainter(theme);
  return COMPONENT_KIND_IDS.flatMap((kind) => {
    const drawing = builtinComponentDrawings[kind](paint);
    return drawing ? makeBuiltinComponent(kind, drawing) : [];
  });
}
