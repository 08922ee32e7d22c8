import { type ActionResult, textResult } from "../../agent/tools/toolTypes";
import { unlessEmpty } from "../../base/lists";
import { fail, isFilledText } from "../../chartInput/inputChecks";
import type { DeckOp } from "../../deck/deckOps";
import type { Slide, Sticker } from "../../deck/model/schemas";
import { findElement, isOpenSticker, isStorylineSlide } from "../../deck/model/slideReads";
import { elementSummary } from "./deckSummary";
import { requireText } from "./toolArguments";
import type { ToolCall } from "./toolCall";

export function readStickers(call: ToolCall): ActionResult {
  const slides = call.args.slideId ? [call.slide()] : call.deck.slides;
  return textResult(
    slides.flatMap((slide) =>
      slide.stickers.filter(isOpenSticker).map((sticker) => stickerView(slide, sticker)),
    ),
  );
}

export function resolveSticker(call: ToolCall): ActionResult {
  const { id: slideId, stickers } = call.slide();
  const stickerId = requireText(call.args.stickerId, "stickerId");
  if (!stickers.some(({ id }) => id === stickerId)) fail(`no sticker "${stickerId}" on slide "${slideId}"`);
  const { reply } = call.args;
  const ops: DeckOp[] = [
    { op: "updateSticker", slideId, stickerId, patch: { resolved: true, include: false } },
  ];
  if (isFilledText(reply)) {
    ops.push({ op: "addStickerReply", slideId, stickerId, reply: { text: reply.trim(), author: "ai" } });
  }
  call.apply(ops);
  return textResult({ resolved: stickerId });
}

function stickerView(slide: Slide, sticker: Sticker) {
  const anchor = sticker.anchorId && findElement(slide, sticker.anchorId);
  return {
    slideId: slide.id,
    stickerId: sticker.id,
    slideKind: isStorylineSlide(slide) ? "storyline" : slide.status,
    text: sticker.text,
    author: sticker.author,
    thread: unlessEmpty(sticker.replies?.map(({ author, text }) => ({ author, text }))),
    x: Math.round(sticker.x),
    y: Math.round(sticker.y),
    anchor: anchor ? elementSummary(anchor) : null,
  };
}
