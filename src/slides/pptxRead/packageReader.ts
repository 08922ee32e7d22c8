// An open presentation file: its XML parts with their links to other parts, and the warnings for the user.
import { xmlAttr, xmlDescendants } from "../geometry/ooxmlXml";
import { parseXml, type XmlElement } from "../geometry/xmlTree";
import { openZip, type ZipArchive } from "./zipArchive";

export interface PackagePart {
  /** Inside the archive, without a leading slash. */
  path: string;
  root: XmlElement;
  /** Links to other parts of the package, by id. Those that leave the package are left out. */
  links: ReadonlyMap<string, PartLink>;
}

export interface PartLink {
  target: string;
  type: string;
}

/** Picture types that a page can draw, by file extension. */
export const PICTURE_TYPES: Readonly<Record<string, string>> = {
  png: "image/png",
  jpg: "image/jpeg",
  jpeg: "image/jpeg",
  gif: "image/gif",
  svg: "image/svg+xml",
  webp: "image/webp",
  bmp: "image/bmp",
};

export class PackageReader {
  private readonly archive: ZipArchive;
  private readonly parts = new Map<string, PackagePart | undefined>();
  private readonly warningCounts = new Map<string, number>();

  /** Throws when the bytes aren't an archive, or one that unpacks to too much. */
  constructor(bytes: Uint8Array) {
    this.archive = openZip(bytes, (path) => isXml(path) || extensionOf(path) in PICTURE_TYPES);
  }

  warn(text: string) {
    this.warningCounts.set(text, (this.warningCounts.get(text) ?? 0) + 1);
  }

  /** Each text once, in the order of their first time. */
  get warnings(): string[] {
    return [...this.warningCounts].map(([text, count]) => (count > 1 ? `${text} (${count}x)` : text));
  }

  /** Undefined when the package has no such part, or one that can't be read. */
  part(path: string | undefined): PackagePart | undefined {
    if (path === undefined) return undefined;
    if (!this.parts.has(path)) this.parts.set(path, this.readPart(path));
    return this.parts.get(path);
  }

  /** The part behind a link of that id. */
  linked(part: PackagePart, id: string | undefined): PackagePart | undefined {
    return id === undefined ? undefined : this.part(part.links.get(id)?.target);
  }

  /** The part behind the first link whose type ends so: "/slideLayout". */
  related(part: PackagePart | undefined, typeEnd: string): PackagePart | undefined {
    const link = [...(part?.links.values() ?? [])].find(({ type }) => type.endsWith(typeEnd));
    return this.part(link?.target);
  }

  bytes(path: string): Uint8Array | undefined {
    return this.archive.read(path);
  }

  private readPart(path: string): PackagePart | undefined {
    const bytes = this.archive.read(path);
    if (!bytes) return undefined;
    const slash = path.lastIndexOf("/") + 1;
    const linkBytes = this.archive.read(`${path.slice(0, slash)}_rels/${path.slice(slash)}.rels`);
    const links = new Map<string, PartLink>();
    for (const element of xmlDescendants(linkBytes && parseXml(decodeXml(linkBytes)), "Relationship")) {
      const [id, target, type] = ["Id", "Target", "Type"].map((name) => xmlAttr(element, name));
      if (!id || !target || xmlAttr(element, "TargetMode") === "External") continue;
      links.set(id, { target: resolvePartPath(path, target), type: type ?? "" });
    }
    return { path, root: parseXml(decodeXml(bytes)), links };
  }
}

/** The path of a link's target, which is written from the folder of the part or from the package's root. */
function resolvePartPath(sourcePath: string, target: string): string {
  const folders = target.startsWith("/") ? [] : sourcePath.split("/").slice(0, -1);
  for (const segment of target.split("/")) {
    if (segment === "..") folders.pop();
    else if (segment !== "" && segment !== ".") folders.push(segment);
  }
  return folders.join("/");
}

export function extensionOf(path: string): string {
  return path.slice(path.lastIndexOf(".") + 1).toLowerCase();
}

function isXml(path: string): boolean {
  return /\.(?:xml|rels|vml)$/i.test(path);
}

/** XML is written in UTF-8, or in UTF-16 with a mark at its start. */
function decodeXml(bytes: Uint8Array): string {
  const mark = (bytes[0] << 8) | bytes[1];
  const encoding = mark === 0xfffe ? "utf-16le" : mark === 0xfeff ? "utf-16be" : "utf-8";
  return new TextDecoder(encoding).decode(bytes);
}
