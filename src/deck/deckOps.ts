// Every change to a deck is a list of operations, applied all or nothing.
import * as z from "zod";
import { isRecord } from "../base/fieldsOf";
import { plainCopy } from "../base/plainCopy";
import { newSlide } from "./model/factories";
import { formatIssues, type Issue } from "./model/formatIssues";
import {
  type Deck,
  deckSchema,
  elementSchema,
  elementSchemas,
  newId,
  type Slide,
  type SlideElement,
  type Sticker,
  slideSchema,
  stickerReplySchema,
  stickerSchema,
  type Theme,
  themeSchema,
} from "./model/schemas";

/** Fields of a record, unchecked until the operation is applied. */
type Fields = Record<string, unknown>;
/** In a patch, null removes a field. */
type Patch<Of> = { [Key in keyof Of]?: Of[Key] | null };

/**
 * Colors are merged one by one, so a patch that names a single color leaves the others as they
 * are.
 */
export type ThemePatch = Partial<Omit<Theme, "colors">> & { colors?: Partial<Theme["colors"]> };

/**
 * Operations refer to slides, elements and stickers by id, and each one sees the result of those
 * before it. Where `index` is optional, leaving it out means the end of the list.
 */
export type DeckOp =
  | { op: "setDeck"; patch: Patch<Deck> }
  | { op: "setTheme"; patch: ThemePatch }
  | { op: "addSlide"; slide?: Fields; index?: number }
  | { op: "updateSlide"; slideId: string; patch: Fields }
  | { op: "removeSlide"; slideId: string }
  | { op: "moveSlide"; slideId: string; index: number }
  | { op: "addElement"; slideId: string; element: Fields; index?: number }
  | { op: "updateElement"; slideId: string; elementId: string; patch: Fields }
  | { op: "removeElement"; slideId: string; elementId: string }
  /** Index 0 is at the back. */
  | { op: "reorderElement"; slideId: string; elementId: string; index: number }
  | { op: "setElements"; slideId: string; elements: Fields[] }
  | { op: "addSticker"; slideId: string; sticker: Fields & { x: number; y: number; text: string } }
  | { op: "updateSticker"; slideId: string; stickerId: string; patch: Fields }
  | { op: "removeSticker"; slideId: string; stickerId: string }
  | { op: "addStickerReply"; slideId: string; stickerId: string; reply: Fields & { text: string } };

/**
 * The operations that work inside one existing slide. `DeckDraft.apply` makes sure the draft owns
 * a copy of that slide before handing them on; the excluded ones are handled there directly.
 */
type SlideOp = Exclude<DeckOp, { op: "setDeck" | "setTheme" | "addSlide" | "removeSlide" | "moveSlide" }>;
/** Changes one part of a slide, or the deck's title, or adds a slide, and leaves alone whatever else is being edited. */
export type EditOp =
  | Exclude<SlideOp, { op: "setElements" }>
  | { op: "setDeck"; patch: { title: string } }
  | Extract<DeckOp, { op: "addSlide" }>;

export interface OpsResult {
  deck: Deck;
  /** Ids of the slides, elements, stickers and replies that the list added, in its order. */
  created: string[];
}

/**
 * `opIndex` counts from 0. Faults found only in the finished deck carry the index of the last
 * operation, whichever one caused them.
 */
export class DeckOpError extends Error {
  constructor(
    readonly opIndex: number,
    reason: string,
  ) {
    super(`op ${opIndex}: ${reason}`);
    this.name = "DeckOpError";
  }
}

const id = z.string().min(1);
/**
 * There is no upper limit, since an index beyond the end of the list puts the item last.
 */
const index = z.int().min(0);
/**
 * Only says that it is a record. What the fields hold is judged by `applyOps`, which knows the
 * element's kind and the values already there.
 */
const fields = z.record(z.string(), z.unknown());
/**
 * Taking the field schemas from the deck's own keeps this check and the final one in `finish` to
 * the same rules.
 */
const { title, brief, phase, mode, archetype, styleId, deckTemplateId } = deckSchema.shape;

