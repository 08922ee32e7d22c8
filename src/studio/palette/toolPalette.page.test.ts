/*
 * Runs the palette in a real browser page, because the tests depend on layout, focus and keyboard
 * input. The icon files are the one thing that is faked: `fetch` answers from a small table. Each
 * test calls `open`, which builds a studio around a deck with one slide and queues its removal for
 * the afterEach hook. The document, the session storage and the fetch spy are shared between
 * tests, so the hooks have to reset them. Most results are read from the controller's state and
 * the slide's elements, the rest from the page.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { DeckStore } from "../../deck/deckStore";
import { newDeck, newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { closePopover } from "../../ui/popups/popover";
import { mountSlideCanvas } from "../canvas/slideCanvas";
import { StudioController } from "../studioController";
import { injectStudioStyles } from "../styles/studioStyles";
import { mountToolPalette, type ToolPaletteOptions } from "./toolPalette";

/**
 * Truck has an outline and a filled drawing, wave only an outline, which shows what the filled
 * style does when an icon lacks it. The 400 blank icons make the library of 402 too long to be in
 * sight at once. The flag's view box of 640 by 480 leads to the 64 by 48 that a test expects.
 */
const ICONS = {
  "tabler.json": [
    { n: "truck", d: "Truck", o: '<path d="M1 1h22"/>', f: '<path d="M1 1h22v22z"/>', c: "interface" },
    { n: "wave", d: "Wave", o: '<path d="M1 9h22"/>', c: "interface" },
    ...Array.from({ length: 400 }, (_, i) => ({ n: `i${i}`, d: `Icon ${i}`, o: "", c: "interface" })),
  ],
  "flags.json": [{ n: "no", d: "Norway", o: '<path d="M0 0h640v480z"/>', v: "0 0 640 480", c: "flag" }],
  "brands.json": [],
  "names.json": [
    { i: "tb:truck", d: "Truck", c: "interface" },
    { i: "fl:no", d: "Norway", c: "flag" },
  ],
};

const disposals: (() => void)[] = [];
beforeEach(() => {
  // The palette keeps its dragged place in session storage; a place left by one test would
  // otherwise be where the next one starts.
  sessionStorage.clear();
  vi.spyOn(window, "fetch").mockImplementation(async (address) => {
    // Only the last part of the address counts, so the tests don't depend on the folder. The list
    // of names is sent bare, the libraries are wrapped in an object.
    const file = String(address).split("/").at(-1) as keyof typeof ICONS;
    return Response.json(file === "names.json" ? ICONS[file] : { upstream: "1", icons: ICONS[file] });
  });
});
afterEach(() => {
  closePopover();
  // splice empties the list while handing out its entries, so no studio is disposed of twice.
  for (const dispose of disposals.splice(0)) dispose();
  vi.restoreAllMocks();
});

/**
 * Mounts a complete studio and returns it with helpers. The canvas is fitted before the palette is
 * mounted, because the palette takes its place above the slide as soon as it is mounted.
 */
function open(options: ToolPaletteOptions = {}) {
  injectStudioStyles();
  const root = document.body.appendChild(document.createElement("div"));
  root.className = "pvs-root";
  root.dataset.layer = "slide";
  const controller = new StudioController(
    root,
    new DeckStore(newDeck({ slides: [newSlide({ id: "s-1" })] })),
  );
  const main = root.appendChild(document.createElement("div"));
  main.style.cssText = "position:absolute; inset:0";
  const canvas = mountSlideCanvas(controller);
  // Added to the inline styles, so that those the canvas has set itself are kept.
  canvas.el.style.cssText += "position:absolute; inset:0";
  main.append(canvas.el);
  canvas.fit(false);
  const palette = mountToolPalette(controller, canvas, main, options);
  // The palette goes first, as it follows the view of the canvas.
  disposals.push(() => {
    palette.dispose();
    canvas.dispose();
    root.remove();
  });
  // Compares the whole label or text, so "Chart" doesn't find "Waterfall chart". A name that no
  // button has gives undefined in spite of the type, and the press then fails.
  const button = (name: string) =>
    [...root.querySelectorAll<HTMLButtonElement>("button")].find(
      ({ ariaLabel, textContent }) => ariaLabel === name || textContent?.trim() === name,
    )!;
  const press = (name: string) => userEvent.click(button(name));
  const elements = () => controller.slide()?.elements ?? [];
  const frame = ({ x, y, w, h }: SlideElement) => [x, y, w, h];
  return { root, controller, canvas, main, palette, button, press, elements, frame };
}

