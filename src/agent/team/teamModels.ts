import { fieldsOf } from "../../base/fieldsOf";
import type { ModelChoice } from "../protocol";

/** The note of a team model whose user has no personal key yet. */
export const ADD_KEY_NOTE = "Add your key";

/** The address of the model list, beside the messages endpoint. */
export function teamModelsUrl(messagesUrl: string): string {
  return messagesUrl.replace(/messages$/, "models");
}

/** The model menu from the service's reply {models, connections}; empty when it lists no model. */
export function teamModelChoices(reply: unknown, keyUrl?: string): ModelChoice[] {
  const { models, connections } = fieldsOf(reply);
  const modelEntries = recordsOf(models).flatMap(({ id, name, family }): ModelChoice[] =>
    isFilled(id)
      ? [{ id, label: isFilled(name) ? name : id, ...(isFilled(family) && { group: family }) }]
      : [],
  );
  const keyEntries = recordsOf(connections).flatMap(({ id, label, needsKey }): ModelChoice[] =>
    needsKey === true && typeof id === "string" && typeof label === "string"
      ? [{ id: `needs-key:${id}`, label: ADD_KEY_NOTE, group: label, ...(keyUrl && { setupUrl: keyUrl }) }]
      : [],
  );
  return modelEntries.length > 0 ? [{ id: "", label: "Default" }, ...modelEntries, ...keyEntries] : [];
}

function recordsOf(list: unknown): Record<string, unknown>[] {
  return Array.isArray(list) ? list.map(fieldsOf) : [];
}

function isFilled(value: unknown): value is string {
  return typeof value === "string" && value !== "";
}
