import type { FormatRole, FormatValue, LabelPart, NumberFormat } from "../model/chartModel";
import { isEmptyRecord } from "../model/specOverrides";
import {
  forEachRecord,
  type MigrationStep,
  type OldAnnotation,
  type OldFormat,
  type OldSpec,
  sameJson,
} from "./oldModel";
import { isPatternFormat, numberFormatFromPattern } from "./patternFormat";

/** Percent patterns meant shares of 1 without saying so. */
export const scaledPercents: MigrationStep = {
  run({ spec }) {
    forEachRecord(spec, (record) => {
      if (isPatternFormat(record) && record.pattern.includes("%") && typeof record.scale !== "number") {
        record.scale = 0.01;
      }
    });
  },
};

/** Formats are records, and one per role serves the whole chart. */
export const numberFormats: MigrationStep = {
  applies: ({ spec }) => {
    let hasPatterns = false;
    forEachRecord(spec, ({ format }) => {
      hasPatterns ||= isPatternFormat(format);
    });
    return hasPatterns;
  },
  run({ spec }) {
    convertPatternFormats(spec);
    liftLabelFormats(spec);
  },
};

function convertPatternFormats(spec: OldSpec) {
  forEachRecord(spec, (owner, name, parentName) => {
    const { format } = owner;
    if (!isPatternFormat(format)) return;
    const converted = numberFormatFromPattern(format);
    if (converted) {
      owner.format = converted;
      return;
    }
    delete owner.format;
    const text = format.pattern.trim();
    const isSingleLabel = parentName === "items" || name === "label";
    if (isSingleLabel && !owner.text && text) owner.text = text;
  });
}

type Formats = Partial<Record<FormatRole, FormatValue>>;

function liftLabelFormats(spec: OldSpec) {
  const formats: Formats = { ...spec.formats };
  const { type, labels } = spec;
  const segments = takeFormat(labels?.segments);
  const totals = takeFormat(labels?.totals);
  const points = takeFormat(labels?.points);

  if (type === "stackedBar100" || type === "mekko" || type === "donut") {
    formats.share ??= segments;
    formats.total ??= totals;
    formats.value ??= points;
  } else {
    formats.value ??= segments ?? points;
    if (labels?.points && segments) {
      const hasLines = Object.values(spec.seriesType ?? {}).includes("line");
      if (points && !sameJson(points, segments)) labels.points.format = points;
      else if (!points && hasLines) labels.points.format = AS_TYPED;
    }
    if (totals && !sameJson(totals, formats.value)) formats.total ??= totals;
  }
  if (type === "waterfall") {
    for (const role of ["value", "total"] as const) {
      const format = formats[role];
      if (typeof format === "object" && !format.sign) formats[role] = { ...format, sign: "negative" };
    }
  }
  const decimals = typeof formats.value === "object" ? (formats.value.decimals ?? 0) : 0;
  if (decimals > 0 && showsPercents(spec)) formats.share ??= { magnitude: -2, decimals, suffix: "%" };
  liftCommonFormat(formats, "cagr", spec, ({ type }) => type === "cagr");
  liftCommonFormat(
    formats,
    "change",
    spec,
    (annotation) =>
      (annotation.type === "delta" || annotation.type === "level") && (annotation.mode ?? "pct") === "pct",
  );

  const stored = Object.fromEntries(Object.entries(formats).filter(([, format]) => format !== undefined));
  if (isEmptyRecord(stored)) delete spec.formats;
  else spec.formats = stored;
}

/** Without a format of their own, points showed their number as it was. */
const AS_TYPED: NumberFormat = { decimals: 6, trim: true, grouping: false, showZero: true };

function takeFormat(label: { format?: OldFormat } | undefined): FormatValue | undefined {
  const format = label?.format;
  delete label?.format;
  return isPatternFormat(format) ? undefined : format;
}

function showsPercents({ labels }: OldSpec): boolean {
  const { segments, points, totals, items } = labels ?? {};
  return [segments, points, totals, ...Object.values(items ?? {})].some((label) =>
    label?.template?.some(({ kind }: LabelPart) => kind === "percent"),
  );
}

/** A format that all labels of a kind share belongs to the chart. */
function liftCommonFormat(
  formats: Formats,
  role: "cagr" | "change",
  { annotations = [] }: OldSpec,
  isOfKind: (annotation: OldAnnotation) => boolean,
) {
  const labels = annotations.filter(isOfKind).map(({ label }) => label);
  const [first] = labels;
  const isShared = first?.format && labels.every((label) => sameJson(label?.format, first.format));
  if (formats[role] || !isShared) return;
  formats[role] = takeFormat(first);
  for (const label of labels) delete label?.format;
}
