// The approved slides that the web service offers to the user and their team. Nothing here throws: a failure
// gives fewer entries.

import * as z from "zod";
import { fieldsOf } from "../../base/fieldsOf";
import { plainCopy } from "../../base/plainCopy";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import { newId } from "../../deck/model/schemas";
import { describeSlide } from "../classify/describeSlide";
import { ruleKind } from "../classify/ruleKind";
import { slidesPageToElements } from "../googlePages/pageElements";
import { parseSlidesPage } from "../googlePages/pageModel";
import { pageTextItems } from "../googlePages/pageText";
import { isSlideKind, type SlideKindId } from "../slideKinds";
import type { SlideLibraryEntry } from "./libraryEntry";
import { slideChartTypes, slidePlainText, slideSignature } from "./slideSignature";

type Scope = "mine" | "team";

/**
 * An entry in the form that the local library uses, with the server's own facts added. `entryId`
 * is the id on the server, and `id` is the same with a prefix.
 */
export interface ServerLibraryEntry extends SlideLibraryEntry {
  origin: "slideLibrary";
  entryId: string;
  version: number;
  scope: Scope;
  owner: string;
  tags: string[];
  slideKind: SlideKindId;
  texts: { title: string; body: string[]; notes: string };
}

export interface ServerLibrary {
  search(query: string, options?: { archetype?: string }): Promise<ServerLibraryEntry[]>;
  /** Knows only the entries that a search has found. */
  get(id: string): Promise<ServerLibraryEntry | undefined>;
}

export interface ServerLibraryOptions {
  /** Null when nobody is signed in; status 0 when the service can't be reached. */
  getJson(path: string): Promise<{ status: number; data?: unknown } | null | undefined>;
  now?(): number;
}

/**
 * Marks ids of server entries; `get` answers undefined for an id without it.
 */
const ID_PREFIX = "sl:";
const SLIDES_PATH = "/api/library/slides";
const LIST_LIFETIME_MS = 60_000;
/**
 * Bounds the detail requests of one search. It is larger than MOST_RESULTS because some loads may
 * fail or be dropped by the archetype filter.
 */
const MOST_LOADS = 10;
const MOST_RESULTS = 5;
const BODY_ROLES = ["body", "subtitle", "other"];

/**
 * The fields without a fallback decide whether an item counts: a draft, or an item whose
 * approvedVersion is null, fails to parse. The fields with `catch` only fall back to a default, so
 * a bad title or tag list doesn't cost the slide.
 */
const approvedItem = z.object({
  id: z.string(),
  kind: z.literal("slide"),
  status: z.literal("approved"),
  approvedVersion: z.number(),
  expiresAt: z.string().nullish(),
  scope: z.enum(["mine", "team"]).optional().catch(undefined),
  title: z.string().catch(""),
  tags: z.array(z.string()).catch([]),
  slideKind: z.unknown().optional(),
  ownerName: z.string().catch(""),
  updatedAt: z.string().catch(""),
});

type Item = z.infer<typeof approvedItem> & { scope: Scope };
type Load = Promise<ServerLibraryEntry | undefined>;

