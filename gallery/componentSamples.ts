// Sample content of the built-in components.
import type { ComponentKindId } from "../src/deck/components/kinds";
import type { ComponentContent, ItemContent } from "../src/deck/components/model";

/**
 * Each row is a plain list of strings that the map at the end turns into an object by position:
 * title, body, icon, label, tag. Since all five are strings, the compiler does not notice two that
 * are swapped, and a missing one just becomes undefined. Six kinds below share this one array by
 * reference, from the chevrons to the matrix, so an edit shows up in all of them, and so would a
 * change made at runtime.
 */
const MOVES: ItemContent[] = [
  [
    "Reprice contracts",
    "Index the 40 largest contracts to fuel and wages, worth €6m a year",
    "coin",
    "Q1 2026",
    "Quick win",
  ],
  [
    "Merge depots",
    "Close four of eleven depots and serve their routes from the nearest hub",
    "building-warehouse",
    "Q2 2026",
    "Structural",
  ],
  [
    "Renew the fleet",
    "Replace the oldest third of the trucks, which causes half of all repairs",
    "truck",
    "Q4 2026",
    "Investment",
  ],
  [
    "Automate planning",
    "Plan routes centrally and cut empty kilometres from 24% to 17%",
    "route",
    "Q1 2027",
    "Enabler",
  ],
  [
    "Enter Denmark",
    "Follow three key accounts across the border with a leased hub",
    "world",
    "Q3 2027",
    "Growth",
  ],
  [
    "Train drivers",
    "Reward economical driving and save 5% of fuel within a year",
    "users",
    "Q4 2027",
    "People",
  ],
  ["Review results", "Report savings to the board and reset the targets", "target", "Q1 2028", "Control"],
].map(([title, body, icon, label, tag]) => ({ title, body, icon, label, tag }));

/**
 * Wraps each text as an item that has a label and nothing else. The result is a fresh object, so
 * the breadcrumb can spread it and add current beside the items.
 */
const labels = (...texts: string[]) => ({ items: texts.map((label) => ({ label })) });
/**
 * Feeds both the breadcrumb, as labels, and the agenda list, as titles. Both set current to 2, a
 * position and not a name, so adding or moving a section near the start changes which one is
 * marked.
 */
const SECTIONS = [
  "Situation",
  "Diagnosis",
  "Options",
  "Plan",
  "Business case",
  "Risks",
  "Governance",
  "Next steps",
];

/** Kinds with items hold as many as they can take. */
export const COMPONENT_SAMPLES: Partial<Record<ComponentKindId, ComponentContent>> = {
  "tracker-breadcrumb": { ...labels(...SECTIONS), current: 2 },
  "process-chevrons": { items: MOVES },
  "numbered-list": { items: MOVES },
  "icon-list": { items: MOVES },
  "card-row": { items: MOVES },
  timeline: { items: MOVES },
  "org-chart": {
    title: "Transformation office",
    items: [
      { title: "Pricing", body: "Contracts and surcharges" },
      { title: "Network", body: "Depots, hubs and routes" },
      { title: "Fleet", body: "Renewal and workshops" },
      { title: "People", body: "Drivers and training" },
      { title: "Finance", body: "Tracking of savings" },
    ],
  },
  "matrix-2x2": { tag: "Impact on margin", label: "Effort to deliver", items: MOVES },
  "agenda-list": { items: SECTIONS.map((title) => ({ title })), current: 2 },
  "kpi-tiles": {
    items: [
      { value: "€412m", label: "Revenue in 2025, up 9% on the year" },
      { value: "11.4%", label: "EBITDA margin" },
      { value: "24%", label: "Empty kilometres" },
      { value: "1,280", label: "Trucks in the fleet" },
    ],
  },
  "value-chips": {
    items: ["+12%", "+9%", "−3%", "+4%", "+15%", "+7%", "0%", "+11%"].map((value) => ({ value })),
  },
  legend: labels("Sweden", "Norway", "Finland", "Denmark", "Baltics", "Other"),
  "logo-row": labels("Nordfrakt", "Baltline", "Fjord Foods", "Tundra Steel", "Polar Paper", "Vasa Retail"),
  "divider-panel": { title: "Where the margin went", body: "Prices, network and fleet, 2021 to 2025" },
  "highlight-frame": { label: "Two thirds of the gap" },
  "footer-chrome": { label: "Nordfrakt", number: "7" },
};
