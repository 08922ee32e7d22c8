// New slides from a company's slide templates. This file copies a template and draws its components again,
// `fillBoxes` fills its other boxes, `outlineContent` derives the content from an outline slide, and
// `textBudgets` and `slideFillState` tell an agent what is still to be written and how much fits.

import { isRecord } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import { restyleAgendaTracker } from "../../deck/components/agendaTracker";
import { boundingBox, frameArea, sharedArea } from "../../deck/components/geometry";
import { type InstantiateOptions, instantiateComponent } from "../../deck/components/instantiate";
import { withRoleTextStyle } from "../../deck/components/learnedLooks";
import type { Component } from "../../deck/components/model";
import { type Frame, newId, type SlideElement } from "../../deck/model/schemas";
import type { SlideTemplate, Style } from "../../deck/style/styleSchema";
import { styleComponents } from "../components/styleComponents";
import { type FillResult, fillBoxes } from "./fillBoxes";
import { restoreComponentPictures, restoreComponentRules } from "./restoreParts";
import { parseComponentContent, type TemplateContent } from "./templateContent";
import { componentGroupId, componentInstances, isComponentElement, isContentElement } from "./templateParts";

interface Redrawing {
  component: Component;
  content: Record<string, unknown>;
}

const HEADER_BOTTOM = 95;
/**
 * If this share of a drawing lies within a component's bounds, the drawing is removed with the component's old
 * members.
 */
const COVERED_SHARE = 0.6;

/**
 * A box without content keeps the template's sample. Throws a sentence for the agent when a table row is no list
 * and, except in wireframes, when a chart input can't be used.
 */
export function fillSlideTemplate(
  template: SlideTemplate,
  content: TemplateContent,
  style: Style,
  { wireframe = false }: { wireframe?: boolean } = {},
): FillResult {
  const components = styleComponents(style);
  const isAgenda = template.kind === "agenda";
  const agendaLook = template.agenda ?? style.slideTemplates.find(({ agenda }) => agenda)?.agenda;

  const copies = template.slide.elements.map((element) => freshCopy(element, style));
  const redrawings = plannedRedrawings(copies, content, components);
  const unlocked = isAgenda ? withAgendaRowsUnlocked(copies) : copies;
  const restored = restoreComponentRules(restoreComponentPictures(unlocked, components), components);
  const redrawn = withComponentsRedrawn(restored, redrawings, {
    theme: style.theme,
    wireframe,
    textStyles: style.elements.text,
    shapeTextStyles: style.elements.shapeText,
    dim: agendaLook?.dim,
  });

  const filled = fillBoxes(redrawn, content, style, wireframe);
  const elements = filled.elements.map(withGhostPicture);
  const hasOwnHighlight = redrawings.some(({ component }) => component.kind === "agenda-list");
  if (!isAgenda || hasOwnHighlight || typeof content.current !== "number") return { ...filled, elements };
  return {
    ...filled,
    elements: restyleAgendaTracker(elements, content.current, agendaLook, style.theme.colors.background),
  };
}

function freshCopy(element: SlideElement, style: Style): SlideElement {
  const copy = { ...element, id: newId(element.kind.slice(0, 2)) };
  if (copy.kind === "text") copy.style = withRoleTextStyle(copy.style, copy.role, style.elements.text);
  return plainCopy(copy);
}

/** The entries belong to the instances in the order in which `templateBrief` lists them. */
function plannedRedrawings(
  elements: readonly SlideElement[],
  { components: entries }: TemplateContent,
  components: readonly Component[],
): Redrawing[] {
  if (!Array.isArray(entries)) return [];
  return componentInstances(elements).flatMap((instance, i) => {
    const component = components.find(({ id }) => id === instance.id);
    const content: unknown = entries[i];
    return component && isRecord(content) && (component.item || component.slots.length > 0)
      ? { component, content }
      : [];
  });
}

/** An agenda that recurs in a deck was learned as the master's chrome, but its rows must be written. */
function withAgendaRowsUnlocked(elements: readonly SlideElement[]): readonly SlideElement[] {
  const isGroupedMaster = (element: SlideElement) =>
    element.layer === "master" && Boolean(element.groupId) && !isComponentElement(element);
  const labels = elements.filter(
    (element) =>
      isGroupedMaster(element) &&
      element.y > HEADER_BOTTOM &&
      (element.kind === "text" || (element.kind === "shape" && element.text)),
  );
  if (labels.length < 3) return elements;
  const rows = new Set(labels.map(({ groupId }) => groupId));
  return elements.map((element) => {
    if (element.layer !== "master" || !rows.has(element.groupId)) return element;
    const { layer: _layer, locked: _locked, ...free } = element;
    return free.kind === "text" ? { ...free, role: "body" } : free;
  });
}

function withComponentsRedrawn(
  elements: readonly SlideElement[],
  redrawings: readonly Redrawing[],
  options: InstantiateOptions,
): SlideElement[] {
  const replacements = new Map<SlideElement, SlideElement[]>();
  for (const { component, content } of redrawings) {
    const members = elements.filter(({ groupId }) => groupId === componentGroupId(component.id));
    const bounds = boundingBox(members);
    for (const gone of [...members, ...drawingsWithin(bounds, elements)]) replacements.set(gone, []);
    replacements.set(
      members[0],
      instantiateComponent(component, bounds, parseComponentContent(content), options),
    );
  }
  return elements.flatMap((element) => replacements.get(element) ?? element);
}

/** Elements that were drawn to suit the sample's items, with their groups. */
function drawingsWithin(bounds: Frame, elements: readonly SlideElement[]): SlideElement[] {
  const content = elements.filter(isContentElement);
  const covered = content.filter(
    (element) =>
      element.kind !== "text" &&
      sharedArea(element, bounds) / Math.max(1, frameArea(element)) >= COVERED_SHARE,
  );
  const groups = new Set(covered.flatMap(({ groupId }) => groupId || []));
  return [...covered, ...content.filter(({ groupId }) => groupId && groups.has(groupId))];
}

/** Blue promises content that an agent will make; pictures are the user's to add. */
function withGhostPicture(element: SlideElement): SlideElement {
  if (element.kind !== "placeholder" || element.tone !== "blue") return element;
  return element.intent === "image" || element.intent === "visual" ? { ...element, tone: "ghost" } : element;
}