/** One for each signed-in user: it remembers what it has fetched. */
export function createServerLibrary({ getJson, now = Date.now }: ServerLibraryOptions): ServerLibrary {
  const lists = new Map<string, { at: number; items: Item[] }>();
  /** By entry id, then by version. */
  const loads = new Map<string, Map<number, Load>>();

  // Any reply but a 200, a null one included, becomes an empty object, so callers need to check
  // only the fields they read.
  async function fetchFields(path: string): Promise<Record<string, unknown>> {
    const reply = await getJson(path);
    return reply?.status === 200 ? fieldsOf(reply.data) : {};
  }

  // Only a reply that holds an array is remembered. An empty array counts and is kept for the full
  // minute, whereas a failed request is made again by the next search.
  async function list(scope: Scope, query: string): Promise<Item[]> {
    const key = `${scope}\n${query}`;
    const known = lists.get(key);
    if (known && now() - known.at < LIST_LIFETIME_MS) return known.items;
    const filter = query ? `&q=${encodeURIComponent(query)}` : "";
    const { slides } = await fetchFields(`${SLIDES_PATH}?scope=${scope}&status=approved&kind=slide${filter}`);
    if (!Array.isArray(slides)) return [];
    // Each slide is parsed by itself, so a malformed one is left out without losing the rest. An
    // item that names no valid scope takes the one that was asked for.
    const items = slides
      .flatMap((slide) => approvedItem.safeParse(slide).data ?? [])
      .map((item) => ({ ...item, scope: item.scope ?? scope }));
    lists.set(key, { at: now(), items });
    return items;
  }

  // Stores the promise and not its result, so searches that overlap share one request for the same
  // version. A new approved version has its own key and is fetched afresh.
  function load(item: Item): Load {
    const { id, approvedVersion: version } = item;
    const versions = loads.get(id) ?? new Map<number, Load>();
    loads.set(id, versions);
    const loading =
      versions.get(version) ??
      fetchFields(`${SLIDES_PATH}/${encodeURIComponent(id)}?version=${version}`)
        .then((detail) => serverEntryToLibraryEntry(item, detail))
        .catch(logFailure)
        .then((entry) => {
          // This runs only after the promise has been stored below, since promise callbacks are
          // never synchronous; otherwise the failed load would be stored again after its removal.
          if (!entry) versions.delete(version); // a later search tries again
          return entry;
        });
    versions.set(version, loading);
    return loading;
  }

  return {
    // Lists both scopes at once, cleans the items, loads the first ten and returns up to five. The
    // archetype is known only from a loaded slide's signature, so that filter comes after the
    // loading and can't reach beyond those ten.
    async search(query, { archetype } = {}) {
      const listed = await Promise.all(
        [list("mine", query), list("team", query)].map((items) => items.catch(logFailure)),
      );
      // The user's own items come first, so a slide in both lists keeps the user's version of the
      // item. An expiry date that can't be parsed gives NaN, which is never greater than now, so
      // that item is dropped as if expired.
      const usable = listed
        .flatMap((items) => items ?? [])
        .filter(({ expiresAt }) => !expiresAt || Date.parse(expiresAt) > now())
        .filter((item, i, items) => items.findIndex(({ id }) => id === item.id) === i);
      const loaded = await Promise.all(usable.slice(0, MOST_LOADS).map(load));
      return loaded
        .flatMap((entry) => entry ?? [])
        .filter(({ signature }) => !archetype || signature.archetype === archetype)
        .slice(0, MOST_RESULTS);
    },
    async get(id) {
      // The highest version loaded wins. For an id whose loads all failed, the map is empty,
      // Math.max gives -Infinity and the lookup finds nothing.
      const versions = id.startsWith(ID_PREFIX) ? loads.get(id.slice(ID_PREFIX.length)) : undefined;
      return versions?.get(Math.max(...versions.keys()));
    },
  };
}

/**
 * Gives undefined when the layout can't be parsed, which `load` treats like a failed request: the
 * version is forgotten and can be tried again.
 */
function serverEntryToLibraryEntry(
  item: Item,
  detail: Record<string, unknown>,
): ServerLibraryEntry | undefined {
  const { layout, charts } = fieldsOf(detail.model);
  const page = parseSlidesPage(layout);
  if (!page) return undefined;
  const theme = plainCopy(DEFAULT_THEME);
  const converted = slidesPageToElements(page, { theme, charts: new Map(Object.entries(fieldsOf(charts))) });
  const slide = newSlide({ id: newId("sl"), status: "edited", ...converted });
  // As the middle one of three slides, it is taken neither for a cover nor for a closing page.
  const slideKind = isSlideKind(item.slideKind)
    ? item.slideKind
    : ruleKind(describeSlide(slide, theme, item.title, 1, 3)).kind;

  // The roles are read from the parsed page, because notes are wanted here too. Without a title
  // text on the page, the item's title stands in.
  const textItems = pageTextItems(page);
  const textsOf = (roles: readonly string[]) =>
    textItems.filter(({ role }) => roles.includes(role)).map(({ text }) => text);
  const texts = {
    title: textsOf(["title"])[0] ?? item.title,
    body: textsOf(BODY_ROLES),
    notes: textsOf(["notes"]).join("\n"),
  };
  return {
    id: ID_PREFIX + item.id,
    deckName: item.scope === "team" ? "Team slide library" : "My slide library",
    slide: { ...slide, kind: slideKind },
    theme,
    signature: slideSignature(slide),
    title: item.title,
    text: [slidePlainText(slide), ...item.tags, ...texts.body, texts.notes].filter(Boolean).join("\n"),
    chartTypes: slideChartTypes(slide),
    addedAt: item.updatedAt,
    origin: "slideLibrary",
    entryId: item.id,
    version: item.approvedVersion,
    scope: item.scope,
    owner: item.ownerName,
    tags: item.tags,
    slideKind,
    texts,
  };
}

/**
 * Returns undefined so that it can serve directly as a rejection handler: the callers drop
 * undefined with `?? []`.
 */
function logFailure(error: unknown): undefined {
  console.warn("[slide library] the server's slides can't be read:", error);
  return undefined;
}
