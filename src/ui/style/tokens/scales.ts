// The base layer of the design tokens: raw colours, radii, font sizes, font stacks and numbered shadows.

type Steps = Readonly<Record<number, string>>;

/** Every raw value by its token name without the prefix, such as "blue-600-a12". */
export const BASE_TOKENS: readonly (readonly [name: string, value: string])[] = [
  ...greyTokens(),
  ...hueTokens(),
  ...alphaTokens(),
  ...oneOffTokens(),
  ...radiusTokens(),
  ...fontTokens(),
  ...shadowTokens(),
];

/** Lightness in percent; greys have no chroma. */
function greyTokens() {
  // `BASE_TOKENS` calls this and the other token functions while the module loads, before their
  // lines are reached. That works for function declarations; a module-level constant placed down
  // here would not be initialised yet.
  const greys: Record<string, Record<number, number>> = {
    slate: {
      50: 98.4,
      100: 96.8,
      200: 92.9,
      300: 86.9,
      400: 71.1,
      500: 55.4,
      600: 44.6,
      700: 37.2,
      800: 27.9,
      900: 20.8,
      950: 12.9,
    },
    gray: { 300: 87.2, 400: 71.4, 500: 55.1 },
    neutral: { 2: 97.8, 8: 46, 11: 15 },
  };
  // Slate 900 becomes "slate-900" with "oklch(20.8% 0 0)". `as const` keeps each pair a tuple,
  // which the type of `BASE_TOKENS` asks for.
  return Object.entries(greys).flatMap(([hue, steps]) =>
    Object.entries(steps).map(([step, lightness]) => [`${hue}-${step}`, `oklch(${lightness}% 0 0)`] as const),
  );
}

/**
 * Each colour is stored in the notation it is printed in. Some are written again in `alphaTokens`
 * and `shadowTokens`, such as blue 600, so a changed colour has to be changed there too.
 */
function hueTokens() {
  const hues: Record<string, Steps> = {
    red: {
      50: "#fef2f2",
      100: "#fee2e2",
      200: "#fecaca",
      300: "#fca5a5",
      400: "#f87171",
      500: "#ef4444",
      600: "#dc2626",
      700: "#b91c1c",
      800: "#991b1b",
      900: "#7f1d1d",
    },
    amber: {
      50: "#fffbeb",
      100: "#fef3c7",
      200: "#fde68a",
      300: "#fcd34d",
      400: "#fbbf24",
      500: "#f59e0b",
      600: "#d97706",
      700: "#b45309",
      800: "#92400e",
      900: "#78350f",
      950: "#451a03",
    },
    yellow: { 500: "#eab308" },
    green: {
      100: "#dcfce7",
      200: "#bbf7d0",
      300: "#86efac",
      400: "#4ade80",
      500: "#22c55e",
      600: "#16a34a",
      800: "#166534",
      900: "#14532d",
    },
    emerald: { 200: "#a7f3d0", 500: "#10b981", 700: "#047857" },
    blue: {
      50: "#eff6ff",
      100: "#dbeafe",
      200: "#bfdbfe",
      300: "#93c5fd",
      400: "#60a5fa",
      500: "#3b82f6",
      600: "#2563eb",
      700: "#1d4ed8",
      800: "#1e40af",
      900: "#1e3a8a",
    },
    indigo: { 100: "#e0e7ff", 200: "#c7d2fe", 500: "#6366f1", 600: "#4f46e5", 700: "#4338ca" },
    violet: { 50: "#f5f3ff", 200: "#ddd6fe", 600: "#7c3aed", 700: "#6d28d9" },
    purple: { 100: "#f3e8ff", 500: "#a855f7" },
    pink: { 500: "#ec4899" },
    rose: { 200: "#fecdd3", 800: "#9f1239" },
  };
  // Black and white have no steps, so they can't come from the table and are listed by their full
  // names.
  return [
    ["black", "#000000"] as const,
    ["white", "#ffffff"] as const,
    ...Object.entries(hues).flatMap(([hue, steps]) =>
      Object.entries(steps).map(([step, color]) => [`${hue}-${step}`, color] as const),
    ),
  ];
}

