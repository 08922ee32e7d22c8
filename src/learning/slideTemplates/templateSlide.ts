// The canonical slide of a cluster: the layout's chrome, then the elements of its most typical slide, each at the
// median frame of its counterparts and with placeholders for its content.

import { plainCopy } from "../../base/plainCopy";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { isFrameKind } from "../../composition/slideKinds";
import { commentLines, PLACEHOLDER_TEXTS } from "../../composition/templates/placeholderTexts";
import { componentGroupId } from "../../composition/templates/templateParts";
import { isOnSlide } from "../../deck/components/geometry";
import { getKind } from "../../deck/components/kinds";
import { newSlide } from "../../deck/model/factories";
import {
  type Frame,
  newId,
  type ShapeElement,
  SLIDE_HEIGHT,
  type Slide,
  type SlideElement,
} from "../../deck/model/schemas";
import type { StyleLayout } from "../../deck/style/styleSchema";
import { isLogoSized, plainText } from "../chrome/chromeTraits";
import { buildMasterChrome, type MasterChrome } from "../chrome/masterChrome";
import type { ChromeResult } from "../chrome/recurringGroups";
import type { ComponentInstance } from "../pipeline/pipelineTypes";
import { withOwnText } from "../pipeline/shapeTitles";
import { shareWhere } from "../statistics";
import { type TemplateCluster, templateMembers } from "./clusters";
import { type TemplatePart, templateParts } from "./counterparts";
import { representativeSlide } from "./similarity";
import { templateArchetype } from "./templateRecord";
import { isFramingText, type TextSetting, templateText } from "./templateText";
import { tableSkeleton, visualPlaceholder } from "./visualPlaceholders";

export interface TemplateSlideOptions {
  chrome?: ChromeResult;
  instances?: readonly ComponentInstance[];
  layouts?: readonly StyleLayout[];
}

/** Components of these kinds are chrome or plain content on a template. */
const IGNORED_KINDS = ["footer-chrome", "decoration", "tracker-breadcrumb", "kicker", "logo-row"];

const NO_CHROME: MasterChrome = {
  elements: [],
  skip: (element) => !isOnSlide(element),
  constantText: () => false,
  roleOf: () => undefined,
};

export function buildTemplateSlide(cluster: TemplateCluster, options: TemplateSlideOptions = {}): Slide {
  const { chrome } = options;
  const members = templateMembers(cluster);
  const representative = representativeSlide(members);
  const instances = (options.instances ?? []).filter(({ kind }) => !IGNORED_KINDS.includes(kind));
  const inComponents = new Set(instances.flatMap(({ elementIds }) => elementIds));
  const master = chrome
    ? buildMasterChrome(chrome, members, representative, ({ id }) => inComponents.has(id))
    : NO_CHROME;
  const parts = templateParts(
    representative.slide,
    members.filter(({ source }) => source === representative.source).map(({ slide }) => slide),
    instances.filter(({ ref }) => ref === representative.libraryId),
    master,
    { arePicturesExplained: representative.kind === "screenshot" },
  ).filter(({ element }) => !isForeignObject(element, representative));
  const layout = layoutOf(representative, options);
  const built = parts.map((part): SlideElement => {
    const { element, owner } = part;
    const chromeRole = master.roleOf(element);
    const saysTheSame = chrome ? master.constantText(element) : mostlySaysTheSame(part);
    // Slides in a row often name one source, which isn't that of later slides.
    const isSource = (chromeRole?.role ?? (element.kind === "text" && element.role)) === "source";
    const setting = {
      isConstant: (saysTheSame && !isSource) || plainText(element).includes("{page}"),
      chromeRole,
      parts,
      chromeElements: master.elements,
      layout,
    };
    return {
      ...templateElement(part, setting, representative),
      ...(owner && { groupId: componentGroupId(owner.componentId), groupName: owner.kind }),
      // Agents leave the words of an edited element alone.
      edited: undefined,
    };
  });
  const archetype = templateArchetype(cluster);
  return plainCopy(
    newSlide({
      status: "built",
      archetype: archetype === "custom" ? undefined : archetype,
      layoutId: representative.slide.layoutId,
      background: representative.slide.background,
      elements: [...master.elements, ...(holdsContent(built) ? built : built.flatMap(withPlaceForWords))],
    }),
  );
}

