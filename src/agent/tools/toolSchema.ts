// Builders of tool descriptors. Schemas are documentation for the agent: each executor checks its own input.

import { CHART_INPUT_SCHEMA, type JsonSchema } from "../../chartInput/chartInputSchema";
import type { ToolName } from "./toolLabels";
import type { ToolDescriptor } from "./toolTypes";

/**
 * Maps each argument's name to its schema, as `inputSchema.properties` holds them.
 */
type Properties = Readonly<Record<string, JsonSchema>>;

export const STRING: JsonSchema = { type: "string" };
export const NUMBER: JsonSchema = { type: "number" };
export const BOOLEAN: JsonSchema = { type: "boolean" };
export const OBJECT: JsonSchema = { type: "object" };
/**
 * Works above the definition of `listOf` because function declarations are hoisted; `STRING` is a
 * constant and has to come first.
 */
export const STRINGS = listOf(STRING);

/**
 * The slide's limits stand only in the description. The schema sets no minimum or maximum, so a
 * frame outside them still matches it.
 */
export const frameSchema: JsonSchema = {
  type: "object",
  description: "Position and size in points on the 960x540 slide. Content area is x 48-912, y 26-518.",
  properties: { x: NUMBER, y: NUMBER, w: NUMBER, h: NUMBER },
  required: ["x", "y", "w", "h"],
};

/** Without the schema's required list: each tool states its own. */
export const CHART_PROPERTIES: Properties = CHART_INPUT_SCHEMA.properties;

/**
 * Taking a `ToolName` means that a tool needs an entry in `LABELS` before it can be described.
 * Several sentences are joined with blanks into one description.
 */
export function tool(
  name: ToolName,
  sentences: string | string[],
  properties: Properties = {},
  required: string[] = [],
): ToolDescriptor {
  // Spreading `false` adds nothing, so without required arguments the key is absent rather than an
  // empty list.
  return {
    name,
    description: [sentences].flat().join(" "),
    inputSchema: { type: "object", properties, ...(required.length > 0 && { required }) },
  };
}

export function text(description: string): JsonSchema {
  return { type: "string", description };
}

export function oneOf(...values: string[]): JsonSchema {
  return { type: "string", enum: values };
}

export function listOf(items: JsonSchema): JsonSchema {
  return { type: "array", items };
}