/** A name that ends in "-a12" is its colour at 12 hundredths. */
function alphaTokens() {
  // Colours are repeated here, not looked up, and must match the scales: slate 900 is 20.8 in
  // `greyTokens` and "20.8%" here. The two oranges have no opaque token, so only their "-a" names
  // can be referenced.
  const variants: [name: string, color: string, hundredths: number[]][] = [
    ["slate-50", "98.4%", [70, 90]],
    ["slate-200", "92.9%", [40, 90]],
    ["slate-400", "71.1%", [16, 20, 25, 28, 40, 45, 50, 60]],
    ["slate-500", "55.4%", [22, 80]],
    ["slate-900", "20.8%", [5, 6, 10, 12, 14, 15, 16, 18, 25, 28, 30, 35, 42, 45, 50, 72, 92]],
    ["red-600", "#dc2626", [85]],
    ["orange-400", "#fb923c", [80]],
    ["orange-600", "#ea580c", [95]],
    ["amber-500", "#f59e0b", [7]],
    ["green-600", "#16a34a", [20]],
    ["blue-500", "#3b82f6", [16]],
    ["blue-600", "#2563eb", [4, 5, 9, 12, 14, 16, 18, 22, 28, 35, 40, 45, 50, 55, 60, 85, 90, 92]],
    ["black", "#000000", [8, 14, 35, 55]],
    [
      "white",
      "#ffffff",
      [7, 13, 16, 18, 20, 28, 30, 32, 35, 40, 45, 50, 60, 62, 70, 80, 85, 90, 92, 94, 95, 96],
    ],
  ];
  // Slate 900 at 6 gives "slate-900-a6" with "oklch(20.8% 0 0 / 0.06)"; the name keeps the whole
  // number and the value gets the fraction.
  return variants.flatMap(([name, color, hundredths]) =>
    hundredths.map((share) => [`${name}-a${share}`, withAlpha(color, share / 100)] as const),
  );
}

/** Colours outside the scales, named by their own value. */
function oneOffTokens() {
  // Kept as text because numbers would lose the leading zeros of "0000ff". The text must start and
  // end with a name: a space at either end would add an empty entry.
  const names = `188038 1268c9 e6f4ea 157233 ff0000 a1a1aa b7e0c3 7da8ff 0b1220 111111 787878-a18 e4e4e7
    71717a 2f7ddc 1f1f1f 4a4a4a f4c3b5 f4a261 5b9bf8 c2c2c2-a24 e8117f e8117f-a6 ea4335 c9d8fb c7ccd6
    3066c2-a35 ff00ff ffff00 00ff00 00ffff 0000ff 06b6d4 93b4fb b6c2d4 f4b400 4285f4 fbfcfe-a70 eef2f7-a70`;
  return names.split(/\s+/).map((name) => {
    // Hex digits include "a", so the split needs the hyphen as well: "a1a1aa" stays whole, while
    // "787878-a18" gives "787878" and "18".
    const [hex, share] = name.split("-a");
    // "787878-a18" becomes "c-787878-a18" with "rgb(120 120 120 / 0.18)"; without a share the hex
    // is used unchanged.
    return [`c-${name}`, share ? withAlpha(`#${hex}`, Number(share) / 100) : `#${hex}`] as const;
  });
}

/** The number is a size name: from 6 up, the value is one step larger. */
function radiusTokens() {
  // An underscore stands for the decimal point, which a custom property name can't hold unescaped.
  // "circle" turns a box that isn't square into an ellipse, whereas "full" gives it straight sides
  // with round ends.
  const radii: [name: string, value: string][] = [
    ["2", "2px"],
    ["2_5", "2.5px"],
    ["4", "4px"],
    ["6", "8px"],
    ["8", "10px"],
    ["10", "12px"],
    ["12", "16px"],
    ["14", "18px"],
    ["16", "22px"],
    ["18", "24px"],
    ["20", "26px"],
    ["24", "30px"],
    ["28", "34px"],
    ["circle", "50%"],
    ["full", "999px"],
  ];
  return radii.map(([name, value]) => [`radius-${name}`, value] as const);
}