describe("the palette", () => {
  test("takes up tools, and puts a tool down when it is pressed again", async () => {
    const { controller, press, button } = open();
    await press("Rectangle");
    expect([controller.state.tool, button("Rectangle").ariaPressed]).toEqual(["rect", "true"]);
    // This press already goes back to select. Pressing Select while it is active gives select
    // again, so the tool never ends up empty.
    await press("Rectangle");
    await press("Select");
    expect(controller.state.tool).toBe("select");
  });

  test("inserts charts in the middle, the next one beside the last", async () => {
    const onChartInserted = vi.fn();
    const { press, elements, frame, button, root } = open({ onChartInserted });
    await press("Chart");
    await press("Waterfall chart");
    await press("Chart");
    await press("Pie chart");
    // A chart of 540 by 310 in the middle has 210 left on both sides and 115 above and below. The
    // second one is moved by 24 in both directions so that it doesn't hide the first.
    expect(elements().map(frame)).toEqual([
      [210, 115, 540, 310],
      [234, 139, 540, 310],
    ]);
    expect(onChartInserted.mock.calls).toEqual(elements().map(({ id }) => [id]));
    // The first press opens the menu and the second closes it, so no popover is left. Undo is
    // enabled by the charts inserted before.
    await press("Chart");
    await press("Chart");
    expect([root.querySelector(".pvs-popover"), button("Undo").disabled]).toEqual([null, false]);
  });

  test("inserts a Harvey ball in the size that its menu says", () => {
    const { palette, elements } = open();
    palette.insertChartById("harveyBall");
    const [{ w, h }] = elements();
    // A ball of 72 and the 4 that its outline adds.
    expect([w, h]).toEqual([76, 76]);
  });

  test("inserts charts in the deck's font", () => {
    const { palette, elements } = open();
    palette.insertChartById("donut");
    expect(elements()).toMatchObject([{ kind: "chart", spec: { text: { family: "Arial, sans-serif" } } }]);
  });

  test("offers to align only what can be aligned", async () => {
    const { palette, press, root } = open();
    // Collects the items before closing the menu; their disabled state can still be read once they
    // are off the page.
    const offered = async () => {
      await press("Align");
      const items = [...root.querySelectorAll<HTMLButtonElement>(".pvs-pop-align .pvs-pop-item")];
      closePopover();
      return items.filter(({ disabled }) => !disabled).length;
    };
    expect(await offered()).toBe(0);
    palette.insertTable();
    // The six ways to align need one element, the two ways to distribute need three.
    expect(await offered()).toBe(6);
  });

  test("finds a shape by its name, which the next press on the slide draws", async () => {
    const { controller, press, root } = open();
    // offsetParent is null for a tile in a hidden group as well as for a hidden tile, so this
    // counts what is really displayed.
    const shown = () =>
      [...root.querySelectorAll<HTMLElement>(".pvs-shape-tile")].filter((tile) => tile.offsetParent).length;
    await press("More shapes");
    expect(shown()).toBe(140);
    // Typed without a click, since the search field has the focus on opening, and in capitals,
    // since case doesn't matter.
    await userEvent.keyboard("ARROW");
    expect(shown()).toBe(27);
    // The first arrow key leaves the field for the first match, the second moves to its neighbour,
    // and Enter presses that tile.
    await userEvent.keyboard("{ArrowDown}{ArrowRight}{Enter}");
    expect(controller.state).toMatchObject({ tool: "shape", shapePreset: "leftArrow" });
  });

  test("follows the slide until it is dragged away, and comes back near it", () => {
    const { canvas, palette, main, button } = open();
    // These offsets ignore the translation of the gliding animation, so the final place can be
    // read right after a drop.
    const place = () => [palette.el.offsetLeft, palette.el.offsetTop];
    const home = place();
    // A precision of -1 allows a difference of less than 5px.
    expect(palette.el.offsetLeft + palette.el.offsetWidth / 2).toBeCloseTo(main.clientWidth / 2, -1);
    const grip = button("Move toolbar");
    // The browser refuses to capture a pointer that isn't really pressed, as is the case with
    // made-up events. For the same reason the end of the capture is fired by hand below.
    grip.setPointerCapture = () => {};
    const drag = (dx: number, dy: number) => {
      const fire = (type: string, clientX = 0, clientY = 0) =>
        grip.dispatchEvent(new PointerEvent(type, { pointerId: 1, clientX, clientY, bubbles: true }));
      fire("pointerdown");
      fire("pointermove", dx, dy);
      fire("lostpointercapture");
    };
    // The larger distance, 40, is within the 56px at which the palette snaps back to the slide.
    drag(30, 40);
    expect(place()).toEqual(home);
    // 100 is beyond the snapping distance. The drag starts from home again, so the palette ends
    // exactly 100 lower.
    drag(0, 100);
    const away = place();
    expect(away).toEqual([home[0], home[1] + 100]);
    canvas.zoomBy(0.5, false);
    expect(place()).toEqual(away);
    // Far outside the canvas, the place is clamped to the corner at the bottom left, without a
    // margin.
    drag(-5000, 5000);
    expect(place()).toEqual([0, main.clientHeight - palette.el.offsetHeight]);
    grip.dispatchEvent(new MouseEvent("dblclick"));
    const y = canvas.toScreen({ x: 0, y: 0, w: 0, h: 0 }).y;
    // Back above the zoomed slide: the lower edge of the palette is 14px from the slide's top.
    expect(palette.el.offsetTop + palette.el.offsetHeight).toBeCloseTo(y - 14, 0);
  });
});

