/*
 * Reads annotations of unknown shape into typed ones and ends at the first entry that breaks a
 * rule, with a sentence that names the path of the bad member. The `kind` of an entry decides
 * which members are read; the result is built from those alone, so anything else in the entry is
 * left behind. The chart type matters only to axis breaks. Anchors are checked for their form, not
 * against a table, as none is passed in.
 */
import { withoutUnset } from "../kernel/model/specOverrides";
import {
  type AnchorInput,
  type AnnotationInput,
  type ChartInputType,
  NO_AXIS_BREAK_TYPES,
} from "./chartInputTypes";
import { type Fields, fail, isFiniteNumber, isObjectLike, optionalText } from "./inputChecks";

export function parseAnnotations(items: readonly unknown[], chartType: ChartInputType): AnnotationInput[] {
  const annotations = items.map((item, i) => parseAnnotation(item, `annotations[${i}]`, chartType));
  // Counted after all entries are parsed, so a mistake inside an entry is reported before a second
  // break is.
  if (annotations.filter(({ kind }) => kind === "axisBreak").length > 1) {
    fail("one axisBreak per chart; place it in the largest empty gap");
  }
  return annotations;
}

function parseAnnotation(item: unknown, path: string, chartType: ChartInputType): AnnotationInput {
  // A list passes this check, but it has no `kind` and so ends in the default branch.
  if (!isObjectLike(item)) fail(`${path} must be an object`);
  switch (item.kind) {
    case "delta": {
      const { mode } = item;
      if (mode !== undefined && mode !== "abs" && mode !== "pct") fail(`${path}.mode must be "abs" or "pct"`);
      // `as const` keeps the literal type of `kind` through the generic call. An omitted `mode`
      // leaves no member behind.
      return withoutUnset({ kind: "delta" as const, ...parseAnchors(item, path), mode });
    }
    case "cagr":
      return { kind: "cagr", ...parseAnchors(item, path) };
    case "refLine": {
      const value = requiredNumber(item.value, `${path}.value`);
      return withoutUnset({
        kind: "refLine" as const,
        value,
        label: optionalText(item.label, `${path}.label`),
      });
    }
    case "band": {
      const from = requiredNumber(item.from, `${path}.from`);
      const to = requiredNumber(item.to, `${path}.to`);
      return withoutUnset({
        kind: "band" as const,
        from,
        to,
        label: optionalText(item.label, `${path}.label`),
      });
    }
    case "level": {
      const label = optionalText(item.label, `${path}.label`);
      return withoutUnset({ kind: "level" as const, ...parseAnchors(item, path), label });
    }
    case "axisBreak":
      return parseAxisBreak(item, path, chartType);
    default:
      return fail(
        `${path}.kind must be one of delta, cagr, refLine, band, level, axisBreak when one bar dwarfs the others`,
      );
  }
}

function parseAxisBreak(item: Fields, path: string, chartType: ChartInputType): AnnotationInput {
  if (NO_AXIS_BREAK_TYPES.includes(chartType)) {
    fail(`${path}: axisBreak is not supported for chart_type "${chartType}"`);
  }
  // Only undefined counts as omitted: a null goes on to `requiredNumber` and fails there.
  const from = item.from === undefined ? undefined : requiredNumber(item.from, `${path}.from`);
  const to = item.to === undefined ? undefined : requiredNumber(item.to, `${path}.to`);
  // True when exactly one end is given: `from: 10` alone compares false with true and fails.
  if ((from === undefined) !== (to === undefined)) {
    fail(`${path}: from and to must both be given, or both omitted`);
  }
  // Both are missing by now if one is; testing both lets TypeScript treat them as numbers below.
  // The break then carries no range.
  if (from === undefined || to === undefined) return { kind: "axisBreak" };
  // Equal ends fail too: a break from 50 to 50 would cut out nothing.
  if (to <= from) fail(`${path}.to must be greater than from`);
  return { kind: "axisBreak", from, to };
}

function parseAnchors({ from, to }: Fields, path: string): { from: AnchorInput; to: AnchorInput } {
  return { from: parseAnchor(from, `${path}.from`), to: parseAnchor(to, `${path}.to`) };
}

function parseAnchor(anchor: unknown, path: string): AnchorInput {
  if (!isObjectLike(anchor)) fail(`${path} must be an object`);
  const index = (name: string) => {
    const value = anchor[name];
    // Indices count from 0, so 0 passes, while -1, 1.5 and "2" fail with a path such as
    // "annotations[0].from.category_index".
    if (typeof value === "number" && Number.isInteger(value) && value >= 0) return value;
    return fail(`${path}.${name} must be a non-negative integer`);
  };
  const category_index = index("category_index");
  // Without a series the member is left out altogether, not set to undefined.
  return anchor.series_index === undefined
    ? { category_index }
    : { category_index, series_index: index("series_index") };
}

function requiredNumber(value: unknown, path: string): number {
  return isFiniteNumber(value) ? value : fail(`${path} must be a number`);
}
