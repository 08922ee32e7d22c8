// Finds the value at a path of a chart document, and its type.
import { isRecord } from "../../base/fieldsOf";
import type { ModelPath } from "../../chartView/chartViewState";
import type { ChartModel } from "../../kernel/model/chartModel";
import { chartModelSchema, type ModelPropertySchema, type ModelTypeSchema } from "./modelSchema";

export type PathKey = ModelPath[number];

/** A value in the document. The context of every drawn part is one. */
export interface TypedNode {
  readonly path: ModelPath;
  readonly type: string;
  readonly value: unknown;
  readonly parentType?: string;
  /** The last key of the path. */
  readonly property?: PathKey;
  readonly depth: number;
}

/** Follows own keys only: series ids come from files and agents, and may be "constructor". */
export function valueAtPath(root: unknown, path: ModelPath): unknown {
  let value = root;
  for (const key of path) {
    if (typeof value !== "object" || value === null || !Object.hasOwn(value, key)) return undefined;
    value = Reflect.get(value, key);
  }
  return value;
}

/** The number 2 and the text "2" are different keys. */
export function pathStartsWith(path: ModelPath, prefix: ModelPath): boolean {
  return prefix.length <= path.length && prefix.every((key, i) => key === path[i]);
}

/** The path of another property of the same record. */
export function siblingPath(path: ModelPath, ...keys: PathKey[]): ModelPath {
  return [...path.slice(0, -1), ...keys];
}

/** A path into missing data is typed too. */
export function contextForPath(model: ChartModel, path: ModelPath): TypedNode {
  return descend({ path: [], type: "ChartModel", value: model, depth: 0 }, path);
}

/** The node that these keys lead to from another one. */
export function descend(from: TypedNode, keys: ModelPath): TypedNode {
  const start = { ...from, type: resolveVariantType(from.type, from.value) };
  return keys.reduce((parent: TypedNode, key) => {
    const value = valueAtPath(parent.value, [key]);
    const type = resolveVariantType(childTypeOf(parent, key, value), value);
    const path = [...parent.path, key];
    return { path, type, value, parentType: parent.type, property: key, depth: path.length };
  }, start);
}

export function typeSchema(type: string): ModelTypeSchema | undefined {
  return ownEntry(chartModelSchema, type);
}

export function propertySchema(
  type: string | undefined,
  key: PathKey | undefined,
): ModelPropertySchema | undefined {
  return ownEntry(typeSchema(type ?? "")?.properties, key);
}

/** The variant of a union that the value is; any other type as it is. */
export function resolveVariantType(type: string, value: unknown): string {
  const { discriminator, variants } = typeSchema(type) ?? {};
  const tag = discriminator && valueAtPath(value, [discriminator]);
  return ownEntry(variants, tag) ?? type;
}

export function arrayElementType(type: string): string | undefined {
  return type.endsWith("[]") ? type.slice(0, -2) : undefined;
}

/** T of "record<string,T>". */
export function recordValueType(type: string): string | undefined {
  return /^record<[^,]*,(.*)>$/.exec(type)?.[1].trim();
}

const PRIMITIVE_DEFAULTS = { string: "", number: 0, boolean: false, date: "" };

export function isPrimitiveType(type: string): boolean {
  return Object.hasOwn(PRIMITIVE_DEFAULTS, type);
}

/** A new value on every call. */
export function defaultValueFor(type: string): unknown {
  if (arrayElementType(type) !== undefined) return [];
  return ownEntry(PRIMITIVE_DEFAULTS, type) ?? typeSchema(type)?.createDefault?.() ?? {};
}

function childTypeOf(parent: TypedNode, key: PathKey, value: unknown): string {
  const found = runtimeTypeOf(value);
  if (typeof key === "string") {
    return recordValueType(parent.type) ?? propertySchema(parent.type, key)?.type ?? found;
  }
  return (
    arrayElementType(parent.type) ??
    (Array.isArray(parent.value) ? (arrayElementType(found) ?? found) : found)
  );
}

function runtimeTypeOf(value: unknown): string {
  if (value === undefined || value === null) return "any";
  if (Array.isArray(value)) return "any[]";
  return isRecord(value) && typeof value.type === "string" ? value.type : typeof value;
}

function ownEntry<Value>(
  record: Readonly<Record<string, Value>> | undefined,
  key: unknown,
): Value | undefined {
  return record && typeof key === "string" && Object.hasOwn(record, key) ? record[key] : undefined;
}
