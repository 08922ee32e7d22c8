// Custom charts are drawn from a Vega-Lite specification. This file says what it may hold, `customRows.ts` hands it
// the chart's table. `chart/custom` compiles and draws it.

import { isRecord } from "../../base/fieldsOf";
import { COLOR_TOKENS } from "./colorTokens";

/** The errors are sentences for the author of the specification. */
export type CustomSpecCheck = { ok: true } | { ok: false; errors: string[] };

/** The groups in which the editor lists the rules. */
export type CustomRuleGroup = "data" | "code" | "colors" | "keys";

/**
 * The message also serves as the identity of a fault: two faults with the same words count as one.
 */
export interface CustomSpecFault {
  group: CustomRuleGroup;
  message: string;
}

type Fields = Record<string, unknown>;

/**
 * Applies to the top level only; members further down are judged by `checkTree`. The error for an
 * unsupported key prints the list in this order.
 */
const CUSTOM_SPEC_KEYS = [
  "$schema",
  "name",
  "description",
  "title",
  "data",
  "mark",
  "encoding",
  "layer",
  "facet",
  "spec",
  "columns",
  "transform",
  "params",
  "config",
  "resolve",
];
/**
 * A transform passes when at least one of its keys is listed here, once the stricter checks of
 * `checkTransform` have let it through.
 */
const ALLOWED_TRANSFORMS = [
  "aggregate",
  "fold",
  "bin",
  "timeUnit",
  "window",
  "joinaggregate",
  "stack",
  "density",
  "regression",
  "loess",
  "quantile",
  "pivot",
  "filter",
];
/**
 * These names are refused at any depth, whatever their value is.
 */
const EXPRESSION_KEYS = ["signal", "expr", "expression"];
/**
 * "value" and "range" hold numbers and other texts as well, so `checkColors` picks out the strings
 * and judges only those that look like colours.
 */
const COLOR_KEYS = ["fill", "stroke", "color", "background", "value", "range"];

/**
 * Every Vega-Lite specification passes these rules before it is drawn. It may only describe how to draw the
 * chart's own table: it brings no data but what single layers add, no code and no colours.
 */
export function validateCustomSpec(value: unknown): CustomSpecCheck {
  const errors = customSpecFaults(value).map(({ message }) => message);
  return errors.length === 0 ? { ok: true } : { ok: false, errors };
}

/** The same check, with the group of each broken rule. */
export function customSpecFaults(value: unknown): CustomSpecFault[] {
  // Without an object there are no members to check, so this fault stands alone. Arrays end here
  // too.
  if (!isRecord(value)) return faults("keys", ["The custom chart spec must be a Vega-Lite object."]);
  // The faults of the top level come before those found in the tree, and callers see them in this
  // order.
  const found = [...checkTopLevel(value), ...checkTree(value, "")];
  // Repeated messages collapse into one at the place of the first: `transform: [1, 2]` yields two
  // equal sentences but one fault. Messages that name a path stay apart when their paths differ.
  return [...new Map(found.map((fault) => [fault.message, fault])).values()];
}

/**
 * An empty list of messages gives no faults, so the checks can be spread into a result without
 * testing them first.
 */
const faults = (group: CustomRuleGroup, messages: readonly string[]): CustomSpecFault[] =>
  messages.map((message) => ({ group, message }));

/**
 * Members count as present by their key, even when the value is undefined: `data: undefined` is
 * reported as a wrong form, not as missing.
 */
function checkTopLevel(spec: Fields): CustomSpecFault[] {
  const missing = 'Custom charts must reference the shared data by name: "data": { "name": "table" }.';
  return [
    ...faults("keys", checkKeys(spec)),
    ...("datasets" in spec ? faults("data", [DATASETS]) : []),
    ...("usermeta" in spec ? faults("code", [USERMETA]) : []),
    ...faults("data", "data" in spec ? checkData(spec.data) : [missing]),
    ...("transform" in spec ? faults("code", checkTransforms(spec.transform)) : []),
  ];
}

/**
 * The key isn't in `CUSTOM_SPEC_KEYS` either, so "datasets" gives two faults, one under "keys" and
 * one under "data".
 */
const DATASETS =
  'Remove "datasets" — data is provided by reference only, as { "data": { "name": "table" } }.';
const USERMETA = 'Remove "usermeta" — embedded scripts/metadata are not allowed.';

function checkKeys(spec: Fields): string[] {
  const errors = Object.keys(spec)
    .filter((key) => !CUSTOM_SPEC_KEYS.includes(key))
    .map(
      (key) =>
        `Unsupported top-level key "${key}". Custom charts allow only: ${CUSTOM_SPEC_KEYS.join(", ")}.`,
    );
  // Both sizes share one sentence, which comes on top of the unsupported key: `width: 10` alone
  // gives two errors.
  if ("width" in spec || "height" in spec) {
    errors.push('Remove "width"/"height" — Plovinta owns sizing; the renderer sets the design size.');
  }
  return errors;
}

/**
 * `checkData` and `checkMember` share this text, so remote data at the top and in a layer is
 * reported once.
 */
const REMOTE_DATA =
  'Remote data ("data.url") is not allowed — data is injected by reference as { "name": "table" }.';

/**
 * Faults add up here: `{ url: "x", name: "y" }` gets one error for the address and one for the
 * name.
 */
function checkData(data: unknown): string[] {
  if (!isRecord(data)) return ['"data" must be { "name": "table" }.'];
  const errors: string[] = [];
  if ("url" in data) errors.push(REMOTE_DATA);
  if ("values" in data) {
    errors.push(
      'Inline data ("data.values") is not allowed — data is injected by reference as { "name": "table" }.',
    );
  }
  if (data.name !== "table") {
    errors.push(
      '"data.name" must be exactly "table" — the renderer injects the chart Table under that name.',
    );
  }
  return errors;
}

