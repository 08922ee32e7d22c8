/*
 * Styles a 1280px wide board whose layers switch by display rather than by opacity, and in static
 * position, so that the board is as tall as the layer that is on.
 */
import { injectStyle } from "../../ui/style/injectStyle";

/** The board that the slide sorter lies on when it pans and zooms like the stage. */
export function injectBoardStyles(doc: Document = document) {
  // The constant is declared further down, so a call must come after this module has been
  // evaluated.
  injectStyle("pvs-board-styles", BOARD_STYLES, doc);
}

const BOARD_STYLES = `
.pvs-board {
  position: absolute;
  top: 0;
  left: 0;
  width: 1280px;
  transform-origin: 0 0;
  visibility: hidden;
  pointer-events: none;
}
.pvs-board.is-on { visibility: visible; pointer-events: auto; }
.pvs-board .pvs-layer { position: static; display: none; padding: 0; overflow: visible; background: none; }
.pvs-board .pvs-layer.is-on { display: block; }
.pvs-board .pvs-grid-inner { grid-template-columns: repeat(4, minmax(0, 1fr)); max-width: none; }
.pvs-field.is-board { cursor: grab; }
.pvs-field.is-board.is-panning { cursor: grabbing; }
.pvs-field.is-board > .pvs-stage { visibility: hidden; pointer-events: none; }
`;
