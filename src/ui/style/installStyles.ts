/** Adds a style element unless one with this id exists. Modules call `injectStyle`. */
export function installStyles(doc: Document, id: string, css: string, place: "first" | "last" = "last") {
  if (doc.getElementById(id)) return;
  const sheet = doc.createElement("style");
  sheet.id = id;
  sheet.textContent = css;
  const parent = doc.head ?? doc.documentElement;
  if (place === "first") parent.prepend(sheet);
  else parent.append(sheet);
}
