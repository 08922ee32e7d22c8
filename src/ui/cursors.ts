// CSS cursor values for handles that turn, or that are turned.

export const ROTATE_CURSOR = svgCursor(
  `<g fill="none"><path d="M6 13A6.5 6.5 0 1 0 8 8" stroke="#fff" stroke-width="4"/>` +
    `<path d="M6 13A6.5 6.5 0 1 0 8 8" stroke="#2563EB" stroke-width="2"/></g>` +
    `<path d="M4 4L9 5L7 10Z" fill="#2563EB" stroke="#fff"/>`,
  "grab",
);

/** A double arrow, upright at 0 degrees. */
export const rotatedResizeCursor = (degrees: number, fallback: string) =>
  svgCursor(
    `<circle cx="8" cy="16" r="5" fill="#fff" stroke="#e8453c" stroke-width="1.6"/>` +
      `<path d="M14 3l4 4h-3v10h3l-4 4l-4-4h3V7h-3Z" stroke="#fff" transform="rotate(${degrees} 14 12)"/>`,
    fallback,
  );

function svgCursor(body: string, fallback: string): string {
  const svg = `<svg xmlns="http://www.w3.org/2000/svg" width="24" height="24">${body}</svg>`;
  return `url("data:image/svg+xml,${encodeURIComponent(svg)}") 12 12, ${fallback}`;
}
