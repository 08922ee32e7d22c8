/** The drawing without anything that could run or embed a page. Undefined when it can't be read. */
export function inertSvg(svg: string): string | undefined {
  const parsed = new DOMParser().parseFromString(svg, "image/svg+xml");
  if (parsed.querySelector("parsererror")) return undefined;
  for (const element of parsed.querySelectorAll("script, foreignObject")) element.remove();
  for (const element of parsed.querySelectorAll("*")) {
    for (const attribute of [...element.attributes]) {
      const runs =
        /^on/i.test(attribute.localName) || /^javascript:/i.test(attribute.value.replace(/\s/g, ""));
      if (runs) element.removeAttributeNode(attribute);
    }
  }
  return new XMLSerializer().serializeToString(parsed.documentElement);
}
