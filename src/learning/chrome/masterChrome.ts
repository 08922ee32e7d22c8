// The chrome of one slide template: what most of the template's reference slides share.

import { groupBy } from "../../base/lists";
import { plainCopy } from "../../base/plainCopy";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { isOnSlide } from "../../deck/components/geometry";
import { newId, SLIDE_HEIGHT, type SlideElement, type TextRole } from "../../deck/model/schemas";
import { isChromePicture } from "./chromePictures";
import { isFullSlide, isLogoSized, isSamePlace, isTextBearing, plainText } from "./chromeTraits";
import { type ChromeResult, type ChromeRole, groupElements, type RecurringGroup } from "./recurringGroups";

export interface MasterChrome {
  /** Locked copies on the master layer, in stacking order. */
  elements: SlideElement[];
  /** Whether an element of a member is no content: chrome, a background, or beside the slide. */
  skip(element: SlideElement): boolean;
  /** Whether the element has the same text on most slides that have it. */
  constantText(element: SlideElement): boolean;
  roleOf(element: SlideElement): { role: TextRole; name?: string } | undefined;
}

/** A group as the template's slides show it. */
interface PresentGroup {
  group: RecurringGroup;
  /** One element for each member that has the group or a look-alike of it. */
  present: SlideElement[];
  /** The one that the template gets: the representative's, where that has one. */
  shown: SlideElement;
}

/** The share of its deck's slides from which a part counts as being all over the deck. */
const SPREAD_SHARE = 0.4;

/** `excluded` marks elements that must not become chrome. */
export function buildMasterChrome(
  chrome: ChromeResult,
  members: readonly SlideDescription[],
  representative: SlideDescription,
  excluded: (element: SlideElement) => boolean = () => false,
): MasterChrome {
  const chosen: PresentGroup[] = [];
  for (const candidate of commonGroups(chrome, members, representative)) {
    if (isContentText(candidate, members) || !isChromePart(chrome, candidate, excluded)) continue;
    const isChosenAlready = chosen.some(
      ({ group, present }) =>
        group.signature === candidate.group.signature && isSamePlace(present[0], candidate.shown),
    );
    if (!isChosenAlready) chosen.push(candidate);
  }
  const taken = new Set(chosen.flatMap(({ present }) => present));
  const isBackground = (element: SlideElement) =>
    isFullSlide(element) && (element.kind !== "image" || isChromePicture(chrome, element));
  return {
    elements: masterElements(chrome, chosen, representative),
    skip: (element) =>
      taken.has(element) || element.layer === "master" || !isOnSlide(element) || isBackground(element),
    constantText: (element) => isConstantText(chrome.groupOf.get(element), element),
    roleOf: (element) => textRoleOf(chrome.groupOf.get(element)?.role),
  };
}

/** The groups that 60 % of the members show, in the order in which they first appear. */
function commonGroups(
  { groupOf }: ChromeResult,
  members: readonly SlideDescription[],
  representative: SlideDescription,
): PresentGroup[] {
  const needed = Math.max(1, Math.ceil((members.length * 3) / 5));
  const bySignature = new Map(
    members.map((member) => [
      member,
      groupBy(member.slide.elements, (element) => groupOf.get(element)?.signature),
    ]),
  );
  // A group never spans two decks; its look-alike in another deck stands in for it.
  const elementOn = (member: SlideDescription, { byslide, signature, first, role }: RecurringGroup) =>
    byslide.get(member) ??
    bySignature
      .get(member)
      ?.get(signature)
      ?.find(
        (element) =>
          isSamePlace(element, first) && (!isTextBearing(element) || groupOf.get(element)?.role === role),
      );

  const groups = new Set(
    members.flatMap(({ slide }) => slide.elements.flatMap((element) => groupOf.get(element) ?? [])),
  );
  return [...groups].flatMap((group) => {
    const present = members.flatMap((member) => elementOn(member, group) ?? []);
    return present.length < needed
      ? []
      : { group, present, shown: elementOn(representative, group) ?? group.first };
  });
}

