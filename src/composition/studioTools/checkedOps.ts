// Checks the operations that an agent sends. Fields that a deck would store but never use are refused, since the agent
// would otherwise report a change that nobody can see.

import { isRecord } from "../../base/fieldsOf";
import { type DeckOp, DeckOpError, parseOps } from "../../deck/deckOps";
import {
  type Deck,
  type ElementKind,
  elementSchemas,
  slideSchema,
  stickerSchema,
  tableCellSchema,
  textBoxStyleSchema,
} from "../../deck/model/schemas";
import { type IconIndexEntry, makeIconId } from "../../slides/icons/iconIds";
import { withStoredPictures } from "./pictureMarks";

type Fields = Readonly<Record<string, unknown>>;
type Refuse = (reason: string) => never;

/** Throws a `DeckOpError` that says what to send instead. `loadIcons` is called only if an operation names an icon. */
export async function checkedOps(
  given: unknown,
  deck: Deck,
  loadIcons: () => Promise<readonly IconIndexEntry[]>,
): Promise<DeckOp[]> {
  const ops = parseOps(given);
  const namesIcon = ops.some((op) => changedElements(op).some(({ iconId }) => iconId !== undefined));
  const icons = namesIcon ? new Set<unknown>((await loadIcons()).map(({ i }) => i)) : undefined;

  const known = new Map<string, Fields>();
  const remember = (slideId: string, elements: readonly Fields[]) => {
    for (const element of elements) if (element.id) known.set(`${slideId} ${element.id}`, element);
  };
  for (const { id, elements } of deck.slides) remember(id, elements);

  return ops.map((op, i) => {
    const refuse: Refuse = (reason) => {
      throw new DeckOpError(i, reason);
    };
    checkOwnFields(op, Array.isArray(given) ? given[i] : undefined, refuse);
    const slideId =
      op.op === "addSlide" ? String(op.slide?.id ?? `new ${i}`) : "slideId" in op ? op.slideId : "";
    const complete = (element: Fields, id = element.id) => {
      const stored = known.get(`${slideId} ${id}`);
      checkElementFields(element, stored, refuse);
      return withStoredPictures(withIconId(element, stored, icons, refuse), deck, slideId, refuse);
    };
    const completed = withElements(op, complete);
    if (op.op !== "updateElement") remember(slideId, changedElements(completed));
    return completed;
  });
}

/** The records of elements that an operation brings, whole or as a patch. */
function changedElements(op: DeckOp): Fields[] {
  const found: Fields[] = [];
  withElements(op, (element) => {
    found.push(element);
    return element;
  });
  return found;
}

function withElements(op: DeckOp, change: (element: Fields, id?: string) => Fields): DeckOp {
  if (op.op === "updateElement") return { ...op, patch: change(op.patch, op.elementId) };
  if (op.op === "addElement") return { ...op, element: change(op.element) };
  if (op.op === "setElements") return { ...op, elements: op.elements.map((each) => change(each)) };
  if (op.op !== "addSlide" || !Array.isArray(op.slide?.elements)) return op;
  const elements = op.slide.elements.map((each: unknown) => (isRecord(each) ? change(each) : each));
  return { ...op, slide: { ...op.slide, elements } };
}

/** Fields of the operation itself, and of what it changes beside elements. */
function checkOwnFields(op: DeckOp, given: unknown, refuse: Refuse): void {
  // Parsing drops unknown fields, so they are looked for here.
  const beside = isRecord(given) && Object.keys(given).find((name) => !(name in op));
  if (beside) refuse(`${op.op} has no field ${beside}`);
  if (op.op === "setDeck" || op.op === "setTheme") {
    const sent = isRecord(given) && isRecord(given.patch) ? Object.keys(given.patch) : [];
    const lost = sent.find((name) => !(name in op.patch));
    if (lost) refuse(`${op.op} can't change ${lost}`);
  }
  if (op.op === "updateSlide") {
    for (const [name, reason] of Object.entries(SLIDE_PARTS)) if (name in op.patch) refuse(reason);
    const name = unknownField(op.patch, Object.keys(slideSchema.shape), undefined);
    if (name) refuse(`a slide has no field ${name}`);
  }
  if (op.op === "addSlide") {
    const name = unknownField(op.slide, Object.keys(slideSchema.shape), undefined);
    if (name === "title")
      refuse("a new slide has no field title; give it a text element with the role title");
    if (name) refuse(`a slide has no field ${name}`);
  }
  if (op.op === "updateSticker") {
    const name = unknownField(op.patch, Object.keys(stickerSchema.shape), undefined);
    if (name) refuse(`a sticker has no field ${name}`);
  }
}

