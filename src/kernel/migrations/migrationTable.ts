// How stored charts are brought up to date. A chart is stamped with the version of the program that wrote it, and
// every step runs on the charts that are older than its `below`.
//
// To change a stored field: change its type in `../model`, write a step that turns the old form into the new one,
// put it last in the table with the *next* release as its `below`, and raise the version in package.json to that
// release in the same commit. With the present version the step would never run; with a later one than that of
// package.json it would run at every load.

import * as agenda from "./agendaSteps";
import * as annotations from "./annotationSteps";
import * as axes from "./axisSteps";
import * as bars from "./barSteps";
import * as formats from "./formatRebuild";
import * as gantt from "./ganttRebuild";
import * as labels from "./labelSteps";
import * as legend from "./legendSteps";
import type { ChartMigration, MigrationStep } from "./oldModel";
import { pointTables } from "./pointTableStep";
import { seriesRecords } from "./seriesRecords";
import { currentDonut, plainData, tableWithoutHints, withoutBackground } from "./tableSteps";

/** In the order in which they run; later steps build on what earlier ones leave. */
export const chartMigrations: readonly ChartMigration[] = [
  { below: "1.5.3", ...formats.scaledPercents },
  { below: "1.5.5", ...annotations.trendlines },
  { below: "1.5.6", ...gantt.dateLineStyles },
  { below: "1.5.7", ...gantt.labelPositions },
  { below: "1.5.8", ...bars.pinnedSegmentLabels },
  { below: "1.6.0", ...annotations.plainAxisBreaks },
  { below: "1.6.1", ...gantt.headerToCalendar },
  ...before19([
    gantt.rowsToTable,
    agenda.columnPlaces,
    agenda.activeRow,
    agenda.twoColumnLayout,
    agenda.gridColumns,
    annotations.automaticConnectors,
    legend.movedDefault,
    annotations.defaultLabels,
    labels.defaultTextStyles,
    annotations.defaultLines,
    axes.automaticTicks,
    labels.mekkoTotals,
    pointTables,
    bars.defaultGaps,
    bars.gapWidths,
    bars.plainClusters,
    legend.stackNamesBesideBars,
    axes.hiddenMekkoAxis,
    labels.donutNames,
    labels.shareTotals,
    labels.bareLines,
    legend.noScatterLegend,
    annotations.referenceLineFormats,
    plainData,
    formats.numberFormats,
    tableWithoutHints,
    seriesRecords,
    currentDonut,
    axes.titleSlots,
    annotations.growthTemplates,
    annotations.growthSuffixes,
    legend.groups,
    labels.donutNamePlaces,
    withoutBackground,
  ]),
];

function before19(steps: MigrationStep[]): ChartMigration[] {
  return steps.map((step) => ({ below: "1.9.0", ...step }));
}
