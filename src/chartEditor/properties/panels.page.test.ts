// Walks every row of the panel of every kind of part, on a drawn chart.
import { expect, onTestFinished, test } from "vitest";
import { PopupEditor } from "../../chartToolbar/properties/popupEditor";
import { addDays, parseIsoDate, toIsoDate } from "../../kernel/values/dates";
import { drawing } from "../../testing/drawing";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { type ChartPart, liveChart } from "../../testing/liveChart";
import { element } from "../../ui/element";

/** Rows, as "chart / part / row", that rightly leave these charts as they are. */
const WITHOUT_EFFECT = [
  // Small whole numbers, a single series, and lists with a single choice.
  /(Fewer decimals|Thousands separator|Datasheet format)$/,
  /^horizontalBar .* Cluster gap$/,
  /(RefLineAnno|CAGRAnno) \/ Content$/,
  // The first row lies under the frame; days have no room.
  /GanttRow \/ Separator above$/,
  /GanttScale \/ Day$/,
];

/** Rows that stand for several texts or lines, of which some are drawn otherwise by themselves. */
const SHOWN_ROUGHLY = [
  /(GanttColumnHeader|GanttScale|GanttCorner) \/ Bold$/,
  /^annotations \/ Label segments all \/ Fill$/,
  // The names of Harvey balls are half bold.
  /^harveyBall .* Bold$/,
  // The gaps between boxes count as a white outline, and a trendline with any style of its own is solid.
  /^agendaBlocks .* Outline color$/,
  /TrendlineAnno \/ Line colour$/,
];

test.each(Object.keys(EDITABLE_CHARTS))(
  "every row of the panels of %s is true, and changes the chart",
  { timeout: 120_000 },
  (chartName) => {
    const stage = document.body.appendChild(element("div"));
    const chart = liveChart(stage, EDITABLE_CHARTS[chartName]());
    onTestFinished(() => {
      chart.view.dispose();
      stage.remove();
    });
    const faults = chart.parts().flatMap((part) => walkPanel(chart, part, `${chartName} / ${part.name}`));
    expect(faults).toEqual([]);
  },
);

function walkPanel(chart: ReturnType<typeof liveChart>, { node }: ChartPart, panelName: string): string[] {
  const start = chart.document.drawn;
  const editor = new PopupEditor({ ...chart.access, node });
  document.body.append(editor.el);
  const stopSyncing = chart.onRender.add(() => editor.sync());
  const picture = () => drawing(chart.view.view.svg);
  const faults: string[] = [];
  const fault = (name: string, what: string, allowed: RegExp[] = []) => {
    const row = `${panelName} / ${name}`;
    if (!allowed.some((pattern) => pattern.test(row))) faults.push(`${row}: ${what}`);
  };
  /** Each from the same document. Rows come and go with it, so they are looked up anew. */
  const eachControl = (visit: (control: Control, now: () => Control | undefined) => void) => {
    const from = chart.document.drawn;
    for (const name of controlsOf(editor.el).keys()) {
      const now = () => controlsOf(editor.el).get(name);
      visit(now()!, now);
      if (chart.document.drawn !== from) chart.show(from);
    }
  };

  // A row is true when storing what it shows leaves the chart as it is.
  const atStart = picture();
  eachControl((control) => {
    control.confirm?.();
    if (picture() !== atStart)
      fault(control.name, `shows "${control.value()}", which isn't what is drawn`, SHOWN_ROUGHLY);
  });

  for (const { name, value, change } of controlsOf(editor.el).values()) {
    const isOff = /^(Show label|Labels?|Gridlines|Show)$/.test(name) && value() === "false";
    const hasNoLine = /^(Border|Outline|Rows)$/.test(name) && ["0", "No Outline"].includes(value());
    if (isOff || hasNoLine) change();
  }
  const prepared = picture();
  const before = chart.document.drawn;
  eachControl((control, now) => {
    let hasEffect = false;
    for (let attempt = 0; attempt < control.choiceCount && !hasEffect; attempt++) {
      if (attempt > 0) chart.show(before);
      const wanted = now()?.change(attempt);
      const shown = now()?.value();
      if (wanted !== undefined && shown !== wanted)
        fault(control.name, `shows "${shown}" after "${wanted}" was chosen`);
      hasEffect = picture() !== prepared;
    }
    if (!hasEffect) fault(control.name, "changes nothing", WITHOUT_EFFECT);
  });

  stopSyncing();
  editor.dispose();
  editor.el.remove();
  chart.show(start);
  return faults;
}

