/*
 * Signs in the machine's own account through a browser page and passes the new session on to the
 * application. An address from admit carries a ticket, which the /auth route uses up before it
 * starts a session. If return_to has no pair parameter, the session goes into a link that the user
 * clicks; otherwise it is kept under that code until the pairing route is asked for it. A session
 * can also be brought to the pairing route with a POST. Tickets and waiting sessions live in
 * memory, separately for each call of signInPages, so a restart voids them.
 */
import { randomBytes } from "node:crypto";
import type { Accounts, IssuedSession } from "./accounts";
import { Refusal, type Reply, type Route } from "./http";

/**
 * The minimum length matters to the /auth route as well: it turns an address that can't be parsed
 * into an empty code and counts on this pattern to refuse it.
 */
const PAIR_CODE = /^[A-Za-z0-9_-]{6,128}$/;
const PAIR_LIFE_MS = 5 * 60 * 1000;
const TICKET_LIFE_MS = 2 * 60 * 1000;

export interface SignInPages {
  routes: Route[];
  /** Makes an address of the sign-in page one that opens it, once and soon. It must stay off command lines. */
  admit(address: string): string;
}

/**
 * The sign-in page, which signs the machine's own account in without a password, and the sessions that it
 * hands to a waiting window under a pairing code.
 */
export function signInPages(accounts: Accounts): SignInPages {
  const handedOver = new Map<string, { session: IssuedSession; until: number }>();
  /** Other users of this computer reach the page as well, so it opens only for whom the application sends. */
  const ticketsUntil = new Map<string, number>();

  // Expired entries are swept out here and nowhere else, so one can outlast its time until the
  // next handover; the GET route therefore checks the time itself. A second session under the same
  // code replaces the first and starts the five minutes anew.
  function handOver(code: string, session: IssuedSession) {
    for (const [known, { until }] of handedOver) if (until < Date.now()) handedOver.delete(known);
    handedOver.set(code, { session, until: Date.now() + PAIR_LIFE_MS });
  }

  const routes: Route[] = [
    [
      "GET",
      /^\/auth$/,
      async ({ url }) => {
        const ticket = url.searchParams.get("ticket") ?? "";
        // An unknown ticket counts as 0, which lies before the present, so missing, used and
        // expired tickets all end at the same refusal.
        const isAdmitted = (ticketsUntil.get(ticket) ?? 0) > Date.now();
        // The ticket goes before the first await, so a second request with it is refused even
        // while the session is still being started.
        ticketsUntil.delete(ticket);
        if (!isAdmitted) return signInPageIsShut();
        const session = await accounts.startSession(accounts.local);
        const returnTo = url.searchParams.get("return_to") ?? "/";
        // There are three outcomes. The default "/" has no pair parameter and gives null,
        // "/done?pair=abc123" gives "abc123", and an address that can't be parsed gives an empty
        // code, which is refused below.
        const code = URL.canParse(returnTo, url.href) ? new URL(returnTo, url).searchParams.get("pair") : "";
        if (code === null) return signInPage(session.email, callbackAddress(session));
        if (!PAIR_CODE.test(code))
          throw new Refusal(400, "This sign-in link is damaged. Start again in Plovinta.");
        handOver(code, session);
        return signedInPage(session.email, "plovinta://open");
      },
    ],
    [
      "GET",
      /^\/api\/addin\/pair\/([^/]+)$/,
      ({ path: [code = ""] }) => {
        const entry = handedOver.get(code);
        // Removed before the check, so a code yields its session at most once and an expired entry
        // doesn't stay behind.
        handedOver.delete(code);
        if (!entry || entry.until < Date.now()) throw new Refusal(404, "Nobody has signed in here yet.");
        return { body: entry.session };
      },
    ],
    [
      "POST",
      /^\/api\/addin\/pair\/([^/]+)$/,
      async (call) => {
        const session = (await call.json()) as IssuedSession | null;
        if (!PAIR_CODE.test(call.path[0] ?? "")) throw new Refusal(400, "This pairing code is damaged.");
        if (typeof session?.accessToken !== "string" || !accounts.readToken(session.accessToken))
          throw new Refusal(401, "This session has ended. Sign in again.");
        handOver(call.path[0]!, session);
        return { status: 204 };
      },
    ],
    ["GET", /^\/(dashboard(\/.*)?)?$/, () => page("Your account", ACCOUNT_TEXT)],
  ];

  return {
    routes,
    admit(address) {
      const url = new URL(address);
      const ticket = randomBytes(16).toString("base64url");
      ticketsUntil.set(ticket, Date.now() + TICKET_LIFE_MS);
      // Using set replaces a ticket that the address already has and keeps its other parameters,
      // such as return_to.
      url.searchParams.set("ticket", ticket);
      return url.href;
    },
  };
}

