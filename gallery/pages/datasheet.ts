import { Chart } from "../../src/chartEditor/chart";
import { chartStarters } from "../../src/kernel/factory/chartStarters";
import { element } from "../../src/ui/element";

/**
 * A chart with its datasheet open. `?starter=gantt` selects the chart. With `&linked`, its data come from a
 * spreadsheet, and the editor asks whether to switch to manual data.
 */
export function show(host: HTMLElement) {
  const parameters = new URLSearchParams(location.search);
  const starters = element("select", "", ...chartStarters.map(({ id, label }) => new Option(label, id)));
  const mount = element("div");
  mount.style.cssText = "position:relative; height:600px";
  host.style.padding = "20px";
  host.append(starters, mount);

  let chart: Chart | undefined;
  const open = () => {
    const { table, spec } = chartStarters[Math.max(0, starters.selectedIndex)].build();
    if (parameters.has("linked"))
      spec.data = { kind: "gsheet", fileId: "plan", sheet: "Sales", range: "A1:E4" };
    const rect = { x: 20, y: 110, width: 560, height: 340 };
    chart?.dispose();
    chart = Chart.mount({ table, spec, mount, rect, designReferenceSize: rect, preserveInitialRect: true });
    chart.editor.commands.useManualData();
    // For inspecting the editor in the browser's console.
    Object.assign(window, { chart });
  };
  starters.value = parameters.get("starter") ?? chartStarters[0].id;
  starters.addEventListener("change", open);
  open();
}
