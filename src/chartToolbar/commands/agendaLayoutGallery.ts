// The content of an agenda's Layout menu: tiles that preview a layout on the chart, and a stepper for columns.
import type { AgendaGridSize, AgendaSpec, ChartModel } from "../../kernel/model/chartModel";
import { setOrRemove } from "../../kernel/model/specOverrides";
import {
  agendaSpanUnits,
  defaultAgendaGrid,
  layoutAgendaGrid,
  MAX_AGENDA_COLUMNS,
} from "../../models/agenda/agendaGrid";
import { element, withAttributes } from "../../ui/element";
import { iconSvg } from "../../ui/icons";
import { injectAgendaLayoutStyles } from "./agendaLayoutStyles";
import { agendaChapterIds, agendaLayoutThumbnail } from "./agendaThumbnail";

export interface AgendaLayoutHost {
  getModel(): ChartModel;
  /** One undo step. */
  setAgenda(change: (agenda: AgendaSpec) => void): void;
  /** `undefined` ends the preview. */
  preview(agenda: AgendaSpec | undefined): void;
}

/**
 * Nothing is drawn until the first render(): the tiles have no pictures and the stepper shows no
 * number before it. Call render() again after the model changes elsewhere.
 */
export interface AgendaLayoutGallery {
  readonly root: HTMLElement;
  render(): void;
  focus(): void;
  endPreview(): void;
  /** Call it when the host has ended the preview by itself. */
  forgetPreview(): void;
}

interface AgendaLayoutTile {
  group: string;
  label: string;
  layout: "list" | "blocks";
  grid: AgendaGridSize;
  style?: "boxes";
}

/**
 * Each grid fixes either columns or rows, and tileFits and currentTile depend on that. The order
 * here is also the order of the groups and of the arrow keys.
 */
const AGENDA_LAYOUT_TILES: readonly AgendaLayoutTile[] = [
  { group: "List", label: "1 column", layout: "list", grid: { columns: 1 } },
  { group: "List", label: "2 columns", layout: "list", grid: { columns: 2 } },
  { group: "List", label: "3 columns", layout: "list", grid: { columns: 3 } },
  { group: "Blocks", label: "One row", layout: "blocks", grid: { rows: 1 } },
  { group: "Blocks", label: "Two rows", layout: "blocks", grid: { rows: 2 } },
  { group: "Boxes", label: "Boxes", layout: "list", grid: { columns: 1 }, style: "boxes" },
];

