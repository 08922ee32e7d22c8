/*
 * Works the editor's bars in a real page with presses, typed keys and drags, then checks the
 * chart's spec, the focus and the geometry of the elements. Each test mounts an editor of its own
 * through `mountBar` and gets its helpers from there. Edits are rendered by `core.flush()`, while
 * changes of place or route are given a microtask or a frame before they are read. The measured
 * positions rest on the viewport of 960 by 640 that is set before each test.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { page, userEvent } from "vitest/browser";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { mountBar } from "../../testing/mountBar";
import { centreOf, click, drag, nextFrame, press } from "../../testing/mountEditor";

/**
 * Its upper edge, 70, decides where a bar that is anchored to the slide ends: 8 pixels above it,
 * at 62.
 */
const SLIDE = { x: 20, y: 70, width: 920, height: 520 };
/**
 * One series, S1, with the indexes 0 to 2. The given spec replaces whole keys, so a test that
 * passes `labels` loses the visible segment labels unless it repeats them.
 */
const bars = (spec: Partial<ChartSpec> = {}) =>
  chartOf("stackedBar", [[30, 40, 90]], { labels: { segments: { visible: true } }, ...spec });
/**
 * Buttons with an aria label go by that, and menu entries without one by their text.
 */
const focusedName = () => document.activeElement?.ariaLabel ?? document.activeElement?.textContent;

beforeEach(() => page.viewport(960, 640));
// Fake timers or a spy left in place would reach the next test, where polling needs a running
// clock.
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe("the row", () => {
  test("follows an edit by itself, and rests afterwards", async () => {
    const { editor, core, item, find } = mountBar(bars());
    editor.commands.toggle("yaxis");
    core.flush();
    // The row gets one turn of the microtask queue to follow the edit; nothing calls its refresh
    // here.
    await Promise.resolve();
    expect([item("yaxis").ariaPressed, item("undo").disabled]).toEqual(["true", false]);
    // Placing the bar changes its classes, so observing starts after that, or those changes would
    // be counted.
    await expect.poll(() => find(".pv-fbar").classList.contains("is-placed")).toBe(true);
    const changes = new MutationObserver(() => undefined);
    changes.observe(find(".pv-fbar-layer"), { subtree: true, attributes: true, childList: true });
    editor.bar.refresh();
    // Records are queued at once, and setting an attribute to the value it has makes one too. An
    // empty list therefore means that a refresh without news writes nothing to the page.
    expect(changes.takeRecords()).toEqual([]);
  });

  test("keeps its buttons for a selection of the same kind, and the focus when it is rebuilt", () => {
    const { select, item, press: pressItem, all } = mountBar(bars());
    select("bar:S1:0");
    const color = item("color");
    pressItem("color");
    // Moving to another bar closes the open colour menu but leaves the button as it was.
    select("bar:S1:1");
    expect([item("color"), all(".pv-fbar-menu")]).toEqual([color, []]);
    item("more").focus();
    // A label needs other items than a bar. The button is looked up again afterwards, so the focus
    // must be on the one now in the row.
    select("label:segments:S1:1");
    expect(document.activeElement).toBe(item("more"));
  });

  test("More options takes the keyboard to its panel and back, and a prefix typed there is one undo step", async () => {
    const { select, item, core, spec } = mountBar(bars());
    select("label:segments:S1:1");
    const before = spec();
    item("more").focus();
    await userEvent.keyboard("{Enter}");
    expect(document.activeElement?.closest(".qd-popup")).not.toBeNull();
    document.querySelector<HTMLElement>('.qd-popup [aria-label="Prefix"]')?.focus();
    // The flush after each letter makes three rendered edits out of one prefix. The single undo
    // below must still take back all of them.
    for (const key of "EUR") {
      await userEvent.keyboard(key);
      core.flush();
    }
    expect(JSON.stringify(spec())).toContain("EUR");
    // Tab leaves the field first, so Escape is pressed outside it and still has to close the
    // panel.
    await userEvent.keyboard("{Tab}{Escape}");
    expect(document.activeElement).toBe(item("more"));
    core.history.undo();
    expect(spec()).toEqual(before);
  });

  test("survives an item whose state can't be read", () => {
    // Keeps the expected error out of the test's output and records that it was reported.
    const logged = vi.spyOn(console, "error").mockImplementation(() => undefined);
    const { editor, bar, keys } = mountBar(bars());
    vi.spyOn(editor.commands, "placeState").mockImplementation(() => {
      throw new Error("broken");
    });
    bar.refresh();
    // Reading the state fails for every item, and the row still has its full set.
    expect(keys()).toEqual(["data", "legend", "xaxis", "yaxis", "text-menu", "more"]);
    expect(logged).toHaveBeenCalled();
  });

  test("a recommended item reports that it was used, once", () => {
    const { bar, item, press: pressItem } = mountBar(bars());
    bar.setRecommendation({ place: "cagr" });
    // Using another item than the recommended one leaves the mark where it is.
    bar.activated("delta");
    expect(item("cagr").classList).toContain("pv-tb-rec");
    pressItem("cagr");
    // The exact list shows both effects of the press: the recommendation mark is gone and the tool
    // is active.
    expect([...item("cagr").classList]).toEqual(["pv-tb-btn", "is-active"]);
  });
});

