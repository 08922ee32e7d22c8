// The choices for a label's content and position.
import { type LabelPart, type LabelTokenKind, pointKeySeriesId } from "../../../kernel/model/chartModel";
import { seriesLabelKind } from "../../../kernel/model/seriesSettings";
import type { OptionChoice } from "../../colors/colorOptions";
import { DONUT_LABEL_POSITIONS, LABEL_POSITIONS, totalLabelPositions } from "../../labelOptions";
import { choicesOf, type OptionContext } from "./optionSpec";

/** Without a value, the label has its default content. */
export type TemplateChoice = OptionChoice<LabelPart[] | undefined>;

const token = (kind: LabelTokenKind): LabelPart => ({ kind });
const text = (words: string): LabelPart => ({ kind: "text", text: words });
const [VALUE, PERCENT, SERIES, CATEGORY] = [
  token("value"),
  token("percent"),
  token("series"),
  token("category"),
];

const WITH_PERCENT: readonly TemplateChoice[] = [
  { label: "%", value: [PERCENT] },
  { label: "Value (%)", value: [VALUE, text(" ("), PERCENT, text(")")] },
  { label: "% (Value)", value: [PERCENT, text(" ("), VALUE, text(")")] },
];

function annotationTemplateChoices(type: string | undefined): TemplateChoice[] {
  if (type === "cagr") return [{ label: "CAGR", value: [token("cagr")] }];
  return [{ label: "Value", value: [VALUE] }, ...(type === "refLine" ? [] : WITH_PERCENT)];
}

/** `path` is that of the label's template. */
export function labelTemplateChoices({
  path,
  root: { spec },
}: Pick<OptionContext, "path" | "root">): TemplateChoice[] {
  if (path[1] === "annotations") return annotationTemplateChoices(spec.annotations?.[Number(path[2])]?.type);
  const owner = String(path.at(-2));
  const isOfPoint = owner === "label" && path[1] === "points";
  const kind = isOfPoint ? seriesLabelKind(spec, pointKeySeriesId(String(path[2]))) : owner.split(":")[0];
  const [hasShare, hasSeries, hasCategory] = [kind === "segments", kind !== "totals", spec.type !== "donut"];
  const offered = (condition: boolean, label: string, value: LabelPart[]) =>
    condition ? [{ label, value }] : [];
  return [
    { label: "Value", value: undefined },
    ...(hasShare ? WITH_PERCENT : []),
    ...offered(hasCategory, "Category", [CATEGORY]),
    ...offered(hasSeries, "Series", [SERIES]),
    ...offered(hasSeries, "Series Value", [SERIES, text(" "), VALUE]),
    ...offered(hasShare, "Series %", [SERIES, text(" "), PERCENT]),
    ...offered(hasSeries, "Value ⏎ Series", [VALUE, text("\n"), SERIES]),
    ...offered(hasCategory, "Value ⏎ Category", [VALUE, text("\n"), CATEGORY]),
  ];
}

export function labelPositionChoices({ path, root }: OptionContext): OptionChoice[] {
  if (root.spec.type === "donut") return choicesOf(...DONUT_LABEL_POSITIONS);
  const isTotal = /^totals(:|$)/.test(String(path.at(-2)));
  return choicesOf(...(isTotal ? totalLabelPositions(root.spec) : LABEL_POSITIONS));
}
