/*
 * Builds the routes by which a page renews or ends its session, learns how to reach the database
 * and keeps its theme colours. The session routes take a refresh token from the body and leave the
 * rest to `accounts`; those for personal data get the account's claims from `caller`. Several
 * others have fixed answers: empty lists, zero counts or a 503.
 */
import { join } from "node:path";
import { z } from "zod";
import type { Accounts, Claims } from "./accounts";
import { lastSetAside, readWhole, writeWhole } from "./files";
import { type Call, Refusal, type Route } from "./http";

const FEATURE_FLAGS = { studio: true, customCharts: true, slideLibrary: true };

/** The routes of the account that is signed in. */
export function accountRoutes(
  accounts: Accounts,
  folder: string,
  address: () => string,
  caller: (call: Call) => Claims,
  teamModelLabel: string | undefined,
): Route[] {
  const aiEndpoint = teamModelLabel ? { label: teamModelLabel } : null;
  const refreshSchema = z.object({ refreshToken: z.string() });
  const colorsSchema = z.object({ themeColors: z.record(z.string(), z.unknown()) });
  // Named by `claims.sub`, so an account reads and writes its own file, and no id is taken from
  // the request's path or body.
  const colorsFile = (claims: Claims) => join(folder, "preferences", `${claims.sub}.json`);

  return [
    [
      "POST",
      /^\/api\/auth\/session$/,
      async (call) => {
        const asked = refreshSchema.safeParse(await call.json());
        // A body of the wrong shape and a refresh token that `renewSession` turns down end in the
        // same 401.
        const session = asked.success ? await accounts.renewSession(asked.data.refreshToken) : null;
        if (!session) throw new Refusal(401, "This session has ended. Sign in again.");
        // `accounts` counts in milliseconds, the client gets seconds: 1700003600000 goes out as
        // 1700003600. The refresh token stays valid as it is, so no new one is sent.
        return { body: { accessToken: session.accessToken, expiresAt: session.expiresAt / 1000 } };
      },
    ],
    [
      "DELETE",
      /^\/api\/auth\/session$/,
      async (call) => {
        const asked = refreshSchema.safeParse(await call.json());
        // An unknown token or a body of the wrong shape gets the 204 as well, so ending a session
        // twice has the same answer.
        if (asked.success) await accounts.endSession(asked.data.refreshToken);
        return { status: 204 };
      },
    ],
    ["GET", /^\/api\/feature-flags$/, () => ({ body: { flags: FEATURE_FLAGS } })],
    [
      "GET",
      /^\/api\/runtime-config$/,
      async () => ({
        body: {
          supabaseUrl: address(),
          supabasePublicKey: accounts.publicKey,
          damagedDatabase: await lastSetAside(join(folder, "database")),
        },
      }),
    ],
    [
      "GET",
      /^\/api\/account\/summary$/,
      (call) => ({
        body: { authState: "authenticated", email: caller(call).email, plan: "local", aiEndpoint },
      }),
    ],
    [
      "PUT",
      /^\/api\/preferences\/theme-colors$/,
      async (call) => {
        const claims = caller(call);
        const colors = colorsSchema.safeParse(await call.json());
        if (!colors.success) throw new Refusal(400, "Theme colours are missing.");
        // The whole checked object is stored, `themeColors` key included, because the GET route
        // sends the file's content as its body.
        await writeWhole(colorsFile(claims), JSON.stringify(colors.data));
        return { status: 204 };
      },
    ],
    [
      "GET",
      /^\/api\/preferences\/theme-colors$/,
      async (call) => {
        const stored = await readWhole(colorsFile(caller(call)));
        return { body: stored ? JSON.parse(stored.toString("utf8")) : { themeColors: null } };
      },
    ],
    // Usage events have no reader on this machine, so none are kept.
    ["POST", /^\/api\/events$/, async (call) => ({ status: (await call.json()) ? 204 : 400 })],
    ["GET", /^\/api\/referrals\/summary$/, (call) => ({ body: caller(call) && { invited: 0, joined: 0 } })],
    ["GET", /^\/api\/library\/slides$/, (call) => ({ body: caller(call) && { slides: [] } })],
    ["GET", /^\/api\/templates$/, (call) => ({ body: caller(call) && { templates: [] } })],
    [
      "POST",
      /^\/api\/judge$/,
      (call) => {
        caller(call);
        throw new Refusal(503, "judge_unavailable");
      },
    ],
  ];
}
