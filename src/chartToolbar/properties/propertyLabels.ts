// How the properties of a chart document are named in a panel, and which of them a generic section leaves out.
import type { ChartType } from "../../kernel/model/chartModel";
import type { PathKey } from "./modelTyping";

/** Keyed by "Type.property". Other properties are labelled by their own name. */
const propertyLabels: Readonly<Record<string, string>> = {
  "ChartModel.spec": "Chart Specification",
  "Label.style": "Text Style",
  "AxesSpec.x": "X-Axis",
  "AxesSpec.y": "Y-Axis",
  "AxesSpec.y2": "Secondary Y-Axis",
  "AxisSpec.log": "Log scale",
  "AxisSpec.min": "Minimum",
  "AxisSpec.max": "Maximum",
  "AxisSpec.line": "Axis Line",
  "AxisSpec.ticks": "Axis Ticks",
  "AxisTicks.step": "Tick step",
  "LegendSpec.label": "Legend Label",
  "ChartCaptionSpec.align": "Alignment",
  "SeriesSpec.label": "Series Label",
  "SeriesSpec.values": "Value Labels",
  "ConnectorAnno.type": "Connector",
  "DeltaAnno.type": "Delta",
  "CAGRAnno.type": "CAGR",
  "LevelAnno.type": "Level",
  "RefLineAnno.type": "Reference Line",
  "RefLineAnno.source": "Value Source",
  "Anchor.seriesId": "Series",
  "Anchor.at": "Anchor",
  "ChartSpec.type": "Chart Type",
  "ChartSpec.lineFill": "Area Fill",
  "ChartSpec.waterfallConnectors": "Step Connectors",
  "ChartSpec.waterfallConnectorStyle": "Connector Line",
  "ChartSpec.waterfallTotals": "Step Totals",
  "ChartSpec.stackOrder": "Segment Order",
  "ChartSpec.data": "Data Reference",
  "DonutSpec.holePercent": "Hole Size (%)",
  "BubbleSpec.maxRadiusPx": "Max Bubble Radius (px)",
  "MekkoSpec.gapPx": "Column Gap (px)",
  "MekkoSpec.rowGapPx": "Row Gap (px)",
  "BarsSpec.seriesGap": "Cluster gap",
  "AgendaSpec.accent": "Accent color",
  "AgendaSpec.rowSeparators": "Row separators",
  "AgendaSeparators.color": "Row separators",
  "GanttSpec.labelColumnPx": "Activity Column (px)",
  "GanttRow.name": "Activity Name",
  "GanttItemStyle.progress": "Progress (%)",
  "HarveyBallSpec.showYAxis": "Row Labels",
  "HarveyBallSpec.showXAxis": "Column Labels",
  "HarveyBallSpec.ballPx": "Ball Size (px)",
  "HarveyBallSpec.gapPx": "Min Ball Gap (px)",
  "HarveyBallSpec.defaultFill": "Ball Color",
  "HarveyBallSpec.defaultStroke": "Outline Color",
  "HarveyBallSpec.defaultStrokeWidth": "Outline Width",
  "HarveyBallSpec.maxOverride": "Max Value",
  "HarveyBallCell.stroke": "Outline Color",
  "HarveyBallCell.strokeWidth": "Outline Width",
};

const hiddenProperties: ReadonlySet<string> = new Set([
  "BarsSpec.gapWidth",
  "Label.visible",
  "LegendLabel.visible",
  "TotalsLabel.visible",
  "SegmentsLabel.visible",
  "CategoryLabel.visible",
  "DeltaAnno.type",
  "DeltaAnno.mode",
  "LevelAnno.type",
  "LevelAnno.mode",
  "CAGRAnno.type",
  "RefLineAnno.type",
  "ConnectorAnno.type",
  "LineStyle.width",
  "LineStyle.dash",
  "SeriesSpec.pattern",
  "PointSpec.pattern",
  "SeriesSpec.areaFill",
  "Label.showSeriesName",
  "Label.text",
  "Label.position",
  "AxisSpec.line",
  "Anchor.at",
  "GanttSpec.columns",
  "GanttSpec.rows",
  "GanttSpec.items",
  "GanttSpec.shades",
  "GanttSpec.brackets",
  "GanttSpec.footer",
  "AgendaSpec.links",
  "AgendaSpec.columns",
  "AgendaSpec.source",
  "AgendaSpec.highlight",
  "AgendaSpec.hideOthers",
  "AgendaSpec.levels",
]);

export const CHART_TYPES_WITHOUT_AXES: readonly ChartType[] = [
  "donut",
  "harveyBall",
  "gantt",
  "agenda",
  "custom",
];

function propertyLabel(type: string, property: string): string {
  return propertyLabels[`${type}.${property}`] ?? humanizeName(property);
}

/** The label of a row that has none of its own. */
export function rowLabel(type: string | undefined, property: PathKey | undefined): string {
  if (typeof property === "number") return `Item ${property + 1}`;
  return type && property ? propertyLabel(type, property) : (type ?? "");
}

export function isHiddenProperty(type: string, property: string): boolean {
  return property === "scale" || hiddenProperties.has(`${type}.${property}`);
}

/** "maxRadiusPx" is "Max Radius Px". */
export function humanizeName(name: string): string {
  const words = name.replace(/([a-z\d])([A-Z])/g, "$1 $2").replace(/[_-]+/g, " ");
  return words.charAt(0).toUpperCase() + words.slice(1);
}