describe("menus", () => {
  test("are worked by keys, which skip what is disabled; Escape closes the menu and nothing else", async () => {
    const onLeave = vi.fn();
    const { select, item, core } = mountBar(bars(), { onLeave });
    select("bar:S1:0");
    item("sort").focus();
    await userEvent.keyboard("{Enter}");
    expect(focusedName()).toBe("High to low");
    await userEvent.keyboard("{ArrowUp}");
    expect(focusedName()).toBe("Low to high");
    await userEvent.keyboard("{Escape}");
    // Escape gives the focus back to the button that opened the menu. The bar stays selected and
    // the editor isn't left, so the key went no further than the menu.
    expect([focusedName(), core.selection.focused.length, onLeave.mock.calls]).toEqual(["Sort", 1, []]);
  });

  test("prefix and suffix are written as they are typed, as one undo step, and Enter doesn't apply the chart", async () => {
    const onSave = vi.fn();
    const { select, press: pressItem, spec, all, core } = mountBar(bars(), { onSave });
    select("label:segments:S1:0");
    pressItem("affix");
    // The x is typed and deleted again, which leaves "$" as the prefix, and Tab goes on to the
    // suffix. The flush between the two fields puts a render in the middle of the undo step.
    await userEvent.keyboard("$x{Backspace}{Tab}");
    core.flush();
    await userEvent.keyboard("m{Enter}");
    expect(spec().points?.["S1:0"].label?.format).toEqual({ prefix: "$", suffix: "m" });
    expect([all(".pv-fbar-menu"), onSave.mock.calls]).toEqual([[], []]);
    pressItem("undo");
    // One undo removes prefix and suffix together, down to the entry for the point.
    expect(spec().points).toBeUndefined();
  });

  // The chart ends at 280 + 300 = 580 in a window 640 high, which leaves 60 pixels for whatever
  // lies below it.
  test("open above a button at the window's lower edge, and close with a press outside unless they are pinned", () => {
    const { bar, all, find, item, mount, entries } = mountBar(bars(), {
      rect: { x: 100, y: 280, width: 480, height: 300 },
      onCopyFallback: vi.fn(),
    });
    const more = find('.pv-fcluster [data-item="more"]');
    more.click();
    expect(find(".pv-fbar-menu").getBoundingClientRect().bottom).toBeLessThan(
      more.getBoundingClientRect().top,
    );
    entries("text-menu");
    click(mount);
    expect(all(".pv-fbar-menu")).toEqual([]);
    // A forced state pins the menu, so the press on another button, which would otherwise count as
    // outside, leaves it open.
    bar.setForcedState("menu", "text-menu");
    click(item("undo"));
    expect(all(".pv-fbar-menu")).toHaveLength(1);
  });
});

test("an open menu stays at its button when the chart moves", async () => {
  const { chart, item, press: pressItem, find } = mountBar(bars());
  // The offset from the button to the menu, which must be the same before and after the move.
  const distance = () => {
    const [menu, button] = [find(".pv-fbar-menu"), item("text-menu")].map((el) => el.getBoundingClientRect());
    return [menu.x - button.x, menu.y - button.y];
  };
  // Lets the bar take its first place, so that the move below is the one cause of any change.
  await nextFrame();
  pressItem("text-menu");
  const [before, { x }] = [distance(), item("text-menu").getBoundingClientRect()];
  chart.setRect({ ...chart.getRect(), x: chart.getRect().x + 60, y: chart.getRect().y + 40 });
  await nextFrame();
  // The 60 shows that the button really moved with the chart. Without it, an equal offset would
  // also hold for a bar that stood still.
  expect([item("text-menu").getBoundingClientRect().x - x, distance()]).toEqual([60, before]);
});

