/*
 * Turns a notes part into plain text: the first placeholder of type "body" supplies the
 * paragraphs, and each paragraph joins the text of its runs.
 */
import { xmlChild, xmlChildren, xmlLocalName } from "../geometry/ooxmlXml";
import type { XmlElement } from "../geometry/xmlTree";
import type { PackagePart } from "./packageReader";
import { placeholderShapes } from "./placeholders";

/** The speaker notes of a notes part, one line for each paragraph. */
export function readNotes(notes: PackagePart | undefined): string {
  const shape = placeholderShapes(notes).find(([, { type }]) => type === "body")?.[0];
  const paragraphs = xmlChildren(xmlChild(shape, "txBody"), "p");
  return paragraphs.map(paragraphText).join("\n").trim();
}

/**
 * A br gives a line break; children without a t element, such as pPr, add nothing.
 */
function paragraphText(paragraph: XmlElement): string {
  return xmlChildren(paragraph)
    .map((run) => (xmlLocalName(run) === "br" ? "\n" : (xmlChild(run, "t")?.textContent ?? "")))
    .join("");
}
