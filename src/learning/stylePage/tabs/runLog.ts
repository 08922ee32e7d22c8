import { element } from "../../../ui/element";

/** Within this distance of its end, the box follows new lines. */
const FOLLOW_PX = 40;

export interface RunLog {
  el: HTMLElement;
  /** Appends the new lines; only a log that was trimmed or replaced is drawn anew. */
  show(lines: readonly string[]): void;
}

export function createRunLog(): RunLog {
  const el = element("div", "pvs-sp-log");
  Object.assign(el, { role: "log", hidden: true });
  let shown: readonly string[] = [];
  return {
    el,
    show(lines) {
      const isContinued = shown.every((line, i) => line === lines[i]);
      if (isContinued && shown.length === lines.length) return;
      const isAtEnd = el.scrollHeight - el.scrollTop - el.clientHeight <= FOLLOW_PX;
      if (!isContinued) el.replaceChildren();
      el.hidden = lines.length === 0;
      el.append(...lines.slice(el.childElementCount).map(logRow));
      shown = [...lines];
      if (!isAtEnd) return;
      // The first lines are shown before the box is in the page, where it can't scroll.
      const scrollToEnd = () => el.scrollTo(0, el.scrollHeight);
      if (el.isConnected) scrollToEnd();
      else queueMicrotask(scrollToEnd);
    },
  };
}

function logRow(line: string): HTMLElement {
  const [, word, rest] = /^([a-z]+):\s+(.*)$/is.exec(line) ?? [];
  if (!word) return element("div", "", line);
  return element("div", word === "error" ? "is-error" : "", element("b", "", word), ` ${rest}`);
}