describe("placing", () => {
  test("two clicks on bars add the annotation, led by the banner", async () => {
    const { press: pressItem, part, find, spec, item, core } = mountBar(bars());
    const banner = find(".pv-place-banner");
    pressItem("delta");
    // The banner's text is the guide through the steps: it changes after the first click and the
    // banner disappears after the second.
    expect(banner.textContent).toContain("Click two bars to add a delta");
    click(part("bar:S1:0"));
    expect(banner.textContent).toContain("Now click the second bar");
    click(part("bar:S1:2"));
    await nextFrame();
    expect(spec().annotations).toMatchObject([{ type: "delta", to: { categoryIndex: 2 } }]);
    // The clicks went to the tool and not to the selection, which is why nothing is focused at the
    // end.
    expect([banner.checkVisibility(), item("delta").dataset.count, core.selection.focused]).toEqual([
      false,
      "1",
      [],
    ]);
  });

  test("clicks in the room that clusters keep for a line still compare the bars", async () => {
    // S2 is drawn as a line, yet the clusters keep its room beside the bars of S1. The axis runs
    // to 200 while the highest bar is 60, so there is also empty plot above each bar.
    const line = { S2: { shape: "line" } } as const;
    const model = chartOf(
      "clusteredBar",
      [
        [30, 40, 60],
        [2, 3, 4],
      ],
      { series: line, axes: { y: { max: 200 } } },
    );
    const { press: pressItem, part, spec } = mountBar(model);
    pressItem("cagr");
    for (const index of [0, 2]) {
      // The point lies 10 pixels to the right of the bar and 20 above it, so it misses the bar
      // itself. The click goes to whatever element is on top there, as a real one would.
      const { right, top } = part(`bar:S1:${index}`).getBoundingClientRect();
      const at = { x: right + 10, y: top - 20 };
      click(document.elementFromPoint(at.x, at.y) ?? document.body, undefined, at);
    }
    await nextFrame();
    expect(spec().annotations).toMatchObject([{ from: { seriesId: "S1" }, to: { seriesId: "S1" } }]);
  });

  test("an armed tool reaches the point that lies under a corner of the plot", () => {
    // The axis ends at 40, the value of the third point, which puts that point into the upper
    // right corner of the plot, beneath a handle.
    const { press: pressItem, part } = mountBar(
      chartOf("line", [[10, 20, 40]], { axes: { y: { max: 40 } } }),
    );
    const { x, y } = centreOf(part("point:S1:2"));
    // Asks the page what a pointer would hit there. The first check proves that the handle covers
    // the point, without which the second would show nothing.
    const isOnHandle = () => document.elementFromPoint(x, y)?.matches(".pv-plot-handle-hit");
    expect(isOnHandle()).toBe(true);
    pressItem("cagr");
    expect(isOnHandle()).toBe(false);
  });

  test("a notice outlasts the render of the edit that it is about", () => {
    const { bar, editor, core, find } = mountBar(bars());
    // Must come before the message, whose timeout would otherwise run on the real clock and ignore
    // the advances below.
    vi.useFakeTimers();
    editor.commands.toggle("yaxis");
    bar.showTransientMessage("Outside the timeline");
    // Renders the toggle from before the message. The notice is still there after 2300 ms and gone
    // after 2500, so the render neither removes it nor keeps it.
    core.flush();
    vi.advanceTimersByTime(2300);
    expect(find(".pv-place-banner").checkVisibility()).toBe(true);
    vi.advanceTimersByTime(200);
    expect(find(".pv-place-banner").checkVisibility()).toBe(false);
  });
});