function checkTransforms(transforms: unknown): string[] {
  if (!Array.isArray(transforms)) return ['"transform" must be an array of transform objects.'];
  return transforms.flatMap((transform) => checkTransform(transform) ?? []);
}

/**
 * Returns the first fault only, so a transform has one message at most, and undefined when it
 * passes.
 */
function checkTransform(transform: unknown): string | undefined {
  if (!isRecord(transform)) {
    return "Each transform must be an object such as { aggregate: [...] } or { fold: [...] }.";
  }
  // This and the filter check must come before the list of allowed keys, where a single known key
  // is enough: `{ aggregate: [], filter: "datum.x" }` would pass there because of "aggregate".
  if ("calculate" in transform) {
    return 'Unsupported transform "calculate" (expression). Precompute the derived column into the table instead.';
  }
  if ("filter" in transform && !isRecord(transform.filter)) {
    return 'A string "filter" is an expression. Use a predicate object such as { "filter": { "field": "year", "equal": "2025" } }.';
  }
  // Transforms carry further keys, such as "as" or "groupby", so not every key has to be known. An
  // empty object has none and is reported as "(empty)".
  const keys = Object.keys(transform);
  if (keys.some((key) => ALLOWED_TRANSFORMS.includes(key))) return undefined;
  return (
    `Unsupported transform (keys: ${keys.join(", ") || "(empty)"}). ` +
    `Allowed: ${ALLOWED_TRANSFORMS.join(", ")}. Precompute any other derived column into the table instead.`
  );
}

/**
 * Rules for every member, at any depth. Layers may have rows of their own, such as that of a target, and change them
 * as they like: the compiler runs no code.
 */
function checkTree(value: unknown, path: string): CustomSpecFault[] {
  // An index joins the path without a dot, which gives paths such as `layer[0].params[0].expr`.
  if (Array.isArray(value)) return value.flatMap((entry, i) => checkTree(entry, `${path}[${i}]`));
  if (!isRecord(value)) return [];
  // A member is checked before its contents, so an outer fault precedes those inside it.
  return Object.entries(value).flatMap(([key, member]) => {
    const memberPath = path === "" ? key : `${path}.${key}`;
    return [...checkMember(key, member, memberPath), ...checkTree(member, memberPath)];
  });
}

/**
 * Path and key are equal only at the top level, where `checkData` has already judged "data".
 * Further down, data may bring its own values, but no "url".
 */
function checkMember(key: string, value: unknown, path: string): CustomSpecFault[] {
  if (path !== key && key === "data" && isRecord(value) && "url" in value) {
    return faults("data", [REMOTE_DATA]);
  }
  const expression = checkExpression(key, value, path);
  if (expression) return faults("code", [expression]);
  return COLOR_KEYS.includes(key) ? faults("colors", checkColors(value, path)) : [];
}

/**
 * The first two rules go by the key alone, the third looks at the value as well.
 */
function checkExpression(key: string, value: unknown, path: string): string | undefined {
  if (EXPRESSION_KEYS.includes(key)) {
    return `Expressions are not allowed (found "${key}" at ${path}). Precompute the derived field into the table; the spec may only reference columns.`;
  }
  // The capital E matters: "labelExpr" ends here, while a plain "expr" was caught above.
  if (key.endsWith("Expr")) {
    return `Expressions are not allowed (found "${key}" at ${path}). Use a plain value or a column name.`;
  }
  if (holdsExpression(key, value)) {
    return `Expressions are not allowed (string "${key}" at ${path}). Use a predicate object such as { "field": "x", "equal": 1 }.`;
  }
  return undefined;
}

/** Conditions, and what they are combined of, may be written as expressions. */
function holdsExpression(key: string, value: unknown): boolean {
  // An object under "not" passes here, and `checkTree` then visits its members. So `{ or: [{ not:
  // "a" }, "b"] }` gives a fault for "or" because of "b", and another for "not".
  if (key === "test" || key === "not") return typeof value === "string";
  if (key !== "and" && key !== "or") return false;
  return [value].flat().some((operand) => typeof operand === "string");
}

function checkColors(value: unknown, path: string): string[] {
  // A single value and a list are treated alike. Numbers and objects drop out, so `value: 50` is
  // no colour.
  const texts = [value].flat().filter((text) => typeof text === "string");
  // Each unknown token gets its own message, while literal colours share one below.
  const errors = texts
    .filter((text) => text.startsWith("pv:") && !COLOR_TOKENS.includes(text))
    .map((text) => `Unknown colour token "${text}" at ${path}. Valid tokens: ${COLOR_TOKENS.join(", ")}.`);
  if (!texts.some(isLiteralColor)) return errors;
  const advice = 'Use scale: { "scheme": "plovinta" } or omit the scale.';
  // `["pv:1", "rgb(1,2,3)"]` gives one message for the whole range; a single colour is quoted as
  // written, with its spaces.
  errors.push(
    Array.isArray(value)
      ? `Inline colour range at ${path} is not allowed — the renderer injects the palette range. ${advice}`
      : `Inline colour "${value}" at ${path} is not allowed — colours come from the palette. ${advice}`,
  );
  return errors;
}

/**
 * Matches hex colours of 3, 4, 6 or 8 digits and the start of rgb, rgba, hsl or hsla calls, in any
 * case and with spaces around. Names such as "red" don't match and pass.
 */
function isLiteralColor(text: string): boolean {
  const color = text.trim();
  return /^#(?:[\da-f]{3,4}|[\da-f]{6}|[\da-f]{8})$/i.test(color) || /^(?:rgb|hsl)a?\s*\(/i.test(color);
}
