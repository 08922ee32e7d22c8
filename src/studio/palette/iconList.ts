// The icons that the panel lists: those of a tab, or what a search finds. Libraries are loaded when they are needed.
import {
  ICON_LIBRARIES,
  type IconCategory,
  type IconId,
  type IconIndexEntry,
  type IconLibrary,
  type IconRecord,
  makeIconId,
  parseIconId,
} from "../../slides/icons/iconIds";
import { loadIconIndex, loadIconLibrary } from "../../slides/icons/iconLibrary";
import { searchIconIndex } from "../../slides/icons/iconSearch";

export interface ListedIcon {
  /** Absent until more than the icon's position is known. */
  id?: IconId;
  name: string;
  library: IconLibrary;
  /** Missing until its library is loaded. */
  record?: IconRecord;
}

/**
 * The flags can be set while there are icons too, for instance when one of a tab's two libraries
 * is still loading.
 */
export interface IconListState {
  icons: readonly ListedIcon[];
  isLoading: boolean;
  hasFailed: boolean;
}

const PLACEHOLDER_COUNT = 30;

type Source = IconLibrary | "index";

/**
 * `ofTab` and `search` answer at once with what is there and start the loads they lack; `onLoad`
 * then tells the owner to ask again.
 */
export class IconList {
  /**
   * A source without an entry has not been asked for, or was cleared by `retry`. An entry in any
   * state prevents another load.
   */
  private readonly loads = new Map<Source, "loading" | "failed" | "loaded">();
  private readonly records = new Map<IconId, IconRecord>();
  private readonly byLibrary = new Map<IconLibrary, readonly ListedIcon[]>();
  private index: readonly IconIndexEntry[] | undefined;

  /** Called after every load, whether it failed or not. */
  constructor(private readonly onLoad: () => void) {}

  ofTab(tab: IconCategory): IconListState {
    const libraries = tabLibraries(tab);
    for (const library of libraries) this.load(library);
    const found = libraries.flatMap((library) => this.byLibrary.get(library) ?? []);
    const icons = found.filter(({ record }) => record?.c === tab);
    // Two libraries are merged by name; a single one keeps its own order. `filter` has made a new
    // array, so the stored lists are not reordered.
    if (libraries.length > 1) icons.sort((a, b) => a.name.localeCompare(b.name));
    const state = this.stateOf(libraries);
    // Placeholders stand in only while nothing at all is found; the icons of the library that
    // arrives first are shown without waiting for the second.
    return icons.length === 0 && state.isLoading ? { ...state, icons: PLACEHOLDERS } : { ...state, icons };
  }

  search(query: string): IconListState {
    // A search needs only the index. The records may be missing, and the libraries of the icons in
    // sight are then requested through `loadLibraries`.
    this.load("index");
    const found = searchIconIndex(this.index ?? [], query);
    const icons = found.flatMap(({ i, d }): ListedIcon | [] => {
      const id = parseIconId(i);
      // The empty array makes `flatMap` drop an entry whose id can't be parsed.
      return id ? { id: i, name: d, library: id.library, record: this.records.get(i) } : [];
    });
    // Only a failed index counts as a failure, as results can be listed without their libraries.
    // Loading counts for the libraries too, since tiles may be waiting for them.
    const { hasFailed } = this.stateOf(["index"]);
    return { icons, hasFailed, isLoading: this.stateOf(["index", ...ICON_LIBRARIES]).isLoading };
  }

  /** Call it for icons that will be visible soon. */
  loadLibraries(libraries: Iterable<IconLibrary>): void {
    for (const library of libraries) this.load(library);
  }

  /** Lets everything that has failed be loaded again. */
  retry(): void {
    // Starts nothing itself: the next `ofTab`, `search` or `loadLibraries` does.
    for (const [source, state] of this.loads) if (state === "failed") this.loads.delete(source);
  }

  private load(source: Source): void {
    // Without this a failed load would repeat endlessly: its `onLoad` leads to a redraw, which
    // asks for the same source again.
    if (this.loads.has(source)) return;
    this.loads.set(source, "loading");
    const loading = source === "index" ? this.loadIndex() : this.loadLibrary(source);
    // The state is set before `finally` runs `onLoad`, so a redraw from there sees the outcome.
    loading
      .then(
        () => this.loads.set(source, "loaded"),
        (error) => {
          console.error(`[icons] "${source}" can't be loaded`, error);
          this.loads.set(source, "failed");
        },
      )
      .finally(this.onLoad);
  }

  private async loadIndex(): Promise<void> {
    this.index = await loadIconIndex();
  }

  private async loadLibrary(library: IconLibrary): Promise<void> {
    const { icons } = await loadIconLibrary(library);
    const listed = icons.map((record) => ({
      id: makeIconId(library, record.n),
      name: record.d,
      library,
      record,
    }));
    // The same records are kept twice: by id for search results, by library for the tabs.
    for (const { id, record } of listed) this.records.set(id, record);
    this.byLibrary.set(library, listed);
  }

  private stateOf(sources: readonly Source[]) {
    const states = sources.map((source) => this.loads.get(source));
    return { isLoading: states.includes("loading"), hasFailed: states.includes("failed") };
  }
}

/**
 * Without an id or a record, so the grid draws them as skeletons and requests no library for them.
 */
const PLACEHOLDERS: readonly ListedIcon[] = Array.from({ length: PLACEHOLDER_COUNT }, () => ({
  name: "",
  library: "tb",
}));

function tabLibraries(tab: IconCategory): readonly IconLibrary[] {
  if (tab === "flag") return ["fl"];
  return tab === "brand" ? ["si", "tb"] : ["tb"];
}
