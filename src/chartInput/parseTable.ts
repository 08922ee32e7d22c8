/*
 * Turns a table as a sender may write it into categories, named series and one row of cells per
 * series, or fails with a message that says where the fault lies. `normaliseTableInput` first
 * recasts the accepted layouts without judging single cells; `parseTableInput` then checks
 * categories, series, row count, row lengths and cells. Each check leans on those before it, so
 * their order matters. `coerceNumberCell` answers undefined instead of failing, which lets cells
 * be refused but scatter categories be kept as names.
 */
import type { ChartInputTable, ChartInputType } from "./chartInputTypes";
import { type Fields, fail, isFilledText, isFiniteNumber, isObjectLike, isTextList } from "./inputChecks";

/** Shown beside a fault, so that the sender sees a table that is right. */
const TABLE_EXAMPLE =
  '{"categories":["2023","2024","2025"],"series":[{"name":"Revenue"},{"name":"Cost"}],"values":[[10,12,15],[6,7,8]]}';
const TABLE_SHAPE = `Expected shape: ${TABLE_EXAMPLE} (values[seriesIndex][categoryIndex], plain numbers).`;

const GANTT_TABLE_CATEGORIES = ["Start", "End", "Milestone"];

/**
 * Numbers may be texts, and rows may hold categories or series, if only one reading is possible. With `takesGaps`, a
 * cell may be empty.
 */
export function parseTableInput(
  input: unknown,
  chartType: ChartInputType,
  takesGaps = false,
): ChartInputTable {
  const table = normaliseTableInput(input);
  const { categories, series, values } = table;
  if (!isTextList(categories) || categories.length === 0) {
    fail(
      `table.categories must be a non-empty array of strings (the x-axis labels, one per column of data). ${TABLE_SHAPE}`,
    );
  }
  // The check trims every category, so it has to come after the one that they are all text.
  if (chartType === "gantt") checkGanttCategories(categories);
  if (!Array.isArray(series) || series.length === 0) {
    fail(`table.series must be a non-empty array of {"name": string} (one per data row). ${TABLE_SHAPE}`);
  }
  const names = series.map((entry: unknown, i) => {
    const name = isObjectLike(entry) ? entry.name : undefined;
    if (isFilledText(name)) return name;
    return fail(`table.series[${i}] must be {"name":"Revenue"} (a non-empty name). ${TABLE_SHAPE}`);
  });
  if (!Array.isArray(values)) {
    fail(`table.values is required: an array with one row of numbers per series. ${TABLE_SHAPE}`);
  }
  if (values.length !== names.length) {
    fail(
      `table.values has ${values.length} rows but table.series has ${names.length} entries; ` +
        `values needs exactly one row per series (values[seriesIndex][categoryIndex]). ${TABLE_SHAPE}`,
    );
  }
  const rows = names.map((name, s) => {
    const row: unknown = values[s];
    if (!Array.isArray(row) || row.length !== categories.length) {
      const length = Array.isArray(row) ? `; it has ${row.length}` : "";
      fail(
        `table.values[${s}] (series "${name}") must be an array of ${categories.length} numbers, ` +
          `one per category (${categories.join(", ")})${length}`,
      );
    }
    // With `takesGaps`, null and blank text become "" here, before `parseCell` could refuse them.
    // Without it they fail, except that blank text in a gantt table passes as any string does.
    return categories.map((_, c) =>
      takesGaps && isGap(row[c]) ? "" : parseCell(row[c], chartType, `table.values[${s}][${c}]`),
    );
  });
  return {
    categories: chartType === "scatter" ? plainNumbers(categories) : [...categories],
    series: names.map((name) => ({ name })),
    values: rows,
  };
}

/** The x values "2%" and "1,200" as "2" and "1200". If any is no number, all of them are names. */
function plainNumbers(categories: readonly string[]): string[] {
  const numbers = categories.map(coerceNumberCell);
  // One unreadable category decides for all: "1,200" and "n/a" give 1200 and undefined, so both
  // texts are returned as they came.
  return categories.map((category, i) => (numbers.includes(undefined) ? category : String(numbers[i])));
}