/** Hands a session to the application. */
export function callbackAddress({ accessToken, refreshToken, email, expiresAt }: IssuedSession): string {
  // URLSearchParams escapes the values, so an "&" or "+" in the email can't break the fields
  // apart. They follow a "#", and browsers don't send that part of an address to a server.
  const fields = new URLSearchParams({ accessToken, refreshToken, email, expiresAt: String(expiresAt) });
  return `plovinta://auth#${fields}`;
}

/** The application shows it after the user has signed out, so it waits for a click. */
function signInPage(email: string, callback: string): Reply {
  return page(
    "Sign in to Plovinta",
    `<p class="quiet">Your decks and styles are kept in your account on this computer.</p>
     <p><a class="button" href="${escapeHtml(callback)}" autofocus>Continue as ${escapeHtml(email)}</a></p>`,
  );
}

/**
 * The script follows the link at once, and the button remains for a browser that doesn't. It reads
 * the address from the link, so the address needs escaping for HTML only, not for a script.
 */
function signedInPage(email: string, next: string): Reply {
  return page(
    "You're signed in",
    `<p>Plovinta opens as <b>${escapeHtml(email)}</b>. You can close this page.</p>
     <p><a class="button" id="next" href="${escapeHtml(next)}">Back to Plovinta</a></p>
     <script>location.replace(document.getElementById("next").href)</script>`,
  );
}

function signInPageIsShut(): Reply {
  // The status comes after the spread, so it holds whatever page returns.
  return {
    ...page("Sign in from Plovinta", "<p>Go back to Plovinta and choose to sign in there.</p>"),
    status: 403,
  };
}

/** Contains no names, as every user of this computer can open the page. */
const ACCOUNT_TEXT = `<p>Your account and everything in it stay on this computer.</p>
  <p class="quiet">Models for your team and personal keys belong to hosted accounts.</p>`;

/**
 * Both arguments enter the HTML as they are, so callers must escape what comes from outside, as
 * signInPage does with the email. The policy blocks everything but inline styles and scripts, so a
 * page that loads an image or a file would need a change here.
 */
function page(title: string, content: string): Reply {
  return {
    headers: {
      "Content-Type": "text/html; charset=utf-8",
      "Content-Security-Policy":
        "default-src 'none'; style-src 'unsafe-inline'; script-src 'unsafe-inline'; frame-ancestors 'none'",
      "Referrer-Policy": "no-referrer",
    },
    body: `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title} · Plovinta</title>
<style>
  :root { color-scheme: light dark; font: 15px/1.5 "Inter Variable", Inter, system-ui, sans-serif }
  body { min-height: 100vh; margin: 0; display: grid; place-items: center }
  main { max-width: 26rem; padding: 2rem }
  h1 { font-size: 1.375rem; font-weight: 600; letter-spacing: -0.01em; margin: 0 0 0.5rem }
  .quiet { opacity: 0.65 }
  .button { display: inline-block; margin-top: 0.75rem; padding: 0.5rem 0.875rem; border-radius: 0.5rem;
    background: #1f1f1f; color: #fff; text-decoration: none; font-weight: 500 }
  .button:hover { background: #3a3a3a }
  @media (prefers-color-scheme: dark) { .button { background: #f2f2f2; color: #1f1f1f } }
</style>
<main><h1>${title}</h1>${content}</main>
</html>`,
  };
}

/**
 * One pass replaces all five characters, so the "&" of a new entity isn't escaped again: "a&b"
 * becomes "a&#38;b".
 */
function escapeHtml(text: string): string {
  return text.replace(/[&<>"']/g, (character) => `&#${character.charCodeAt(0)};`);
}
