/*
 * Groups the sequences of single decks into storylines, first by shared slide templates and then
 * by the names that the agent gives. In both rounds one member leads: its entries and steps stand
 * for the whole group, and steps that another member lacks become optional. The other members add
 * their sources and flags, and their sections only where the leader has none.
 */
import { fieldsOf } from "../../base/fieldsOf";
import { jaccardIndex } from "../../base/jaccardIndex";
import { maxBy } from "../../base/lists";
import { replyText } from "../pipeline/agentQuestions";
import { type DeckSequence, MOST_SECTIONS, type SequenceStep } from "./deckSequences";

/** Decks that use much the same slide templates. */
export interface Storyline extends Omit<DeckSequence, "source" | "slides"> {
  sources: string[];
}

/**
 * Three shared templates of four (0.75) are enough, two of three (0.67) are not.
 */
const SAME_STORYLINE = 0.7;

/** How alike two lists are as sets, from 0 to 1. */
export function setSimilarity(a: readonly string[], b: readonly string[]): number {
  return jaccardIndex(new Set(a), new Set(b));
}

/**
 * Each sequence joins the first group whose first deck is similar enough, else it opens a new one.
 * Later members aren't compared, so the result depends on the order of the decks. Sequences
 * without entries are left out.
 */
export function groupStorylines(sequences: readonly DeckSequence[]): Storyline[] {
  const groups: DeckSequence[][] = [];
  for (const sequence of sequences.filter(({ entries }) => entries.length > 0)) {
    const group = groups.find(([first]) => setSimilarity(first.entries, sequence.entries) >= SAME_STORYLINE);
    if (group) group.push(sequence);
    else groups.push([sequence]);
  }
  return groups.map(storylineOf);
}

/** Joins the storylines that the agent gave the same name. `naming` has its reply's entry for each, by position. */
export function mergeNamedStorylines(
  storylines: readonly Storyline[],
  naming: readonly unknown[],
): { groups: Storyline[]; naming: unknown[] } {
  const merged: { key: string; storyline: Storyline; entry: unknown }[] = [];
  for (const [i, storyline] of storylines.entries()) {
    const entry = naming[i];
    // Case is ignored. An empty key never matches, so storylines without a name stay apart.
    const key = replyText(fieldsOf(entry).name).toLowerCase();
    const known = key && merged.find((group) => group.key === key);
    // The one with more decks leads and brings its naming entry, whose purposes follow its own
    // steps. On a tie the earlier one stays. The group keeps its place in the list either way.
    if (!known) merged.push({ key, storyline, entry });
    else if (storyline.sources.length > known.storyline.sources.length) {
      known.storyline = joined(storyline, known.storyline);
      known.entry = entry;
    } else known.storyline = joined(known.storyline, storyline);
  }
  return { groups: merged.map(({ storyline }) => storyline), naming: merged.map(({ entry }) => entry) };
}

/**
 * The leader is the deck with the highest summed similarity to the group. Each deck is also
 * compared with itself, which adds the same to every sum and changes no ranking.
 */
function storylineOf(group: readonly DeckSequence[]): Storyline {
  const likeness = ({ entries }: DeckSequence) =>
    group.reduce((sum, other) => sum + setSimilarity(entries, other.entries), 0);
  const { entries, steps, sections } = maxBy(group, likeness) ?? group[0];
  return {
    sources: group.map(({ source }) => source),
    entries,
    steps: optionalWhereMissing(steps, group),
    sections:
      sections.length > 0
        ? sections
        : [...new Set(group.flatMap((deck) => deck.sections))].slice(0, MOST_SECTIONS),
    agendaRepeats: group.some(({ agendaRepeats }) => agendaRepeats),
    dividers: group.some(({ dividers }) => dividers),
  };
}

/**
 * `entries` are the leader's alone, so a further merge compares steps with the leading deck's
 * templates, not with those of every source.
 */
function joined(leader: Storyline, other: Storyline): Storyline {
  return {
    sources: [...leader.sources, ...other.sources],
    entries: leader.entries,
    steps: optionalWhereMissing(leader.steps, [other]),
    sections: leader.sections.length > 0 ? leader.sections : other.sections,
    agendaRepeats: leader.agendaRepeats || other.agendaRepeats,
    dividers: leader.dividers || other.dividers,
  };
}

function optionalWhereMissing(
  steps: readonly SequenceStep[],
  decks: readonly { entries: string[] }[],
): SequenceStep[] {
  // A step that is already optional stays so, because this only ever adds the flag. For example,
  // steps a, b, c, d against a deck with a, b, c make just d optional.
  return steps.map((step) =>
    decks.every(({ entries }) => entries.includes(step.templateId)) ? step : { ...step, optional: true },
  );
}
