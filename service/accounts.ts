import { createHash, createHmac, randomBytes, randomUUID, timingSafeEqual } from "node:crypto";
import { userInfo } from "node:os";
import { join } from "node:path";
import { z } from "zod";
import { parseJson } from "../src/base/parseJson";
import { readWhole, setAside, writeWhole } from "./files";

/** The content of an access token. */
export interface Claims {
  sub: string;
  email: string;
  role: "authenticated";
  /** Seconds since the epoch. */
  exp: number;
}

export interface Account {
  id: string;
  email: string;
}

export interface IssuedSession {
  accessToken: string;
  refreshToken: string;
  email: string;
  /** Milliseconds since the epoch. */
  expiresAt: number;
}

const ACCESS_SECONDS = 60 * 60;
const REFRESH_DAYS = 90;
const DAY_MS = 24 * 60 * 60 * 1000;

const registerSchema = z.object({
  /** Signs this machine's access tokens. */
  signingKey: z.string().min(32),
  /** Names the database to its clients, as a hosted project's public key does. */
  publicKey: z.string().min(16),
  local: z.object({ id: z.string(), email: z.string() }),
  /** Refresh tokens by their SHA-256; the tokens themselves are kept by their bearers alone. */
  refresh: z.record(z.string(), z.object({ id: z.string(), email: z.string(), usedAt: z.number() })),
});
type Register = z.infer<typeof registerSchema>;

export interface Accounts {
  /** The account of this machine's user. */
  readonly local: Account;
  readonly publicKey: string;
  startSession(account: Account): Promise<IssuedSession>;
  /** Null when the refresh token is unknown or hasn't been used for three months. */
  renewSession(refreshToken: string): Promise<{ accessToken: string; expiresAt: number } | null>;
  endSession(refreshToken: string): Promise<void>;
  /** Null for a token that this machine didn't sign or that has expired. */
  readToken(accessToken: string): Claims | null;
}

export async function openAccounts(folder: string, now: () => number = Date.now): Promise<Accounts> {
  const path = join(folder, "accounts.json");
  const register = await readRegister(path);
  let saving = Promise.resolve();
  const save = () => {
    saving = saving.catch(() => undefined).then(() => writeWhole(path, JSON.stringify(register)));
    return saving;
  };
  // All documents are filed under the user's id, so it is also kept apart from the keys, which can be made anew.
  const idPath = join(folder, "local-user");
  const keptId = z.uuid().safeParse((await readWhole(idPath))?.toString("utf8")).data;
  if (!register.local.id) {
    register.local = { id: keptId ?? randomUUID(), email: `${userName()}@localhost` };
    await save();
  }
  if (keptId !== register.local.id) await writeWhole(idPath, register.local.id);

  function accessToken(account: Account) {
    const expires = Math.floor(now() / 1000) + ACCESS_SECONDS;
    const claims: Claims = { sub: account.id, email: account.email, role: "authenticated", exp: expires };
    return { accessToken: signToken(claims, register.signingKey), expiresAt: expires * 1000 };
  }

  return {
    local: register.local,
    publicKey: register.publicKey,
    async startSession(account) {
      const refreshToken = randomBytes(32).toString("base64url");
      for (const [digest, { usedAt }] of Object.entries(register.refresh))
        if (now() - usedAt > REFRESH_DAYS * DAY_MS) delete register.refresh[digest];
      register.refresh[sha256(refreshToken)] = { ...account, usedAt: now() };
      await save();
      return { ...accessToken(account), refreshToken, email: account.email };
    },
    async renewSession(refreshToken) {
      const known = register.refresh[sha256(refreshToken)];
      if (!known || now() - known.usedAt > REFRESH_DAYS * DAY_MS) return null;
      if (now() - known.usedAt > DAY_MS) {
        known.usedAt = now();
        await save();
      }
      return accessToken(known);
    },
    async endSession(refreshToken) {
      const digest = sha256(refreshToken);
      if (!register.refresh[digest]) return;
      delete register.refresh[digest];
      await save();
    },
    readToken: (token) => readToken(token, register.signingKey, now()),
  };
}

async function readRegister(path: string): Promise<Register> {
  // One that can't be read is as good as damaged.
  const stored = await readWhole(path).catch(() => Buffer.alloc(0));
  const register = stored && registerSchema.safeParse(parseJson(stored.toString("utf8"))).data;
  if (register) return register;
  if (stored) setAside(path);
  return {
    signingKey: randomBytes(32).toString("base64url"),
    publicKey: `local_${randomBytes(16).toString("base64url")}`,
    local: { id: "", email: "" },
    refresh: {},
  };
}

function userName(): string {
  try {
    return userInfo().username || "me";
  } catch {
    return "me"; // a user without an entry in the system's user list
  }
}

function sha256(text: string): string {
  return createHash("sha256").update(text).digest("hex");
}

const base64url = (value: unknown) => Buffer.from(JSON.stringify(value)).toString("base64url");

function signToken(claims: Claims, key: string): string {
  const content = `${base64url({ alg: "HS256", typ: "JWT" })}.${base64url(claims)}`;
  return `${content}.${createHmac("sha256", key).update(content).digest("base64url")}`;
}

function readToken(token: string, key: string, now: number): Claims | null {
  const [header, payload, signature] = token.split(".");
  if (!header || !payload || !signature) return null;
  const expected = createHmac("sha256", key).update(`${header}.${payload}`).digest();
  const given = Buffer.from(signature, "base64url");
  if (given.length !== expected.length || !timingSafeEqual(given, expected)) return null;
  const claims: Claims = JSON.parse(Buffer.from(payload, "base64url").toString("utf8"));
  return claims.exp * 1000 > now ? claims : null;
}
