import { injectChartStyles } from "../chartToolbar/bar/chartStyles";
import { injectCustomChartStyles } from "../chartToolbar/bar/customChartStyles";
import { injectFloatingBarStyles } from "../chartToolbar/bar/floatingBarStyles";
import { injectStayClearStyles } from "../chartToolbar/bar/stayClear";
import { injectAgendaLayoutStyles } from "../chartToolbar/commands/agendaLayoutStyles";
import { injectFormatControlStyles } from "../chartToolbar/numberFormat/formatControlStyles";
import { injectFrameStyles } from "./core/frame/frameStyles";
import { injectInteractionStyles } from "./interactionStyles";
import { injectInkStyles } from "./selection/tints";
import { injectLabelFormatChipStyles } from "./text/labelFormatChipStyles";

/**
 * The style sheets that every editor opens with. A sheet that arrives between two measurements has the browser style
 * the whole page again, so they come together, and a host may ask for them ahead of time.
 */
export function injectEditorStyles() {
  injectInteractionStyles();
  injectFrameStyles(document);
  injectLabelFormatChipStyles();
  injectFormatControlStyles();
  injectAgendaLayoutStyles();
  injectChartStyles();
  injectFloatingBarStyles();
  injectCustomChartStyles();
  injectStayClearStyles();
  injectInkStyles();
}
