// Runs the steps of `migrationTable.ts`, whose header describes how to add one. Call it before using a stored chart.

import type { ChartModel } from "../model/chartModel";
import { chartMigrations } from "./migrationTable";
import { asCurrent, type ChartMigration, type OldModel } from "./oldModel";
import { appVersion, compareVersions } from "./versions";

export interface MigratedChart {
  model: ChartModel;
  migrated: boolean;
}

/** Returns a stored chart brought up to date, as a copy, or the chart itself if it is up to date. */
export function migrateChartModel(
  stored: ChartModel,
  migrations: readonly ChartMigration[] = chartMigrations,
): MigratedChart {
  const version = typeof stored.spec.version === "string" ? stored.spec.version : "";
  const old = stored as OldModel;
  const due = migrations.filter(
    ({ below, applies }) => compareVersions(version, below) < 0 && (!applies || applies(old)),
  );
  if (due.length === 0) return { model: stored, migrated: false };
  const model: OldModel = JSON.parse(JSON.stringify(stored));
  for (const { run } of due) run(model);
  model.spec.version = appVersion();
  return { model: asCurrent(model), migrated: true };
}
