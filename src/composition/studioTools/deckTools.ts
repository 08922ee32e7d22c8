// Reading the deck, changing it by operations, and picturing a slide.

import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { isRecord } from "../../base/fieldsOf";
import { fail } from "../../chartInput/inputChecks";
import type { DeckOp } from "../../deck/deckOps";
import type { Style } from "../../deck/style/styleSchema";
import { loadIconIndex } from "../../slides/icons/iconLibrary";
import { presentInput } from "../chartUpdate/presentInput";
import { slideLibrary } from "../library/slideLibrary";
import { styleNewElementOps } from "../templates/roleStyles";
import { wholeTextOps } from "../templates/wholeTexts";
import { checkedOps } from "./checkedOps";
import { deckOverview } from "./deckSummary";
import { readableElement } from "./pictureMarks";
import { withReadableInks } from "./readableInks";
import { keepTableFormats } from "./tableFormats";
import { withThemeFollowers } from "./themeFollowers";
import { pictureResult } from "./toolAnswers";
import { requireText } from "./toolArguments";
import type { ToolCall } from "./toolCall";

export async function getDeck(call: ToolCall): Promise<ActionResult> {
  // The style is needed twice: for the overview and to pick the reference slides that belong to
  // it.
  const style = await call.style();
  const librarySlides = await countReferences(style);
  return textResult({ ...deckOverview(call.deck, style), librarySlides });
}

/**
 * Gives the slide with all its fields, unlike the overview. A chart's input is replaced by the
 * form that presentInput makes of it, which is why it comes after the spread.
 */
export function getSlide(call: ToolCall): ActionResult {
  const slide = call.slide();
  const elements = slide.elements.map((element) => ({
    ...readableElement(element),
    ...(element.kind === "chart" && { chartInput: presentInput(element) }),
  }));
  return textResult({ ...slide, elements });
}

export function startDeckFlow({ args, options }: ToolCall): ActionResult {
  // Not every host can start the flow, so this is settled before the brief is read.
  if (!options.onStartFlow) fail("The deck flow is not available here");
  options.onStartFlow(requireText(args.brief, "brief"));
  return textResult({
    started: true,
    note: "The deck flow starts when this reply ends. Stop now and say nothing more.",
  });
}

/**
 * The operations pass through a chain in which each step works on the result of the one before:
 * check, sign, style, complete, then adapt inks and theme. The deck changes only in the last call,
 * so an error in an earlier step leaves it as it was.
 */
export async function applyDeckOps(call: ToolCall): Promise<ActionResult> {
  const style = await call.style();
  const loadIcons = () => call.host.iconIndex?.() ?? loadIconIndex();
  // Icons are handed over as a function, with the host's own index going before the library's.
  // Signing comes first among the changes, so all later steps see the agent as author.
  const given = (await checkedOps(call.args.ops, call.deck, loadIcons)).map(signedByAgent);
  const styled = style ? styleNewElementOps(given, call.deck, style) : given;
  const ops = keepTableFormats(wholeTextOps(styled, call.deck), call.deck);
  // The inks step gets the operations as given beside the completed ones.
  const { created } = call.apply(withThemeFollowers(withReadableInks(ops, given, call.deck), call.deck));
  // Operations that leave the deck as it was count as 0 applied. Otherwise the number is taken
  // before the steps for inks and theme.
  return textResult({ applied: call.changes?.length ? ops.length : 0, created });
}

/**
 * The rendering is passed as a function, so it starts when the queue calls it and not before.
 */
export async function renderSlide(call: ToolCall): Promise<ActionResult> {
  const { id } = call.slide();
  return pictureResult(`Slide ${id}, 1920x1080`, await call.queueRender(() => call.host.renderSlidePng(id)));
}

/** The reference slides that show how this deck's slides should look. Undefined for none, or without the library. */
async function countReferences(style: Style | undefined): Promise<number | undefined> {
  // The count is a mere hint, so a library that fails to load costs a warning and not the whole
  // answer of getDeck.
  try {
    const entries = await slideLibrary().list();
    // A reference without a style counts for every deck. If the deck has no style, these are the
    // only ones that count; zero becomes undefined.
    return entries.filter(({ styleId }) => !styleId || styleId === style?.id).length || undefined;
  } catch (error) {
    console.warn("[studio tools] the slide library can't be read:", error);
    return undefined;
  }
}

/** Notes and replies are the user's unless they say otherwise, and an agent must not write in the user's name. */
function signedByAgent(op: DeckOp): DeckOp {
  // The author comes after the spread and so overrides whatever the operation names.
  if (op.op === "addSticker") return { ...op, sticker: { ...op.sticker, author: "ai" } };
  if (op.op === "addStickerReply") return { ...op, reply: { ...op.reply, author: "ai" } };
  // A new slide can bring stickers along, which need the same signature as those added one by one.
  if (op.op !== "addSlide" || !Array.isArray(op.slide?.stickers)) return op;
  const stickers = op.slide.stickers.map((sticker) =>
    isRecord(sticker) ? { ...sticker, author: "ai" } : sticker,
  );
  return { ...op, slide: { ...op.slide, stickers } };
}