describe("the bar's place", () => {
  // Starts at 260, which leaves room above the chart for the bar and for dragging it up.
  const rect = { x: 240, y: 260, width: 480, height: 300 };

  test("the grip moves it to the slide, where it stays while the chart moves", async () => {
    const onToolbarAnchorChange = vi.fn();
    const { find, chart } = mountBar(bars(), { rect, dragBounds: () => SLIDE, onToolbarAnchorChange });
    // A move of 2 by 1 pixels is too small to count as a drag, so no change of anchor is reported.
    await drag(find(".pv-tb-grip"), 2, 1);
    expect(onToolbarAnchorChange).not.toHaveBeenCalled();
    await drag(find(".pv-tb-grip"), 0, -150);
    expect(onToolbarAnchorChange.mock.calls).toEqual([["slide"]]);
    const bottom = () => Math.round(find(".pv-fbar").getBoundingClientRect().bottom);
    // While the bar is still gliding, its measured place lies somewhere between start and end.
    await expect.poll(() => find(".pv-fbar").classList.contains("is-anim")).toBe(false);
    chart.setRect({ ...rect, y: 200 });
    await Promise.resolve();
    // The chart went from 260 up to 200, but the bar's lower edge is at 70 - 8 = 62 as the slide
    // demands.
    expect(bottom()).toBe(SLIDE.y - 8);
  });

  test("both bars clear the corners of a turned chart", async () => {
    const { find, core } = mountBar(bars(), { rect, rotatable: true });
    core.stage.box.setRotation(20);
    await Promise.resolve();
    // The rectangle of a turned element encloses its corners. A card of 480 by 300 at 20 degrees
    // takes about 446 pixels in height, some 73 more at the top and at the bottom than an upright
    // one.
    const { top, bottom } = core.stage.box.card.getBoundingClientRect();
    expect(find(".pv-fbar").getBoundingClientRect().bottom).toBeCloseTo(top - 8, 0);
    expect(find(".pv-fcluster").getBoundingClientRect().top).toBeGreaterThan(bottom);
  });

  test("the selection's name is whole beside the guide's button, also over a short bar", () => {
    const options = { featureFlags: { guideBook: true }, onOpenGuide: vi.fn() };
    const { find, select } = mountBar(bars({ axes: { y: { title: { text: "EUR" } } } }), options);
    select("axisTitle:y");
    const name = find(".pv-fbar-pill-text");
    // A text that is cut off is wider than its box, so equal widths mean that the name is shown
    // whole.
    expect(name.scrollWidth).toBe(name.clientWidth);
  });

  // The flag decides: with it the bar gives way to the pointer, without it the same drag changes
  // nothing.
  test.each([true, false])("a drag near it makes it recede: %s", async (barsStayClear) => {
    const { find, mount } = mountBar(bars(), { rect, featureFlags: { barsStayClear } });
    const bar = find(".pv-fbar");
    const { x, bottom } = bar.getBoundingClientRect();
    const pointer = press(mount, {}, { x, y: bottom + 100 });
    // The drag starts 100 pixels below the bar and ends 20 below it, so it comes near without
    // touching.
    await pointer.moveBy(0, -80);
    await nextFrame();
    expect(bar.classList.contains("pv-receded")).toBe(barsStayClear);
    pointer.release();
    await expect.poll(() => bar.classList.contains("pv-receded"), { timeout: 5000 }).toBe(false);
  });
});

test("Apply shows why it is blocked, and its notes act without applying", async () => {
  const [onSave, onFix, onAuthorize] = [vi.fn(), vi.fn(), vi.fn()];
  const { chart, item, find } = mountBar(bars(), { onSave });
  // With saving as the one callback given, there is nothing to delete and nothing to cancel to.
  expect([item("delete").hidden, item("cancel").disabled]).toEqual([true, true]);
  expect(find('.pv-fcluster [data-item="more"]').hidden, "a menu without actions").toBe(true);
  chart.setCommitRoute({ kind: "blocked", reason: "Locked", onFix });
  await Promise.resolve();
  expect([item("apply").ariaLabel, find(".pv-tb-btn--danger .pv-tb-text").textContent]).toEqual([
    "Locked",
    "Fix it",
  ]);
  // The note itself is the button here, and it leads to the fix instead of to saving.
  find(".pv-tb-block-pill.is-clickable").click();
  chart.setCommitRoute({ kind: "paste", connect: { text: "Insert directly?", onAuthorize } });
  await Promise.resolve();
  find(".is-visible > .pv-tb-connect__action").click();
  // Each note called its own action once, and neither of them saved the chart.
  expect([onFix, onAuthorize, onSave].map(({ mock }) => mock.calls.length)).toEqual([1, 1, 0]);
});

