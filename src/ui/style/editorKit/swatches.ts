/** The look of no colour: a checkerboard that shows through. */
export function checkerboard(tilePx: number) {
  // The gradient's half turn of track colour, then background, repeats once around the centre, so
  // opposite quarters of a tile match. A square is therefore half a tile wide: `checkerboard(8)`
  // gives squares of 4px. The result includes position and size, so it fits the `background`
  // shorthand, alone or as one layer among several, but not `background-image`.
  return `repeating-conic-gradient(var(--pv-control-track) 0 25%, var(--pv-background) 0 50%) 0 0 / ${tilePx}px ${tilePx}px`;
}

/**
 * Draws a line of 1.5px and a gap of 3.5px, repeated every 5px. The angle is the direction in
 * which the gradient advances, and the lines stand across it: `90deg` gives vertical lines and
 * `180deg` horizontal ones. The element has to set `--pattern-color`; without it the whole
 * background declaration is void, base colour included.
 */
const stripes = (direction: string) =>
  `repeating-linear-gradient(${direction}, var(--pattern-color) 0 1.5px, transparent 1.5px 5px)`;

/**
 * Each key becomes a `data-pattern` value, and the template below writes one rule per entry, so a
 * new pattern needs only an entry here. The value is put before `var(--pv-background)`, which
 * fills the gaps; it must be a layer without a colour of its own, since CSS allows a background
 * colour only in the last layer. A generated rule counts a class and an attribute, so it beats the
 * plain `.qd-swatch` background wherever it stands. The dots state a 5px tile because a radial
 * gradient, unlike the stripes, doesn't repeat by itself. This and `stripes` must precede the
 * styles, which read them at load.
 */
const PATTERNS = {
  diagonal: stripes("45deg"),
  antidiagonal: stripes("-45deg"),
  horizontal: stripes("180deg"),
  vertical: stripes("90deg"),
  dots: "radial-gradient(circle, var(--pattern-color) 1.2px, transparent 1.4px) 0 0 / 5px 5px",
};

// Rings are shadows, so that a patterned cell keeps its pattern.
export const SWATCH_STYLES = `
.qd-swatch-grid { display: grid; grid-template-columns: repeat(9, minmax(0, 1fr)); gap: 3px; }
.qd-swatch-grid-label { margin: 6px 0 4px; color: var(--qd-text-muted); font-size: var(--pv-text-xs); }
.qd-swatch {
  position: relative;
  box-sizing: border-box;
  width: 100%;
  aspect-ratio: 1;
  margin: 0;
  padding: 0;
  border: 0;
  border-radius: var(--pv-radius-sm);
  background: var(--swatch-color, #000);
  box-shadow: var(--qd-swatch-edge);
  cursor: pointer;
  transition: box-shadow var(--qd-transition);
}
.qd-swatch:hover { box-shadow: var(--qd-swatch-edge), 0 0 0 2px var(--pv-border-strong); }
.qd-swatch:focus { outline: none; }
.qd-swatch:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 1px; }
.qd-swatch--selected, .qd-swatch.qd-dropdown-option--selected {
  /* the gap sets the ring off from a blue swatch */
  box-shadow: inset 0 0 0 1.5px var(--pv-background), 0 0 0 2px var(--pv-accent);
}
.qd-swatch--picker {
  display: grid;
  place-items: center;
  background: var(--qd-panel-bg);
  color: var(--qd-text-muted);
  font: var(--pv-weight-regular) var(--pv-text-md) / 1 var(--qd-font);
}
.qd-swatch--transparent { background: ${checkerboard(8)}; }
.qd-swatch--range { background: linear-gradient(135deg, var(--pv-blue-100), var(--pv-primary)); }
.qd-swatch--recent::after, .qd-swatch--document::after {
  content: "";
  position: absolute;
  top: 2px;
  right: 2px;
  width: 4px;
  height: 4px;
  border-radius: var(--pv-radius-circle);
  background: var(--pv-primary);
  box-shadow: var(--qd-dot-edge);
}
.qd-swatch--document::after { background: var(--qd-text); }
.qd-swatch-hint {
  position: absolute;
  right: 1px;
  bottom: 1px;
  min-width: 10px;
  border-radius: 3px;
  background: color-mix(in oklab, var(--pv-background) 82%, transparent);
  color: var(--qd-text);
  font: var(--pv-weight-medium) 8px / 10px var(--qd-font);
  text-align: center;
  pointer-events: none;
}

.qd-color-swatch {
  display: inline-block;
  box-sizing: border-box;
  width: 14px;
  height: 14px;
  border: 1px solid var(--qd-swatch-border);
  border-radius: var(--pv-radius-4);
  background: var(--swatch-color, #000);
}
.qd-rangepanel-indicator { flex: none; width: 1rem; height: 1rem; }
.qd-color-palette { display: inline-flex; gap: 2px; }
.qd-color-palette > * { width: 12px; height: 12px; border-radius: 3px; background: var(--palette-color); box-shadow: var(--qd-swatch-edge); }
.qd-pattern-swatch {
  display: inline-block;
  box-sizing: border-box;
  width: 14px;
  height: 14px;
  padding: 0;
  border: 1px solid var(--qd-swatch-border);
  border-radius: var(--pv-radius-4);
}
.qd-pattern-swatch--lg { width: 22px; height: 22px; cursor: pointer; transition: scale var(--qd-transition); }
.qd-pattern-swatch--lg:hover { scale: 1.12; }
.qd-pattern-swatch--lg:focus { outline: none; }
.qd-pattern-swatch--lg:focus-visible { outline: 2px solid var(--pv-focus-outline); outline-offset: 2px; }
${Object.entries(PATTERNS)
  .map(
    ([name, image]) =>
      `:is(.qd-pattern-swatch, .qd-swatch--pattern)[data-pattern="${name}"] { background: ${image}, var(--pv-background); }`,
  )
  .join("\n")}

.qd-line-swatch { position: relative; display: inline-block; width: 2.5rem; height: 12px; }
.qd-line-swatch::before {
  --width: var(--line-width, 2px);
  --color: var(--line-color, var(--pv-foreground));
  content: "";
  position: absolute;
  inset: calc(50% - var(--width) / 2) 0 auto;
  height: var(--width);
  border-radius: var(--pv-radius-pill);
  background: var(--color);
}
.qd-line-swatch--dashed::before { background: repeating-linear-gradient(90deg, var(--color) 0 7px, transparent 7px 10.5px); }
.qd-line-swatch--dotted::before {
  background: repeating-linear-gradient(90deg, var(--color) 0 var(--width), transparent var(--width) calc(2 * var(--width)));
}
`;
