// Parses the relay's replies. They aren't trusted, as any local program can listen on its ports.

import * as z from "zod";
import {
  type PollReply,
  PROVIDER_IDS,
  RELAY_APP_ID,
  RELAY_PROTOCOL_VERSION,
  type RelayStatus,
} from "../../agent/protocol";
import type { ActionResult } from "../../agent/tools/toolTypes";
import { fieldsOf, isRecord } from "../../base/fieldsOf";
import type { RelayReply } from "./relayRequest";

const optionalText = z.string().optional();

const providerSchema = z.object({
  id: z.enum(PROVIDER_IDS),
  label: z.string(),
  installed: z.boolean(),
  loggedIn: z.boolean().nullable().default(null),
  installCommand: z.string().default(""),
  docsUrl: z.string().default(""),
  path: optionalText,
  version: optionalText,
  gateway: z.object({ label: z.string() }).optional(),
  remote: z.boolean().optional(),
  models: z
    .array(
      z.object({
        id: z.string(),
        label: z.string(),
        group: optionalText,
        suffix: optionalText,
        setupUrl: optionalText,
      }),
    )
    .optional(),
  note: optionalText,
  setupUrl: optionalText,
});

/** Only `app` is required, so that a relay of another version is still found. */
const statusSchema = z.object({
  app: z.literal(RELAY_APP_ID),
  protocol: z.number().catch(RELAY_PROTOCOL_VERSION),
  version: z.string().catch(""),
  providers: z
    .array(z.unknown())
    .catch([])
    .transform((rows) => rows.flatMap((row) => providerSchema.safeParse(row).data ?? [])),
  defaultProvider: z.enum(PROVIDER_IDS).nullable().catch(null),
  features: z.array(z.string()).catch([]),
});

/** Null when the reply isn't a relay's status. */
export function parseRelayStatus({ status, json }: RelayReply): RelayStatus | null {
  return (status === 200 && statusSchema.safeParse(json).data) || null;
}

/** A text field of the reply's body, such as its "error". */
export function replyText({ json }: RelayReply, field: string): string | null {
  const value = fieldsOf(json)[field];
  return typeof value === "string" ? value : null;
}

export function isPollReply(json: unknown): json is PollReply {
  return isRecord(json) && Array.isArray(json.events) && typeof json.next === "number";
}

export function isActionResult(json: unknown): json is ActionResult {
  return isRecord(json) && "ok" in json;
}
