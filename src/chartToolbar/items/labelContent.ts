// The menu entries that choose what labels say: value, share, name and so on.
import { samePlain } from "../../base/plainCopy";
import type { ModelPath } from "../../chartView/chartViewState";
import {
  type ChartSpec,
  isFieldToken,
  type LabelItemKey,
  type LabelPart,
} from "../../kernel/model/chartModel";
import { labelItem, labelItemPath, patchLabelItems } from "../../kernel/model/labelItems";
import { withoutUnset } from "../../kernel/model/specOverrides";
import { annotationLabelFields } from "../../kernel/values/annotationValues";
import { labelParts, templatesForPresets } from "../../kernel/values/labelTemplates";
import { isScatterLike } from "../../kernel/values/pointTable";
import type { BarIcon } from "../bar/icons";
import { labelTemplateChoices } from "../properties/options/labelChoices";
import type { BarContext, BarMenuOption } from "./itemTypes";
import { selectedAnnotations } from "./selectedAnnotations";
import { focusedLabelKeys } from "./selectedLabels";

/** The labels that the entries write to, and the content of the first. */
interface ContentTarget {
  path: ModelPath;
  defaults: LabelPart[];
  current: LabelPart[];
  /** `templateOf` turns a label's present content into its new one. */
  write(spec: ChartSpec, templateOf: (current: LabelPart[]) => LabelPart[]): void;
}

const TOKEN_ICONS: Partial<Record<LabelPart["kind"], BarIcon>> = {
  value: "showAbsolute",
  percent: "showPercent",
  category: "xAxisLabels",
  series: "seriesLabels",
  cagr: "cagr",
};

/** Entries for the selected annotation or, without one, for the labels with these keys. */
export function labelContentEntries(context: BarContext, keys: readonly LabelItemKey[]): BarMenuOption[] {
  const target = context.anno ? annotationContent(context) : valueLabelContent(context.spec, keys);
  if (!target) return [];
  const { path, defaults, current } = target;
  const presets = labelTemplateChoices({ path: [...path, "template"], root: context });
  const sequences = presets.map(({ value }) => value);
  return presets.map(({ label, value = defaults }, index) => {
    const templateOf = (parts: LabelPart[]) => templatesForPresets(parts, defaults, sequences)[index];
    return {
      label,
      icon: TOKEN_ICONS[value.find(({ kind }) => kind !== "text")?.kind ?? "text"] ?? "labelContent",
      checked: samePlain(templateOf(current), current),
      run: () => context.write((spec) => target.write(spec, templateOf)),
    };
  });
}

/** Whether a selected label prints a number, and not only a name or a text. */
export function showsNumber(context: BarContext): boolean {
  const { anno, spec } = context;
  const target = anno ? annotationContent(context) : valueLabelContent(spec, focusedLabelKeys(context));
  return target?.current.some(({ kind }) => isFieldToken(kind)) ?? context.kind === "valAxis";
}

function annotationContent(context: BarContext): ContentTarget | undefined {
  const { table, spec, anno, annoIndex = -1 } = context;
  const fields = anno && annotationLabelFields(table, spec, anno);
  if (!fields) return undefined;
  return {
    path: ["spec", "annotations", annoIndex, "label"],
    defaults: fields.defaults,
    current: labelParts(anno.label, fields),
    write(draft, templateOf) {
      for (const annotation of selectedAnnotations(draft, context)) {
        const own = annotationLabelFields(table, spec, annotation);
        if (!own) continue;
        const template = unless(own.defaults, templateOf(labelParts(annotation.label, own)));
        annotation.label = withoutUnset({
          ...annotation.label,
          text: undefined,
          template,
          visible: annotation.label?.visible || undefined,
        });
      }
    },
  };
}

function valueLabelContent(spec: ChartSpec, keys: readonly LabelItemKey[]): ContentTarget | undefined {
  if (keys.length === 0) return undefined;
  const defaults: LabelPart[] = [{ kind: "value" }];
  const inherited = (key: LabelItemKey) => inheritedContent(spec, key) ?? defaults;
  return {
    path: labelItemPath(keys[0]),
    defaults,
    current: labelItem(spec, keys[0])?.template ?? inherited(keys[0]),
    write: (draft, templateOf) =>
      patchLabelItems(draft, keys, (label, key) => {
        const template = templateOf(label?.template ?? inherited(key));
        // The plain value has to be stored where the kind as a whole shows something else.
        return { template: samePlain(inherited(key), defaults) ? unless(defaults, template) : template };
      }),
  };
}

/** The content of a label without its own; undefined if that is its value. */
function inheritedContent({ type, labels }: ChartSpec, key: LabelItemKey): LabelPart[] | undefined {
  if (isScatterLike(type) && labels?.categories?.visible !== false) {
    const value: LabelPart[] = [{ kind: "text", text: " " }, { kind: "value" }];
    const showsValue = type === "scatter" && labels?.points?.visible === true;
    return labels?.categories?.template ?? [{ kind: "category" }, ...(showsValue ? value : [])];
  }
  const family = (["segments", "points", "totals"] as const).find((name) => key.startsWith(`${name}:`));
  return family && labels?.[family]?.template;
}

const unless = (defaults: LabelPart[], template: LabelPart[]) =>
  samePlain(template, defaults) ? undefined : template;
