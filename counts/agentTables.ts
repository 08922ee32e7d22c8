// Tables whose rows or columns an agent changes: do their cells keep the looks that belong to them?
import { samePlain } from "../src/base/plainCopy";
import { elementsOfKind } from "../src/deck/model/slideReads";
import { studioToolsOn } from "../src/testing/studioTools";
import { COLUMN_CHANGES, ROW_CHANGES } from "./agentTables/changes";
import { inventedLooks, tableOf } from "./agentTables/looks";
import type { Judge } from "./support/finding";

export const CASES = 3000;

const CHANGES = Object.entries({ ...ROW_CHANGES, ...COLUMN_CHANGES });

export const judge: Judge = async (random, index) => {
  const [name, change] = CHANGES[index % CHANGES.length];
  const looks = inventedLooks(random);
  const { rows, columns } = looks;
  const before = { rows: rows.map(known), columns: columns.map(known) };
  const after =
    name in ROW_CHANGES
      ? { ...before, rows: change(before.rows, random) }
      : { ...before, columns: change(before.columns, random) };

  const tools = studioToolsOn({ elements: [tableOf(before, looks)] });
  const meant = tableOf(after, looks);
  const op = { op: "updateElement", slideId: "s", elementId: meant.id, patch: { rows: meant.rows } };
  await tools.call("apply_ops", { ops: [op] });
  const [{ cells = {} }] = elementsOfKind(tools.elements(), "table");
  const wrong = Object.entries(meant.cells ?? {}).flatMap(([place, look]) => {
    const found = cells[place] ?? {};
    return samePlain(found, look)
      ? []
      : `${place} is ${JSON.stringify(found)} in place of ${JSON.stringify(look)}`;
  });
  const about = `${looks.kinds.join(", ")}; ${name}: ${meant.rows.map(([first]) => first).join(", ")}; ${meant.rows[0].join(", ")}`;
  return [name, ...looks.kinds].map((kind) => ({ kind, about, wrong: wrong.slice(0, 4).join("\n") }));
};

const known = (name: string) => ({ name, was: name });
