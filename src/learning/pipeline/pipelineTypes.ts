import type { SlideDescription } from "../../composition/classify/describeSlide";
import type { Judge } from "../../composition/judge/judgeTypes";
import type { SlideLibrary } from "../../composition/library/slideLibrary";
import type { Deck, Frame, Slide, Theme } from "../../deck/model/schemas";
import type { Style } from "../../deck/style/styleSchema";

export const DEFAULT_MAX_SLIDES = 300;
export const DEFAULT_MAX_TEMPLATES = 40;

/** A presentation to learn from: a PowerPoint file's bytes, or a deck of this application. */
export interface SourceDeck {
  /** Also its key: a deck that is read again under the same name replaces what was filed for it. */
  name: string;
  kind: "pptx" | "deck";
  data?: Uint8Array<ArrayBuffer>;
  deck?: Deck;
}

export interface LearnStyleOptions {
  library?: SlideLibrary;
  /** How many reference slides are kept of the decks that one run reads. */
  maxSlides?: number;
  maxTemplates?: number;
  judge?: Judge;
  /** Gets a copy of the style at every report, which it may keep. */
  onUpdate(style: Style): void;
  /** Asked between the steps of the run. */
  shouldPause(): boolean;
  /** Draws a slide for the agent, as a PNG data URL. */
  renderPng?(slide: Slide, theme: Theme): Promise<string>;
  /** Ends the run at its next gate, as a failure with the signal's reason. */
  signal?: AbortSignal;
}

/** A slide of the library that the style is learned from. The stages add its kind and its tracker. */
export interface ReferenceSlide extends SlideDescription {
  libraryId: string;
}

/** The place of a learned component on a reference slide. */
export interface ComponentInstance {
  /** The slide's library id. */
  ref: string;
  componentId: string;
  kind: string;
  elementIds: string[];
  frame: Frame;
}