function fontTokens() {
  // Each entry serves as both name and value, so a new size needs no second table.
  const sizes = `0_625rem 0_6875rem 0_75rem 0_8125rem 0_875rem 7 8 9 10 11 12 13 14 14_5 15 16 17 18 20 22 23
    24 26 28 32 34 36`.split(/\s+/);
  // Browsers try the families from left to right. "Inter Variable" and "Geist Variable" must be
  // spelt as in `fontFaces.ts`, or the bundled files go unused and the next family applies.
  const stacks: [name: string, families: string][] = [
    [
      "sans",
      `"Inter Variable", Inter, ui-sans-serif, system-ui, -apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif`,
    ],
    ["display", `"Geist Variable", "Inter Variable", ui-sans-serif, system-ui, -apple-system, sans-serif`],
    ["system", `ui-sans-serif, system-ui, -apple-system, "Segoe UI", sans-serif`],
    ["system-2", `-apple-system, BlinkMacSystemFont, "Segoe UI", sans-serif`],
    ["system-3", `-apple-system, "SF Pro Text", Inter, system-ui, sans-serif`],
    ["mono", "ui-monospace, SFMono-Regular, Menlo, Consolas, monospace"],
    ["mono-2", `ui-monospace, "SF Mono", Menlo, Consolas, monospace`],
    ["mono-3", "monospace"],
    ["roboto-mono", `"Roboto Mono", ui-monospace, Menlo, monospace`],
  ];
  return [
    ...sizes.map((size) => {
      // "14_5" becomes 14.5px, while "0_8125rem" keeps its unit and so scales with the root font
      // size.
      const value = size.replace("_", ".");
      return [`font-size-${size}`, value.endsWith("rem") ? value : `${value}px`] as const;
    }),
    ...stacks.map(([name, families]) => [`font-${name}`, families] as const),
  ];
}

/**
 * Shadows by family; the family follows from the largest blur, the number only counts.
 * Drop shadows are written "x y blur [spread] / strength of black" in px, layers joined by commas.
 */
