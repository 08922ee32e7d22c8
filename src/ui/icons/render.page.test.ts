/*
 * Exercises rendering in a real document: style sheet injection, root attributes, standalone
 * images, computed colours and the decoding of data URLs. The tests share one page, and the first
 * counts on no icon having been drawn there yet.
 */
import { afterEach, expect, test, vi } from "vitest";
import { decodeSvgDataUrl, type IconName, iconDataUrl, iconElement, iconSvg } from ".";

afterEach(() => vi.restoreAllMocks());

const sheets = (doc: Document) => doc.querySelectorAll("#pv-icon-styles").length;
/**
 * Names are case-sensitive, so this one has no drawing; the cast gets it past the type check.
 */
const unknown = "Close" as IconName;

test("only a drawn icon on the page brings the style sheet, once", () => {
  expect(iconSvg(unknown)).toBe("");
  expect(iconElement(unknown)).toBeNull();
  expect(iconDataUrl(unknown, {})).toBe("data:image/svg+xml,");
  // A data URL is used apart from the page, so it must not bring the sheet. This has to come
  // before the first iconSvg call, after which the count is no longer zero.
  iconDataUrl("undo", { accent: "#64748b" });
  expect(sheets(document)).toBe(0);
  iconSvg("close");
  iconSvg("undo");
  expect(sheets(document)).toBe(1);
});

test("root attributes come in a fixed order", () => {
  // Skips the five characters of the opening tag's name and space, leaving the attributes.
  const root = (markup: string) => markup.slice(5, markup.indexOf(">"));
  expect(root(iconSvg("close"))).toBe('viewBox="0 0 24 24" aria-hidden="true"');
  expect(root(iconSvg("gear", { size: 16, stroke: 1.5, className: "pv-x", label: "Settings" }))).toBe(
    'viewBox="0 0 16 16" width="16" height="16" class="pv-x" fill="none" stroke="currentColor" stroke-width="1.5" ' +
      'stroke-linecap="round" stroke-linejoin="round" role="img" aria-label="Settings"',
  );
  expect(root(iconSvg("caret", { attrs: 'width="8" height="5"' }))).toBe(
    'viewBox="0 0 10 6" fill="none" width="8" height="5" aria-hidden="true"',
  );
});

test("standalone markup carries its colours and loads as an image", async () => {
  const chevron = decodeSvgDataUrl(iconDataUrl("chevronDown", { accent: "#64748b", stroke: 2.4 }));
  expect(chevron).toMatch(/^<svg xmlns="http:\/\/www.w3.org\/2000\/svg" viewBox.* stroke="#64748b"/);
  const undo = iconSvg("undo", { inline: {} });
  expect(undo).toContain('fill="#94a3b8"');
  expect(undo).toContain('stroke="#94a3b8"');
  // Inlining colours the muted layer but leaves currentColor in the accent group.
  expect(undo).toContain('<g fill="currentColor"');
  expect(iconSvg("aiMarkTwoTone", { inline: {} })).toContain('class="pv-ai-bar pv-ai-bar1" fill="#94a3b8"');

  const image = new Image();
  image.src = iconDataUrl("chartTypeDonut", { attrs: 'width="24" height="24"' });
  // decode rejects when the markup cannot be loaded as an image, for instance without its
  // namespace.
  await image.decode();
  expect(image.naturalWidth).toBe(24);
});

test("two-tone icons take the accent token, line icons the text colour, also in another document", () => {
  // An iframe has its own document, so it needs its own sheet, and its text colour can differ from
  // the page's.
  const frame = document.body.appendChild(document.createElement("iframe"));
  const doc = frame.contentDocument!;
  doc.body.style.color = "rgb(1, 2, 3)";
  const undo = doc.body.appendChild(iconElement("undo", { doc })!);
  const close = doc.body.appendChild(iconElement("close", { doc, stroke: 2 })!);
  const colorOf = (element: Element) => doc.defaultView!.getComputedStyle(element).color;
  expect(undo.ownerDocument).toBe(doc);
  // The accent token resolves to a colour of its own, so the body's text colour does not reach
  // this icon.
  expect(colorOf(undo)).toBe("rgb(37, 99, 235)");
  expect(colorOf(close)).toBe("rgb(1, 2, 3)");
  expect(sheets(doc)).toBe(1);
  frame.remove();
});

test("SVG data URLs decode byte by byte; anything else gives nothing", () => {
  const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
  // The first case mixes valid escapes in either letter case with a bare percent sign and %zz,
  // which stay as they are. %C3%A9 gives two characters, one for each byte, and not a single é.
  const cases: [url: string, markup: string | null][] = [
    ["data:image/svg+xml,%3csvg%3E50%+%zz%C3%A9", "<svg>50%+%zz\u00c3\u00a9"],
    [`data:image/svg+xml;base64,${btoa("<svg/>")}`, "<svg/>"],
    ["data:image/svg+xml", null],
    ["data:image/png;base64,AAAA", null],
  ];
  for (const [url, markup] of cases) expect(decodeSvgDataUrl(url), url).toBe(markup);
  expect(warn).not.toHaveBeenCalled();
  // Invalid base64 makes atob throw, which gives null and one warning; the cases above must stay
  // silent.
  expect(decodeSvgDataUrl("data:image/svg+xml;base64,%%%")).toBeNull();
  expect(warn).toHaveBeenCalledOnce();
});
