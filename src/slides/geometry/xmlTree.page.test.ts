/*
 * Holds the XML reader to the browser's own parser, so it needs a page with DOMParser. Both trees
 * are reduced to nested arrays and compared; texts that the browser refuses must give the empty
 * "malformed" root.
 */
import { expect, test } from "vitest";
import { parseXml, type XmlElement } from "./xmlTree";

/**
 * Attributes become name and value pairs in written order, since a NamedNodeMap and a Map wouldn't
 * compare. The recursion takes children only, so comments and instructions show just through the
 * text.
 */
function outline(element: Element | XmlElement): unknown {
  const attributes =
    element instanceof Element
      ? [...element.attributes].map(({ name, value }) => [name, value])
      : [...element.attributes];
  return [element.localName, attributes, element.textContent, [...element.children].map(outline)];
}

const inBrowser = (xml: string) => new DOMParser().parseFromString(xml, "application/xml");

test.each([
  `<?xml version="1.0"?>\r\n<p:a xmlns:p="urn:p" p:id="1" id='"2"'><p:b/><b c = "x>y/" ></b ></p:a>\n`,
  "<a>one<b> two <c>three</c></b><d/>four</a>",
  "<a t='a\tb\r\nc&#10;d&amp;lt;' empty=''>&lt;&gt;&quot;&apos;&amp;amp;&#65;&#x1F600;&#13;\r\n\r😀ä></a>",
  "<!-- <x> --><a>a<!-- <b/> -->b<![CDATA[<c>&amp;]]><?note <d>?></a><!-- end -->",
])("reads as the browser does: %j", (xml) => {
  expect(outline(parseXml(xml))).toEqual(outline(inBrowser(xml).documentElement));
});

test.each([
  ...["", "text", "<a>", "<a><b></a></b>", "<a></ab>", "<a/><b/>", "<a/>text", "</a>", "<a", "<a><!-- </a>"],
  ...["<a b/>", "<a b=c/>", "<a b='1' b='2'/>", "<a b='<'/>", "<a b='&'/>"],
  ...["<a>&</a>", "<a>&nbsp;</a>", "<a>&#0;</a>", "<a>&#xD800;</a>", "<a>&#x110000;</a>", "<a>\v</a>"],
])("finds nothing in what the browser refuses: %j", (xml) => {
  // Proves first that the browser refuses the text too, or the case would test nothing.
  expect(inBrowser(xml).querySelector("parsererror")).not.toBeNull();
  expect(outline(parseXml(xml))).toEqual(["malformed", [], "", []]);
});

// Limits of this reader alone, so the browser isn't asked.
test.each([
  ["a document type", '<!DOCTYPE a [<!ENTITY b "c">]><a>&b;</a>'],
  ["nesting without end", "<a>".repeat(50_000) + "</a>".repeat(50_000)],
])("refuses %s", (_, xml) => {
  expect(parseXml(xml).localName).toBe("malformed");
});
