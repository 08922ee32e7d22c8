// Tools for material: icons, reference slides, and the pictures that belong to a question to the agent.

import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { clamp } from "../../base/clamp";
import { groupBy } from "../../base/lists";
import { fail } from "../../chartInput/inputChecks";
import type { Slide, SlideElement, TextRole, Theme } from "../../deck/model/schemas";
import { loadIconIndex } from "../../slides/icons/iconLibrary";
import { searchIconIndex } from "../../slides/icons/iconSearch";
import { pipelineImageResult } from "../agents/pipelineImages";
import type { SlideLibraryEntry } from "../library/libraryEntry";
import { mergeLibraryResults, searchLibrary } from "../library/librarySearch";
import type { ServerLibraryEntry } from "../library/serverLibrary";
import { slideLibrary } from "../library/slideLibrary";
import { readableElement } from "./pictureMarks";
import { pictureResult } from "./toolAnswers";
import { givenText, requireText } from "./toolArguments";
import type { ToolCall } from "./toolCall";

type Reference = ServerLibraryEntry | (SlideLibraryEntry & { origin: "studio" });

const ICON_COUNT = { usual: 12, most: 30 };
const MOST_ICON_TERMS = 8;
const MOST_REFERENCES = 10;
const CHROME_ROLES: readonly TextRole[] = ["tracker", "source", "footer"];

export async function searchIcons({ args, host }: ToolCall): Promise<ActionResult> {
  const query = requireText(args.query, "query");
  const limit = clamp(Math.round(Number(args.limit) || ICON_COUNT.usual), 1, ICON_COUNT.most);
  const index = await (host.iconIndex?.() ?? loadIconIndex());
  const found = searchIconIndex(index, query, { limit, libraries: [args.library === "si" ? "si" : "tb"] });
  const icons = found.map(({ i: id, d: name, t: terms }) => ({
    id,
    name,
    terms: terms?.match(/\S+/g)?.slice(0, MOST_ICON_TERMS).join(" "),
  }));
  return textResult({ query, icons });
}

export async function searchReferences(call: ToolCall): Promise<ActionResult> {
  const [entries, style] = await Promise.all([slideLibrary().list(), call.style()]);
  const archetype = givenText(call.args.archetype);
  async function search(query: string): Promise<Reference[]> {
    const ofStyle = style ? searchLibrary(entries, query, { archetype, styleId: style.id }) : [];
    const local = [...new Set([...ofStyle, ...searchLibrary(entries, query, { archetype })])];
    const served = (await call.options.slideLibrary?.search(query, { archetype })) ?? [];
    return mergeLibraryResults(served, local.slice(0, MOST_REFERENCES), MOST_REFERENCES);
  }
  const matches = await search(givenText(call.args.query) ?? "");
  const results = matches.length > 0 ? matches : await search("");
  return textResult({
    total: entries.length,
    slideLibrary: results.filter(({ origin }) => origin === "slideLibrary").length || undefined,
    note: results.length > matches.length ? "No keyword match; these are the newest references." : undefined,
    results: results.map(referenceSummary),
  });
}

export async function getReference({ args, host, options, queueRender }: ToolCall): Promise<ActionResult> {
  const id = requireText(args.id, "id");
  const entry = (await slideLibrary().get(id)) ?? (await options.slideLibrary?.get(id));
  if (!entry) fail(`no reference "${id}". Call search_library for ids`);
  const { slide, theme } = entry;
  const picture = await queueRender(
    () => host.renderReferencePng?.(slide, theme) ?? renderReference(slide, theme),
  );
  const reference = {
    id,
    deck: entry.deckName,
    archetype: entry.signature.archetype,
    theme: { fontHeading: theme.fontHeading, colors: theme.colors },
    slide: {
      ...slide,
      elements: slide.elements.map((each) => readableElement(each, "[picture]")),
      stickers: undefined,
    },
  };
  return pictureResult(JSON.stringify(reference), picture);
}

export function getPipelineImage({ args }: ToolCall): ActionResult {
  return pipelineImageResult(requireText(args.id, "id"));
}

/** A slide's composition in one line: "title; chart waterfall; 3 text; 1 shape". */
function slideComposition({ elements }: Slide): string {
  const named: string[] = [];
  const others: SlideElement[] = [];
  for (const element of elements) {
    if (element.kind === "chart") named.push(`chart ${element.spec.type}`);
    else if (element.kind === "text" && element.role === "title") named.push("title");
    else if (element.kind !== "text" || !CHROME_ROLES.includes(element.role)) others.push(element);
  }
  const counts = [...groupBy(others, ({ kind }) => kind)].map(([kind, group]) => `${group.length} ${kind}`);
  return [...named, ...counts].join("; ");
}

function referenceSummary(entry: Reference) {
  const { id, origin, deckName: deck, title, signature, slide } = entry;
  const summary = {
    id,
    origin,
    deck,
    title,
    archetype: signature.archetype,
    elements: slideComposition(slide),
  };
  if (entry.origin === "studio") return summary;
  const { slideKind, tags, scope, owner, version, texts } = entry;
  return { ...summary, slideKind, tags, scope, owner, version, text: texts };
}

async function renderReference(slide: Slide, theme: Theme): Promise<string> {
  const { slideToPng } = await import("../../slides/imageExport");
  return slideToPng(slide, theme, { pixelRatio: 1 });
}