export function layoutOf(
  { slide }: SlideDescription,
  { layouts }: TemplateSlideOptions,
): StyleLayout | undefined {
  return layouts?.find(({ id }) => id === slide.layoutId);
}

/**
 * Objects that the import can't draw, such as a logo from another program. On content slides these were charts or
 * tables.
 */
function isForeignObject(element: SlideElement, { kind }: SlideDescription): boolean {
  return element.kind === "placeholder" && isFrameKind(kind);
}

function holdsContent(elements: readonly SlideElement[]): boolean {
  return elements.some(
    (element) => element.kind !== "shape" && element.kind !== "icon" && !isFramingText(element),
  );
}

/** If all words of a slide are in shapes, nothing else would show where text belongs. */
function withPlaceForWords(element: SlideElement): SlideElement[] {
  if (element.kind !== "shape" || !element.textStyle || element.text) return [element];
  const { bullets } = element.textStyle;
  const text = bullets ? commentLines() : PLACEHOLDER_TEXTS.body;
  return withOwnText({ ...element, text }, bullets ? "bullets" : "body");
}

function mostlySaysTheSame({ element, counterparts }: TemplatePart): boolean {
  const text = plainText(element);
  return counterparts.length >= 3 && shareWhere(counterparts, (other) => plainText(other) === text) > 0.5;
}

function templateElement(
  part: TemplatePart,
  setting: TextSetting,
  { kind, theme }: SlideDescription,
): SlideElement {
  const { element, frame, owner } = part;
  const id = newId("el");
  if (element.kind === "text") return { ...templateText(element, part, setting), id };
  if (element.kind === "shape") return { ...templateShape(element, setting), id, ...frame };
  if (element.kind === "table") return tableSkeleton(element, frame);
  // A component without slots has no content: its pictures are part of the drawing.
  const isDrawing = element.kind === "image" && owner && getKind(owner.kind)?.slots.length === 0;
  if (element.kind === "icon" || isDrawing) return { ...element, id, ...frame };
  if (element.kind === "image" && isFrameKind(kind) && isGroundPicture(element)) return { ...element, id };
  // It may also be a client's logo, so it isn't put on the master layer, from which nobody could remove it.
  if (kind === "cover" && isLogo(part, setting.parts)) return { ...element, id, name: "Logo" };
  return visualPlaceholder(element, frame, theme.colors.series);
}

/** Also on slides of 4:3, which have white strips on both sides. */
function isGroundPicture({ w, h }: Frame): boolean {
  return h >= SLIDE_HEIGHT && w >= (SLIDE_HEIGHT * 4) / 3;
}

/**
 * A small picture that is the same on all slides that have one in its place. If only one slide has it, others beside it
 * show people or partners.
 */
function isLogo({ element, counterparts }: TemplatePart, parts: readonly TemplatePart[]): boolean {
  if (element.kind !== "image" || !isSmallPicture(element)) return false;
  const isAlone = parts.filter((part) => isSmallPicture(part.element)).length === 1;
  return (
    (isAlone || (counterparts.length > 1 && isLogoSized(element))) &&
    counterparts.every((other) => other.kind === "image" && other.src === element.src)
  );
}

/** Wide logos are low; emblems stand upright. */
function isSmallPicture(element: SlideElement): boolean {
  return element.kind === "image" && (isLogoSized(element) || (element.w <= 120 && element.h <= 120));
}

function templateShape(shape: ShapeElement, { isConstant, chromeRole }: TextSetting): ShapeElement {
  const sample = chromeRole?.role === "tracker" && shape.textStyle ? PLACEHOLDER_TEXTS.tracker : undefined;
  return {
    ...shape,
    name: chromeRole ? (chromeRole.name ?? chromeRole.role) : shape.name,
    text: isConstant ? shape.text : sample,
  };
}