/** The operations that agents may send. The application's own lists aren't checked and may set any deck field. */
export const deckOpSchema = z.discriminatedUnion("op", [
  z.object({
    op: z.literal("setDeck"),
    patch: z.object({
      title: title.optional(),
      brief: brief.optional(),
      phase: phase.optional(),
      mode: mode.optional(),
      archetype: archetype.nullable(),
      styleId: styleId.nullable(),
      deckTemplateId: deckTemplateId.nullable(),
    }),
  }),
  z.object({ op: z.literal("setTheme"), patch: themeSchema.partial() }),
  z.object({ op: z.literal("addSlide"), slide: fields.optional(), index: index.optional() }),
  z.object({ op: z.literal("updateSlide"), slideId: id, patch: fields }),
  z.object({ op: z.literal("removeSlide"), slideId: id }),
  z.object({ op: z.literal("moveSlide"), slideId: id, index }),
  z.object({ op: z.literal("addElement"), slideId: id, element: fields, index: index.optional() }),
  z.object({ op: z.literal("updateElement"), slideId: id, elementId: id, patch: fields }),
  z.object({ op: z.literal("removeElement"), slideId: id, elementId: id }),
  z.object({ op: z.literal("reorderElement"), slideId: id, elementId: id, index }),
  z.object({ op: z.literal("setElements"), slideId: id, elements: z.array(fields) }),
  z.object({
    op: z.literal("addSticker"),
    slideId: id,
    sticker: z.looseObject({ x: z.number(), y: z.number(), text: z.string() }),
  }),
  z.object({ op: z.literal("updateSticker"), slideId: id, stickerId: id, patch: fields }),
  z.object({ op: z.literal("removeSticker"), slideId: id, stickerId: id }),
  z.object({
    op: z.literal("addStickerReply"),
    slideId: id,
    stickerId: id,
    reply: z.looseObject({ text: z.string() }),
  }),
]);

/** Operations from outside, checked. Throws a `DeckOpError` that names the first faulty one. */
export function parseOps(value: unknown): DeckOp[] {
  if (!Array.isArray(value)) throw new DeckOpError(0, "ops must be an array");
  return value.map((item: unknown, i) => {
    // The first failure throws and ends the loop, so later items aren't looked at.
    const { success, data, error } = deckOpSchema.safeParse(item);
    if (!success) throw new DeckOpError(i, formatIssues(error.issues));
    // The parsed data is returned instead of the item, which drops keys that the operation's
    // schema doesn't list. Records and loose objects, such as `patch` of an element or `sticker`,
    // keep theirs.
    return data;
  });
}

/**
 * The deck after all the operations; throws a `DeckOpError` when one of them doesn't apply or leaves something
 * invalid behind. The deck given stays as it is. The new one shares with it whatever no operation touched, so
 * decks are never changed in place, and a slide or element that is the same object looks the same.
 */
export function applyOps(deck: Deck, ops: readonly DeckOp[]): OpsResult {
  // Everything happens in the draft, so an error on the way simply abandons it and the given deck
  // needs no rollback. An empty list is fine: nothing is touched, so nothing is checked, and only
  // `updatedAt` differs.
  const draft = new DeckDraft(deck);
  for (const [i, op] of ops.entries()) draft.apply(op, i);
  return draft.finish(ops.length - 1);
}

/** The operation as the user's own: agents keep the words and frames of elements marked as edited. */
export function markOpEdited(op: DeckOp): DeckOp {
  // `edited` comes last and so wins over a value in the patch. Operations on slides, stickers and
  // whole lists of elements pass through unchanged.
  if (op.op === "updateElement") return { ...op, patch: { ...op.patch, edited: true } };
  if (op.op === "addElement") return { ...op, element: { ...op.element, edited: true } };
  return op;
}

/** Copies of what the operations touch, laid over the deck, and the list of what is to be checked in the end. */
class DeckDraft {
  private readonly deck: Deck;
  private readonly created: string[] = [];
  /**
   * Slides that this draft copied or created and may therefore change. Membership goes by object
   * identity, so a slide must be replaced by its copy in the deck before it is changed.
   */
  private readonly ownSlides = new Set<Slide>();
  private readonly touchedDeckFields = new Set<string>();
  /**
   * Field names to check at the end, by slide id. Ids are a stable key because a slide patch can't
   * change them.
   */
  private readonly touchedSlideFields = new Map<string, Set<string>>();

  constructor(deck: Deck) {
    // Only the deck object and its list of slides are new. The theme and each slide are still
    // those of the given deck and must be replaced, not written to.
    this.deck = { ...deck, slides: [...deck.slides] };
  }

