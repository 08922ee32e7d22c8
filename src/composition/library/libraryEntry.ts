import * as z from "zod";
import { plainCopy } from "../../base/plainCopy";
import { type AgendaLook, agendaLookSchema } from "../../deck/components/agendaLook";
import { type Deck, newId, type Slide, slideSchema, type Theme, themeSchema } from "../../deck/model/schemas";
import { slideTitle, withoutStorylineSlides } from "../../deck/model/slideReads";
import { type SlideSignature, slideChartTypes, slidePlainText, slideSignature } from "./slideSignature";

/** A reference slide. */
export interface SlideLibraryEntry {
  /** "lib-…" in the local library, "sl:…" on the server. */
  id: string;
  deckName: string;
  slide: Slide;
  theme: Theme;
  signature: SlideSignature;
  title: string;
  text: string;
  chartTypes: string[];
  /** The company style it was collected for. Style learning also writes the five fields below. */
  styleId?: string;
  /** Its position in its deck, counted from 1. */
  slideNo?: number;
  deckSlides?: number;
  /** The positions, counted from 0, of near-duplicates that it represents. */
  also?: number[];
  /** The highlighted agenda row of each of those, by position. */
  agendaCurrent?: Record<string, string>;
  agendaLook?: AgendaLook;
  addedAt: string;
}

const entrySchema: z.ZodType<SlideLibraryEntry> = z.object({
  id: z.string(),
  deckName: z.string(),
  slide: slideSchema,
  theme: themeSchema,
  signature: z.object({ grid: z.string(), counts: z.record(z.string(), z.number()), archetype: z.string() }),
  title: z.string(),
  text: z.string(),
  chartTypes: z.array(z.string()),
  styleId: z.string().optional(),
  slideNo: z.number().optional(),
  deckSlides: z.number().optional(),
  also: z.array(z.number()).optional(),
  agendaCurrent: z.record(z.string(), z.string()).optional(),
  agendaLook: agendaLookSchema.optional(),
  addedAt: z.string(),
});

/** Throws for a record that is no entry. */
export function parseLibraryEntry(data: unknown): SlideLibraryEntry {
  return entrySchema.parse(data);
}

/** An entry for every slide that has something on it. */
export function libraryEntriesFromDeck(
  deck: Deck,
  deckName = deck.title,
  styleId?: string,
): SlideLibraryEntry[] {
  const addedAt = new Date().toISOString();
  return withoutStorylineSlides(deck)
    .slides.filter(({ elements }) => elements.length > 0)
    .map((slide) => ({
      id: newId("lib"),
      deckName: deckName || "Untitled deck",
      slide: plainCopy({ ...slide, stickers: [] }),
      theme: plainCopy(deck.theme),
      signature: slideSignature(slide),
      title: slideTitle(slide),
      text: slidePlainText(slide),
      chartTypes: slideChartTypes(slide),
      ...(styleId && { styleId }),
      addedAt,
    }));
}
