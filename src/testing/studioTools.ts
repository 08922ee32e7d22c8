// The agent's tools over a deck of a test's own.
import { createStudioTools } from "../composition/studioTools/createStudioTools";
import type { StudioToolOptions, ToolHost } from "../composition/studioTools/toolCall";
import { DeckStore } from "../deck/deckStore";
import { newDeck, newSlide } from "../deck/model/factories";
import type { Deck, SlideElement } from "../deck/model/schemas";
import type { Style } from "../deck/style/styleSchema";
import type { IconIndexEntry } from "../slides/icons/iconIds";

/**
 * What isn't for the host is passed on as options of the tools.
 */
interface Setup extends StudioToolOptions, Partial<Pick<ToolHost, "renderSlidePng">> {
  /** Elements of the only slide, "s". */
  elements?: SlideElement[];
  /**
   * Spread over the default deck, so `slides` given here replace slide "s" and `elements`.
   */
  deck?: Partial<Deck>;
  style?: Style;
}

export function studioToolsOn({ elements = [], deck, style, renderSlidePng, ...options }: Setup = {}) {
  const host = {
    store: new DeckStore(newDeck({ slides: [newSlide({ id: "s", elements })], styleId: style?.id, ...deck })),
    renderSlidePng: renderSlidePng ?? (async () => "data:image/png;base64,AAAA"),
    // The same style whatever is asked for, or undefined without one.
    resolveStyle: async () => style,
    iconIndex: async (): Promise<IconIndexEntry[]> => [{ i: "tb:truck", d: "Truck", c: "commerce" }],
  };
  const execute = createStudioTools(host, options);
  return {
    host,
    execute,
    // Reads the store on each call, so it shows what the tools have changed.
    elements: () => host.store.deck.slides[0].elements,
    /** Returns the parsed answer, or throws the tool's sentence. Calls act on slide "s". */
    async call(name: string, args: object = {}) {
      // A `slideId` in the arguments wins over "s".
      const result = await execute(name, { slideId: "s", ...args });
      if (!result.ok) throw new Error(result.error);
      // Only the first text part is parsed. An answer without one throws, as an empty string isn't
      // JSON.
      return JSON.parse(result.content.find((part) => part.type === "text")?.text ?? "");
    },
  };
}
