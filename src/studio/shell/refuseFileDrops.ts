/** The browser would show a dropped file in place of the page. Drop zones call `preventDefault` first. */
export function refuseFileDrops(root: HTMLElement, signal: AbortSignal): void {
  const refuse = (event: DragEvent) => {
    if (event.defaultPrevented || !event.dataTransfer?.types.includes("Files")) return;
    event.preventDefault();
    event.dataTransfer.dropEffect = "none";
  };
  for (const type of ["dragenter", "dragover", "drop"] as const)
    root.addEventListener(type, refuse, { signal });
}
