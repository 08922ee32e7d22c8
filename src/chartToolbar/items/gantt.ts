// The items for a Gantt chart, for its bars and milestones, and for the rows of its calendar.
import type { Label } from "../../kernel/model/chartModel";
import { labelItem, patchLabelItems } from "../../kernel/model/labelItems";
import { hasGanttScaleOverrides } from "../../models/gantt/ganttScales";
import type { GanttInsertKind } from "../commands/ganttCommands";
import type { FocusedAction, FocusedActionId } from "../host";
import { DATE_FIELD_OPTIONS } from "../labelOptions";
import { borderColorItem, colorItem } from "./colors";
import type { BarContext, BarMenu, BarTarget, FormatBarItem } from "./itemTypes";
import { ganttScaleOfPart, isMilestoneSelected, selectedParts } from "./selectionKinds";
import { actionItem, checkedIf, deleteItem, menuItem, moreItem, toggleItem } from "./shared";
import { valueLabelKey } from "./valueLabels";

/**
 * The order of the entries in the "Insert" menu. The labels come from the commands.
 */
const GANTT_INSERT_KINDS: readonly GanttInsertKind[] = [
  "row",
  "bar",
  "milestone",
  "shade",
  "dateline",
  "today",
];

/**
 * All items share group 10, so no separator divides them. Calendar actions are looked up at the
 * click, not when the list is built.
 */
export function ganttFrameItems(): FormatBarItem[] {
  return [
    menuItem("gantt-insert-menu", "Insert", "ganttInsert", 10, ({ cmd }) => ({
      entries: GANTT_INSERT_KINDS.map((kind) => ({
        label: cmd.ganttInsertLabel(kind),
        run: () => cmd.ganttInsert(kind),
      })),
    })),
    actionItem("gantt-calendar", "Calendar", "calendar", 10, ({ cmd }, button) =>
      cmd.openGanttCalendar(button),
    ),
    actionItem("gantt-fit", "Fit calendar to data", "ganttFit", 10, ({ chart }) =>
      run(chart.ganttCalendarActions(), "fitCalendar"),
    ),
    menuItem("gantt-scales-menu", "Scales", "ganttScales", 10, scalesMenu),
    toggleItem("gantt-separators", "ganttSeparators", "Separators", "separators", 10),
    toggleItem("gantt-weekends", "ganttWeekends", "Shaded weekends", "ganttWeekends", 10),
  ];
}

export function ganttItemItems(): FormatBarItem[] {
  return [colorItem, borderColorItem, showLabelItem, deleteItem(2), moreItem(4)];
}

/**
 * The items for a selected row of the calendar. The first two are disabled when they would have
 * nothing to do.
 */
export function ganttScaleItems(): FormatBarItem[] {
  return [
    {
      ...actionItem("auto-scales", "Automatic scales", "ganttAuto", 0, ({ chart }) =>
        run(chart.ganttScaleActions(), "makeScaleAutomatic"),
      ),
      // Without overrides the scales are automatic already.
      disabled: ({ spec }) => !hasGanttScaleOverrides(spec.gantt?.calendar?.scales),
    },
    {
      ...actionItem("gantt-scale-label", "Add scale label", "title", 0, ({ chart }) =>
        run(chart.ganttScaleActions(), "addScaleLabel"),
      ),
      // Judged by the first selected part. The item is disabled if that part belongs to no scale,
      // or if its scale has a label already, as a scale holds one label.
      disabled(context) {
        const scale = ganttScaleOfPart(selectedParts(context)[0]);
        return !scale || !!context.spec.gantt?.calendar?.scales?.[scale]?.label;
      },
    },
    moreItem(1),
  ];
}

/**
 * Does nothing if the wanted action is not among those on offer, so callers need not check first.
 */
const run = (actions: readonly FocusedAction[], wanted: FocusedActionId) =>
  actions.find(({ id }) => id === wanted)?.run();

