// A custom chart's grammar names the fields of its table, quotes its cells and holds texts and numbers of its own.
// Scrubbing the table alone would give these away, and leave a grammar that no longer finds its data.

import { isRecord } from "../../base/fieldsOf";
import {
  type ChartModel,
  type CustomChartSpec,
  isNumericCell,
  type Table,
} from "../../kernel/model/chartModel";
import { genericCategoryName, isGenericName } from "./genericNames";

type Fields = Record<string, unknown>;

/** Members of the grammar that name fields. `value` does so in a pivot. */
const FIELD_KEYS = new Set([
  ...["field", "fields", "as", "groupby", "fold", "pivot", "stack", "on"],
  ...["regression", "loess", "density", "quantile", "argmin", "argmax"],
]);
/** Members that quote cells, or the names of folded fields. */
const CELL_KEYS = new Set(["equal", "oneOf", "datum", "domain", "values", "unionWith"]);
const TEXT_KEYS = new Map([
  ["title", "Title"],
  ["subtitle", "Subtitle"],
  ["text", "Text"],
  ["tooltip", "Text"],
  ["description", ""],
]);
const COMPARISON_KEYS = ["equal", "oneOf", "range", "lt", "lte", "gt", "gte"];
/** Values in the old units. Without them, a scale, its ticks and its bins follow the data. */
const LIMIT_KEYS = ["domain", "domainMin", "domainMid", "domainMax", "values", "tickMinStep", "extent"];
const DATE_PATTERN = /^\d{4}-\d\d(-\d\d(T[\d:.]+Z?)?)?$/;

/** Changes the model in place. A name gets the same replacement wherever it stands. Dates stay, for time axes. */
export function relabelCustomChart({ table, spec }: ChartModel, custom: CustomChartSpec) {
  const names = new Map<string, string>();
  const rename = (name: string, replacement: string) => {
    if (!names.has(name))
      names.set(name, isGenericName(name) || DATE_PATTERN.test(name) ? name : replacement);
    return names.get(name) ?? replacement;
  };
  const numbered = (word: string) => {
    let count = 0;
    return (name: string) => names.get(name) ?? rename(name, `${word} ${++count}`);
  };
  const [renameText, renameField] = [numbered("Text"), numbered("Field")];

  table.series.forEach((series, index) => {
    series.name = rename(series.name, `Series ${index + 1}`);
    if (!custom.rows) return;
    const settings = spec.series?.[series.id];
    delete spec.series?.[series.id];
    series.id = rename(series.id, `Series ${index + 1}`);
    if (settings) spec.series = { ...spec.series, [series.id]: settings };
  });
  table.categories = table.categories.map((name, index) => rename(name, genericCategoryName(name, index)));
  table.values = table.values.map((cells) =>
    cells.map((cell) => (typeof cell === "string" && !isNumericCell(cell) ? renameText(cell) : cell)),
  );
  if (custom.rows) custom.rows.key = rename(custom.rows.key, "Category");
  forEachRecord(custom.spec, (record) => replaceIn(record.as, isText, renameField));

  // Without `rows` the fields have fixed names, which a series or a category may share.
  const ownFields = custom.rows ? [] : ["category", "series", "value"];
  const field = (name: string) =>
    ownFields.includes(name) ? name : (names.get(name.replaceAll("\\", "")) ?? name);
  const text = (replacement: string) => (old: string) =>
    names.get(old) ?? (isGenericName(old) ? old : replacement);
  forEachRecord(custom.spec, (record, parentKey) => {
    for (const [key, member] of Object.entries(record)) {
      const role = key === "value" && TEXT_KEYS.has(parentKey) ? parentKey : key;
      const replacement = TEXT_KEYS.get(role);
      if (FIELD_KEYS.has(key) || (key === "value" && "pivot" in record)) {
        record[key] = replaceIn(member, isText, field);
      } else if (CELL_KEYS.has(key) || (key === "sort" && Array.isArray(member))) {
        record[key] = replaceIn(member, isText, renameText);
      } else if (replacement !== undefined) record[key] = replaceIn(member, isText, text(replacement));
    }
  });
  delete custom.spec.name;
  delete custom.label;
}

/** Changes the grammar in place, for a table whose figures are converted by `scaled`. */
export function rescaleCustomChart(table: Table, custom: CustomChartSpec, scaled: (value: number) => number) {
  const figureFields: unknown[] = ["value", ...table.series.map(({ id }) => id)];
  forEachRecord(custom.spec, (record, parentKey) => {
    const keys = figureFields.includes(record.field) ? COMPARISON_KEYS : [];
    for (const key of [...keys, "datum"]) {
      if (key in record) record[key] = replaceIn(record[key], isNumber, scaled);
    }
    if (!["scale", "axis", "legend", "bin"].includes(parentKey)) return;
    for (const key of [...LIMIT_KEYS, "step"]) if ([record[key]].flat().some(isNumber)) delete record[key];
  });
}

const isText = (value: unknown) => typeof value === "string";
const isNumber = (value: unknown) => typeof value === "number";

/** The member, or each entry of a list. */
function replaceIn<Value>(
  member: unknown,
  matches: (value: unknown) => value is Value,
  replace: (value: Value) => Value,
): unknown {
  if (Array.isArray(member)) return member.map((entry) => replaceIn(entry, matches, replace));
  return matches(member) ? replace(member) : member;
}

/** `parentKey` names the member that holds the record. A condition counts as part of its channel. */
function forEachRecord(value: unknown, visit: (record: Fields, parentKey: string) => void, parentKey = "") {
  if (Array.isArray(value)) for (const entry of value) forEachRecord(entry, visit, parentKey);
  if (!isRecord(value)) return;
  visit(value, parentKey);
  for (const [key, member] of Object.entries(value)) {
    forEachRecord(member, visit, key === "condition" ? parentKey : key);
  }
}
