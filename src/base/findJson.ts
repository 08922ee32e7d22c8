import { parseJson } from "./parseJson";

/** The first JSON object or list in a text, such as an agent's reply, that `isWanted` accepts. */
export function findJson(text: string, isWanted: (value: unknown) => boolean = () => true): unknown {
  for (const { index: start } of text.matchAll(/[{[]/g)) {
    const end = findClosingBracket(text, start);
    const value = end < 0 ? undefined : parseJson(text.slice(start, end + 1));
    if (value !== undefined && isWanted(value)) return value;
  }
  return undefined;
}

/** Returns -1 when the text ends first. Brackets in strings don't count; their kinds aren't matched. */
function findClosingBracket(text: string, start: number): number {
  let depth = 0;
  let isInString = false;
  for (let i = start; i < text.length; i++) {
    const character = text[i];
    if (character === '"') isInString = !isInString;
    else if (isInString) i += character === "\\" ? 1 : 0;
    else if (character === "{" || character === "[") depth++;
    else if ((character === "}" || character === "]") && --depth === 0) return i;
  }
  return -1;
}
