// The items for the number format of labels, value axes and annotations.
import { samePlain } from "../../base/plainCopy";
import type { FormatValue, NumberFormat } from "../../kernel/model/chartModel";
import { formatNumber } from "../../kernel/model/numberFormat";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { annotationLabelFields, formattedField } from "../../kernel/values/annotationValues";
import { element, withAttributes } from "../../ui/element";
import { type BarIcon, fewerDecimalsIcon, moreDecimalsIcon, numberFormatIcon } from "../bar/icons";
import type { LabelFormatScope } from "../host";
import {
  decimalsBefore,
  decimalsChange,
  type FormatChange,
  MAX_STEP_DECIMALS,
  nearestScaleStep,
  patchFormat,
  SCALE_STEPS,
  scaleLabel,
  setScaleAutoDecimals,
  unitChange,
} from "../numberFormat/formatSteps";
import { formatSample, type LabelFormatTarget, labelFormatTarget } from "./formatTarget";
import type { BarContext, BarMenu, BarMenuEntry, FormatBarItem } from "./itemTypes";
import { showsNumber } from "./labelContent";
import { actionItem, choices, menuItem } from "./shared";

const NUMBER_FORMAT_PRESETS: readonly (readonly [label: string, format: NumberFormat])[] = [
  ["1,234", {}],
  ["1,234.5", { decimals: 1 }],
  ["12%", { magnitude: -2, suffix: "%" }],
  ["$1,234", { prefix: "$" }],
  ["1.2k", { magnitude: 3, decimals: 1, suffix: "k" }],
];
const FORMAT_SCOPE_LABELS: Readonly<Record<LabelFormatScope, string>> = {
  label: "Selected",
  series: "Series",
  kind: "All labels",
  chart: "Whole chart",
};

/** The user's last choice under "Apply to", for as long as the page lives. */
let lastFormatScope: LabelFormatScope = "label";

export function numberFormatItems(group: number): FormatBarItem[] {
  const isWithoutNumber = (context: BarContext) => !showsNumber(context);
  const decimalsItem = (key: string, title: string, icon: BarIcon, step: number): FormatBarItem => ({
    ...actionItem(key, title, icon, group, (context) => decimalStep(labelFormatTarget(context), step).run()),
    disabled: (context) => isWithoutNumber(context) || decimalStep(labelFormatTarget(context), step).disabled,
  });
  return [
    {
      ...menuItem("format", "Number format", numberFormatIcon, group, menuOf(formatMenu)),
      text: formatButtonText,
      disabled: isWithoutNumber,
    },
    decimalsItem("decimals-fewer", "Fewer decimals", fewerDecimalsIcon, -1),
    decimalsItem("decimals-more", "More decimals", moreDecimalsIcon, 1),
    {
      ...menuItem("scale", "Scale", undefined, group, menuOf(scaleMenu)),
      text: scaleButtonText,
      disabled: (context) => isWithoutNumber(context) || labelFormatTarget(context)?.isAmount === false,
    },
    {
      ...menuItem("affix", "Prefix and suffix", undefined, group, menuOf(createAffixEditor)),
      text: affixButtonText,
      disabled: isWithoutNumber,
    },
  ];
}

function menuOf(build: (target: LabelFormatTarget, context: BarContext) => BarMenu) {
  return (context: BarContext): BarMenu => {
    const target = labelFormatTarget(context);
    return target ? build(target, context) : { entries: [] };
  };
}

function formatScopeOf(target: LabelFormatTarget): LabelFormatScope {
  const scopes = target.scopes();
  return scopes.includes(lastFormatScope) ? lastFormatScope : (scopes[0] ?? "label");
}

function writeFormat(target: LabelFormatTarget, chosen: FormatValue | FormatChange) {
  target.write(chosen, formatScopeOf(target));
}

function formatMenu(target: LabelFormatTarget, { more }: BarContext): BarMenu {
  const isSheet = target.ref === "sheet";
  const scopes = target.scopes().map((scope) => [FORMAT_SCOPE_LABELS[scope], scope] as const);
  const scopeEntries: BarMenuEntry[] = [
    { sep: true },
    { heading: "Apply to" },
    ...choices(scopes, formatScopeOf(target), (scope) => {
      lastFormatScope = scope;
    }),
  ];
  return {
    entries: [
      { heading: "Presets" },
      ...NUMBER_FORMAT_PRESETS.map(([label, format]) => ({
        label,
        checked: !isSheet && printAlike(format, target.format),
        run: () => writeFormat(target, format),
      })),
      {
        label: "Datasheet format",
        checked: isSheet,
        disabled: !target.canFollowSheet(formatScopeOf(target)),
        run: () => writeFormat(target, "sheet"),
      },
      { label: "Custom…", run: more },
      { sep: true },
      { label: "Fewer decimals", detail: ".0", ...decimalStep(target, -1) },
      { label: "More decimals", detail: ".00", ...decimalStep(target, 1) },
      ...(scopes.length > 1 ? scopeEntries : []),
    ],
  };
}