interface Control {
  name: string;
  /** How many other values `change` can try. */
  choiceCount: number;
  value(): string;
  /** Stores the shown value. */
  confirm?(): void;
  /** Returns what the control should show afterwards, where that is known. */
  change(attempt?: number): string | undefined;
}

const CONTROLS =
  "input, textarea, [role=switch], [role=radiogroup], [role=listbox], .qd-dropdown-display, .pv-fmt-btn:not(.pv-fmt-scale), .qd-editor-action";

/** By the row's label, and the control's own name or number where a row has several. */
function controlsOf(panel: HTMLElement): Map<string, Control> {
  const controls = new Map<string, Control>();
  for (const el of panel.querySelectorAll<HTMLElement>(CONTROLS)) {
    if (el.closest("[hidden]")) continue;
    const label = el.closest(".qd-editor-row")?.querySelector("label")?.textContent ?? el.textContent;
    const own = el.matches(".pv-fmt-btn, .pv-fmt-input") ? ` ${el.ariaLabel ?? el.textContent}` : "";
    const name = controls.has(label + own) ? `${label} 2` : label + own;
    const control = { name, choiceCount: 3, ...operate(el) };
    // A line row stores whole widths and its own dashes.
    controls.set(name, el.closest(".qd-line-row") ? { ...control, confirm: undefined } : control);
  }
  return controls;
}

function operate(el: HTMLElement): Omit<Control, "name" | "choiceCount"> & { choiceCount?: number } {
  if (el instanceof HTMLInputElement || el instanceof HTMLTextAreaElement) {
    const enter = (text: string) => {
      el.value = text;
      for (const type of ["input", "change"]) el.dispatchEvent(new Event(type));
      return text;
    };
    return {
      value: () => el.value,
      confirm: () => el.value && enter(el.value),
      change: (attempt = 0) => enter(otherText(el, attempt)),
    };
  }
  if (el.role === "switch") {
    const value = () => String(el.ariaChecked);
    const change = () => {
      const wanted = String(value() !== "true");
      el.click();
      return wanted;
    };
    return { value, change, confirm: () => [change(), change()] };
  }
  if (el.matches(".qd-dropdown-display")) {
    const pick = (which: string, index = 0) => {
      el.click();
      const option = document.querySelectorAll<HTMLElement>(`.qd-dropdown-option${which}`)[index];
      (option ?? el).click();
      return option?.textContent;
    };
    return {
      choiceCount: 6,
      value: () => el.querySelector(".qd-dropdown-title")!.textContent,
      confirm: () => pick("[aria-selected=true]"),
      change: (attempt) => pick("[aria-selected=false]", attempt),
    };
  }
  if (el.role === "radiogroup" || el.role === "listbox") {
    const chosen = () => el.querySelector<HTMLElement>("[aria-checked=true], [aria-selected=true]");
    return {
      value: () => chosen()?.ariaLabel ?? "",
      confirm: () => chosen()?.click(),
      change: (attempt = 0) => {
        const others = el.querySelectorAll<HTMLElement>(
          "[aria-checked=false], [aria-label=Red], [aria-label=Neutral], [aria-label=White]",
        );
        const other = others[attempt % others.length];
        other.click();
        return other.ariaLabel!;
      },
    };
  }
  const press = (attempt = 0) => {
    for (let i = 0; i <= attempt; i++) el.click();
    return undefined;
  };
  return { value: () => "", change: press };
}

function otherText(input: HTMLInputElement | HTMLTextAreaElement, attempt: number): string {
  const day = parseIsoDate(input.value);
  if (day) return toIsoDate(addDays(day, 3));
  if (!(input instanceof HTMLInputElement) || input.type === "text") return `${input.value}x`;
  if (input.max === "1") return "0.25";
  if (input.value !== "") return String(Math.round(input.valueAsNumber) + 1 + 20 * attempt);
  const isUpperEnd = input.previousElementSibling !== null;
  return String(
    Math.max(Number(input.min || -Infinity) + 3, isUpperEnd ? 200 : input.min ? 3 : -20) + 5 * attempt,
  );
}