export function createAgendaLayoutGallery(host: AgendaLayoutHost): AgendaLayoutGallery {
  injectAgendaLayoutStyles();
  let previewed: AgendaLayoutTile | undefined;
  // A pending end of the preview. Entering a tile or forgetting the preview cancels it.
  let leaveTimer: number | undefined;

  const tiles = AGENDA_LAYOUT_TILES.map((tile) => ({ tile, button: createTile(tile) }));
  // The new grid replaces the old one whole, so a former row count does not survive beside the
  // chosen columns. The layout and style stay.
  const stepper = createStepper((columns) =>
    commit((agenda) => Object.assign(agenda, { grid: { columns } })),
  );
  const gallery = withAttributes(element("div", "pv-agl-gallery"), {
    role: "radiogroup",
    "aria-label": "Layout",
  });
  for (const group of new Set(AGENDA_LAYOUT_TILES.map((tile) => tile.group))) {
    const members = tiles.filter(({ tile }) => tile.group === group);
    const row = element("div", "pv-agl-tiles", ...members.map(({ button }) => button));
    gallery.append(element("div", "pv-agl-label", group), row);
  }
  const root = element("div", "pv-agl", gallery, element("div", "pv-fbar-menu-sep"), stepper.row);
  // Worked out on each call, because render() changes which tiles are disabled.
  const enabledButtons = () => tiles.map(({ button }) => button).filter(({ disabled }) => !disabled);

  function createTile(tile: AgendaLayoutTile): HTMLButtonElement {
    const attributes = { type: "button", role: "radio", "aria-label": tile.label, title: tile.label };
    const button = withAttributes(element("button", "pv-agl-tile"), attributes);
    const apply = () => commit((agenda) => applyTile(agenda, tile));
    button.addEventListener("click", apply);
    button.addEventListener("pointerenter", () => startPreview(tile, button));
    button.addEventListener("pointerleave", () => {
      // Deferred, so that the preview passes straight to a tile that the pointer enters next.
      clearTimeout(leaveTimer);
      // With no delay the callback still runs as a later task, so a pointerenter on the
      // neighbouring tile comes first and clears it. Ending at once would flash the committed
      // layout between two tiles.
      leaveTimer = window.setTimeout(endPreview);
    });
    // handleKeys prevents the default action, so Enter does not also trigger the button's own
    // click and commit twice.
    handleKeys(button, {
      ArrowRight: () => moveFocus(button, 1),
      ArrowDown: () => moveFocus(button, 1),
      ArrowLeft: () => moveFocus(button, -1),
      ArrowUp: () => moveFocus(button, -1),
      Enter: apply,
      " ": apply,
    });
    return button;
  }

  function moveFocus(from: HTMLButtonElement, step: number) {
    const enabled = enabledButtons();
    // Wraps at both ends: from the first of 5 tiles a step of -1 gives -1, which at() reads as the
    // last, and from the last a step of 1 gives 5 % 5 = 0.
    const next = enabled.at((enabled.indexOf(from) + step) % enabled.length);
    setTabStop(next);
    next?.focus({ preventScroll: true });
  }

  // Keeps a single tile in the tab order; the arrow keys reach the others.
  function setTabStop(stop: HTMLButtonElement | undefined) {
    for (const { button } of tiles) button.tabIndex = button === stop ? 0 : -1;
  }

  function startPreview(tile: AgendaLayoutTile, button: HTMLButtonElement) {
    clearTimeout(leaveTimer);
    const { agenda } = host.getModel().spec;
    // The checked tile is already what the chart shows, so entering it only ends the preview of
    // another tile.
    if (!agenda || button.disabled || button.ariaChecked === "true") return endPreview();
    // The pointer left and came back before the timer ran; the preview is still up.
    if (previewed === tile) return;
    previewed = tile;
    // A shallow copy is enough, because applyTile replaces top-level fields and never writes into
    // the existing grid object.
    host.preview(applyTile({ ...agenda }, tile));
  }

  // Clears only the gallery's own state. It neither calls the host nor renders.
  function forgetPreview() {
    clearTimeout(leaveTimer);
    previewed = undefined;
  }

  function endPreview() {
    // Must be read before forgetPreview() clears it. Without a preview the function stops early,
    // so commit() can call it every time without a needless host call.
    const wasPreviewing = previewed !== undefined;
    forgetPreview();
    if (!wasPreviewing) return;
    host.preview(undefined);
    render();
  }

  function commit(change: (agenda: AgendaSpec) => void) {
    // The preview has to end before the change, or the render() below would return early and leave
    // the old tile checked.
    endPreview();
    host.setAgenda(change);
    render();
  }

  function render() {
    const { table, spec } = host.getModel();
    const { agenda } = spec;
    // While a preview is up, the tiles keep showing the committed state. endPreview() renders
    // again afterwards.
    if (previewed || !agenda) return;
    const ids = agendaChapterIds(table, agenda);
    const count = Math.max(1, ids.length);
    const current = currentTile(agenda, count);
    for (const { tile, button } of tiles) {
      // The same candidate decides whether the tile is enabled and supplies its picture, so both
      // follow one layout.
      const candidate = applyTile({ ...agenda }, tile);
      button.disabled = !tileFits(tile, ids, candidate);
      button.ariaChecked = String(tile === current);
      button.innerHTML = agendaLayoutThumbnail(table, candidate);
    }
    const enabled = enabledButtons();
    // The checked tile can itself be disabled, such as 3 columns when only two chapters are left.
    // The tab stop then falls to the first enabled tile.
    setTabStop(enabled.find(({ ariaChecked }) => ariaChecked === "true") ?? enabled[0]);
    // Blocks can span several units, so their limit is the sum of units; a list can't use more
    // columns than it has chapters.
    const units = agenda.layout === "blocks" ? agendaSpanUnits(ids, agenda.span) : count;
    stepper.show(layoutAgendaGrid(ids, agenda).columns, Math.min(MAX_AGENDA_COLUMNS, units));
  }

  const focus = () =>
    tiles.find(({ button }) => button.tabIndex === 0)?.button.focus({ preventScroll: true });
  return { root, render, focus, endPreview, forgetPreview };
}

