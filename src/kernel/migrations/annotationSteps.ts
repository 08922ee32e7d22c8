import { isEmptyRecord } from "../model/specOverrides";
import {
  hasExactly,
  hasOnly,
  type MigrationStep,
  type OldAnnotation,
  type OldFormat,
  type OldModel,
  type OldSpec,
} from "./oldModel";
import { isPatternFormat } from "./patternFormat";

/** Trendlines belong to single series. */
export const trendlines: MigrationStep = {
  run({ table, spec }) {
    const { trendline } = spec;
    delete spec.trendline;
    if (trendline !== true || (spec.type !== "scatter" && spec.type !== "bubble")) return;
    // The rows of old bubble charts were x, y and size.
    const series = spec.type === "scatter" ? table.series : table.series.slice(1, 2);
    spec.annotations = [
      ...(spec.annotations ?? []),
      ...series.map(({ id }): OldAnnotation => ({ type: "trendline", seriesId: id })),
    ];
  },
};

export const plainAxisBreaks: MigrationStep = {
  run({ spec }) {
    for (const annotation of spec.annotations ?? []) {
      if (annotation.type === "axisBreak") delete annotation.compression;
    }
  },
};

/** Waterfalls draw the lines from step to step themselves. */
export const automaticConnectors: MigrationStep = {
  applies: (model) =>
    model.spec.type === "waterfall" &&
    !!model.spec.annotations?.some((annotation) => isOldWaterfallConnector(model, annotation)),
  run(model) {
    const { spec } = model;
    const kept = spec.annotations?.filter((annotation) => !isOldWaterfallConnector(model, annotation));
    setAnnotations(spec, kept);
  },
};

/** The connector draws exactly what the chart now draws of its own accord. */
function isOldWaterfallConnector({ table }: OldModel, annotation: OldAnnotation): boolean {
  if (annotation.type !== "connector" || annotation.line) return false;
  const { from, to } = annotation;
  const isWholeColumn = ({ seriesId }: typeof from) => seriesId === undefined || table.series.length === 1;
  return (
    to.categoryIndex === from.categoryIndex + 1 &&
    from.at === "end" &&
    to.at === "start" &&
    !from.corner &&
    !to.corner &&
    isWholeColumn(from) &&
    isWholeColumn(to)
  );
}

export function setAnnotations(spec: OldSpec, annotations: OldAnnotation[] | undefined) {
  if (annotations?.length) spec.annotations = annotations;
  else delete spec.annotations;
}

const OLD_LABEL_FORMATS = [
  { pattern: "#,##%", scale: 0.01 },
  { pattern: "#,##.#%", scale: 0.01 },
  { pattern: "#,##.#" },
];
const OLD_LABEL_STYLE = {
  fontSize: 12,
  fontWeight: "normal",
  color: "#000000",
  background: "#ffffff",
};

/** Old defaults were stored with every annotation; the new ones take their place. */
export const defaultLabels: MigrationStep = {
  applies: ({ spec }) => changes(spec).some(({ label }) => label),
  run({ spec }) {
    for (const annotation of changes(spec)) {
      const { label } = annotation;
      if (!label) continue;
      const { format, style } = label;
      if (isPatternFormat(format) && OLD_LABEL_FORMATS.some((old) => hasExactly(format, old)))
        delete label.format;
      if (hasExactly(style, OLD_LABEL_STYLE)) delete label.style;
      if (isEmptyRecord(label)) delete annotation.label;
    }
  },
};

export const defaultLines: MigrationStep = {
  applies: ({ spec }) => changes(spec).some(({ line }) => line),
  run({ spec }) {
    for (const annotation of changes(spec)) if (hasOldLine(annotation)) delete annotation.line;
  },
};

function hasOldLine({ type, line }: OldAnnotation): boolean {
  if (line?.color === undefined || line.width === undefined || !hasOnly(line, "color", "width")) return false;
  const widths = type === "delta" ? [1] : [1, 2.25];
  return widths.includes(line.width) && /^(?:#000|#000000|rgb\(0, ?0, ?0\))$/i.test(line.color);
}

/** Reference lines print their number as the chart's labels do. */
export const referenceLineFormats: MigrationStep = {
  applies: ({ spec }) => !!spec.annotations?.some(hasOldReferenceFormat),
  run({ spec }) {
    for (const annotation of spec.annotations ?? []) {
      if (hasOldReferenceFormat(annotation)) delete annotation.label?.format;
    }
  },
};

function hasOldReferenceFormat({ type, label }: OldAnnotation): boolean {
  const format = label?.format;
  return (
    type === "refLine" && isPatternFormat(format) && format.pattern === "#,##.#" && format.scale === undefined
  );
}

/** " p.a." has become part of the default label: labels whose format left it out get a template without it. */
export const growthTemplates: MigrationStep = {
  applies: ({ spec }) => plainGrowthRates(spec).some(({ label }) => isPatternFormat(label?.format)),
  run({ spec }) {
    for (const annotation of plainGrowthRates(spec)) {
      const format = annotation.label?.format ?? spec.formats?.cagr;
      if (typeof format !== "object" || endsPerYear(format)) continue;
      annotation.label = { ...annotation.label, template: [{ kind: "cagr" }] };
    }
  },
};

function plainGrowthRates(spec: OldSpec) {
  return growthRates(spec).filter(({ label }) => label?.text === undefined && !label?.template);
}

const PER_YEAR = " p.a.";

export const growthSuffixes: MigrationStep = {
  applies: ({ spec }) => growthFormats(spec).some(endsPerYear),
  run({ spec }) {
    for (const format of growthFormats(spec)) {
      if (typeof format !== "object" || isPatternFormat(format) || !endsPerYear(format)) continue;
      format.suffix = format.suffix?.slice(0, -PER_YEAR.length);
      if (!format.suffix) delete format.suffix;
    }
  },
};

function growthFormats(spec: OldSpec): (OldFormat | undefined)[] {
  return [spec.formats?.cagr, ...growthRates(spec).map(({ label }) => label?.format)];
}

function endsPerYear(format: OldFormat | undefined): boolean {
  if (typeof format !== "object" || format === null) return false;
  const text = isPatternFormat(format) ? format.pattern : format.suffix;
  return !!text?.endsWith(PER_YEAR);
}

function growthRates({ annotations = [] }: OldSpec) {
  return annotations.filter(({ type }) => type === "cagr");
}

/** The annotations that show a change. */
function changes({ annotations = [] }: OldSpec) {
  return annotations.filter(({ type }) => type === "cagr" || type === "delta" || type === "level");
}
