/*
 * Gives the AI mark as SVG markup, in one or two tones, and supplies the styles that make it move.
 * The markup only carries class names; without the styles in the same document an animated mark
 * stands still.
 */
import { injectStyle } from "../style/injectStyle";
import { iconSvg } from "./render";

export interface AiMarkOptions {
  size: number;
  twoTone?: boolean;
  /** The mark "thinks"; its document needs `injectAiMarkStyles`. */
  animated?: boolean;
}

export function aiMarkSvg({ size, twoTone, animated }: AiMarkOptions): string {
  const className = animated ? "pv-ai-mark pv-ai-mark--thinking" : undefined;
  return iconSvg(twoTone ? "aiMarkTwoTone" : "aiMark", { size, className });
}

export function injectAiMarkStyles(doc: Document = document): void {
  injectStyle("pv-ai-mark-styles", AI_MARK_STYLES, doc);
}

/**
 * The bars shrink towards their feet because the origin is the bottom of each bar's own box.
 * `steps(1)` makes the caret jump instead of fade: it is bright for 56% of 1.1 s, about 0.6 s,
 * then dim. Under reduced motion both stop, the caret at a steady 0.6.
 */
const AI_MARK_STYLES = `
.pv-ai-mark--thinking .pv-ai-bar {
  transform-box: fill-box;
  transform-origin: 50% 100%;
  animation: pv-ai-bar 1.3s ease-in-out infinite;
}
.pv-ai-mark--thinking .pv-ai-bar2 { animation-delay: 0.22s; }
.pv-ai-mark--thinking .pv-ai-caret { animation: pv-ai-caret 1.1s steps(1) infinite; }
@keyframes pv-ai-bar { 0%, 100% { transform: scaleY(1); } 45% { transform: scaleY(0.55); } }
@keyframes pv-ai-caret { 0%, 55% { opacity: 1; } 56%, 100% { opacity: 0.15; } }
@media (prefers-reduced-motion: reduce) {
  .pv-ai-mark--thinking .pv-ai-bar { animation: none; }
  .pv-ai-mark--thinking .pv-ai-caret { animation: none; opacity: 0.6; }
}
`;
