// What a chart loses on its way through another type, and gets back when it returns.
import { isRecord } from "../../base/fieldsOf";
import { samePlain } from "../../base/plainCopy";
import { withChange } from "../../base/withChange";
import type { ChartSpec, LostLooks } from "../model/chartModel";

export const lostLooks = (without: ChartSpec, had: ChartSpec): Pick<LostLooks, "without" | "had"> => ({
  without: differing(without, had),
  had: differing(had, without),
});

/** What has been set meanwhile stays. */
export function withLost(spec: ChartSpec, lost: LostLooks): ChartSpec {
  const { annotations: present = [], version, type, data } = spec;
  const [without = [], had = []] = [lost.without.annotations, lost.had.annotations];
  const isIn = (list: readonly unknown[], item: unknown) => list.some((each) => samePlain(each, item));
  const annotations = [
    ...had.filter((each, i) => {
      // Those that didn't get lost on the way may have been changed or deleted since.
      const kept = had.length > without.length ? without.find((one) => samePlain(one, each)) : without[i];
      return !kept || isIn(present, kept);
    }),
    ...present.filter((each) => !isIn(without, each)),
  ];
  const same = { version, type, data };
  return {
    ...withChange(spec, { ...same, ...lost.without }, { ...same, ...lost.had }, { keepsOwn: true }),
    ...(annotations.length > 0 && { annotations }),
  };
}

/** The fields of a record that differ from another one. */
function differing<T extends object>(record: T, other: T): Partial<T>;
function differing(record: Fields, other: Fields): Fields {
  const fields = Object.entries(record).flatMap(([name, value]) => {
    const old = other[name];
    if (samePlain(value, old)) return [];
    return [[name, isRecord(value) && isRecord(old) ? differing(value, old) : value] as const];
  });
  return Object.fromEntries(fields);
}

type Fields = Record<string, unknown>;
