import { contrastRatio, mixColor, readableTextColor, withAlpha } from "../../base/color";

const WHITE = "#ffffff";
/** What muted text keeps against the slide, just above what readers with weak eyes need. */
const READABLE_CONTRAST = 4.6;

export interface AgendaRowColors {
  title: string;
  number: string;
  detail: string;
  marker: string;
  markerText: string;
}

/** What the colours of all rows come from. */
interface AgendaPalette {
  accent: string;
  boxFill: string;
  title: { color: string };
  detail: { color: string };
}

/** `ownTitle` is the title colour set for the row, if it has one of its own; rows fade only on the slide. */
export function agendaRowColors(
  surface: "slide" | "box" | "accentBox",
  isMuted: boolean,
  { accent, boxFill, title, detail }: AgendaPalette,
  ownTitle: string,
): AgendaRowColors {
  if (surface === "accentBox") {
    const ink = readableTextColor(accent) === "#fff" ? WHITE : "#000000";
    const softInk = mixColor(ink, accent, 0.15);
    return { title: ink, number: ink, detail: softInk, marker: ink, markerText: accent };
  }
  const paper = surface === "box" ? boxFill : WHITE;
  const softDetail = mixColor(detail.color, paper, 0.3);
  if (isMuted) {
    const mutedNumber = mutedReadableColor(title.color, WHITE);
    return {
      title: mutedReadableColor(ownTitle, WHITE),
      number: mutedNumber,
      detail: mutedReadableColor(softDetail, WHITE),
      marker: mutedNumber,
      markerText: WHITE,
    };
  }
  return {
    title: ownTitle,
    number: surface === "box" ? ownTitle : accent,
    detail: softDetail,
    marker: accent,
    markerText: WHITE,
  };
}

/** The fill of a block that lies on the slide without a box. */
export const blockTint = (accent: string, isMuted: boolean): string =>
  withAlpha(isMuted ? mixColor(accent, WHITE, 0.6) : accent, 0.08);

/** The colour faded into the background as far as it stays readable there. */
export function mutedReadableColor(color: string, background: string): string {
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
