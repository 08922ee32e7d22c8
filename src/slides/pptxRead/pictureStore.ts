// The pictures of a deck. It holds them itself, so they are stored no larger than they are shown, and all of them
// together stay within a budget. They are prepared a few at a time while the shapes are still being read: until
// `settle`, an element holds a ticket in place of its picture.
import { inParallel } from "../../base/inParallel";
import type { SlideElement } from "../../deck/model/schemas";
import { extensionOf, type PackagePart, type PackageReader, PICTURE_TYPES } from "./packageReader";
import { type EncodedPicture, type PictureLook, preparePicture } from "./pictureEncoding";
import type { PictureSource } from "./pictureSource";
import type { StagePlacement } from "./stagePlacement";

export interface PictureRequest {
  source: PictureSource;
  frame: { w: number; h: number };
  isMirrored?: boolean;
  /** Returns the element to use if the picture can't be loaded; undefined removes the element. */
  without(element: SlideElement): SlideElement | undefined;
}

interface PictureContext {
  owner: PackagePart;
  stage: StagePlacement;
  slideNumber: number;
  isLayer: boolean;
}

/** One file in one look: a logo that stands on every slide is prepared once. */
interface Picture {
  bytes: Uint8Array;
  mediaType: string;
  look: PictureLook;
  /** The first slide that shows it. */
  slideNumber: number;
  /** Pictures of masters and layouts are never refused. */
  isLayer: boolean;
  encoded?: EncodedPicture;
}

const PICTURE_BUDGET_BYTES = 3_000_000;
const AT_ONCE = 6;

export class PictureStore {
  private readonly files = new Map<string, Uint8Array>();
  /** In the order of the document. */
  private readonly pictures: Picture[] = [];
  private readonly tickets = new Map<string, { picture: Picture; without: PictureRequest["without"] }>();
  private readonly lanes = Array.from({ length: AT_ONCE }, () => Promise.resolve());

  constructor(
    private readonly reader: PackageReader,
    private readonly signal?: AbortSignal,
  ) {}

  /** Returns the ticket to put in place of a data URL; undefined when there is no such picture that a page can draw. */
  loadPicture(
    { source, frame, isMirrored = false, without }: PictureRequest,
    context: PictureContext,
  ): string | undefined {
    const { owner, stage, slideNumber, isLayer } = context;
    const path = (source.owner ?? owner).links.get(source.embed)?.target;
    if (path === undefined) return undefined;
    const extension = extensionOf(path);
    if (!Object.hasOwn(PICTURE_TYPES, extension)) {
      this.reader.warn(
        `Slide ${slideNumber}: .${extension} pictures cannot be drawn in a browser, shown as a placeholder`,
      );
      return undefined;
    }
    const bytes = this.file(path);
    if (!bytes) return undefined;
    const { crop, tileScale, effects } = source;
    const tileInch = tileScale && tileScale * 72 * stage.pointFactor;
    const look: PictureLook = {
      w: Math.round(frame.w),
      h: Math.round(frame.h),
      crop,
      tileInch,
      effects,
      isMirrored,
    };
    const picture =
      this.pictures.find(
        (known) => known.bytes === bytes && JSON.stringify(known.look) === JSON.stringify(look),
      ) ?? this.start({ bytes, mediaType: PICTURE_TYPES[extension], look, slideNumber, isLayer });
    const ticket = `picture:${this.tickets.size}`;
    this.tickets.set(ticket, { picture, without });
    return ticket;
  }

  /** Waits for all pictures, and decides in the order of the document which of them the budget takes. */
  async settle(): Promise<void> {
    await Promise.all(this.lanes);
    const total = this.pictures.reduce((sum, { encoded }) => sum + (encoded?.bytes ?? 0), 0);
    if (total > PICTURE_BUDGET_BYTES) await this.shrink();
    this.signal?.throwIfAborted();
    let accepted = 0;
    for (const picture of this.pictures) {
      const { encoded, slideNumber, isLayer } = picture;
      if (!encoded) continue;
      if (!isLayer && accepted + encoded.bytes > PICTURE_BUDGET_BYTES) {
        this.reader.warn(
          `Slide ${slideNumber}: picture over the deck's size budget replaced by a placeholder`,
        );
        picture.encoded = undefined;
      } else {
        accepted += encoded.bytes;
      }
    }
  }

  /** After `settle`: the element with its picture in place of the ticket. */
  withPicture(element: SlideElement): SlideElement | undefined {
    const field =
      element.kind === "image" ? element.src : element.kind === "shape" ? element.fillImage : undefined;
    const ticket = this.tickets.get(field ?? "");
    if (!ticket) return element;
    const src = ticket.picture.encoded?.src;
    if (!src) return ticket.without(element);
    return element.kind === "shape" ? { ...element, fillImage: src } : { ...element, ...{ src } };
  }

  /** Files with the same content are one array, whatever their paths. */
  private file(path: string): Uint8Array | undefined {
    const known = this.files.get(path);
    if (known) return known;
    const read = this.reader.bytes(path);
    if (!read) return undefined;
    const bytes = [...new Set(this.files.values())].find((other) => areEqual(other, read)) ?? read;
    this.files.set(path, bytes);
    return bytes;
  }

  private start(picture: Picture): Picture {
    const lane = this.pictures.push(picture) % AT_ONCE;
    this.lanes[lane] = this.lanes[lane].then(() => this.encode(picture));
    return picture;
  }

  private async encode(picture: Picture, limit?: { bytes: number; before: number }): Promise<void> {
    if (this.signal?.aborted) return;
    picture.encoded = await preparePicture(picture.bytes, picture.mediaType, picture.look, limit);
  }

  /** Small pictures stay as they are; the large ones share what is left of the budget equally. */
  private async shrink(): Promise<void> {
    const sizes = this.pictures.map(({ encoded }) => encoded?.bytes ?? 0).sort((a, b) => a - b);
    let left = PICTURE_BUDGET_BYTES;
    while (sizes[0] * sizes.length <= left) left -= sizes.shift() ?? 0;
    const bytes = left / sizes.length;
    await inParallel(this.pictures, AT_ONCE, async (picture) => {
      const before = picture.encoded?.bytes ?? 0;
      if (before > bytes) await this.encode(picture, { bytes, before });
    });
  }
}

function areEqual(a: Uint8Array, b: Uint8Array): boolean {
  if (a.length !== b.length) return false;
  for (let i = 0; i < a.length; i++) if (a[i] !== b[i]) return false;
  return true;
}
