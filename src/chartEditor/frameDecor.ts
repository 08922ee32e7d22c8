import { element } from "../ui/element";
import { iconSvg } from "../ui/icons/render";
import type { EditorCore } from "./core/editorCore";

/** Shown above the frame while the chart's data come from a linked spreadsheet. */
export function mountLinkedBadge(core: EditorCore) {
  const badge = element("div", "pv-data-linked-badge", "Linked to Sheets");
  badge.insertAdjacentHTML("afterbegin", iconSvg("linked", { size: 14, stroke: 2 }));
  const updateLinkedBadge = () => {
    badge.hidden = core.document.drawn.spec.data?.kind !== "gsheet";
  };
  updateLinkedBadge();
  core.on("rendered", updateLinkedBadge);
  core.stage.root.append(badge);
}

/** A chart shows the slide through it; a host's style sheet may get in the way of that. */
export function warnIfBackgroundIsPainted({ stage }: EditorCore) {
  const painted: string[] = [];
  const last = stage.root.parentElement?.parentElement;
  for (
    let layer: Element | null = stage.chart.getDom();
    layer && layer !== last;
    layer = layer.parentElement
  ) {
    const { backgroundColor: color, backgroundImage: image } = getComputedStyle(layer);
    if (["rgba(0, 0, 0, 0)", "transparent"].includes(color) && image === "none") continue;
    painted.push(
      `${layer.localName}${layer.id && `#${layer.id}`} (${image === "none" ? color : `${color} + ${image}`})`,
    );
  }
  if (painted.length === 0) return;
  console.warn(
    `Plovinta: charts are transparent but these layers still paint behind the chart: ${painted.join(", ")}`,
  );
}
