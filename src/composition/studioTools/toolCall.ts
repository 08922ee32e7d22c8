// The data of a tool call: its arguments, and the deck that was open when it was called.

import type { ActionResult } from "../../agent/tools/toolTypes";
import { samePlain } from "../../base/plainCopy";
import type { ChartArgsResult } from "../../chartInput/chartArgsResult";
import { chartArgsToModel } from "../../chartInput/chartArgsToModel";
import type { ChartInput } from "../../chartInput/chartInputTypes";
import { type Fields, fail } from "../../chartInput/inputChecks";
import { applyOps, type DeckOp } from "../../deck/deckOps";
import type { ApplyResult, OpenDeck } from "../../deck/deckStore";
import type { Deck, Frame, Slide, Theme } from "../../deck/model/schemas";
import { findSlide } from "../../deck/model/slideReads";
import { styleStore } from "../../deck/storage/styleStore";
import {
  type ChartStyleRules,
  chartPaletteFromTheme,
  chartRulesFromStyle,
} from "../../deck/style/chartRules";
import { presentStyle } from "../../deck/style/presentStyle";
import type { Style } from "../../deck/style/styleSchema";
import { themeColorMap } from "../../deck/themeOps";
import type { IconIndexEntry } from "../../slides/icons/iconIds";
import type { ServerLibrary } from "../library/serverLibrary";
import { deckChanges } from "./deckChanges";
import { textFaults } from "./textFaults";
import { requireText } from "./toolArguments";

/** The functions of the Studio that tools need. */
export interface ToolHost {
  /** Another store after another deck was opened. */
  readonly store: OpenDeck;
  /** A PNG data address. */
  renderSlidePng(slideId: string): Promise<string>;
  /** Each of these replaces the page's own way. */
  resolveStyle?(): Promise<Style | undefined> | Style | undefined;
  iconIndex?(): Promise<readonly IconIndexEntry[]>;
  renderReferencePng?(slide: Slide, theme: Theme): Promise<string>;
}

export interface StudioToolOptions {
  /** Whether custom charts may be built; true by default. A function is asked for each chart. */
  allowCustom?: boolean | (() => boolean);
  /** Without it, `start_deck_flow` refuses. */
  onStartFlow?(brief: string): void;
  /** Searched beside the local library. */
  slideLibrary?: ServerLibrary;
}

/** Throws a sentence that tells the agent what to send instead. */
export type StudioTool = (call: ToolCall) => ActionResult | Promise<ActionResult>;

/** Runs a render once those before it have settled. */
export type RenderQueue = (render: () => Promise<string>) => Promise<string>;

const OTHER_DECK_MESSAGE = "The user has opened another deck, so nothing was changed. Stop now.";

/** A tool awaits its style first and reads its slide afterwards: the user may edit during any wait. */
export class ToolCall {
  readonly #store: OpenDeck;
  /** What the call has changed; undefined until it writes. */
  changes?: readonly string[];

  constructor(
    readonly args: Fields,
    readonly host: ToolHost,
    readonly options: StudioToolOptions,
    readonly queueRender: RenderQueue,
  ) {
    this.#store = host.store;
  }

  get deck(): Deck {
    return this.#store.deck;
  }

  /** The slide that the `slideId` argument names. */
  slide(): Slide {
    const id = requireText(this.args.slideId, "slideId");
    const ids = () => this.deck.slides.map((slide) => slide.id).join(", ");
    return findSlide(this.deck, id) ?? fail(`no slide "${id}". Slide ids: ${ids()}`);
  }

  /** The deck's own style, else the active one. */
  async style(): Promise<Style | undefined> {
    if (this.host.resolveStyle) return this.host.resolveStyle();
    const id = this.deck.styleId ?? styleStore().activeId();
    const style = id ? await styleStore().get(id) : undefined;
    return style && presentStyle(style);
  }

  /** The active style gives a deck without one no chart colours: they would differ from the rest of its slides. */
  chartPalette(style: Style | undefined): ChartStyleRules {
    const { theme, styleId } = this.deck;
    if (!style || style.id !== styleId) return chartPaletteFromTheme(theme);
    const rules = chartRulesFromStyle(style);
    // The deck may have other colours by now, as its present charts do.
    const highlight = themeColorMap(style.theme, theme).get(rules.highlight?.toLowerCase() ?? "");
    return highlight ? { ...rules, highlight } : rules;
  }

  buildChart(input: ChartInput, style: Style | undefined, frame: Frame): ChartArgsResult {
    const { allowCustom = true } = this.options;
    return chartArgsToModel(input, this.chartPalette(style), frame, {
      allowCustom: typeof allowCustom === "function" ? allowCustom() : allowCustom,
    });
  }

  /** One undo step, all or nothing, and none where the deck would stay as it is. */
  apply(ops: readonly DeckOp[]): ApplyResult {
    if (this.host.store !== this.#store) fail(OTHER_DECK_MESSAGE);
    const before = this.deck;
    const { deck: after } = applyOps(before, ops);
    if (samePlain(before, { ...after, updatedAt: before.updatedAt })) {
      this.changes = [];
      return { deck: before, created: [] };
    }
    const result = this.#store.apply(ops, "agent");
    this.changes = [...deckChanges(before, result.deck), ...textFaults(before, result.deck)];
    return result;
  }
}
