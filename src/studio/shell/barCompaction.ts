/** Least room between the groups of the top bar. */
const GAP_PX = 12;

/** Gives the bar fewer and shorter parts, in two steps, while its groups would run into each other. */
export function keepBarCompact(bar: HTMLElement, signal: AbortSignal): void {
  const compact = () => {
    bar.classList.remove("is-compact", "is-narrow");
    for (const step of ["is-compact", "is-narrow"]) {
      if (!groupsCollide(bar)) return;
      bar.classList.add(step);
    }
  };
  let frame = 0;
  // Not within the observer's callback: compacting resizes what is observed.
  const observer = new ResizeObserver(() => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(compact);
  });
  observer.observe(bar);
  for (const part of bar.querySelectorAll(":scope > * > *")) observer.observe(part);
  signal.addEventListener("abort", () => observer.disconnect());
}

function groupsCollide(bar: HTMLElement): boolean {
  const spans = [...bar.children].map(spanOf).filter((span) => span !== undefined);
  return spans.some((span, i) => i > 0 && spans[i - 1]!.right + GAP_PX > span.left);
}

/** Groups share the bar's width equally; only what they hold can be in the way. */
function spanOf(group: Element): { left: number; right: number } | undefined {
  const boxes = [...group.children]
    .map((child) => child.getBoundingClientRect())
    .filter(({ width }) => width > 0);
  if (boxes.length === 0) return undefined;
  return {
    left: Math.min(...boxes.map(({ left }) => left)),
    right: Math.max(...boxes.map(({ right }) => right)),
  };
}
