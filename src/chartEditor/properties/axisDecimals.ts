import { graphicId } from "../../chart/graphicId";
import type { AxisName } from "../../kernel/model/chartModel";
import type { EditorCore } from "../core/editorCore";

/** The drawn decimals. An axis whose format sets none shows as many as its ticks need. */
export function drawnAxisDecimals({ stage, document }: EditorCore, axis: AxisName): number {
  // An axis without a format abbreviates large numbers: the decimal of "1.5k" isn't one of the number itself.
  const fraction = document.drawn.spec.axes?.[axis]?.labels?.format ? /\d\.(\d+)/ : /\d\.(\d+)$/;
  const ticks = stage.chart
    .findGraphicElements(graphicId.axis(axis))
    .flatMap((part) => [...(part.closest(".pv-axis")?.querySelectorAll("text") ?? [])]);
  return ticks.reduce(
    (most, tick) => Math.max(most, fraction.exec(tick.textContent ?? "")?.[1].length ?? 0),
    0,
  );
}
