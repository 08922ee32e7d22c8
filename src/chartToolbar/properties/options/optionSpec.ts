import { plainCopy } from "../../../base/plainCopy";
import type { ModelPath } from "../../../chartView/chartViewState";
import type { ChartModel } from "../../../kernel/model/chartModel";
import type { OptionChoice } from "../../colors/colorOptions";
import type { ShortcutTarget } from "../../shortcuts/records";
import type { PathKey } from "../modelTyping";

/**
 * The choices of one property. The value of a choice may be a function of the `OptionContext`; an undefined one
 * removes the property.
 */
export interface PropertyOptionSpec {
  readonly label?: string;
  /** A switch: the first choice is on, the second off. */
  readonly control?: "toggle";
  readonly options: readonly OptionChoice[] | ((context: OptionContext) => readonly OptionChoice[]);
  /** Values with the same text are the same choice. */
  readonly serialize?: (value: unknown, context: OptionContext) => string;
  /** How a stored text reads that none of the choices has. */
  readonly describe?: (value: string) => string;
  /** The value's own fields follow below the list. */
  readonly renderChildren?: boolean;
  readonly shortcutTarget?: ShortcutTarget;
}

export interface OptionContext {
  readonly path: ModelPath;
  readonly parentType?: string;
  readonly property?: PathKey;
  readonly root: ChartModel;
  getValue(path: ModelPath): unknown;
}

export function optionChoices(
  { options }: PropertyOptionSpec,
  context: OptionContext,
): readonly OptionChoice[] {
  return typeof options === "function" ? options(context) : options;
}

/** A copy, which the caller may change. */
export function optionValue({ value }: OptionChoice, context: OptionContext): unknown {
  return plainCopy(typeof value === "function" ? value(context) : value);
}

function serializeOptionValue(spec: PropertyOptionSpec, value: unknown, context: OptionContext): string {
  return spec.serialize ? spec.serialize(value, context) : stableStringify(value);
}

/** The index of the first choice that matches the value; -1 when none does. */
export function currentChoiceIndex(
  spec: PropertyOptionSpec,
  choices: readonly OptionChoice[],
  value: unknown,
  context: OptionContext,
): number {
  const key = serializeOptionValue(spec, value, context);
  return choices.findIndex(
    (choice) => serializeOptionValue(spec, optionValue(choice, context), context) === key,
  );
}

/** Like JSON, with keys in order and a text of its own for no value. */
export function stableStringify(value: unknown): string {
  if (value === undefined) return "undefined";
  if (typeof value !== "object" || value === null) return JSON.stringify(value);
  if (Array.isArray(value)) return `[${value.map(stableStringify).join(",")}]`;
  const entries = Object.entries(value).sort(([a], [b]) => (a < b ? -1 : 1));
  return `{${entries.map(([key, field]) => `${JSON.stringify(key)}:${stableStringify(field)}`).join(",")}}`;
}

/** Choices from pairs of label and value. */
export function choicesOf(...pairs: readonly (readonly [label: string, value: unknown])[]): OptionChoice[] {
  return pairs.map(([label, value]) => ({ label, value }));
}
