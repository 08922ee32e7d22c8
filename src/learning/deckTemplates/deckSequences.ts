// A deck template records the order in which a company's decks use its slide templates. Each deck is read here as a
// sequence of templates with sections; `storylines` groups like sequences, and `buildDeckTemplate` names a group.

import { groupBy } from "../../base/lists";
import { splitWords } from "../../base/words";
import type { SlideDescription } from "../../composition/classify/describeSlide";
import { agendaCurrentLabel } from "../../composition/classify/foldDuplicates";
import type { DeckTemplate } from "../../deck/style/styleSchema";
import { cleanSectionTitle, subsectionDividers, type TemplatedSlide } from "./dividerTitles";

export type SequenceStep = Omit<DeckTemplate["sequence"][number], "purpose">;

export interface DeckSequence {
  source: string;
  /** How many reference slides the deck has. */
  slides: number;
  /** Template ids in slide order; one that repeats on consecutive slides stands once. */
  entries: string[];
  steps: SequenceStep[];
  sections: string[];
  agendaRepeats: boolean;
  dividers: boolean;
}

/** A slide at one position of its deck. A near-duplicate is represented by the slide that it was merged into. */
interface Position extends TemplatedSlide {
  index: number;
  tracker: string;
  /** The agenda's highlighted row. */
  agendaLabel: string | undefined;
}

export const MOST_SECTIONS = 12;
/** Titles of up to this many words are topics rather than messages. */
const MOST_TOPIC_WORDS = 4;
/** These neither open a section nor have titles that count. */
const OUTER_KINDS = ["cover", "end", "disclaimer", "contact"];

export function learnDeckSequences<Description extends SlideDescription>(
  slides: readonly Description[],
  templateOf: (slide: Description) => string | undefined,
): DeckSequence[] {
  return [...groupBy(slides, ({ source }) => source)].map(([source, deck]) => {
    const positions = deck
      .flatMap((slide) => positionsOf(slide, templateOf(slide)))
      .sort((a, b) => a.index - b.index);
    const walk = new DeckWalk(subsectionDividers(positions));
    for (const position of positions) walk.visit(position);
    return { source, slides: deck.length, ...walk.result() };
  });
}

function positionsOf(description: SlideDescription, templateId: string | undefined): Position[] {
  const { slide, index, also, agendaCurrent, kind = "other", title, tracker } = description;
  if (slide.hidden || templateId === undefined) return [];
  const shared = { templateId, kind, title, tracker };
  return [
    { ...shared, index, agendaLabel: kind === "agenda" ? agendaCurrentLabel(slide) : undefined },
    ...also.map((folded) => ({ ...shared, index: folded, agendaLabel: agendaCurrent[folded] })),
  ];
}

/** Follows one deck from slide to slide, and notes the sections that agendas, dividers and trackers open. */
class DeckWalk {
  private readonly entries: string[] = [];
  private readonly steps: { step: SequenceStep; titleWords: number }[] = [];
  private readonly sections = new Set<string>();
  private section: string | undefined;
  private agendas = 0;
  private hasDividers = false;
  private isInAppendix = false;
  /** Set from an agenda that announces a section until the slide that begins it. */
  private announced: { label: string | undefined } | undefined;

  constructor(private readonly subsectionTemplates: ReadonlySet<string>) {}

  visit(position: Position): void {
    const { templateId, kind } = position;
    if (this.entries.at(-1) !== templateId) this.entries.push(templateId);
    if (kind === "agenda") this.visitAgenda(position);
    else if (isDivider(kind)) this.visitDivider(position);
    else if (OUTER_KINDS.includes(kind)) this.addStep(position, 0);
    else this.visitContent(position);
  }

  result(): Omit<DeckSequence, "source" | "slides"> {
    return {
      entries: this.entries,
      steps: this.steps.map(({ step, titleWords }) =>
        titleWords >= 1 && titleWords <= MOST_TOPIC_WORDS ? { ...step, titleWords } : step,
      ),
      sections: [...this.sections].slice(0, MOST_SECTIONS),
      agendaRepeats: this.agendas > 1,
      dividers: this.hasDividers,
    };
  }

  private visitAgenda(position: Position): void {
    const { agendaLabel } = position;
    this.agendas++;
    if (this.agendas > 1 || agendaLabel) this.announced = { label: agendaLabel || this.announced?.label };
    if (this.agendas === 1 && !this.hasStepOf(position)) this.addStep(position, 0);
  }

  private visitDivider(position: Position): void {
    const isAppendix = position.kind === "appendix-divider";
    this.hasDividers = true;
    this.isInAppendix ||= isAppendix;
    this.open(isAppendix ? "Appendix" : cleanSectionTitle(position.title));
    this.announced = undefined;
    if (!this.hasStepOf(position)) this.addStep(position, 0);
  }

  private visitContent(position: Position): void {
    const tracked = position.tracker.split(">")[0].trim();
    if (this.announced?.label) this.open(this.announced.label);
    else if (tracked && tracked !== this.section && this.agendas < 2) this.open(tracked);
    else if (this.announced) this.open(`Section ${this.sections.size + 1}`);
    this.announced = undefined;
    this.addStep(position, splitWords(cleanSectionTitle(position.title)).length);
  }

  private open(section: string): void {
    this.section = section || undefined;
    if (section) this.sections.add(section);
  }

  private hasStepOf({ templateId }: Position): boolean {
    return this.steps.some(({ step }) => step.templateId === templateId);
  }

  /** Slides of one template in a row are one step, unless a section begins between them. */
  private addStep({ templateId, kind }: Position, titleWords: number): void {
    const section = kind === "cover" ? undefined : this.section;
    const last = this.steps.at(-1);
    if (last?.step.templateId === templateId && last.step.section === section) {
      last.titleWords = Math.max(last.titleWords, titleWords);
      return;
    }
    const step = {
      templateId,
      kind,
      ...(section && { section }),
      ...(this.isInAppendix && !isDivider(kind) && { optional: true }),
      ...(kind === "section-divider" && this.subsectionTemplates.has(templateId) && { level: 2 }),
    };
    this.steps.push({ step, titleWords });
  }
}

function isDivider(kind: string): boolean {
  return kind === "section-divider" || kind === "appendix-divider";
}