/**
 * The table as categories, series and one row of values per series. Invalid values are kept for the later checks to
 * report.
 */
function normaliseTableInput(table: unknown): Fields {
  if (Array.isArray(table)) return tableFromRows(table);
  if (!isObjectLike(table)) fail(`table is required. ${TABLE_SHAPE}`);
  // Numbers such as the year 2023 become text; other types pass through for `parseTableInput` to
  // check.
  const categories = Array.isArray(table.categories)
    ? table.categories.map((category: unknown) =>
        typeof category === "number" ? String(category) : category,
      )
    : table.categories;
  if (!Array.isArray(table.series)) return { categories, series: table.series, values: table.values };
  const given: unknown[] = table.series;
  const series = given.map(namedSeries);
  // The rows are looked up in `given`, not in `series`, because `namedSeries` reduces a labelled
  // entry to its name and drops its data. A `values` of the table itself goes first.
  const values = table.values === undefined ? valuesOfSeries(given) : table.values;
  if (!Array.isArray(categories) || !Array.isArray(values)) return { categories, series, values };
  return { categories, series, values: rowsPerSeries(values, series.length, categories.length) };
}

/** A sheet: series names in the first row, then a row per category. */
function tableFromRows(rows: unknown[]): Fields {
  const header = rows[0];
  // At least one series column and one category row are needed, and equal lengths make sure that
  // every series has a cell in each row.
  const isSheet =
    Array.isArray(header) &&
    header.length >= 2 &&
    rows.length >= 2 &&
    rows.every((row) => Array.isArray(row) && row.length === header.length);
  if (!isSheet) {
    fail(
      `table must be an object, not a list of rows. ${TABLE_SHAPE} (A list of equal-length rows is accepted too: ` +
        'first row = ["", "Revenue", "Cost"], then one row per category = ["2023", 10, 6].)',
    );
  }
  // The rows ["", "Revenue", "Cost"], ["2023", 10, 6], ["2024", 12, 7] become the categories
  // "2023" and "2024" with the values [[10, 12], [6, 7]]. The first cell of the header is not
  // used.
  const [, ...body] = rows as unknown[][];
  const names: unknown[] = header.slice(1);
  return {
    categories: body.map((row) => row[0]),
    series: names.map((name) => ({ name })),
    values: names.map((_, s) => body.map((row) => row[s + 1])),
  };
}

/**
 * A label counts only where the name is undefined, so a name that is present but invalid stays for
 * the caller to report.
 */
function namedSeries(series: unknown): unknown {
  if (typeof series === "string") return { name: series };
  const isLabelled = isObjectLike(series) && series.name === undefined && typeof series.label === "string";
  return isLabelled ? { name: series.label } : series;
}

/** The rows that stand in the series themselves, when every series has one. */
function valuesOfSeries(series: readonly unknown[]): unknown[] | undefined {
  const rows = series.map((each) => {
    if (!isObjectLike(each)) return undefined;
    return [each.values, each.data].find(Array.isArray);
  });
  // One series without a row makes the result undefined, so that the caller reports missing values
  // and not a table filled in part. The length is tested because `every` is true of an empty list.
  return rows.length > 0 && rows.every(Boolean) ? rows : undefined;
}

/** Turns values that came as a row per category; a square table is taken as it is. */
function rowsPerSeries(values: unknown[], seriesCount: number, categoryCount: number): unknown[] {
  // A flat list for the only series: [10, 12, 15] with three categories becomes [[10, 12, 15]].
  if (seriesCount === 1 && values.length === categoryCount && !values.some(Array.isArray)) return [values];
  // With two series and three categories, [[10, 6], [12, 7], [15, 8]] is turned into [[10, 12,
  // 15], [6, 7, 8]]. If a single row has another length, nothing is turned, and the row checks
  // report the sender's own layout.
  const isPerCategory =
    seriesCount !== categoryCount &&
    values.length === categoryCount &&
    values.every((row) => Array.isArray(row) && row.length === seriesCount);
  if (!isPerCategory) return values;
  return Array.from({ length: seriesCount }, (_, s) => (values as unknown[][]).map((row) => row[s]));
}