test("a custom chart that failed is flagged, offers a fix and lists the rules that it breaks", async () => {
  const onAskAi = vi.fn();
  // Has a literal colour and a fixed width, matching the two rules that are listed as broken
  // below.
  const spec = { mark: { type: "bar", color: "#ff0000" }, data: { name: "table" }, width: 300 };
  const model = chartOf("custom", [[1]], { custom: { grammar: "vega-lite", label: " Heat ", spec } });
  const { find, all } = mountBar(model, { onAskAi });
  const chip = find(".pv-fbar-items > :first-child .pv-custom-chip");
  // The spaces around " Heat " are trimmed for the chip.
  expect(chip.textContent).toBe("Custom · Heat");
  // The failure becomes known some time after mounting, so the chip is polled.
  await expect.poll(() => chip.classList.contains("has-error")).toBe(true);
  chip.click();
  find(".is-fix").click();
  expect(onAskAi).toHaveBeenCalledWith({
    draft: expect.stringMatching(/^This chart failed to render\. Fix it\.\n./),
    send: true,
  });
  chip.click();
  all(".pv-custom-menu button").at(-1)?.click();
  // A check's text goes on after a colon with details, which are cut off so that the names alone
  // are compared.
  expect(all(".pv-custom-check.is-fail").map(({ textContent }) => textContent.split(":")[0])).toEqual([
    "Colours from the palette only",
    "Allowed keys and sizing",
  ]);
  await userEvent.keyboard("{Escape}");
  expect([document.activeElement, chip.ariaExpanded]).toEqual([chip, "false"]);
});

describe("what is set for all parts of a kind", () => {
  const sales = [
    [30, 40, 90],
    [10, 20, 50],
  ];

  test("a colour of all bars of a series is that of the series, until it is reverted", () => {
    const { core, select, press: pressItem, pick, spec } = mountBar(chartOf("clusteredBar", sales));
    select("bar:S1:1");
    pressItem("select-all");
    // Starting from one bar, the three bars of S1 are selected and not all six of the chart.
    expect(core.selection.focused).toHaveLength(3);
    pick("color", "Green");
    // The colour is stored once on the series and not on each point, so the points stay without
    // entries.
    expect([spec().series?.S1.color, spec().points]).toEqual(["#22c55e", undefined]);
    pick("color", "Revert to series colour");
    // Reverting removes the series entry as well, which leaves the spec as it was at the start.
    expect([spec().series, spec().points]).toEqual([undefined, undefined]);
  });

  test("so does a prefix that is typed in the panel", async () => {
    const { editor, core, select, press: pressItem, part } = mountBar(bars());
    // Empties the first cell before the selection is made, so its label can't get the prefix as
    // one of the selected items.
    core.document.edit(({ table }) => {
      table.values[0][0] = "";
    });
    core.flush();
    select("label:segments:S1:1");
    pressItem("select-all");
    editor.popup.editFocusedElement();
    document.querySelector<HTMLElement>('.qd-popup [aria-label="Prefix"]')?.focus();
    await userEvent.keyboard("€");
    core.document.edit(({ table }) => {
      table.values[0][0] = 45;
    });
    core.flush();
    // The figure came after the prefix and shows it all the same, so the prefix belongs to the
    // kind and not to single labels.
    expect(part("label:segments:S1:0").textContent).toBe("€45");
  });

  test("a scale reaches labels that have no room, and those of later figures", () => {
    const thousands = sales.map((row) => row.map((value) => value * 1000));
    // In the third series 80 and 100 stand beside 90,000, bars far too low to hold a label.
    const crowded = chartOf("clusteredBar", [...thousands, [80, 90_000, 100]], {
      labels: { segments: { visible: true } },
    });
    const { core, select, press: pressItem, pick, spec, part } = mountBar(crowded);
    core.document.edit(({ table }) => {
      table.values[0][0] = "";
    });
    core.flush();
    select("label:segments:S2:1");
    pressItem("select-all");
    pick("scale", "÷1,000");
    // The scale is kept in the chart's format for values, with no entry for single points, and so
    // reaches labels that weren't drawn when it was picked.
    expect([spec().points, spec().formats?.value]).toEqual([
      undefined,
      expect.objectContaining({ magnitude: 3 }),
    ]);
    core.document.edit(({ table }) => {
      table.values[0][0] = 45_000;
    });
    core.flush();
    // 45,000 divided by 1,000 reads 45, in a cell that was empty when the scale was set.
    expect(part("label:segments:S1:0").textContent).toBe("45");
  });
});
