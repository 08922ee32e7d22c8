// Presses every control of the format bar, for each kind of part that can be selected.
import { expect, test } from "vitest";
import { samePlain } from "../../base/plainCopy";
import { withoutTransitions } from "../../chart/draw/transitions";
import type { ChartToggleId } from "../../chartToolbar/commands/featureToggles";
import type { BarTarget } from "../../chartToolbar/items/itemTypes";
import { classifySelection } from "../../chartToolbar/items/selectionKinds";
import { drawing } from "../../testing/drawing";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { mountBar } from "../../testing/mountBar";
import { pressKey } from "../../testing/mountEditor";
import type { EditorCore } from "../core/editorCore";

/** They open something, select, or wait for a click on the chart. */
const OTHER_CONTROLS =
  /^(data|more|select-all|cagr|delta|level|refLine|connector|axisBreak|axis-break|affix|gantt-calendar|agenda-deck|add-\w+:menu)(:menu)?$/;
/**
 * `choicesOf` leaves these out because picking one needn't change the drawing: some open a further
 * picker or panel, and the last four set how far the next formats reach.
 */
const OTHER_CHOICES = /^(Custom…|Pick Color\.\.\.|Color range…|Selected|Series|All labels|Whole chart)$/;

/**
 * Controls, as "chart / kind / control", for what two parts have in common: a format, the settings of the chart, or
 * those of all labels of a kind.
 */
const IN_COMMON = /trendline$|valAxis \/ decimals-more$|^barsAndLine \/ valAxis|^waterfall \/ totalLabel/;

// For each kind of part, each enabled control must change the drawing, and one undo must bring
// back the starting sheet. If there is a second, unrelated part, the control must do to both at
// once what it does to one after the other. Faults are gathered in a list, so that one run names
// them all.
test.each(Object.keys(EDITABLE_CHARTS))(
  "every control for the parts of %s acts on all that are selected, and undo takes it back",
  { timeout: 120_000 },
  (chartName) => {
    const bar = mountBar(EDITABLE_CHARTS[chartName](), {
      featureFlags: { chartDirections: true, dualSeriesType: true },
    });
    const { core, mount } = bar;
    // The state that each trial returns to. `restore` compares by identity, which works because an
    // edit puts another sheet in its place.
    const start = core.document.sheet;
    const settle = () => withoutTransitions(() => core.flush());
    const select = (ids: readonly string[]) => (ids.length > 0 ? bar.select(...ids) : core.selection.clear());
    const buttons = () => [...mount.querySelectorAll<HTMLButtonElement>(".pv-fbar [data-item]")];
    const buttonOf = (key: string) => buttons().find(({ dataset }) => dataset.item === key);
    const options = () => [...mount.querySelectorAll<HTMLButtonElement>(".pv-fbar-menu button")];

    /** Returns false where it isn't on offer for this selection. */
    const choose = (ids: readonly string[], { key, option }: Choice): boolean => {
      select(ids);
      const button = buttonOf(key);
      if (!button || button.disabled) return false;
      bar.press(key);
      if (option !== undefined)
        options()
          .find((each) => nameOf(each) === option)
          ?.click();
      settle();
      bar.bar.closeMenu();
      return true;
    };
    // Opens the menu to read its entries and closes it again. Disabled entries and the one already
    // chosen are dropped, as picking them couldn't change anything.
    const choicesOf = (key: string): Choice[] => {
      bar.press(key);
      const names = options().flatMap((each) =>
        each.disabled || each.matches(".qd-dropdown-option--selected") ? [] : nameOf(each),
      );
      bar.bar.closeMenu();
      return names.filter((name) => !OTHER_CHOICES.test(name)).map((option) => ({ key, option }));
    };
    const restore = () => {
      if (core.document.sheet !== start) core.document.replace(start);
      settle();
    };
    // Makes the choice for each selection in turn, with no restore between them, and returns the
    // sheet that results. `every` stops at the first selection that lacks the control, and the
    // result is then undefined.
    const modelAfter = (choice: Choice, ...selections: (readonly string[])[]) => {
      const isOffered = selections.every((ids) => choose(ids, choice));
      const { sheet } = core.document;
      restore();
      return isOffered ? sheet : undefined;
    };

    const faults: string[] = [];
    for (const [kind, { first, other }] of partsByKind(core)) {
      select(first);
      // Keys are kept, not elements, because the buttons are looked up again after each selection.
      const keys = buttons().flatMap(({ dataset, disabled }) => (disabled ? [] : (dataset.item ?? [])));
      for (const key of keys.filter((each) => !OTHER_CONTROLS.test(each))) {
        const name = `${chartName} / ${kind} / ${key}`;
        select(first);
        const before = drawing(core.stage.chart.view.svg);
        // The first half of a split button acts by itself when pressed, so it counts as a plain
        // button even if it is marked as having a menu.
        const hasMenu = buttonOf(key)?.matches('[aria-haspopup="menu"]:not(.pv-fbar-split > :first-child)');
        const choices = hasMenu ? choicesOf(key) : [{ key }];
        // `find` stops at the first choice that alters the drawing. Undo is tested on that choice,
        // and the comparison of two parts further down uses it again.
        const acting = choices.find((choice) => {
          choose(first, choice);
          const hasActed = drawing(core.stage.chart.view.svg) !== before;
          if (hasActed) {
            core.history.undo();
            settle();
            if (!samePlain(core.document.sheet, start)) faults.push(`${name}: undo leaves a part of it`);
          }
          restore();
          return hasActed;
        });
        if (!acting) {
          faults.push(`${name}: changes nothing`);
          continue;
        }
        const isOn = (ids: readonly string[]) => {
          select(ids);
          return buttonOf(key)?.matches(".is-active");
        };
        // A toggle that is on for one part and off for the other would turn them opposite ways
        // when pressed on each, so the two results couldn't be compared.
        if (!other || isOn(first) !== isOn(other)) continue;
        const together = modelAfter(acting, [...first, ...other]);
        if (together && !samePlain(together, modelAfter(acting, first, other)) && !IN_COMMON.test(name))
          faults.push(`${name} ${acting.option ?? ""}: doesn't reach both ${first} and ${other}`);
      }
    }
    expect(faults).toEqual([]);
  },
);

