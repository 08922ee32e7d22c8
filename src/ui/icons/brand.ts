/*
 * Holds the product's own mark, the AI mark in two versions, and the icons of providers and
 * models. Most are painted by classes or the current text colour and so follow their surroundings,
 * while `google` and `googleSlidesDeck` have fixed colours. The AI mark is put together from bars
 * and a caret that carry class names, so that styles elsewhere can move them.
 */
import { accentLine, type IconDef, i24, mutedLine, path, rect, two } from "./builders";
import { LINE_ICONS } from "./lineIcons.generated";

/** A short column beside one that grows into a P. */
const PLOVINTA_MARK =
  '<path d="M22 152h40a22 22 0 0 1 22 22v88a22 22 0 0 1 -22 22h-40a22 22 0 0 1 -22 -22v-88a22 22 0 0 1 22 -22z"/>' +
  '<path fill-rule="evenodd" d="M138 0h76a100 100 0 0 1 0 200h-14v62a22 22 0 0 1 -22 22h-40a22 22 0 0 1 -22 -22' +
  'v-240a22 22 0 0 1 22 -22zM200 76v48h14a24 24 0 0 0 0 -48z"/>';

/**
 * `plovintaMark` keeps its own box, which its paths fill exactly: 138 + 76 + 100 = 314 across and
 * 284 down. In `aiMark` the group colours the bars; in `aiMarkTwoTone` each bar has the muted
 * class instead, and the caret keeps the text colour in both.
 */
export const brandIcons = {
  plovintaMark: { viewBox: "0 0 314 284", body: PLOVINTA_MARK },
  aiMark: i24(`<g fill="currentColor" stroke="none">${aiBars("")}</g>${aiCaret()}`),
  aiMarkTwoTone: i24(`<g stroke="none">${aiBars(" pv-i-muted")}</g>${aiCaret()}`),

  google: {
    viewBox: "0 0 18 18",
    body: '<path d="M13.9 4.4A6.7 6.7 0 1 0 15.7 9" fill="none" stroke="#fff" stroke-width="2.6"/><rect x="9" y="7.7" width="8" height="2.6" fill="#fff"/>',
  },
  googleSlidesDeck: i24(
    '<rect x="3" y="3" width="18" height="18" rx="3" fill="#fbbc04"/><rect x="6.75" y="8.25" width="10.5" height="7.5" rx="1" fill="#fff"/>',
  ),

  providerClaude: i24(
    two(
      mutedLine("M7 7l-1.4 -1.4M17 7l1.4 -1.4M7 17l-1.4 1.4M17 17l1.4 1.4", 2.5),
      accentLine("M12 3.75v16.5M3.75 12h16.5"),
    ),
  ),
  providerTeam: i24(
    two(
      '<circle cx="16.9" cy="7.9" r="3.1"/>' +
        path(
          "M16.9 12.5a4.6 4.6 0 0 1 4.6 4.6v1.4a1.4 1.4 0 0 1 -1.4 1.4h-2.9v-2.4a7 7 0 0 0 -1.8 -4.7a5 5 0 0 1 1.5 -.3z",
        ),
      '<circle cx="8.75" cy="7.25" r="3.75"/>' +
        path(
          "M8.75 12.6a6.1 6.1 0 0 1 6.1 6.1v.2a1.4 1.4 0 0 1 -1.4 1.4h-9.4a1.4 1.4 0 0 1 -1.4 -1.4v-.2a6.1 6.1 0 0 1 6.1 -6.1z",
        ),
    ),
  ),
  providerCodex: i24(
    two(
      mutedLine("M6.75 7.25l-3.5 4.75l3.5 4.75M17.25 7.25l3.5 4.75l-3.5 4.75", 2.5),
      accentLine("M13.75 4.5l-3.5 15"),
    ),
  ),

  modelDefault: i24(LINE_ICONS.modelDefault),
  modelClaude: i24(LINE_ICONS.modelClaude),
  modelGpt: i24(LINE_ICONS.modelGpt),
  modelGemini: i24(
    path("M12 3c.8 5.2 3.8 8.2 9 9c-5.2 .8 -8.2 3.8 -9 9c-.8 -5.2 -3.8 -8.2 -9 -9c5.2 -.8 8.2 -3.8 9 -9z"),
  ),
  modelMistral: i24(LINE_ICONS.modelMistral),
} satisfies Record<string, IconDef>;

// The chat animates the bars and the caret by these classes.
function aiBars(layerClass: string): string {
  // `layerClass` is glued to the class before it, so it must be empty or begin with a space. Both
  // bars end at 19.5, the common foot from which they are scaled.
  return (
    rect(3, 4.5, 4.5, 15, 1.4, `class="pv-ai-bar pv-ai-bar1${layerClass}"`) +
    rect(9.75, 10.5, 4.5, 9, 1.4, `class="pv-ai-bar pv-ai-bar2${layerClass}"`)
  );
}

function aiCaret(): string {
  // A text cursor, mirrored about y 12: two arcs flare out at the top, a stem runs down 18.75, and
  // two arcs close the foot.
  const beam =
    "M16.5 4.25a2.25 2 0 0 1 2.25 2a2.25 2 0 0 1 2.25 -2M18.75 6v12M16.5 19.75a2.25 2 0 0 0 2.25 -2a2.25 2 0 0 0 2.25 2";
  // The caret stands outside the bars' group, so it has to bring its own stroke.
  return `<path class="pv-ai-caret" d="${beam}" fill="none" stroke="currentColor" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>`;
}