/**
 * Changes the given agenda and returns it, so previews must pass a copy. The grid is copied too,
 * to keep the shared tile constants out of the model.
 */
function applyTile(agenda: AgendaSpec, { layout, grid, style }: AgendaLayoutTile): AgendaSpec {
  setOrRemove(agenda, "style", style);
  return Object.assign(agenda, { layout, grid: { ...grid } });
}

/**
 * Boxes match by style alone, whatever their grid. Otherwise layout, columns and rows must all
 * agree, so a list that was stepped to 4 columns matches no tile and none is checked.
 */
function currentTile(agenda: AgendaSpec, count: number): AgendaLayoutTile | undefined {
  const { layout = "list", grid = defaultAgendaGrid(count, layout) } = agenda;
  return AGENDA_LAYOUT_TILES.find((tile) =>
    agenda.style === "boxes"
      ? tile.style === "boxes"
      : !tile.style &&
        tile.layout === layout &&
        tile.grid.columns === grid.columns &&
        tile.grid.rows === grid.rows,
  );
}

/**
 * 3 columns need at least 3 chapters. Two rows also need 3, since 2 < 2 fails, while one row
 * passes that test for any count. The layout may still need more rows than the tile asks for,
 * which disables it.
 */
function tileFits({ grid }: AgendaLayoutTile, chapterIds: string[], candidate: AgendaSpec): boolean {
  const count = Math.max(1, chapterIds.length);
  if (grid.columns !== undefined) return grid.columns <= count;
  return (grid.rows === 1 || grid.rows < count) && layoutAgendaGrid(chapterIds, candidate).rows <= grid.rows;
}

function createStepper(onStep: (columns: number) => void) {
  let [columns, max] = [1, 1];
  const step = (by: number) => () => {
    // The arrow keys get here even when a button is disabled, so the range is checked again. The
    // count is not changed here: it follows when the commit renders and calls show().
    if (columns + by >= 1 && columns + by <= max) onStep(columns + by);
  };
  const stepButton = (label: string, icon: "minus" | "plus", by: number) => {
    // The buttons stay out of the tab order because the spinbutton beside them does the same steps
    // with the arrow keys.
    const attributes = { type: "button", tabindex: "-1", "aria-label": label };
    const button = withAttributes(element("button", "pv-agl-step"), attributes);
    button.innerHTML = iconSvg(icon, { size: 12, stroke: 3 });
    button.addEventListener("click", step(by));
    return button;
  };
  const fewer = stepButton("Fewer columns", "minus", -1);
  const more = stepButton("More columns", "plus", 1);
  const attributes = { role: "spinbutton", tabindex: "0", "aria-label": "Columns", "aria-valuemin": "1" };
  const value = withAttributes(element("span", "pv-agl-value"), attributes);
  handleKeys(value, { ArrowUp: step(1), ArrowRight: step(1), ArrowDown: step(-1), ArrowLeft: step(-1) });
  const label = element("span", "pv-agl-columns-label", "Columns");
  return {
    row: element("div", "pv-agl-columns", label, element("div", "pv-agl-stepper", fewer, value, more)),
    show(shown: number, highest: number) {
      [columns, max] = [shown, highest];
      value.textContent = String(columns);
      withAttributes(value, { "aria-valuenow": String(columns), "aria-valuemax": String(max) });
      fewer.disabled = columns <= 1;
      more.disabled = columns >= max;
    },
  };
}

function handleKeys(target: HTMLElement, actions: Readonly<Record<string, () => void>>) {
  target.addEventListener("keydown", (event) => {
    // Other keys, such as Tab, pass through untouched; handled ones don't reach listeners further
    // up.
    if (!Object.hasOwn(actions, event.key)) return;
    event.preventDefault();
    event.stopPropagation();
    actions[event.key]();
  });
}
