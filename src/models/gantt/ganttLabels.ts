import type { Label, TextStyle } from "../../kernel/model/chartModel";
import type { GanttItem } from "../../kernel/values/ganttItems";

/** The label of a bar or milestone where the user has set nothing: milestones show their date. */
export function defaultGanttItemLabel(
  { kind }: Pick<GanttItem, "kind">,
  style: TextStyle | undefined,
): Label {
  return kind === "bar"
    ? { visible: false, position: "middle", template: [{ kind: "range" }], style }
    : { visible: true, position: "below", template: [{ kind: "start" }], style };
}

/** What the user typed into a label, without the parts that are computed. */
export function labelPlainText(label: Label | undefined): string {
  if (!label?.template) return label?.text ?? "";
  return label.template.map((part) => (part.kind === "text" ? part.text : "")).join("");
}

export function labelWithText(label: Label | undefined, text: string): Label {
  const { text: _, ...others } = label ?? {};
  return { ...others, visible: true, template: [{ kind: "text", text }] };
}
