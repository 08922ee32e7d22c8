/** Adds a style element once; its id is the only record that it is there. Modules call `injectStyle`. */
export function installStyles(doc: Document, id: string, css: string, place: "first" | "last" = "last") {
  if (doc.getElementById(id)) return;
  const sheet = doc.createElement("style");
  sheet.id = id;
  sheet.textContent = css;
  const parent = doc.head ?? doc.documentElement;
  if (place === "first") parent.prepend(sheet);
  else parent.append(sheet);
}