/** What the absent fields of a format mean. */
const PLAIN_FORMAT: Readonly<Required<NumberFormat>> = {
  decimals: 0,
  magnitude: 0,
  sign: "negative",
  prefix: "",
  suffix: "",
  grouping: true,
  trim: false,
  showZero: false,
  followsCells: false,
};

const printAlike = (a: NumberFormat, b: NumberFormat) =>
  samePlain({ ...PLAIN_FORMAT, ...withoutUnset(a) }, { ...PLAIN_FORMAT, ...withoutUnset(b) });

function decimalStep(target: LabelFormatTarget | undefined, step: number) {
  const { format = {}, shownDecimals } = target ?? {};
  // Reading what an axis prints takes time, and matters here only for a format that trims.
  const before = decimalsBefore(format, step, format.trim ? shownDecimals?.() : undefined);
  return {
    disabled: !target || (step < 0 ? before <= 0 : before >= MAX_STEP_DECIMALS),
    run: () => target && writeFormat(target, decimalsChange(target.format, step, target.shownDecimals?.())),
  };
}

function scaleMenu(target: LabelFormatTarget, context: BarContext): BarMenu {
  const sample = context.anno ? Number.NaN : formatSample(context);
  const current = nearestScaleStep(target.format);
  return {
    entries: SCALE_STEPS.map((step) => {
      const scaled: FormatChange = (format) =>
        step === nearestScaleStep(format) ? format : setScaleAutoDecimals(format, step, sample);
      return {
        label: scaleLabel(step),
        detail: formatNumber(sample, scaled(target.format)),
        checked: step === current,
        run: () => writeFormat(target, unitChange(target.format, scaled)),
      };
    }),
  };
}

/** Writes with every key that is typed; all of them are one undo step. */
function createAffixEditor(target: LabelFormatTarget, { chart }: BarContext): BarMenu {
  let step: { commit(): void } | undefined;
  const { format } = target;
  const field = (caption: string, name: "prefix" | "suffix", placeholder: string) => {
    const input = withAttributes(element("input", "pv-fbar-affix-input"), { type: "text", placeholder });
    input.value = format[name] ?? "";
    input.addEventListener("input", () => {
      step ??= chart.beginStep();
      const affixed: FormatChange = (own) => patchFormat(own, { [name]: input.value || undefined });
      writeFormat(target, unitChange(format, affixed));
    });
    return element("label", "pv-fbar-affix-field", caption, input);
  };
  const content = element(
    "div",
    "pv-fbar-affix",
    field("Prefix", "prefix", "$"),
    field("Suffix", "suffix", "%"),
  );
  return {
    content,
    onOpen: () => content.querySelector("input")?.focus({ preventScroll: true }),
    onClose: () => step?.commit(),
  };
}

function formatButtonText(context: BarContext): string {
  const { anno, table, spec } = context;
  const field = anno && formattedField(anno);
  const shown = field && annotationLabelFields(table, spec, anno)?.fields[field];
  if (shown) return shown;
  const sample = formatSample(context);
  if (!Number.isFinite(sample)) return "38";
  const format = labelFormatTarget(context)?.format;
  return formatNumber(sample, format) || formatNumber(sample, undefined, { forceZero: true });
}

/** "÷1k", "×100". */
function scaleButtonText(context: BarContext): string {
  const step = nearestScaleStep(labelFormatTarget(context)?.format ?? {});
  if (step === 0) return "Scale";
  const factor = (10 ** Math.abs(step)).toLocaleString("en-US", { notation: "compact" }).replace("K", "k");
  return `${step > 0 ? "÷" : "×"}${factor}`;
}

function affixButtonText(context: BarContext): string {
  const { prefix = "", suffix = "" } = labelFormatTarget(context)?.format ?? {};
  return prefix || suffix ? `${prefix}…${suffix}` : "Unit";
}
