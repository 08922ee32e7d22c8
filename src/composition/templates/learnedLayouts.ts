// The slide layouts of a company's PowerPoint decks, as its style keeps them.

import { groupBy, maxBy } from "../../base/lists";
import { plainCopy, samePlain } from "../../base/plainCopy";
import { frameArea, frameOverlap, roundedFrame } from "../../deck/components/geometry";
import {
  type Deck,
  type DeckLayout,
  type DeckMaster,
  type Frame,
  type LayoutPlaceholder,
  newId,
  type TextElement,
  type TextRole,
} from "../../deck/model/schemas";
import type { Style, StyleLayout } from "../../deck/style/styleSchema";

type Layout = Pick<DeckLayout, "name" | "placeholders">;

export interface LayoutMerge {
  layouts: StyleLayout[];
  textDefaults: Style["textDefaults"];
  /** Keyed by deck name: maps the deck's own layout ids to those of the merged layouts. */
  remap: Map<string, Map<string, string>>;
}

/** Adds the layouts that the decks' slides use. A deck that was imported before replaces its counts. */
export function mergeImportedLayouts(
  layouts: readonly StyleLayout[],
  textDefaults: Style["textDefaults"],
  imported: readonly { name: string; deck: Deck }[],
): LayoutMerge {
  const isImported = (deckName: string) => imported.some(({ name }) => name === deckName);
  const merged = layouts.map((layout) => ({
    ...layout,
    uses: Object.fromEntries(Object.entries(layout.uses).filter(([name]) => !isImported(name))),
  }));
  const remap: LayoutMerge["remap"] = new Map();
  const weights: { text: DeckMaster["text"]; count: number }[] = [];

  for (const { name, deck } of imported) {
    const ids = remap.get(name) ?? new Map<string, string>();
    remap.set(name, ids);
    for (const { layout, master, count } of usedLayouts(deck)) {
      const signature = layoutSignature(layout);
      const target =
        merged.find((other) => layoutSignature(other) === signature) ?? learnedLayout(layout, master);
      if (!merged.includes(target)) merged.push(target);
      target.uses = {
        ...target.uses,
        [name]: count + (Object.hasOwn(target.uses, name) ? target.uses[name] : 0),
      };
      ids.set(layout.id, target.id);
      const pooled = weights.find(({ text }) => samePlain(text, master?.text));
      if (pooled) pooled.count += count;
      else if (master) weights.push({ text: master.text, count });
    }
  }
  const heaviest = maxBy(weights, ({ count }) => count);
  return {
    layouts: merged.filter((layout) => layoutUseCount(layout) > 0),
    textDefaults: heaviest ? plainCopy(heaviest.text) : textDefaults,
    remap,
  };
}

/** Equal for layouts of the same name with their placeholders in the same places. */
export function layoutSignature({ name, placeholders }: Layout): string {
  const entries = placeholders.map(
    ({ type, idx, frame }) => `${type}${idx ?? ""}:${Object.values(roundedFrame(frame)).join(",")}`,
  );
  return `${name}|${entries.sort().join(";")}`;
}

export function layoutUseCount({ uses }: Pick<StyleLayout, "uses">): number {
  return Object.values(uses).reduce((sum, count) => sum + count, 0);
}

/** The largest placeholder for a title, a subtitle or body text. Tiny ones hold captions, whatever their role. */
export function placeholderForRole({ placeholders }: Layout, role: TextRole): LayoutPlaceholder | undefined {
  const wanted = role === "bullets" ? "body" : role;
  if (wanted !== "title" && wanted !== "subtitle" && wanted !== "body") return undefined;
  const fitting = placeholders.filter(
    ({ role: own, frame }) =>
      own === wanted && (own === "title" || (frame.h >= 18 && frameArea(frame) >= 4000)),
  );
  return maxBy(fitting, ({ frame }) => frameArea(frame));
}

export function matchLayoutPlaceholder(
  layout: Layout,
  { ph, role }: Pick<TextElement, "ph" | "role">,
): LayoutPlaceholder | undefined {
  const ofType = layout.placeholders.filter(({ type }) => type === ph?.type);
  return (
    ofType.find(({ idx }) => idx !== undefined && idx === ph?.idx) ??
    ofType[0] ??
    placeholderForRole(layout, role)
  );
}

/** Whether more than half of the frames lie where `frame` does. */
export function framesMostlyOverlap(frames: readonly Frame[], frame: Frame, threshold = 0.8): boolean {
  return frames.filter((other) => frameOverlap(other, frame) >= threshold).length > frames.length / 2;
}

function usedLayouts({ slides, layouts = [], masters = [] }: Deck) {
  const users = groupBy(
    slides.filter(({ elements }) => elements.length > 0),
    ({ layoutId }) => layoutId,
  );
  return layouts
    .map((layout) => ({
      layout,
      master: masters.find(({ id }) => id === layout.masterId),
      count: users.get(layout.id)?.length ?? 0,
    }))
    .filter(({ count }) => count > 0);
}

function learnedLayout(
  { name, background, placeholders }: DeckLayout,
  master: DeckMaster | undefined,
): StyleLayout {
  const { fontHeading, fontBody } = master ?? {};
  return plainCopy({ id: newId("lay"), name, background, fontHeading, fontBody, placeholders, uses: {} });
}