/**
 * The rows and their states come from the commands each time the menu opens. "Automatic" stands
 * apart from them, as it is an action and has no tick.
 */
function scalesMenu({ cmd }: BarContext): BarMenu {
  const scales = cmd.ganttScaleRows().map(({ kind, label, on, disabled }) => ({
    label,
    checked: on,
    disabled,
    run: () => cmd.toggleGanttScale(kind),
  }));
  return { entries: [...scales, { sep: true }, { label: "Automatic", run: cmd.ganttScalesAutomatic }] };
}

/**
 * Reading and writing must build the key in the same way, or a label would be stored where it is
 * not found again. A target without a category uses category 0.
 */
const labelKey = ({ seriesId, categoryIndex = 0 }: BarTarget) =>
  valueLabelKey("points", seriesId, categoryIndex);
const labelOf = (context: BarContext) => labelItem(context.spec, labelKey(context)) ?? {};
/**
 * A label without a stored visibility is shown on a milestone and hidden on a bar. A stored true
 * or false wins over that default.
 */
const isLabelShown = (context: BarContext) => labelOf(context).visible ?? isMilestoneSelected(context);

/**
 * Calls patchOf for each selected label and tells it whether the label is a milestone's, as the
 * two kinds have different defaults. A label that has no settings yet is passed as an empty
 * object.
 */
function writeLabels(context: BarContext, patchOf: (label: Label, isMilestone: boolean) => Label) {
  // Collected as keys because the patch function gets only a label and its key, not the part it
  // belongs to.
  const milestones = new Set(
    selectedParts(context).flatMap((part) =>
      part.kind === "gantt" && part.part === "ms"
        ? [labelKey({ seriesId: part.seriesId, categoryIndex: part.column })]
        : [],
    ),
  );
  context.write((spec) =>
    patchLabelItems(spec, context.targets.map(labelKey), (label, key) =>
      patchOf(label ?? {}, milestones.has(key)),
    ),
  );
}

const showLabelItem: FormatBarItem = {
  key: "show-label",
  title: "Show label",
  kind: "split",
  group: 1,
  icon: "labelContent",
  pressed: isLabelShown,
  // The first selected label decides the direction, and all others follow: if it is hidden, all
  // are shown, even those that were visible already.
  run(context) {
    const visible = !isLabelShown(context);
    // A bar without a template gets the date range, so that its label has something to say. A bar
    // with a template keeps it, and on a milestone only the visibility is written.
    writeLabels(context, ({ template }, isMilestone) =>
      visible && !isMilestone && !template ? { visible, template: [{ kind: "range" }] } : { visible },
    );
  },
  menu(context) {
    const { template } = labelOf(context);
    // The option "custom" is skipped here and added by hand below the separator, since it resets
    // the template instead of setting one.
    const dates = DATE_FIELD_OPTIONS.flatMap(({ label, value: kind }) => {
      if (kind === "custom") return [];
      // A template of several parts matches no date entry, even if it contains that field, and so
      // counts as custom.
      const checked = template?.length === 1 && template[0].kind === kind;
      return [
        {
          label,
          icon: "calendar" as const,
          checked,
          // Choosing a date also makes the label appear. A bar needs a stored true for this, while
          // a milestone goes back to its default, which is shown.
          run: () =>
            writeLabels(context, (_, isMilestone) => ({
              template: [{ kind }],
              visible: isMilestone ? undefined : true,
            })),
        },
      ];
    });
    // Ticked whenever no single date field matches, which includes a label without a template.
    const checked = !dates.some((date) => date.checked);
    // Only the template is reset. The patch says nothing of the visibility.
    const reset = () => writeLabels(context, () => ({ template: undefined }));
    const custom = { label: "Custom", icon: "edit" as const, checked, run: reset };
    const isShown = isLabelShown(context);
    // Both lists depend on whether the label is shown, since a tick would be misleading for a
    // hidden one.
    return { entries: [...checkedIf(isShown, dates), { sep: true }, ...checkedIf(isShown, [custom])] };
  },
};