describe("the icon panel", () => {
  const tiles = (root: HTMLElement) => [...root.querySelectorAll<HTMLElement>(".pv-ip-tile[title]")];

  test("places an icon with each pick, in the look that it can have", async () => {
    const { root, press, elements } = open();
    await press("Icon");
    await expect.poll(() => tiles(root).length).toBeGreaterThan(2);
    // of 402 icons only those in sight exist
    expect(tiles(root).length).toBeLessThan(120);
    await press("Truck");
    await press("Wave");
    await press("Flags");
    // Polled because the library is fetched and arrives after the press.
    await expect.poll(() => tiles(root).length).toBe(1);
    await press("Norway");
    // The truck takes the filled look; the wave has no filled drawing and falls back to its
    // outline. The flag keeps its proportions: 64 wide and 480/640 of that high.
    expect(elements()).toMatchObject([
      { iconId: "tb:truck", iconStyle: "filled", w: 64, h: 64 },
      { iconId: "tb:wave", iconStyle: "outline" },
      { iconId: "fl:no", w: 64, h: 48 },
    ]);
  });

  test("searches all libraries, by keyboard alone", async () => {
    const { root, palette, elements } = open();
    palette.openIcon();
    await userEvent.keyboard("norw");
    // The flag is found without opening its tab, so the search isn't limited to one library.
    await expect.poll(() => tiles(root).map(({ title }) => title)).toEqual(["Norway"]);
    await userEvent.keyboard("{ArrowDown}{Enter}");
    expect(elements()).toMatchObject([{ iconId: "fl:no" }]);
    const style = () => root.querySelector<HTMLElement>(".pv-ip-styles [aria-pressed='true']")?.textContent;
    expect(style()).toBe("Filled");
    root.querySelector<HTMLElement>(".pvs-field")?.focus();
    await userEvent.keyboard("f");
    expect(style()).toBe("Outline");
    tiles(root)[0].focus();
    await userEvent.keyboard("{Escape}");
    // The panel is hidden and stays in the document, so the test looks at `hidden` and not for its
    // absence.
    expect(root.querySelector<HTMLElement>("#pv-icon-panel")?.hidden).toBe(true);
  });
});
