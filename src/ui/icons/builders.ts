// The drawing kit of the interface icons. Most drawings stand on a 24 grid, inside a margin of 3, in three
// columns and rows of 4.5 at 3, 9.75 and 16.5: whole pixels on a dense screen at 16 px.

/** One icon: its coordinate box, its inner markup and, where the root needs them, more attributes. */
export interface IconDef {
  readonly viewBox: string;
  readonly body: string;
  readonly attrs?: string;
}

export const SUBTLE = 'class="pv-i-subtle"';
export const BRAND = 'class="pv-i-brand"';

export function i24(body: string, attrs?: string): IconDef {
  return attrs ? { viewBox: "0 0 24 24", body, attrs } : { viewBox: "0 0 24 24", body };
}

/** The context in grey and, over it, the subject in the accent colour. */
export function two(muted: string, accent: string): string {
  return (
    (muted && `<g class="pv-i-muted" stroke="none">${muted}</g>`) +
    (accent && `<g fill="currentColor" stroke="none">${accent}</g>`)
  );
}

export function accentLine(d: string, width = 2.5): string {
  return `<path d="${d}" fill="none" stroke="currentColor" ${roundLine(width)}/>`;
}

export function mutedLine(d: string, width: number, dashes = ""): string {
  return `<path class="pv-i-muted-stroke" d="${d}" fill="none" ${roundLine(width, dashes)}/>`;
}

/** A filled shape whose corners are rounded by a line of its own colour around it. */
export function accentShape(d: string, rounding = 1.5): string {
  return `<path d="${d}" fill="currentColor" stroke="currentColor" ${roundLine(rounding)}/>`;
}

/** Like `accentShape`, filled by the muted group around it. */
export function mutedShape(d: string, rounding = 1.5): string {
  return `<path class="pv-i-muted-stroke" d="${d}" ${roundLine(rounding)}/>`;
}

export function subtleLine(d: string, width: number): string {
  return `<path class="pv-i-subtle-stroke" d="${d}" fill="none" ${roundLine(width)}/>`;
}

export function brandLine(d: string, width: number): string {
  return `<path class="pv-i-brand-stroke" d="${d}" fill="none" ${roundLine(width)}/>`;
}

function roundLine(width: number, dashes = ""): string {
  const line = `stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`;
  return dashes ? `${line} stroke-dasharray="${dashes}"` : line;
}

/** `paint` is the class attribute of a tile layer, or nothing inside a painted group. */
export function rect(x: number, y: number, width: number, height: number, radius = 1.4, paint = ""): string {
  return `<rect ${paint && `${paint} `}x="${tidy(x)}" y="${tidy(y)}" width="${tidy(width)}" height="${tidy(height)}" rx="${radius}"/>`;
}

export function cell(x: number, y: number, width: number, height: number): string {
  return rect(x, y, width, height, 1.2);
}

export function circle(x: number, y: number, radius: number, paint = ""): string {
  return `<circle ${paint && `${paint} `}cx="${tidy(x)}" cy="${tidy(y)}" r="${radius}"/>`;
}

export function path(d: string, paint = ""): string {
  return `<path ${paint && `${paint} `}d="${d}"/>`;
}

/** A line of text as a pill. */
export function textLine(x: number, y: number, width: number, paint = ""): string {
  return rect(x, y, width, 2.5, 1.25, paint);
}

/** Three columns standing on the lower margin, each from its top. */
export function columns(...tops: [number, number, number]): string {
  return tops.map((top, index) => rect(3 + 6.75 * index, top, 4.5, 21 - top)).join("");
}

export function minus(x: number, y: number, length: number): string {
  return rect(x - length / 2, y - 1.3, length, 2.6, 1.3);
}

export function plus(x: number, y: number, length: number): string {
  return minus(x, y, length) + rect(x - 1.3, y - length / 2, 2.6, length, 1.3);
}

/** Path data of a star with four curved points. */
export function fourPointStar(x: number, y: number, radius: number): string {
  const [near, far] = [tidy(radius * 0.28), tidy(radius * 0.72)];
  return (
    `M${tidy(x)} ${tidy(y - radius)}` +
    `q${near} ${far} ${radius} ${radius}q-${far} ${near} -${radius} ${radius}` +
    `q-${near} -${far} -${radius} -${radius}q${far} -${near} ${radius} -${radius}z`
  );
}

/** Path data of a gear outline with `teeth` teeth, between the two radii. */
export function gearOutline(center: number, inner: number, outer: number, teeth = 8): string {
  const corners = [
    [inner, -0.3],
    [outer, -0.19],
    [outer, 0.19],
    [inner, 0.3],
  ] as const;
  const points = Array.from({ length: teeth }, (_, tooth) =>
    corners.map(([radius, turn]) => {
      const angle = ((tooth + turn) / teeth) * 2 * Math.PI;
      return `${tidy(center + radius * Math.sin(angle))} ${tidy(center - radius * Math.cos(angle))}`;
    }),
  );
  return `M${points.flat().join("L")}z`;
}

export function tidy(value: number): number {
  return Math.round(value * 100) / 100;
}
