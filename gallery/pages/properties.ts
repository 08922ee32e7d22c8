/*
 * Puts a live chart beside an open property panel for each of its parts. The panels and one docked
 * popup work on the same chart access, and the chart's render callbacks refresh them, so an edit
 * in one place can show in the others. The popup opens from a right-click and relies on the
 * chart's shared selection, which is set before it opens and emptied by its cleanup.
 */
import { CompactEditorPopup } from "../../src/chartToolbar/properties/compactEditorPopup";
import { PopupEditor } from "../../src/chartToolbar/properties/popupEditor";
import { EDITABLE_CHARTS } from "../../src/testing/editableCharts";
import { liveChart } from "../../src/testing/liveChart";
import { element } from "../../src/ui/element";
import { injectStyle } from "../../src/ui/style/injectStyle";

const CSS = `
body { margin: 0; background: #f5f6f8; }
#host { padding: 20px 24px 48px; font: 13px/1.5 Inter, sans-serif; color: #0f172a; }
nav { display: flex; flex-wrap: wrap; gap: 4px 14px; margin-bottom: 14px; }
nav a { color: #475569; text-decoration: none; }
nav a[aria-current] { color: #2563eb; font-weight: 600; }
.panels { columns: 300px; column-gap: 16px; }
.split { display: grid; grid-template-columns: auto 1fr; gap: 20px; align-items: start; }
.stage { position: sticky; top: 20px; width: 600px; padding: 20px; background: #fff; border: 1px solid #e2e5ea; border-radius: 8px; }
.stage p { margin: 16px 0 0; color: #64748b; }
figure { margin: 0 0 16px; break-inside: avoid; }
figcaption { margin-bottom: 4px; color: #64748b; }
figure .qd-popup { position: static; max-height: none; box-shadow: none; }
`;

/**
 * A live chart beside the property panel of each kind of its parts; `?chart=gantt` shows another one. A right-click
 * on a part opens its panel as the editor does, docked; with Shift, the part joins the selection.
 */
export function show(host: HTMLElement) {
  injectStyle("gallery-properties", CSS);
  // The name must be a key of `EDITABLE_CHARTS`, since the entry found under it is called straight
  // away. `chartLinks` offers exactly these keys.
  const name = new URLSearchParams(location.search).get("chart") ?? "stackedBar";
  const stage = element("div", "stage");
  const panels = element("div", "panels");
  host.append(chartLinks(name), element("div", "split", stage, panels));
  const chart = liveChart(stage, EDITABLE_CHARTS[name](), { width: 560, height: 340 });
  stage.append(element("p", "", "Right-click a part for its docked panel; with Shift, for several."));

  for (const { name: partName, node } of chart.parts()) {
    const editor = new PopupEditor({ ...chart.access, node });
    chart.onRender.add(() => editor.sync());
    const frame = element("div", "qd-popup qd-popup--compact-editor", editor.el);
    panels.append(element("figure", "", element("figcaption", "", partName), frame));
  }

  const popup = new CompactEditorPopup(chart.access);
  chart.onRender.add(() => popup.rerender());
  stage.addEventListener("contextmenu", (event) => {
    const part =
      event.target instanceof Element ? event.target.closest<SVGElement>("[data-qd-graphic-id]") : null;
    const context = chart.contexts.get(part?.dataset.qdGraphicId ?? "");
    // Comes before `preventDefault`, so a right-click beside the parts still gets the browser's
    // menu.
    if (!context) return;
    event.preventDefault();
    const { selection } = chart;
    // With Shift the path is added to the ones already there; without it, this single path
    // replaces them.
    selection.editPaths = [...(event.shiftKey ? selection.editPaths : []), context.path];
    popup.open(context.path, {
      context,
      // A function, so each call measures the stage afresh and takes scrolling or resizing into
      // account.
      dock: () => ({ chart: stage.getBoundingClientRect() }),
      cleanupAnchor: () => {
        selection.editPaths = [];
      },
    });
  });
}

function chartLinks(current: string): HTMLElement {
  const links = Object.keys(EDITABLE_CHARTS).map((name) => {
    const link = element("a", "", name);
    link.href = `?chart=${name}`;
    if (name === current) link.ariaCurrent = "page";
    return link;
  });
  return element("nav", "", ...links);
}
