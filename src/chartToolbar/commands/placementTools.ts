// The tools that add something to a chart where the user clicks.
import type { ChartModel } from "../../kernel/model/chartModel";
import { showsAnnotation } from "../../kernel/values/anchorValues";

/** These span from one data point to another. */
export type AnchoredTool = "cagr" | "delta" | "level" | "connector";
export type GanttPlacementTool = "gantt-bar" | "gantt-milestone" | "gantt-shade" | "gantt-dateline";
export type PlacementTool = AnchoredTool | "refLine" | "axisBreak" | GanttPlacementTool;

/**
 * The record type demands a prompt for each tool. Its keys also serve at run time as the list of
 * valid tool names, because `isPlacementTool` looks names up here.
 */
export const PLACEMENT_PROMPTS: Readonly<Record<PlacementTool, string>> = {
  cagr: "Click two bars to span a CAGR",
  delta: "Click two bars to add a delta",
  level: "Click two bars to add a level",
  connector: "Click two points to connect",
  refLine: "Click on the chart at the reference value",
  axisBreak: "Click on the chart where the break should appear",
  "gantt-bar": "Click a row to place the bar",
  "gantt-milestone": "Click a row to place the milestone",
  "gantt-shade": "Click where to place the shade",
  "gantt-dateline": "Click where to place the date line",
};

/**
 * A key here is what makes a tool anchored: `isAnchoredTool` tests for it, and `requiredClicks`
 * then answers 2 instead of 1.
 */
export const PLACEMENT_SECOND_PROMPTS: Readonly<Record<AnchoredTool, string>> = {
  cagr: "Now click the second bar",
  delta: "Now click the second bar",
  level: "Now click the second bar",
  connector: "Now click the second point",
};

/**
 * Consulted only for names that are no tool names themselves, so an alias can't shadow a tool.
 */
const PLACEMENT_TOOL_ALIASES = new Map<string, PlacementTool>([
  ["ref-line", "refLine"],
  ["refline", "refLine"],
  ["axis-break", "axisBreak"],
  ["break", "axisBreak"],
]);

/**
 * "cagr" comes back as it is, "ref-line" becomes "refLine", and an unknown name gives undefined.
 * Case counts, so "RefLine" is unknown.
 */
export function resolvePlacementTool(name: string): PlacementTool | undefined {
  return isPlacementTool(name) ? name : PLACEMENT_TOOL_ALIASES.get(name);
}

export function isAnchoredTool(tool: PlacementTool): tool is AnchoredTool {
  return tool in PLACEMENT_SECOND_PROMPTS;
}

export function isGanttPlacementTool(tool: PlacementTool): tool is GanttPlacementTool {
  return tool.startsWith("gantt-");
}

export function requiredClicks(tool: PlacementTool): number {
  return isAnchoredTool(tool) ? 2 : 1;
}

/** How many annotations of each tool the chart shows. What the Gantt tools add are no annotations. */
export function countPlacedAnnotations({ table, spec }: ChartModel): Record<PlacementTool, number> {
  // Each tool starts at 0, so that the increment below finds a number and tools without
  // annotations still appear in the result.
  const counts = {
    cagr: 0,
    delta: 0,
    level: 0,
    connector: 0,
    refLine: 0,
    axisBreak: 0,
    "gantt-bar": 0,
    "gantt-milestone": 0,
    "gantt-shade": 0,
    "gantt-dateline": 0,
  };
  for (const annotation of spec.annotations ?? []) {
    const { type } = annotation;
    // A trendline, for example, is an annotation that no tool here places, so it is passed over.
    if (isPlacementTool(type) && showsAnnotation(table, spec, annotation)) counts[type]++;
  }
  return counts;
}

function isPlacementTool(name: string): name is PlacementTool {
  // `in` would also accept inherited names such as "toString", and `name` can be any string here.
  return Object.hasOwn(PLACEMENT_PROMPTS, name);
}