test.each(Object.keys(EDITABLE_CHARTS))(
  "in %s, what is switched off and on again shows all that it names, also what was deleted before",
  (chartName) => {
    const { core, editor, select } = mountBar(EDITABLE_CHARTS[chartName]());
    const toggle = (id: ChartToggleId) => {
      editor.commands.toggle(id);
      withoutTransitions(() => core.flush());
      return [...core.selection.parts.keys()];
    };
    for (const id of ["legend", "xaxis", "yaxis"] as const) {
      const state = () => editor.commands.toggleState(id);
      if (!state().shown) continue;
      // Starts from the off state, so that the next two presses list the parts with it on and then
      // with it off. Their difference is what the toggle brings.
      if (state().pressed) toggle(id);
      const on = toggle(id);
      const off = toggle(id);
      // A break goes with its axis, but is one of the chart's annotations.
      const named = on.filter((part) => !off.includes(part) && !part.startsWith("axis-break"));
      toggle(id);
      for (const part of named) {
        select(part);
        pressKey("Delete");
        core.flush();
        // Deleting a part may leave the rest shown or may itself switch the whole off. Both cases
        // are brought to off here, so that the next press switches it on.
        if (state().pressed) toggle(id);
        expect(toggle(id), `${id} without ${part}`).toEqual(expect.arrayContaining(named));
      }
    }
  },
);

interface Choice {
  key: string;
  option?: string;
}

const nameOf = (option: HTMLElement) =>
  option.ariaLabel ?? option.querySelector(".pv-fbar-opt-label")?.textContent ?? "";

/** The first part of each kind, and one that has nothing in common with it. */
function partsByKind({ document, selection }: EditorCore) {
  const kinds = new Map<string, { first: string[]; other?: string[] }>([["chart", { first: [] }]]);
  const firstTargets = new Map<string, BarTarget>();
  for (const [id, { context }] of selection.parts) {
    const { kind, targets } = classifySelection(document.drawn.spec, [{ id, context }]);
    const present = kinds.get(kind);
    const firstTarget = firstTargets.get(kind);
    if (!present || !firstTarget) {
      kinds.set(kind, { first: [id] });
      firstTargets.set(kind, targets[0]);
    } else if (!present.other && isApart(firstTarget, targets[0])) present.other = [id];
  }
  return kinds;
}

/**
 * True if `a` has at least one of these fields and `b` shares none of them. From S1 in category 0,
 * S1 in category 1 isn't apart, as the series is the same, but S2 in category 1 is. A field that
 * `b` lacks counts as different.
 */
function isApart(a: BarTarget, b: BarTarget): boolean {
  const fields = ["seriesId", "categoryIndex", "annoIndex", "axis", "caption"] as const;
  return (
    fields.some((field) => a[field] !== undefined) &&
    fields.every((field) => a[field] === undefined || a[field] !== b[field])
  );
}
