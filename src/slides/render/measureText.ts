/**
 * Lays a copy of a text body out apart from the page, as high as its text needs. `read` gets the height for a width.
 */
export function measureText<T>(node: HTMLElement, read: (heightAt: (width: number) => number) => T): T {
  // The slide's class brings the rules that texts are drawn by.
  const host = document.createElement("div");
  host.className = "pvr-slide";
  host.style.cssText =
    "position:fixed;left:-100000px;top:0;height:auto;overflow:visible;visibility:hidden;pointer-events:none";
  const copy = node.cloneNode(true) as HTMLElement;
  copy.style.cssText += ";position:static;width:100%;height:auto;min-height:0;overflow:visible";
  host.append(copy);
  document.body.append(host);
  try {
    return read((width) => {
      host.style.width = `${width}px`;
      return copy.getBoundingClientRect().height;
    });
  } finally {
    host.remove();
  }
}