function shadowTokens() {
  // For a new shadow, the largest blur here runs up to 3 in xs, 4 to 8 in sm, 12 to 24 in md, 26
  // to 40 in lg and from 44 in xl. Numbers are part of the token names, so renumbering breaks
  // references; gaps and equal values do no harm. Numbers 4 and 5 of md are taken by the two
  // entries added below.
  const drops: Record<string, Steps> = {
    xs: {
      3: "0 1 3 / 0.036",
      4: "0 1 2 / 0.072",
      5: "0 1 2 / 0.15",
      7: "0 1 2 / 0.018",
      9: "0 1 3 / 0.06",
      11: "0 1 2 / 0.18",
      12: "0 1 3 / 0.12",
      14: "0 1 2 / 0.18",
      15: "0 1 2 / 0.09",
    },
    sm: {
      1: "0 2 6 / 0.12",
      2: "0 2 8",
      3: "0 1 4 / 0.06",
      4: "0 2 8 / 0.06",
      5: "0 0 0 3 / 0.108, 0 2 8 / 0.108",
      6: "0 2 6 / 0.072",
      8: "0 2 6 / 0.084",
    },
    md: {
      1: "0 4 12 / 0.06",
      2: "0 4 12 / 0.084",
      3: "0 4 14 / 0.108",
      6: "0 6 16 / 0.072",
      7: "0 6 16 / 0.096",
      8: "0 6 18 / 0.084",
      9: "0 6 18 / 0.12",
      10: "0 6 16 -4 / 0.24",
      11: "0 6 16 -4 / 0.24",
      12: "0 6 20 / 0.072",
      14: "0 6 20 / 0.108",
      15: "0 8 20 / 0.084",
      16: "0 8 20 -6 / 0.144",
      17: "0 8 24 / 0.072",
      18: "0 8 24 / 0.096",
      19: "0 8 24 / 0.12",
      20: "0 8 24 -6 / 0.132",
      21: "0 8 24 -8 / 0.18",
      23: "0 10 24 / 0.084",
      24: "0 10 24 -8 / 0.156",
      25: "0 1 2 / 0.036, 0 4 12 / 0.048",
      26: "0 1 2 / 0.048, 0 8 24 / 0.072",
      27: "0 1 3 / 0.06, 0 6 16 / 0.084",
      28: "0 4 16 / 0.108",
      29: "0 4 16 / 0.144",
      30: "0 2 6 / 0.048, 0 8 24 -6 / 0.12",
      31: "0 0 0 1 / 0.036, 0 6 18 / 0.096",
      32: "0 0 0 1 / 0.048, 0 8 24 / 0.12",
    },
    lg: {
      1: "0 12 28 / 0.108",
      2: "0 18 40 -12 / 0.192",
      3: "0 10 30 / 0.096",
      4: "0 10 30 -8 / 0.156",
      5: "0 12 32 -8 / 0.132, 0 2 6 / 0.036",
      6: "0 12 32 / 0.096",
      7: "0 12 32 / 0.132",
      8: "0 12 32 -10 / 0.18",
      9: "0 12 36 / 0.108",
      10: "0 14 36 / 0.12",
      11: "0 14 36 -10 / 0.168",
      12: "0 16 36 / 0.108",
      13: "0 16 40 / 0.096",
      14: "0 16 40 / 0.132",
      15: "0 16 40 -10 / 0.18",
      16: "0 18 40 / 0.12",
      17: "0 18 40 -16 / 0.216",
      18: "0 2 8 / 0.048, 0 12 32 / 0.096",
      19: "0 2 8 / 0.06, 0 16 40 / 0.12",
      20: "0 0 0 1 / 0.036, 0 12 32 / 0.108",
      21: "0 0 0 1 / 0.048, 0 16 40 -8 / 0.144",
      22: "0 8 26 / 0.108",
    },
    xl: {
      1: "0 20 48 / 0.12",
      2: "0 20 48 -12 / 0.18",
      3: "0 20 60 / 0.132",
      4: "0 24 60 / 0.12",
      5: "0 24 60 / 0.168",
      6: "0 24 60 -16 / 0.216",
      7: "0 0 0 1 / 0.03, 0 2 6 / 0.03, 0 24 60 -12 / 0.108",
      8: "0 24 64 / 0.144",
      10: "0 24 64 -16 / 0.192",
      11: "0 28 70 / 0.144",
      12: "0 28 72 -16 / 0.216",
      13: "0 30 80 / 0.156",
      14: "0 30 80 -20 / 0.24",
      15: "0 4 12 / 0.048, 0 20 48 / 0.108",
      16: "0 4 12 / 0.06, 0 24 60 / 0.132",
      17: "-18 0 48 -24 / 0.168",
      18: "18 0 48 -24 / 0.168",
      19: "0 16 44 / 0.12",
    },
  };
  // An inset layer moved down by 1px without blur shows as a thin light line along the inner top
  // edge.
  const highlight = (strength: number) => `inset 0 1px 0 rgb(255 255 255 / ${strength})`;
  const accent = (alpha: number) => withAlpha("#2563eb", alpha);
  const hairline = (alpha: number) => withAlpha("#0f172a", alpha);
  // With no offset and no blur, the spread alone draws an even outline that takes no room in the
  // layout. Putting "inset " in front of the result draws it inside the box.
  const ring = (widthPx: number, color: string) => `0 0 0 ${widthPx}px ${color}`;
  // Full strength keeps the hex notation, so number 1 is "0 0 0 1px #2563eb". Numbers 25, 26, 28,
  // 34 and 35 are drawn inside the box although they belong to this family.
  const rings: Steps = {
    1: ring(1, accent(1)),
    4: ring(2, accent(1)),
    5: ring(3, accent(0.18)),
    6: ring(2, accent(0.18)),
    7: ring(2, accent(0.3)),
    8: ring(3, accent(0.12)),
    9: ring(4, accent(0.12)),
    11: ring(4, accent(0.18)),
    12: ring(3, accent(0.3)),
    13: ring(1, hairline(0.06)),
    14: ring(1, hairline(0.08)),
    15: ring(1, hairline(0.12)),
    16: ring(1, "#ffffff"),
    17: ring(2, "#ffffff"),
    18: ring(3, "#ffffff"),
    19: ring(1, "#cbd5e1"),
    20: ring(2, "#cbd5e1"),
    21: ring(2, "#bfdbfe"),
    23: ring(2, withAlpha("#7da8ff", 0.4)),
    24: ring(3, withAlpha("#7da8ff", 0.3)),
    25: `inset ${ring(1, accent(1))}`,
    26: `inset ${ring(2, accent(1))}`,
    27: ring(1, accent(0.3)),
    28: `inset ${ring(1, hairline(0.18))}`,
    29: ring(1, "#bfdbfe"),
    30: ring(2, withAlpha("#dc2626", 0.18)),
    31: ring(3, withAlpha("#dc2626", 0.12)),
    32: ring(3, withAlpha("#ef4444", 0.18)),
    33: ring(1, "#f87171"),
    34: `inset ${ring(1, "#f87171")}`,
    35: `inset ${ring(1, accent(0.3))}`,
  };
  const insets: Steps = {
    1: `inset ${ring(1, hairline(0.06))}`,
    2: `inset ${ring(1, hairline(0.08))}`,
    3: `inset ${ring(1, hairline(0.1))}`,
    4: "inset 0 1px 0 rgb(255 255 255 / 0.6)",
    6: `inset ${ring(1, hairline(0.12))}`,
    7: `inset ${ring(1, hairline(0.14))}`,
  };
  // The two md shadows are written out because `dropShadow` has no notation for their white inset
  // line. Number 4 becomes "0 4px 12px oklch(0% 0 0 / 0.12), inset 0 1px 0 rgb(255 255 255 /
  // 0.4)".
  return [
    ...Object.entries(drops).flatMap(([family, steps]) =>
      Object.entries(steps).map(
        ([step, layers]) => [`shadow-${family}-${step}`, dropShadow(layers)] as const,
      ),
    ),
    ["shadow-md-4", `${dropShadow("0 4 12 / 0.12")}, ${highlight(0.4)}`] as const,
    ["shadow-md-5", `${dropShadow("0 6 16 / 0.144")}, ${highlight(0.2)}`] as const,
    ...Object.entries(rings).map(([step, value]) => [`shadow-ring-${step}`, value] as const),
    ...Object.entries(insets).map(([step, value]) => [`shadow-inset-${step}`, value] as const),
  ];
}

