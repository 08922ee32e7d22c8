import * as z from "zod";
import { endpoints } from "./endpoints";
import { getAccessToken } from "./session";

const summarySchema = z.looseObject({
  authState: z.enum(["authenticated", "unauthenticated"]),
  /** The team's model, or null when the account has none. */
  aiEndpoint: z.looseObject({ label: z.string(), needsKey: z.boolean().optional() }).nullable().default(null),
});
export type AccountSummary = z.infer<typeof summarySchema>;

const CACHE_MS = 60_000;
const TIMEOUT_MS = 8_000;
let cached: { token: string; until: number; summary: Promise<AccountSummary> } | undefined;

/** The web service's summary of the signed-in account; rejects when the service can't be reached. */
export async function accountSummary({ forceRefresh = false } = {}): Promise<AccountSummary> {
  const token = await getAccessToken();
  if (!token) return { authState: "unauthenticated", aiEndpoint: null };
  if (forceRefresh || cached?.token !== token || cached.until < Date.now()) {
    const summary = askSummary(token);
    cached = { token, until: Date.now() + CACHE_MS, summary };
    summary.catch(() => {
      if (cached?.summary === summary) cached = undefined;
    });
  }
  return cached!.summary;
}

/** Null when the account has no team model; undefined when nobody is signed in or the service can't be asked. */
export async function accountTeamLabel(): Promise<string | null | undefined> {
  const summary = await signedInSummary();
  return summary && (summary.aiEndpoint?.label ?? null);
}

export async function accountTeamNeedsKey(): Promise<boolean> {
  return (await signedInSummary())?.aiEndpoint?.needsKey === true;
}

async function signedInSummary(): Promise<AccountSummary | undefined> {
  const summary = await accountSummary().catch(() => undefined);
  return summary?.authState === "authenticated" ? summary : undefined;
}

async function askSummary(token: string): Promise<AccountSummary> {
  const response = await fetch(endpoints.accountSummary, {
    headers: { Authorization: `Bearer ${token}` },
    signal: AbortSignal.timeout(TIMEOUT_MS),
  });
  if (response.status === 401) return { authState: "unauthenticated", aiEndpoint: null };
  if (!response.ok)
    throw new Error(`The account can't be read at the moment (${response.status}). Try again.`);
  return summarySchema.parse(await response.json());
}
