// Figures show in the chart as they were typed, as far as the user hasn't chosen otherwise.
import { samePlain } from "../../base/plainCopy";
import { magnitudeFormat } from "../../kernel/factory/chartDefaults";
import type { ChartSpec, FormatValue, NumberFormat, Table } from "../../kernel/model/chartModel";
import { NO_FORMAT_DECIMALS, smallFigureDecimals, typedDecimals } from "../../kernel/model/numberFormat";
import { isEmptyRecord, setOrRemove, withoutUnset } from "../../kernel/model/specOverrides";

/** Changes the spec in place. Figures that stay in the table print as before. */
export function followTypedFormats(spec: ChartSpec, previous: Table, table: Table): void {
  const [before, now] = [automaticDecimals(previous), automaticDecimals(table)];
  if (now > 0) dropOutgrownMagnitude(spec, previous, table);
  if (tableHasCellFormats(table)) useSheetFormats(spec);
  if (before === now) return;
  const known = new Set(previous.values.flat());
  const keepsFractions = table.values
    .flat()
    .some((cell) => known.has(cell) && typeof cell === "number" && !Number.isInteger(cell));
  for (const format of valueLabelFormats(spec)) {
    // Automatic decimals are recognised by their number and by `trim`; any others are the user's choice.
    const isAutomatic = format.decimals === undefined || (format.trim && format.decimals === before);
    const reprintsFractions = keepsFractions && (format.decimals === undefined || now < before);
    if (!isAutomatic || reprintsFractions || format.magnitude) continue;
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
  // An axis without a record of its labels doesn't show any, and would with one.
  const labels = spec.axes?.y?.labels;
  if (labels && isUnsetFormat(labels.format)) labels.format = "sheet";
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

/** The decimals that keep three digits of all figures, where none reaches 10. */
function automaticDecimals({ values }: Table): number {
  const figures = values.flat().filter((value) => typeof value === "number");
  if (figures.some((value) => Math.abs(value) >= 10)) return 0;
  return figures.reduce((most, value) => Math.max(most, smallFigureDecimals([value])), 0);
}
