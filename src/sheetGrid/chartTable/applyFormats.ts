// Figures show in the chart as they were typed, as far as the user hasn't chosen otherwise.
import { samePlain } from "../../base/plainCopy";
import { magnitudeFormat } from "../../kernel/factory/chartDefaults";
import type { ChartSpec, FormatValue, NumberFormat, Table } from "../../kernel/model/chartModel";
import { NO_FORMAT_DECIMALS, smallFigureDecimals, typedDecimals } from "../../kernel/model/numberFormat";
import { isEmptyRecord, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";

/** Changes the spec in place. */
export function followTypedFormats(spec: ChartSpec, previous: Table, table: Table): void {
  const [before, now] = [automaticDecimals(previous), automaticDecimals(table)];
  if (now > 0) dropOutgrownMagnitude(spec, previous, table);
  if (tableHasCellFormats(table)) useSheetFormats(spec);
  if (before === now) return;
  for (const format of valueLabelFormats(spec)) {
    // Decimals that were written here are known by their number and by `trim`; any others are the user's.
    const isAutomatic = format.decimals === undefined || (format.trim && format.decimals === before);
    if (!isAutomatic || format.magnitude) continue;
    setOrRemove(format, "decimals", now > 0 ? now : undefined);
    setOrRemove(format, "trim", now > 0 ? true : undefined);
  }
}

/** Nobody typed the decimals of 6.6000000000000005 or of a third: such results print like a number without a format. */
export function withoutComputedDigits(table: Table): Table {
  const formats = table.formats?.map((row, r) =>
    row.map((format, c) => {
      const value = table.values[r]?.[c];
      if (typeof value !== "number" || (format?.decimals ?? 0) <= NO_FORMAT_DECIMALS) return format;
      const fillsPrecision = Number(value.toPrecision(14)) !== value && !format?.magnitude;
      return fillsPrecision ? { ...format, decimals: typedDecimals(value) } : format;
    }),
  );
  return formats ? { ...table, formats } : table;
}

/** Thousands separators alone don't count. */
function tableHasCellFormats({ formats = [] }: Table): boolean {
  return formats.some((row) =>
    row.some((each) => each?.prefix || each?.suffix || each?.decimals || each?.magnitude),
  );
}

function useSheetFormats(spec: ChartSpec): void {
  if (isUnsetFormat(spec.formats?.value)) spec.formats = { ...spec.formats, value: "sheet" };
  const y = spec.axes?.y;
  if (isUnsetFormat(y?.labels?.format)) {
    spec.axes = { ...spec.axes, y: { ...y, labels: { ...y?.labels, format: "sheet" } } };
  }
}

function isUnsetFormat(format: FormatValue | undefined): boolean {
  return !format || (format !== "sheet" && isEmptyRecord(withoutUnset(format)));
}

/** A chart that began in thousands because of its data stops counting in them when small figures replace that data. */
function dropOutgrownMagnitude(spec: ChartSpec, previous: Table, table: Table): void {
  const initial = magnitudeFormat(previous.values.flat());
  if (!initial.magnitude || magnitudeFormat(table.values.flat()).magnitude) return;
  if (spec.formats && samePlain(spec.formats.value, initial)) spec.formats.value = {};
  const labels = spec.axes?.y?.labels;
  if (labels && samePlain(labels.format, initial)) labels.format = {};
}

function valueLabelFormats({ formats, labels }: ChartSpec): NumberFormat[] {
  const families = [labels?.segments, labels?.points, labels?.totals].map((family) => family?.format);
  return [formats?.value, formats?.total, formats?.share, ...families].filter(
    (format) => typeof format === "object",
  );
}

/** The decimals that keep three digits of every figure below 1, and of all figures where none reaches 10. */
function automaticDecimals({ values }: Table): number {
  const sizes = values
    .flat()
    .flatMap((value) => (typeof value === "number" && value !== 0 ? Math.abs(value) : []));
  const limit = sizes.every((size) => size < 10) ? 10 : 1;
  return sizes
    .filter((size) => size < limit)
    .reduce((most, size) => Math.max(most, smallFigureDecimals([size])), 0);
}
