/*
 * Checks how icon data is fetched, kept and turned into SVG markup, with a stubbed fetch in place
 * of the network. The map of loads belongs to the module and outlives a test, so the two loading
 * tests read different files. The painting test passes its records straight in and loads nothing.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import type { IconRecord } from "./iconIds";
import { findIcon, iconDataFileUrl, iconRenderOptions, iconSvgMarkup, loadIconIndex } from "./iconLibrary";

const home: IconRecord = { n: "home", d: "Home", o: '<path d="M2 2h20v20z"/>', c: "places" };
const star: IconRecord = { ...home, n: "star", f: '<path d="M0 0h24v24h-24z"/>' };
const flag: IconRecord = {
  n: "de",
  d: "Germany",
  o: '<path fill="#000" d="M0 0h640v480H0z"/>',
  v: "0 0 640 480",
  c: "flag",
};

const fetchMock = vi.fn<(url: string) => Promise<Response>>();
beforeEach(() => {
  fetchMock.mockReset();
  vi.stubGlobal("fetch", fetchMock);
});
afterEach(() => {
  vi.unstubAllGlobals();
  globalThis.__plovintaIconDataBase = undefined;
});

test("a library loads once, and old names lead to the current icon", async () => {
  // Both calls must share one load: a second fetch would get this same Response, whose body can be
  // read only once.
  fetchMock.mockResolvedValue(Response.json({ upstream: "1", icons: [home], aliases: { house: "home" } }));
  expect(await Promise.all([findIcon("tb", "house"), findIcon("tb", "home")])).toEqual([home, home]);
  // A property that the alias object merely inherits isn't an alias, so this name is looked up as
  // it stands.
  expect(await findIcon("tb", "constructor")).toBeNull();
  expect(fetchMock.mock.calls).toEqual([["/icons/data/tabler.json"]]);
});

test("a failed load says which file and is tried again", async () => {
  fetchMock.mockResolvedValueOnce(new Response("", { status: 503 }));
  await expect(loadIconIndex()).rejects.toThrow("icon data icons/data/names.json: HTTP 503");
  // The failure took its entry out of the map, so this call fetches afresh.
  fetchMock.mockResolvedValueOnce(Response.json([]));
  expect(await loadIconIndex()).toEqual([]);
});

test("a page may keep the data elsewhere", () => {
  globalThis.__plovintaIconDataBase = "https://example.com/app/";
  expect(iconDataFileUrl("icons/data/names.json")).toBe("https://example.com/app/icons/data/names.json");
});

test("each library paints its own way", () => {
  // Gives the opening tag without its closing bracket.
  const root = (record: IconRecord, library: "tb" | "si" | "fl", element: object) =>
    iconSvgMarkup(record, iconRenderOptions(library, { color: "", ...element })).split(">")[0];
  const lines =
    'stroke-width="2" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true" focusable="false"';
  // Without a filled drawing the icon falls back to its outline, and the colour comes out in lower
  // case.
  expect(root(home, "tb", { color: "#F00", iconStyle: "filled" })).toBe(
    `<svg viewBox="0 0 24 24" fill="none" stroke="#ff0000" ${lines}`,
  );
  // Alpha 80 in hex is 128, and 128 / 255 gives 0.502.
  expect(root(star, "tb", { color: "#ff000080", iconStyle: "filled" })).toContain(
    'fill="rgba(255,0,0,0.502)" stroke="none"',
  );
  expect(root(home, "si", {})).toContain('viewBox="0 0 24 24" fill="currentColor" aria-hidden');
  // Flags keep their own colours, so the red asked for has no effect.
  expect(root(flag, "fl", { color: "#f00" })).toBe(
    '<svg viewBox="0 0 640 480" aria-hidden="true" focusable="false"',
  );
});
