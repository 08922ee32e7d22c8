/**
 * Fixed sample data for the scripted provider: tables, a plan, a custom chart with its records,
 * and an outline. `slideContent` turns an archetype's name into an object with that archetype's
 * slots, drawing on the tables and the plan here. The outline names archetypes that `slideContent`
 * knows, and its "summary3" takes the default branch.
 */
export const MOCK_UNIT = "EUR m";
export const MOCK_SOURCE = "Source: mock data";

export const MOCK_TABLE = {
  categories: ["2023", "2024", "2025"],
  series: [
    { name: "Revenue", values: [100, 125, 150] },
    { name: "Cost", values: [80, 90, 100] },
  ],
};

/**
 * "total" takes the place of a number in the last column. The steps before it come to 18 + 7 - 2 =
 * 23, which is the rise by 5 that the outline's bridge slide reports.
 */
const MOCK_BRIDGE = {
  categories: ["2025", "Price", "Churn", "2026"],
  series: [{ name: "EBIT", values: [18, 7, -2, "total"] }],
};

const MOCK_PLAN = {
  activities: [
    { name: "Diagnose", start: "2026-01-05", end: "2026-02-13" },
    { name: "Roll-out", start: "2026-02-16", end: "2026-05-29" },
  ],
};

/**
 * The fields `region`, `before` and `after` must match the keys in `MOCK_DUMBBELL_RECORDS`. The
 * rule spans both values of a region, and the point marks the later one.
 */
export const MOCK_DUMBBELL = {
  data: { name: "table" },
  encoding: { y: { field: "region", type: "nominal", title: null } },
  layer: [
    { mark: "rule", encoding: { x: { field: "before", type: "quantitative" }, x2: { field: "after" } } },
    {
      mark: { type: "point", filled: true, color: "pv:1" },
      encoding: { x: { field: "after", type: "quantitative" } },
    },
  ],
};

export const MOCK_DUMBBELL_RECORDS = {
  key: "region",
  fields: [
    { id: "before", name: "Before" },
    { id: "after", name: "After" },
  ],
  rows: [
    { region: "North", before: 31, after: 44 },
    { region: "South", before: 38, after: 36 },
  ],
};

export const MOCK_OUTLINE = {
  title: "Mock steering committee",
  archetype: "steerco",
  slides: [
    {
      title: "Repricing lifts EBIT by EUR 5m",
      archetype: "summary3",
      section: "Situation",
      bullets: ["Margin fell 5 points", "Two lanes lose money", "Three customers below floor"],
    },
    {
      title: "Revenue grew 50% in two years",
      archetype: "chart-comments",
      section: "Diagnosis",
      bullets: ["Baltic drove growth", "North Sea flat"],
    },
    {
      title: "Repricing adds EUR 5m after churn",
      archetype: "bridge",
      section: "Options",
      bullets: ["EUR 7m gross", "EUR 2m churn"],
    },
  ],
};

/** Sample content for the slots of a slide archetype. */
export function slideContent(archetype: string, title: string, bullets: string[]): object {
  const frame = { title, source: MOCK_SOURCE };
  const comments = bullets.length > 0 ? bullets : ["First point", "Second point"];
  switch (archetype) {
    case "chart-comments":
      return {
        ...frame,
        chart: { chart_type: "clusteredBar", table: MOCK_TABLE, unit: MOCK_UNIT },
        comments,
      };
    case "bridge":
      return { ...frame, chart: { chart_type: "waterfall", table: MOCK_BRIDGE, unit: MOCK_UNIT }, comments };
    case "timeline":
      return { ...frame, chart: { chart_type: "gantt", gantt: MOCK_PLAN } };
    default: {
      // Defaults fill only the places that the list leaves open: ["A", "B"] gives A, B and
      // "Prize". A fourth point is dropped.
      const [block1 = "Problem", block2 = "Move", block3 = "Prize"] = comments;
      return { ...frame, block1, block2, block3 };
    }
  }
}