  finish(lastIndex: number): OpsResult {
    this.deck.updatedAt = new Date().toISOString();
    const refuse = (issues: readonly Issue[]) => {
      if (issues.length > 0) throw new DeckOpError(lastIndex, `result invalid: ${formatIssues(issues)}`);
    };
    // Only touched fields are checked, so a fault that was in the deck before doesn't block an
    // unrelated change.
    refuse(fieldIssues(deckSchema.shape, this.deck, this.touchedDeckFields));
    refuse(
      this.deck.slides.flatMap((slide, i) => {
        // Going through the slides still in the deck skips those that were touched and then
        // removed, and gives each path the slide's final position.
        const touched = this.touchedSlideFields.get(slide.id);
        return touched ? fieldIssues(slideSchema.shape, slide, touched, ["slides", i]) : [];
      }),
    );
    return { deck: this.deck, created: this.created };
  }

  apply(op: DeckOp, opIndex: number): void {
    // The error is bound to the operation's index here, so the helpers below only have to give a
    // reason.
    const fail: Fail = (reason) => {
      throw new DeckOpError(opIndex, reason);
    };
    switch (op.op) {
      case "setDeck":
        patchFields(this.deck, op.patch);
        for (const key of Object.keys(op.patch)) this.touchedDeckFields.add(key);
        return;
      case "setTheme": {
        const { theme } = this.deck;
        const patch = plainCopy(op.patch);
        // The colors are spread separately because the outer spread would replace them all with
        // the few in the patch.
        this.deck.theme = { ...theme, ...patch, colors: { ...theme.colors, ...patch.colors } };
        this.touchedDeckFields.add("theme");
        return;
      }
      case "addSlide": {
        // The given fields are laid over a new slide's defaults, so even an operation without
        // `slide` yields a usable one. The id is compared only afterwards, as it may come from
        // either.
        const slide = Object.assign(newSlide(), plainCopy(op.slide));
        if (this.deck.slides.some((other) => other.id === slide.id)) fail(`slide "${slide.id}" exists`);
        // If `elements` isn't a list, the final schema check reports it.
        if (Array.isArray(slide.elements)) slide.elements = checkedElements(slide.elements, fail);
        insertAt(this.deck.slides, slide, op.index);
        this.ownSlides.add(slide);
        // All fields count as touched, because the given ones were taken over unchecked.
        this.touchSlide(slide, Object.keys(slideSchema.shape));
        this.created.push(slide.id);
        return;
      }
      case "removeSlide": {
        const slide = this.findSlide(op.slideId, fail);
        this.deck.slides = this.deck.slides.filter((other) => other !== slide);
        return;
      }
      case "moveSlide":
        // Only the order changes, so the slide itself needn't be copied and stays the same object.
        moveTo(this.deck.slides, this.findSlide(op.slideId, fail), op.index);
        return;
      default:
        this.applyToSlide(op, this.editSlide(op.slideId, fail), fail);
    }
  }

  private applyToSlide(op: SlideOp, slide: Slide, fail: Fail): void {
    switch (op.op) {
      case "updateSlide": {
        // The id must stay, and elements and stickers have operations of their own with their own
        // checks, so these three are dropped without an error.
        const { id, elements, stickers, ...patch } = op.patch;
        patchFields(slide, patch);
        this.touchSlide(slide, Object.keys(patch));
        return;
      }
      case "addElement": {
        const element = checkedElement(op.element, fail);
        if (slide.elements.some((other) => other.id === element.id)) fail(`element "${element.id}" exists`);
        // The slide's copy is shallow and may still share this list with the given deck, and
        // `insertAt` changes the list in place.
        slide.elements = [...slide.elements];
        insertAt(slide.elements, element, op.index);
        this.created.push(element.id);
        return;
      }
      case "updateElement": {
        const element = findElement(slide, op.elementId, fail);
        const changed = patchedElement(element, op.patch, fail);
        slide.elements = slide.elements.map((other) => (other === element ? changed : other));
        return;
      }
      case "removeElement": {
        const element = findElement(slide, op.elementId, fail);
        slide.elements = slide.elements.filter((other) => other !== element);
        return;
      }
      case "reorderElement":
        // `moveTo` works in place, so the list is copied first. The elements in it remain the same
        // objects, which is why the lookup still finds the right one.
        slide.elements = [...slide.elements];
        moveTo(slide.elements, findElement(slide, op.elementId, fail), op.index);
        return;
      case "setElements":
        // The old elements are all replaced, so ids need to be unique only within the new list,
        // and reusing an old id is allowed.
        slide.elements = checkedElements(op.elements, fail);
        return;
      default:
        this.applyToStickers(op, slide, fail);
    }
  }

