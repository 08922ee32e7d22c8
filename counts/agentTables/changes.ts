// What people ask an agent to do with a table's rows and columns.
import type { Random } from "../../gallery/sweep/random";

/** A row or column. `was` is the name by which its looks are known; a new one has none. */
export interface Line {
  name: string;
  was?: string;
}

/** The lines of the body and, if the wish is about columns, those after the names. */
type Change = (lines: Line[], random: Random) => Line[];

const added: Change = (lines, random) =>
  lines.toSpliced(random.whole(0, lines.length), 0, { name: "Newcomer" });
const removed: Change = (lines, random) => lines.toSpliced(random.whole(0, lines.length - 1), 1);
const renamed: Change = (lines, random) => {
  const { was } = random.pick(lines);
  return lines.map((line) => (line.was === was ? { name: `${was} (new)`, was } : line));
};

const translated = (lines: Line[]) => lines.map(({ was }) => ({ name: `${was} in German`, was }));

export const ROW_CHANGES: Record<string, Change> = {
  "a row added": added,
  "a row removed": removed,
  "a row renamed": renamed,
  "rows sorted": (lines, random) => lines.toSorted(() => random.whole(-1, 1)),
  "rows turned around": (lines) => lines.toReversed(),
  "two rows out, three in": (lines, random) =>
    [added, added, added].reduce(
      (now, change, i) => change(now, random).map((line) => (line.was ? line : { name: `${line.name}${i}` })),
      removed(removed(lines, random), random),
    ),
  "all names translated": translated,
  "all names translated, a row added below": (lines) => [...translated(lines), { name: "Newcomer" }],
};

export const COLUMN_CHANGES: Record<string, Change> = {
  "a column added": added,
  "a column removed": removed,
  "a column renamed": renamed,
  "the oldest year out, a new one in": ([, ...lines]) => [...lines, { name: "2027" }],
};
