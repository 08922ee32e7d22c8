// The reference slides that agents and users draw on. The user's own are kept here, on this device or in their
// cloud store; `serverLibrary` fetches the approved ones of the team, and `librarySearch` finds among both.

import { Listeners } from "../../base/listeners";
import { type Collection, mirrorToCloud } from "../../platform/cloud/cloudMirror";
import { localCollection } from "../../platform/cloud/localCollection";
import { parseLibraryEntry, type SlideLibraryEntry } from "./libraryEntry";

export interface LibraryBackend extends Collection<SlideLibraryEntry> {
  /** Reports changes that were made elsewhere. */
  onChange?(listener: () => void): unknown;
}

let shared: SlideLibrary | undefined;

/** The page's one library. */
export function slideLibrary(): SlideLibrary {
  shared ??= new SlideLibrary(mirrorToCloud("library_slide", defaultBackend(), { parse: parseLibraryEntry }));
  return shared;
}

/** Its methods reject when the storage fails. */
export class SlideLibrary {
  readonly #backend: LibraryBackend;
  readonly #listeners = new Listeners("slide library");
  #listed: Promise<SlideLibraryEntry[]> | undefined;

  constructor(backend: LibraryBackend = defaultBackend()) {
    this.#backend = backend;
    backend.onChange?.(() => this.#changed());
  }

  /** Newest first. The list is shared until the next change: copy it before sorting it. */
  list(): Promise<SlideLibraryEntry[]> {
    this.#listed ??= this.#backend.all().then((entries) => [...entries].sort(newestFirst));
    return this.#listed;
  }

  async get(id: string): Promise<SlideLibraryEntry | undefined> {
    return (await this.list()).find((entry) => entry.id === id);
  }

  async add(entries: readonly SlideLibraryEntry[]): Promise<void> {
    await this.#backend.put(entries);
    this.#changed();
  }

  async remove(ids: readonly string[]): Promise<void> {
    await this.#backend.remove(ids);
    this.#changed();
  }

  /** Returns the function that unsubscribes. */
  onChange(listener: () => void): () => void {
    return this.#listeners.add(listener);
  }

  #changed(): void {
    this.#listed = undefined;
    this.#listeners.emit();
  }
}

function defaultBackend(): LibraryBackend {
  return localCollection({ database: "pvs-library", objectStore: "slides", storageKey: "pvs:library:v1" });
}

function newestFirst(a: SlideLibraryEntry, b: SlideLibraryEntry): number {
  return Number(a.addedAt < b.addedAt) - Number(a.addedAt > b.addedAt);
}