  private applyToStickers(op: StickerOp, slide: Slide, fail: Fail): void {
    const createdAt = new Date().toISOString();
    switch (op.op) {
      case "addSticker": {
        // Defaults come first in the spread below, so an id, author or date in the operation takes
        // precedence.
        const defaults = { id: newId("st"), author: "user", include: true, resolved: false, createdAt };
        const sticker = checked(stickerSchema, { ...defaults, ...plainCopy(op.sticker) }, "sticker", fail);
        slide.stickers = [...slide.stickers, sticker];
        this.created.push(sticker.id);
        return;
      }
      case "updateSticker": {
        const sticker = findSticker(slide, op.stickerId, fail);
        const changed = { ...sticker };
        // The sticker's own id is put back over whatever the patch brings. Nothing is checked
        // here, hence the `touchSlide` below, which has the whole list of stickers checked in the
        // end.
        patchFields(changed, { ...op.patch, id: sticker.id });
        slide.stickers = slide.stickers.map((other) => (other === sticker ? changed : other));
        this.touchSlide(slide, ["stickers"]);
        return;
      }
      case "removeSticker":
        // A missing sticker is no error: the outcome, a slide without it, is the same.
        slide.stickers = slide.stickers.filter((sticker) => sticker.id !== op.stickerId);
        return;
      case "addStickerReply": {
        const sticker = findSticker(slide, op.stickerId, fail);
        const defaults = { id: newId("sr"), author: "user", createdAt };
        const reply = checked(stickerReplySchema, { ...defaults, ...plainCopy(op.reply) }, "reply", fail);
        // Sticker and replies are both built anew, since the old ones may belong to the given
        // deck.
        const answered = { ...sticker, replies: [...(sticker.replies ?? []), reply] };
        slide.stickers = slide.stickers.map((other) => (other === sticker ? answered : other));
        this.created.push(reply.id);
      }
    }
  }

  private findSlide(slideId: string, fail: Fail): Slide {
    return this.deck.slides.find(({ id }) => id === slideId) ?? fail(`no slide "${slideId}"`);
  }

  /** The slide as a copy of this draft's own. */
  private editSlide(slideId: string, fail: Fail): Slide {
    const slide = this.findSlide(slideId, fail);
    // The second operation on a slide finds the copy of the first and goes on with it, so a slide
    // is copied at most once per list.
    if (this.ownSlides.has(slide)) return slide;
    const copy = { ...slide };
    // The copy takes the original's position, so that later lookups by id find it. Its elements
    // and stickers are still shared lists.
    this.deck.slides[this.deck.slides.indexOf(slide)] = copy;
    this.ownSlides.add(copy);
    return copy;
  }

  private touchSlide(slide: Slide, keys: readonly string[]): void {
    const touched = this.touchedSlideFields.get(slide.id) ?? new Set();
    for (const key of keys) touched.add(key);
    this.touchedSlideFields.set(slide.id, touched);
  }
}

/**
 * Returning `never` lets `?? fail(…)` stand in for a value and tells the compiler that the code
 * after a failed lookup isn't reached.
 */
type Fail = (reason: string) => never;
/**
 * Picked by name: an operation on slides with "Sticker" in its `op` belongs here and has to be
 * handled in `applyToStickers`.
 */
type StickerOp = Extract<SlideOp, { op: `${string}Sticker${string}` }>;

function findElement(slide: Slide, elementId: string, fail: Fail): SlideElement {
  const element = slide.elements.find(({ id }) => id === elementId);
  return element ?? fail(`no element "${elementId}" on slide "${slide.id}"`);
}

function findSticker(slide: Slide, stickerId: string, fail: Fail): Sticker {
  return slide.stickers.find(({ id }) => id === stickerId) ?? fail(`no sticker "${stickerId}"`);
}