/** Titles, trackers and sources are for the user to write. So are an agenda's rows, although they repeat. */
function isContentText({ group, shown }: PresentGroup, members: readonly SlideDescription[]): boolean {
  if (group.role === "tag") return members[0].kind === "agenda" && !isAllOverDeck(group);
  return group.role !== "page" && !group.layer && isTextBearing(shown);
}

function isChromePart(
  chrome: ChromeResult,
  { group, present, shown }: PresentGroup,
  excluded: (element: SlideElement) => boolean,
): boolean {
  if (group.layer || group.role === "page") return true;
  if (groupElements(group).some((element) => excluded(element))) return false;
  if (shown.kind === "image") return isChromePicture(chrome, shown);
  const kinds = new Set([...group.byslide.keys()].map(({ kind }) => kind));
  return present.length >= 2 && (kinds.size >= 2 || isAllOverDeck(group));
}

function isAllOverDeck({ byslide, firstSlide }: RecurringGroup): boolean {
  return byslide.size >= SPREAD_SHARE * firstSlide.deckSlides;
}

function masterElements(
  chrome: ChromeResult,
  chosen: readonly PresentGroup[],
  { slide }: SlideDescription,
): SlideElement[] {
  const roles = new Map(chosen.map(({ shown, group }) => [shown, group.role]));
  const background = slide.elements.find(
    (element) =>
      isFullSlide(element) &&
      !roles.has(element) &&
      (element.kind === "shape" || isChromePicture(chrome, element)),
  );
  if (background) roles.set(background, undefined);
  return [...roles.keys()]
    .sort(
      (a, b) =>
        Number(isFullSlide(b)) - Number(isFullSlide(a)) ||
        slide.elements.indexOf(a) - slide.elements.indexOf(b),
    )
    .map((element) => masterCopy(element, roles.get(element)));
}

function masterCopy(element: SlideElement, role: ChromeRole | undefined): SlideElement {
  const copy: SlideElement = {
    ...plainCopy(element),
    id: newId(element.kind.slice(0, 2)),
    layer: "master",
    locked: true,
    name: chromeElementName(element, role),
  };
  if (copy.kind === "shape" && role === "page") return { ...copy, text: "{page}" };
  if (copy.kind !== "text") return copy;
  if (role === "page") return { ...copy, role: "footer", text: "{page}" };
  return role === "tag" ? { ...copy, role: "footer" } : copy;
}

function chromeElementName(element: SlideElement, role: ChromeRole | undefined): string {
  const { kind, y, w, h } = element;
  if (isFullSlide(element)) return "Background";
  if (role === "page") return "Page number";
  if (isTextBearing(element)) return plainText(element).slice(0, 40) || "Tag";
  if (kind === "shape" && (element.shape === "line" || Math.min(w, h) <= 3)) {
    if (h > 3 || w < 300) return "Rule";
    return y < SLIDE_HEIGHT / 2 ? "Top rule" : "Bottom rule";
  }
  if (kind === "image" || kind === "icon" || kind === "placeholder")
    return isLogoSized(element) ? "Logo" : "Picture";
  return "Panel";
}

function isConstantText(group: RecurringGroup | undefined, element: SlideElement): boolean {
  if (!group) return false;
  const text = plainText(element);
  const equal = groupElements(group).filter((other) => plainText(other) === text);
  return equal.length >= Math.max(2, group.byslide.size / 2);
}

function textRoleOf(role: ChromeRole | undefined): ReturnType<MasterChrome["roleOf"]> {
  switch (role) {
    case "kicker":
      return { role: "tracker", name: "kicker" };
    case "footnote":
      return { role: "footer" };
    case "title":
    case "tracker":
    case "source":
      return { role };
    default:
      return undefined;
  }
}