const SLIDE_PARTS: Readonly<Record<string, string>> = {
  title: "a slide's title is its text element with the role title; change that with updateElement",
  elements: "updateSlide doesn't change elements; use updateElement, or setElements for all of them",
  stickers: "updateSlide doesn't change stickers; use updateSticker",
};

function checkElementFields(given: Fields, stored: Fields | undefined, refuse: Refuse): void {
  const kind = stored?.kind ?? given.kind;
  // Applying the operation names a missing element or an unknown kind.
  if (!isElementKind(kind)) return;
  if (given.kind !== undefined && given.kind !== kind) {
    refuse(`an element stays a ${kind}; remove it and add another`);
  }
  const fields = Object.keys(elementSchemas[kind].shape);
  const unknown = unknownField(given, fields, stored);
  if (unknown) refuse(`a ${kind} has no field ${unknown}${rightPlace(kind, unknown, fields)}`);
  if (kind === "table") checkCells(given.cells, stored, refuse);
  const styleFields = kind === "table" ? TABLE_STYLE_FIELDS : TEXT_STYLE_FIELDS;
  for (const name of ["style", "textStyle"]) {
    const odd = unknownField(given[name], styleFields, stored?.[name]);
    if (odd) refuse(`${name} has no field ${odd}. It has ${styleFields.join(", ")}`);
  }
}

function checkCells(cells: unknown, stored: Fields | undefined, refuse: Refuse): void {
  if (!isRecord(cells)) return;
  for (const [place, look] of Object.entries(cells)) {
    if (!/^\d+,\d+$/.test(place)) {
      refuse(`cells has no key "${place}"; a cell is named "row,column", both counted from 0, such as "1,2"`);
    }
    const former = isRecord(stored?.cells) ? stored.cells[place] : undefined;
    const odd = unknownField(look, CELL_FIELDS, former);
    if (odd) refuse(`a cell has no field ${odd}. It has ${CELL_FIELDS.join(", ")}`);
  }
}

const CELL_FIELDS = Object.keys(tableCellSchema.shape);
const TEXT_STYLE_FIELDS = Object.keys(textBoxStyleSchema.shape);
const TABLE_STYLE_FIELDS = Object.keys(elementSchemas.table.shape.style.shape);

function isElementKind(kind: unknown): kind is ElementKind {
  return typeof kind === "string" && Object.hasOwn(elementSchemas, kind);
}

/** Stored records may have fields of later versions, which agents send back unchanged. */
function unknownField(given: unknown, fields: readonly string[], stored: unknown): string | undefined {
  if (!isRecord(given)) return undefined;
  return Object.keys(given).find(
    (name) => !fields.includes(name) && !(isRecord(stored) && Object.hasOwn(stored, name)),
  );
}

function rightPlace(kind: ElementKind, field: string, fields: readonly string[]): string {
  if (kind === "chart") return "; change a chart with update_chart";
  if (kind === "text" && TEXT_STYLE_FIELDS.includes(field)) return "; it belongs in style";
  if (kind === "shape" && TEXT_STYLE_FIELDS.includes(field)) return "; it belongs in textStyle";
  if (kind === "table" && TABLE_STYLE_FIELDS.includes(field)) return "; it belongs in style";
  return `. It has ${fields.join(", ")}`;
}

/** Agents may leave out the library of a line icon. */
function withIconId(
  given: Fields,
  stored: Fields | undefined,
  icons: ReadonlySet<unknown> | undefined,
  refuse: Refuse,
): Fields {
  const { iconId } = given;
  if (typeof iconId !== "string" || iconId === stored?.iconId || !icons) return given;
  const id = iconId.includes(":") ? iconId : makeIconId("tb", iconId);
  return icons.has(id) ? { ...given, iconId: id } : refuse(`no icon "${iconId}"; search_icons finds ids`);
}