function checkedElements(list: readonly unknown[], fail: Fail): SlideElement[] {
  const ids = new Set<string>();
  // Ids are compared after the check, when missing ones have been filled in.
  return list.map((item) => {
    const element = checkedElement(item, fail);
    if (ids.has(element.id)) fail(`element "${element.id}" exists`);
    ids.add(element.id);
    return element;
  });
}

function checkedElement(given: unknown, fail: Fail): SlideElement {
  // Copied first, so that the id set below doesn't show up in the caller's object. Something that
  // isn't a record goes on to the schema, which refuses it.
  const element = plainCopy(given);
  if (isRecord(element) && (typeof element.id !== "string" || element.id === "")) {
    // The prefix is the start of the kind, "sh" for a shape. Without a kind it is "el", and the
    // schema then reports the missing kind.
    element.id = newId(typeof element.kind === "string" ? element.kind.slice(0, 2) : "el");
  }
  return checked(elementSchema, element, "element", fail);
}

/** The record itself, once the schema agrees. Fields unknown to the schema stay until the deck is read again. */
function checked<T extends object>(schema: z.ZodType<T>, record: unknown, name: string, fail: Fail): T {
  const { success, data, error } = schema.safeParse(record);
  return success ? Object.assign(data, record) : fail(`invalid ${name}: ${formatIssues(error.issues)}`);
}

/**
 * Returns a changed copy and leaves the element alone. Only the patched fields are checked,
 * against the schema of the element's own kind.
 */
function patchedElement(element: SlideElement, patch: Fields, fail: Fail): SlideElement {
  const changed = { ...element };
  const changes: Fields = { ...patch, id: element.id, kind: element.kind };
  for (const key of ["style", "textStyle"]) {
    const before: unknown = Reflect.get(element, key);
    // Styles merge one level deep: `{ fontSize: 12, valign: "top" }` patched with `{ fontSize: 14
    // }` keeps `valign`. A null inside a style isn't a removal; it stays as a value and the check
    // below refuses it. Without a style to merge into, the patch's becomes the whole style.
    if (isRecord(before) && isRecord(patch[key])) changes[key] = { ...before, ...patch[key] };
  }
  patchFields(changed, changes);
  const issues = fieldIssues(elementSchemas[element.kind].shape, changed, Object.keys(patch));
  if (issues.length > 0) fail(`invalid element: ${formatIssues(issues)}`);
  return changed;
}

/**
 * Changes the record in place, so callers pass one that is already their own copy.
 */
function patchFields(record: object, patch: object): void {
  const values: object = plainCopy(patch);
  for (const key of Object.keys(patch)) {
    // The keys come from the patch, not from its copy, which lacks those that were undefined. Such
    // a key counts as null and so removes the field.
    const value: unknown = Object.hasOwn(values, key) ? Reflect.get(values, key) : null;
    if (value === null) Reflect.deleteProperty(record, key);
    else Reflect.set(record, key, value);
  }
}

/** The faults of some fields of a record, without a look at the others. */
function fieldIssues(
  shape: Readonly<Record<string, z.ZodType>>,
  record: object,
  keys: Iterable<string>,
  path: readonly PropertyKey[] = [],
): Issue[] {
  const issues: Issue[] = [];
  for (const key of keys) {
    if (!Object.hasOwn(shape, key)) continue;
    // A removed field reads as undefined here, so its schema decides whether it may be missing: a
    // shape's `rotation` may, its `fill` may not.
    const { error } = shape[key].safeParse(Reflect.get(record, key));
    for (const issue of error?.issues ?? []) {
      // The prefix makes the path start at the deck, as in `slides.1.level`.
      issues.push({ path: [...path, key, ...issue.path], message: issue.message });
    }
  }
  return issues;
}

function insertAt<T>(list: T[], item: T, index = list.length): void {
  // `splice` would count a negative index from the end, so it is raised to 0. An index beyond the
  // length appends.
  list.splice(Math.max(0, index), 0, item);
}

function moveTo<T>(list: T[], item: T, index: number): void {
  // The item must be in the list, since `indexOf` would otherwise give -1 and `splice` would take
  // out the last one. The index applies after the removal: in a, b, c, moving a to 1 gives b, a,
  // c.
  list.splice(list.indexOf(item), 1);
  insertAt(list, item, index);
}
