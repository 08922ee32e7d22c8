// The web service's library of components and layouts. This file fetches them, `templatePopover` lists them and
// `insertTemplate` adds one to the deck. Requests travel as extension messages, which add the user's token.
import { fieldsOf, isRecord } from "../../base/fieldsOf";
import { sendToExtensionWorker } from "../../platform/extension/extensionRuntime";

export type TemplateTab = "mine" | "team" | "gallery";
type TemplateCategory = "component" | "layout";

export interface TemplateSummary {
  id: string;
  name: string;
  visibility: "private" | "team" | "public";
  previewUrl: string | null;
  updatedAt: unknown;
  /** The component or the page as the service keeps it, not yet parsed; absent for a template without content. */
  model?: unknown;
}

export class TemplateLibraryError extends Error {
  /** `status` is the HTTP status, or 0 when there is none. */
  constructor(
    message: string,
    readonly status: number,
  ) {
    super(message);
  }
}

const TEMPLATES_PATH = "/api/templates";

export const listComponents = (tab: TemplateTab) => listTemplates("component", tab);
export const listLayouts = (tab: TemplateTab) => listTemplates("layout", tab);
export const getComponent = (id: string) => getTemplate("component", id);
export const getLayout = (id: string) => getTemplate("layout", id);

/** Returns the data of the reply. If the message channel itself fails, the error isn't a `TemplateLibraryError`. */
export async function templateRequest(method: string, path: string, body?: unknown): Promise<unknown> {
  const answer = await sendToExtensionWorker(
    { type: "QD_TEMPLATES_FETCH", method, path, body },
    { timeoutMessage: "Plovinta timed out talking to the extension worker." },
  );
  const { ok, data, error, status } = fieldsOf(answer);
  if (ok === true) return data;
  const message = typeof error === "string" && error ? error : `Templates request failed (${status ?? "?"}).`;
  throw new TemplateLibraryError(message, typeof status === "number" ? status : 0);
}

async function listTemplates(category: TemplateCategory, tab: TemplateTab): Promise<TemplateSummary[]> {
  const query = new URLSearchParams({ tab, category });
  const { templates } = fieldsOf(await templateRequest("GET", `${TEMPLATES_PATH}?${query}`));
  return Array.isArray(templates) ? templates.map((template) => summaryOf(template, category)) : [];
}

async function getTemplate(category: TemplateCategory, id: string): Promise<TemplateSummary> {
  const { template } = fieldsOf(await templateRequest("GET", `${TEMPLATES_PATH}/${encodeURIComponent(id)}`));
  if (!isRecord(template)) throw new TemplateLibraryError(`Malformed ${category} response.`, 0);
  return summaryOf(template, category);
}

function summaryOf(template: unknown, category: TemplateCategory): TemplateSummary {
  const { id, name, visibility, previewUrl, updatedAt, model } = fieldsOf(template);
  return {
    id: String(id ?? ""),
    name: String(name ?? ""),
    visibility: visibility === "team" || visibility === "public" ? visibility : "private",
    previewUrl: typeof previewUrl === "string" && previewUrl ? previewUrl : null,
    updatedAt,
    model: fieldsOf(fieldsOf(model).spec)[category],
  };
}