function checkGanttCategories(categories: readonly string[]): void {
  const given = categories.map((category) => category.trim().toLowerCase());
  if (GANTT_TABLE_CATEGORIES.every((needed) => given.includes(needed.toLowerCase()))) return;
  fail(
    `table.categories must include ${GANTT_TABLE_CATEGORIES.join(", ")} for chart_type "gantt" (any order)`,
  );
}

function isGap(cell: unknown): boolean {
  return cell === null || (typeof cell === "string" && cell.trim() === "");
}

function parseCell(cell: unknown, chartType: ChartInputType, path: string): number | string {
  // Gantt cells leave before numbers are read, so "2025" stays text. Whether the text is a date
  // isn't checked here.
  if (chartType === "gantt") {
    if (typeof cell === "string") return cell;
    fail(`${path} must be a date string (or "") for chart_type "gantt"`);
  }
  const isWaterfall = chartType === "waterfall";
  // "Total" and " E " both become "total". This must come before the number is read, as
  // `coerceNumberCell` finds no digit in them.
  if (typeof cell === "string" && /^\s*(?:total|e)\s*$/i.test(cell)) {
    if (!isWaterfall) fail(`${path}: "total" is only valid for chart_type "waterfall"`);
    return "total";
  }
  const value = coerceNumberCell(cell);
  if (value === undefined) {
    const orTotal = isWaterfall ? ' or the string "total"' : "";
    // `JSON.stringify` gives undefined for an undefined cell, hence the fallback to `String`.
    fail(
      `${path} is ${JSON.stringify(cell) ?? String(cell)}; it must be a number${orTotal} ` +
        '(strings like "1,234" or "12%" are accepted, text is not)',
    );
  }
  // The check is on the number as read, so "50%" counts as 50 and both 0 and 100 are allowed.
  if (chartType === "harveyBall" && (value < 0 || value > 100)) {
    fail(`${path} must be between 0 and 100 for chart_type "harveyBall" (a fill percentage)`);
  }
  return value;
}

/** Reads a number, also one written as people write it: "1,234", "12%", "€ 5", "(3.5)" for −3.5. */
export function coerceNumberCell(cell: unknown): number | undefined {
  if (isFiniteNumber(cell)) return cell;
  if (typeof cell !== "string") return undefined;
  // The minus sign and the en dash become a hyphen, the only minus that the pattern and `Number`
  // know.
  const text = cell.trim().replace(/[−–]/g, "-");
  const isAccounting = /^\(.*\)$/s.test(text);
  // Signs are dropped without scaling: "12%" is 12, not 0.12. Spaces between digits go too, so "1
  // 200" is 1200.
  const digits = text.replace(/^\(|\)$/g, "").replace(/[\s%$€£]/g, "");
  const [, whole, fraction] = /^([+-]?[\d,]*)(\.\d*)?$/.exec(digits) ?? [];
  // The pattern also matches an empty text or a lone "-", so a digit is asked for. "12 apples" and
  // "1e5" don't match it at all.
  if (whole === undefined || !/\d/.test(digits)) return undefined;
  // A comma that doesn't part groups of digits is a decimal one, and 12,5 must not become 125.
  if (whole.includes(",") && !/^[+-]?\d{1,3}(?:,\d{2,3})*,\d{3}$/.test(whole)) return undefined;
  // The commas left by now part groups: "1,234.5" is 1234.5, and "12,34,567" is 1234567 because
  // groups before the last may have two digits.
  const value = Number(whole.replaceAll(",", "") + (fraction ?? ""));
  // `Math.abs` keeps "(-3.5)" at −3.5 where a second minus would make it positive.
  return isAccounting ? -Math.abs(value) : value;
}
