/*
 * Turns an unknown value into a `RecordsInput`, or stops at the first fault with a message that
 * names the place. `parseRecordsInput` settles the key and the fields first, because `parseRow`
 * reads each row by them. The rows that come out are new objects, so the sender's own are left as
 * they were.
 */
import type { RecordsInput } from "./chartInputTypes";
import { fail, isFilledText, isObjectLike } from "./inputChecks";

/** Of the rows, only the category and the listed fields are kept. */
export function parseRecordsInput(records: unknown): RecordsInput {
  if (!isObjectLike(records)) fail("records must be {key, fields, rows}");
  const { key, fields, rows } = records;
  if (!isFilledText(key)) {
    fail('records.key must be the name of the row field that holds the category, e.g. "region"');
  }
  if (!Array.isArray(fields) || fields.length === 0) {
    fail("records.fields must be a non-empty array of {id, name?}");
  }
  // The key is taken from the start, since a field with the same id would claim the same property
  // of a row.
  const taken = new Set([key]);
  const columns = fields.map((field: unknown, i) => {
    const id = isObjectLike(field) ? field.id : undefined;
    if (!isObjectLike(field) || !isFilledText(id)) {
      fail(`records.fields[${i}] must be {"id": "before", "name": "Before"}`);
    }
    if (taken.has(id)) fail(`records.fields[${i}].id "${id}" duplicates another field or the key`);
    taken.add(id);
    return isFilledText(field.name) ? { id, name: field.name } : { id };
  });
  if (!Array.isArray(rows) || rows.length === 0) {
    fail("records.rows must be a non-empty array of objects, one per category");
  }
  return { key, fields: columns, rows: rows.map((row, i) => parseRow(row, key, columns, i)) };
}

function parseRow(row: unknown, key: string, fields: RecordsInput["fields"], index: number) {
  if (!isObjectLike(row)) fail(`records.rows[${index}] must be an object`);
  // Field names are the sender's: "constructor" must not find what every object inherits.
  const cell = (id: string) => (Object.hasOwn(row, id) ? row[id] : undefined);
  const category = cell(key);
  if (!isTextOrNumber(category)) fail(`records.rows[${index}] has no "${key}" value (the category)`);
  const entries: [string, string | number][] = [[key, category]];
  for (const { id } of fields) {
    const value = cell(id);
    // A row may lack a field, which is then simply left out; null is not a gap and fails below.
    if (value === undefined) continue;
    if (!isTextOrNumber(value)) fail(`records.rows[${index}].${id} must be a number or text`);
    entries.push([id, value]);
  }
  return Object.fromEntries(entries);
}

/**
 * Empty text and NaN pass as well; null, booleans and nested objects don't.
 */
function isTextOrNumber(value: unknown): value is string | number {
  return typeof value === "string" || typeof value === "number";
}
