// The items for the chart as a whole, shown while nothing is selected.
import {
  hasLineSeries,
  hasSecondaryAxis,
  seriesShape,
  setSeriesShape,
} from "../../kernel/model/seriesSettings";
import { setOrRemove } from "../../kernel/model/specOverrides";
import type { CaptionToggleId } from "../commands/featureToggles";
import { shortcutHint } from "../shortcuts/match";
import { agendaFrameItems } from "./agenda";
import { ganttFrameItems } from "./gantt";
import { harveyFrameItems } from "./harvey";
import type { BarContext, BarMenu, BarMenuEntry, FormatBarItem } from "./itemTypes";
import { autoConnectorItem, trendlineItem } from "./marks";
import { legendSplitItem, legendToggleItem } from "./series";
import {
  axisBreakItem,
  choices,
  menuItem,
  moreItem,
  onlyWhen,
  orientationChoices,
  placeItem,
  ROTATION_ICONS,
  toggleItem,
} from "./shared";

/**
 * The order here is the order in the menu. Each id also forms the name of the shortcut, as in
 * "toggle:title".
 */
const CAPTION_TOGGLES: readonly (readonly [CaptionToggleId, string])[] = [
  ["title", "Title"],
  ["subtitle", "Subtitle"],
  ["footnote", "Footnote"],
  ["xAxisTitle", "X-axis title"],
  ["yAxisTitle", "Y-axis title"],
  ["y2AxisTitle", "Secondary Y-axis title"],
];
/**
 * Label, stored shape and icon, in the order that choices reads them.
 */
const SERIES_SHAPES = [
  ["Render as bar", "bar", "chartBars"],
  ["Render as line", "line", "chartLineStroke"],
] as const;

/**
 * Several items below are constants declared further down. They can be used here because the list
 * is built when the function is called; a constant list at this place would read them before they
 * are set.
 */
export function frameItems(): FormatBarItem[] {
  // Gives undefined for all other chart types, which leaves the item with its usual title.
  const onHarveyBalls = (title: string) => (context: BarContext) =>
    context.type === "harveyBall" ? title : undefined;
  // The list is built without a context, so the type can't be tested here. Each item gets the test
  // as a condition instead, and the items of all three types are in the list for every chart.
  const only = (type: BarContext["type"], items: FormatBarItem[]) =>
    items.map((item) => onlyWhen((context) => context.type === type, item));
  return [
    legendToggleItem,
    legendSplitItem,
    toggleItem("hundredMarker", "hundredMarker", "100% marker", "hundredMarker", 1),
    toggleItem("plotBox", "plotBox", "Plot frame", "plotFrame", 1),
    trendlineItem(1),
    {
      ...toggleItem("xaxis", "xaxis", "X-axis labels", "xAxisLabels", 2),
      titleOf: onHarveyBalls("Column labels"),
    },
    { ...toggleItem("yaxis", "yaxis", "Y-axis", "yAxis", 2), titleOf: onHarveyBalls("Row labels") },
    captionsItem,
    rotateChartItem,
    seriesTypesItem,
    areaFillItem,
    placeItem("cagr", "Add CAGR - click two bars", "cagr", 5),
    placeItem("delta", "Add Delta - click two bars", "delta", 5),
    placeItem("level", "Add level - click two elements", "level", 5),
    placeItem("refLine", "Add reference line - click value", "refLine", 5),
    placeItem("connector", "Add connector - click two points", "connector", 5),
    axisBreakItem(5),
    autoConnectorItem(5),
    ...only("harveyBall", harveyFrameItems()),
    ...only("gantt", ganttFrameItems()),
    ...only("agenda", agendaFrameItems()),
    moreItem(12),
  ];
}

/**
 * The entries are made anew at each opening: captions that the chart can't show are left out, and
 * the ticks follow the present state.
 */
const captionsItem: FormatBarItem = {
  ...menuItem("text-menu", "Title, subtitle & footnote", "title", 3, ({ cmd }) => ({
    entries: CAPTION_TOGGLES.filter(([id]) => cmd.toggleState(id).shown).map(([id, label]) => ({
      label,
      checked: cmd.toggleState(id).pressed,
      shortcut: shortcutHint(`toggle:${id}`),
      run: () => cmd.toggle(id),
    })),
  })),
  // The state of the title alone decides whether the item appears at all.
  when: ({ cmd }) => cmd.toggleState("title").shown,
  // Looks pressed as soon as one of the six captions is on, not only the title.
  pressed: ({ cmd }) => CAPTION_TOGGLES.some(([id]) => cmd.toggleState(id).pressed),
};

/**
 * Icon, visibility, pressed and disabled state are all read from rotateState at each refresh, so
 * nothing here has to be updated after a rotation.
 */
const rotateChartItem: FormatBarItem = {
  ...menuItem("rotate", "Rotate", "rotateBottom", 4, ({ cmd }) => ({
    entries: orientationChoices(cmd.rotateState().orientation, cmd.setOrientation),
  })),
  shortcut: "command:rotate",
  // The fixed icon of menuItem is only a start; this one follows the orientation in use.
  iconOf: ({ cmd }) => ROTATION_ICONS[cmd.rotateState().orientation],
  when: ({ cmd }) => cmd.rotateState().shown,
  pressed: ({ cmd }) => cmd.rotateState().pressed,
  disabled: ({ cmd }) => cmd.rotateState().disabled,
};

/**
 * The menu itself changes shapes through the spec, but whether the item is shown, pressed or
 * disabled is decided by the command's state.
 */
const seriesTypesItem: FormatBarItem = {
  ...menuItem("combo", "Series type - mix bars and lines", "seriesTypeMix", 4, seriesTypesMenu),
  when: ({ cmd }) => cmd.seriesTypeState().shown,
  pressed: ({ cmd }) => cmd.seriesTypeState().pressed,
  disabled: ({ cmd }) => cmd.seriesTypeState().disabled,
};

const areaFillItem: FormatBarItem = {
  key: "area",
  title: "Area fill",
  kind: "toggle",
  group: 4,
  icon: "areaFill",
  // The fill belongs to lines, so a chart without a line series doesn't get the item.
  when: ({ table, spec }) => hasLineSeries(table, spec),
  pressed: ({ spec }) => spec.lineFill === true,
  // Switching off passes undefined, not false, so the setting is removed from the spec rather than
  // stored as off. The value is read from the draft at the time of the write.
  run: ({ write }) => write((spec) => setOrRemove(spec, "lineFill", spec.lineFill ? undefined : true)),
};

/**
 * One block per series, each with a heading and its two shapes, followed by the switch for the
 * axes that applies to the whole chart.
 */
function seriesTypesMenu({ table, spec, cmd, write }: BarContext): BarMenu {
  // A series with an empty name gets its id as the heading, so that no block stands without one.
  const shapes = table.series.flatMap(({ id, name }): BarMenuEntry[] => [
    { heading: name || id },
    ...choices(SERIES_SHAPES, seriesShape(spec, id), (shape) =>
      write((draft) => setSeriesShape(draft, id, shape)),
    ),
  ]);
  // Read once when the menu is built. The run below asks for the opposite of what the tick showed,
  // and the option is disabled without a line series.
  const checked = hasSecondaryAxis(table, spec);
  const independent = {
    label: "Independent Y axes",
    checked,
    disabled: !hasLineSeries(table, spec),
    run: () => cmd.setIndependentScales(!checked),
  };
  return { entries: [...shapes, { sep: true }, independent] };
}
