import { contrastRatio, mixColor, readableTextColor, withAlpha } from "../../base/color";

import { isDarkGround, readableInk } from "../inks";

const WHITE = "#ffffff";
/** Least contrast of muted text, just above the 4.5 that accessibility rules ask for. */
const READABLE_CONTRAST = 4.6;

export interface AgendaRowColors {
  title: string;
  number: string;
  detail: string;
  marker: string;
  markerText: string;
}

/** The colours from which those of all rows are derived. */
interface AgendaPalette {
  accent: string;
  boxFill: string;
  /** Colour under the agenda. */
  ground: string;
  title: { color: string };
  detail: { color: string };
}

/** `ownTitle` is the title colour set for the row, if it has one of its own; rows fade only on the slide. */
export function agendaRowColors(
  surface: "slide" | "box" | "accentBox",
  isMuted: boolean,
  { accent, boxFill, ground, title, detail }: AgendaPalette,
  ownTitle: string,
): AgendaRowColors {
  if (surface === "accentBox") {
    const ink = readableTextColor(accent) === "#fff" ? WHITE : "#000000";
    const softInk = mixColor(ink, accent, 0.15);
    return { title: ink, number: ink, detail: softInk, marker: ink, markerText: accent };
  }
  const paper = surface === "box" ? boxFill : ground;
  const softDetail = mixColor(readableInk("text", paper, detail.color, "#000000"), paper, 0.3);
  if (isMuted) {
    const mutedNumber = mutedReadableColor(title.color, ground);
    return {
      title: mutedReadableColor(ownTitle, ground),
      number: mutedNumber,
      detail: mutedReadableColor(softDetail, ground),
      marker: mutedNumber,
      markerText: ground,
    };
  }
  const inkedTitle = readableInk("text", paper, ownTitle, "#000000");
  return {
    title: inkedTitle,
    number: surface === "box" ? inkedTitle : readableInk("text", ground, accent, "#000000"),
    detail: softDetail,
    marker: accent,
    markerText: WHITE,
  };
}

/** The fill of a block that lies on the slide without a box. */
export const blockTint = (accent: string, ground: string, isMuted: boolean): string =>
  withAlpha(isMuted ? mixColor(accent, ground, 0.6) : accent, isDarkGround(ground) ? 0.25 : 0.08);

/** The colour faded into the background as far as it stays readable there. */
function mutedReadableColor(color: string, background: string): string {
  const isReadable = (share: number) =>
    contrastRatio(mixColor(color, background, share), background) >= READABLE_CONTRAST;
  let share = 0;
  let limit = 0.6;
  if (isReadable(limit)) return mixColor(color, background, limit);
  for (let halving = 0; halving < 14; halving++) {
    const middle = (share + limit) / 2;
    if (isReadable(middle)) share = middle;
    else limit = middle;
  }
  return mixColor(color, background, share);
}
