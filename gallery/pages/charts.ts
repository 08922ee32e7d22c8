/*
 * Draws sample models as sheets of figures, or as one figure that three selects redraw. For a
 * sheet, each model gets a drawing function of its own from `chartFigure`; the live chart keeps
 * one such function and hands it every new model. `turned` and `changed` build new models around
 * the shared samples and leave those as they are. The query string decides between the two, and
 * the links of the navigation set it.
 */
import {
  CHART_TYPES,
  type ChartModel,
  type ChartOrientation,
  type ChartType,
} from "../../src/kernel/model/chartModel";
import { injectStyle } from "../../src/ui/style/injectStyle";
import { BUSINESS_CHARTS } from "../businessCharts";
import { chartFigure } from "../chartFigure";
import { DEMANDING_CHARTS } from "../demandingCharts";
import { DEMANDING_POINT_CHARTS } from "../demandingPoints";

/**
 * The order matters: types outside `ROTATING` are drawn with the first entry only.
 */
const ORIENTATIONS: readonly ChartOrientation[] = ["bottom", "right", "top", "left"];
const ROTATING: readonly ChartType[] = ["stackedBar", "stackedBar100", "clusteredBar", "waterfall", "line"];
const SIZE = { width: 600, height: 340 };

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { max-width: 1304px; margin: 0 auto; padding: 28px 32px 48px; }
.types { display: flex; flex-wrap: wrap; gap: 4px 16px; margin-bottom: 8px; font-size: 13px; }
.types a { color: #475569; text-decoration: none; }
.types a[aria-current] { color: #0f172a; font-weight: 600; }
h2 { margin: 28px 0 12px; font-size: 15px; font-weight: 600; color: #0f172a; }
.sheet { display: grid; grid-template-columns: repeat(auto-fill, minmax(640px, 1fr)); gap: 20px; }
figure { margin: 0; padding: 20px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
figure > svg { display: block; margin: 0 auto; }
select { margin-right: 8px; font: inherit; }
`;

/**
 * Every chart type, turned to all sides that it can take, and then its hard cases. `?type=waterfall` shows one type alone, `?live` one
 * chart that changes its type, orientation and data in place.
 */
export function show(host: HTMLElement) {
  injectStyle("gallery-charts", CSS);
  const parameters = new URLSearchParams(location.search);
  // An unknown or missing type gives undefined, and the page then shows all types.
  const chosen = CHART_TYPES.find((type) => type === parameters.get("type"));
  host.append(navigation(chosen));
  if (parameters.has("live")) {
    showLiveChart(host);
    return;
  }
  for (const type of chosen ? [chosen] : CHART_TYPES) {
    host.append(element("h2", type));
    const sheet = host.appendChild(element("div", "", "sheet"));
    const orientations = ROTATING.includes(type) ? ORIENTATIONS : ORIENTATIONS.slice(0, 1);
    const charts = orientations.map((orientation) => turned(BUSINESS_CHARTS[type], orientation));
    // The hard cases keep the orientation of their own spec. A type without any adds nothing.
    const demanding = [DEMANDING_CHARTS, DEMANDING_POINT_CHARTS].flatMap((sheet) => sheet[type] ?? []);
    for (const chart of [...charts, ...demanding]) {
      chartFigure(sheet.appendChild(element("figure")), SIZE)(chart);
    }
  }
}

function navigation(chosen: ChartType | undefined) {
  const bar = element("nav", "", "types");
  for (const [label, query] of [
    ["all", ""],
    ...CHART_TYPES.map((type) => [type, `type=${type}`]),
    ["live", "live"],
  ]) {
    const link = bar.appendChild(element("a", label));
    link.href = `?${query}`;
    // The property is reflected as the `aria-current` attribute, which the CSS selects to make the
    // link bold.
    if (label === chosen) link.ariaCurrent = "page";
  }
  return bar;
}

/** One figure that takes every document in turn, as a view does while its chart is edited. */
function showLiveChart(host: HTMLElement) {
  const controls = host.appendChild(element("p"));
  const type = controls.appendChild(choice("type", CHART_TYPES));
  const orientation = controls.appendChild(choice("orientation", ORIENTATIONS));
  const data = controls.appendChild(choice("data", ["as it is", "doubled", "shuffled", "one series less"]));
  const draw = chartFigure(host.appendChild(element("figure")), { width: 900, height: 480 });
  const update = () =>
    draw(
      changed(
        turned(BUSINESS_CHARTS[type.value as ChartType], orientation.value as ChartOrientation),
        data.value,
      ),
    );
  // `change` events bubble, so one listener on the paragraph serves all three selects.
  controls.addEventListener("change", update);
  update();
}

/**
 * Rows of `values` are series and their cells are categories. Doubling turns [3, null] into [6,
 * null]. An option without an entry, such as "as it is", keeps the original values.
 */
function changed({ table, spec }: ChartModel, how: string): ChartModel {
  const change = {
    doubled: () => table.values.map((row) => row.map((cell) => (typeof cell === "number" ? cell * 2 : cell))),
    // `toReversed` copies the row; reversing in place would alter the shared sample for later
    // draws. The category names keep their order, so [1, 2, 3] becomes [3, 2, 1] under the same
    // names.
    shuffled: () => table.values.map((row) => row.toReversed()),
    "one series less": () => table.values.slice(0, -1),
  }[how];
  const values = change?.() ?? table.values;
  // Cutting the series to the number of rows keeps one name for each row after the last row is
  // dropped.
  return { table: { ...table, values, series: table.series.slice(0, values.length) }, spec };
}

const turned = ({ table, spec }: ChartModel, orientation: ChartOrientation): ChartModel => ({
  table,
  spec: { ...spec, orientation },
});

/**
 * The options carry no value of their own, so `select.value` returns their text, and the first one
 * is selected at the start.
 */
function choice(name: string, options: readonly string[]) {
  const select = element("select", "", name);
  select.append(...options.map((option) => element("option", option)));
  return select;
}

function element<Tag extends keyof HTMLElementTagNameMap>(tag: Tag, text = "", className = "") {
  const created = document.createElement(tag);
  created.textContent = text;
  created.className = className;
  return created;
}
