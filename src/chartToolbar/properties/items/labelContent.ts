// The "Content" list of a label. Its choices swap the fields and keep the words that the user typed around them.
import { samePlain } from "../../../base/plainCopy";
import type { ModelPath } from "../../../chartView/chartViewState";
import type { LabelPart } from "../../../kernel/model/chartModel";
import { annotationLabelFields } from "../../../kernel/values/annotationValues";
import { labelParts, templatesForPresets } from "../../../kernel/values/labelTemplates";
import type { OptionChoice } from "../../colors/colorOptions";
import { LABEL_CUSTOM_VALUE } from "../../labelOptions";
import { annotationAt } from "../../numberFormat/printedNumbers";
import { renderOptionControl } from "../controls/optionControls";
import type { Editor } from "../editorContext";
import type { CompactLayoutItem } from "../layouts/layoutItems";
import { siblingPath } from "../modelTyping";
import { labelTemplateChoices } from "../options/labelChoices";
import { PROPERTY_OPTIONS } from "../options/propertyOptions";

const VALUE_ONLY: LabelPart[] = [{ kind: "value" }];
const CUSTOM = "Custom";

export function renderLabelContent(
  editor: Editor,
  section: HTMLElement,
  { path }: Pick<CompactLayoutItem<"labelContent">, "path">,
): void {
  const { labelInlineEdit } = editor.host;
  // "Custom" is offered only where the host can edit this label in the chart, because choosing it
  // starts that editing.
  const options = (): OptionChoice[] => [
    ...contentOf(editor, path).choices,
    ...(labelInlineEdit?.target(path) === undefined ? [] : [{ label: CUSTOM, value: LABEL_CUSTOM_VALUE }]),
  ];
  // Templates are compared by content. A label at its default has undefined as its current value,
  // which matches the default choice; one that matches nothing reads as custom.
  const read = () => {
    const { choices, current } = contentOf(editor, path);
    return choices.some(({ value }) => samePlain(value, current)) ? current : LABEL_CUSTOM_VALUE;
  };
  const change = (template: unknown) => {
    if (template === LABEL_CUSTOM_VALUE) {
      const target = labelInlineEdit?.target(path);
      // Custom writes nothing by itself. The editing starts in the next frame, after the handling
      // of the pick has finished.
      if (target !== undefined) requestAnimationFrame(() => labelInlineEdit?.begin(target));
      return;
    }
    // An annotation's `text` is removed together with the change of template, so no earlier text
    // stays beside the new content.
    if (path[1] === "annotations") editor.write(siblingPath(path, "text"), undefined);
    editor.write(path, template);
    // Without content of its own, a label has that of its kind.
    if (template === undefined && shownTemplate(editor, path)) editor.write(path, VALUE_ONLY);
  };
  // The custom value may be current without being offered. The dropdown then finds no match and
  // takes its wording from `describe`.
  const entry = { ...PROPERTY_OPTIONS["Label.template"], options, describe: () => CUSTOM };
  renderOptionControl(
    editor,
    section,
    entry,
    { path, parentType: "Label", property: "template" },
    { read, change },
  );
}

export function shownTemplate(editor: Editor, path: ModelPath): LabelPart[] | undefined {
  const template = editor.shown(path);
  return Array.isArray(template) ? template : undefined;
}

/** The default content is offered, and counts as current, as no template at all. */
function contentOf(
  editor: Editor,
  path: ModelPath,
): { choices: OptionChoice[]; current: LabelPart[] | undefined } {
  const root = editor.model();
  const annotation = annotationAt(root.spec, path);
  const fields = annotation && annotationLabelFields(root.table, root.spec, annotation);
  const defaults = fields?.defaults ?? VALUE_ONLY;
  // An annotation's parts come from its whole label and fields, those of other labels from the
  // drawn template. Both end up as a list of parts that can be compared with the defaults.
  const parts = fields ? labelParts(annotation.label, fields) : (shownTemplate(editor, path) ?? defaults);
  const hasToken = parts.some(({ kind }) => kind !== "text");
  // Default content becomes undefined, so picking it removes the key and the label goes on
  // following its default.
  const unlessDefault = (template: LabelPart[]) => (samePlain(template, defaults) ? undefined : template);

  const presets = labelTemplateChoices({ path, root });
  const templates = templatesForPresets(
    parts,
    defaults,
    presets.map(({ value }) => value),
  );
  // Templates and presets are paired by index, so the two lists must keep the same order.
  const choices = presets.map(({ label }, index) => ({ label, value: unlessDefault(templates[index]) }));
  const current = unlessDefault(parts);
  // A label of mere words, or an empty one, gets an extra first choice that holds its current
  // value. `read` then finds a match, and the row shows "Add Content..." instead of "Custom".
  return { choices: hasToken ? choices : [{ label: "Add Content...", value: current }, ...choices], current };
}