/** Without a strength the shadow takes the text colour of its element. */
export function dropShadow(layers: string) {
  // The separator is a comma with one space; without the space two layers would be read as one.
  return layers
    .split(", ")
    .map((layer) => {
      // The strength is taken off first, or its digits would get a px unit as well.
      const [lengths, strength] = layer.split(" / ");
      // The pattern leaves out the minus sign, which stays in front: "-18 0 48 -24" becomes "-18px
      // 0 48px -24px".
      const offsets = lengths.replace(/[\d.]+/g, (length) => (length === "0" ? "0" : `${length}px`));
      // "0 2 8" has no strength and ends as "0 2px 8px", with no colour of its own.
      return strength ? `${offsets} oklch(0% 0 0 / ${strength})` : offsets;
    })
    .join(", ");
}

/** Takes "#rrggbb" or the lightness of a grey ("20.8%") and keeps its notation. */
function withAlpha(color: string, alpha: number) {
  // Greys arrive as a bare lightness and get their zero chroma and hue here.
  if (!color.startsWith("#")) return `oklch(${color} 0 0 / ${alpha})`;
  // Needs all six digits: "#2563eb" gives 37, 99 and 235, whereas a three-digit colour would end
  // in NaN.
  const channels = [1, 3, 5].map((start) => Number.parseInt(color.slice(start, start + 2), 16));
  // An opaque colour stays as written, so it reads the same as its token in the scales.
  return alpha === 1 ? color : `rgb(${channels.join(" ")} / ${alpha})`;
}
