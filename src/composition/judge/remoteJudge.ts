// The client of the Ruk judgment service, called with a key or through the web service with the user's session.

import { clamp } from "../../base/clamp";
import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import { inParallel } from "../../base/inParallel";
import { batchQuestions, JUDGE_MAX_QUESTIONS } from "./batchQuestions";
import { cachedAsk, type JudgeCache } from "./judgeCache";
import {
  JUDGE_UNAVAILABLE,
  type Judge,
  type JudgeAnswer,
  type JudgeAnswers,
  JudgeError,
  type JudgeErrorCode,
  type JudgeQuestions,
} from "./judgeTypes";

const JUDGE_MAX_CONCURRENCY = 8;
const DEFAULT_MODEL = "ruk-latest";
const SERVICE_PATH = "/v1/marbelode";
const SESSION_ATTEMPTS = 3;

type Fetch = (
  url: string,
  init: { method: string; headers: Record<string, string>; body: string },
) => Promise<Response>;

/**
 * What both kinds of judge let a caller replace. Judges given the same `cache` share answers, and
 * without one each judge starts its own.
 */
interface ClientOptions {
  cache?: JudgeCache;
  fetch?: Fetch;
  sleep?: (ms: number) => Promise<void>;
}

export interface RemoteJudgeOptions extends ClientOptions {
  apiKey: string | undefined;
  /** The judgment service's base address; `url` replaces the whole address. */
  baseUrl?: string;
  url?: string;
  model?: string;
  attempts?: number;
  concurrency?: number;
  maxQuestions?: number;
  /**
   * Called once for each successful batch whose reply reports usage, with the model named in the
   * reply or else the requested one. Answers from the cache don't trigger it.
   */
  onUsage?(usage: unknown, model: string): void;
}

export interface SessionJudgeOptions extends ClientOptions {
  url: string;
  token(): Promise<string | null>;
  available(): boolean;
}

export function createRemoteJudge(options: RemoteJudgeOptions): Judge {
  const { apiKey, model = DEFAULT_MODEL, cache = new Map() } = options;
  // Keeps at least one request going and at most eight: 0 becomes 1, and 20 becomes 8.
  const concurrency = clamp(options.concurrency ?? 4, 1, JUDGE_MAX_CONCURRENCY);
  const maxQuestions = Math.max(1, options.maxQuestions ?? JUDGE_MAX_QUESTIONS);
  return {
    name: "ruk",
    available: Boolean(apiKey),
    ask: (state, questions) =>
      cachedAsk(cache, model, state, questions, async (missing) => {
        const answers: JudgeAnswers = {};
        // Batches finish in any order, but they hold different questions, so merging them into one
        // object by id is enough.
        await inParallel(batchQuestions(state, missing, { maxQuestions }), concurrency, async (batch) => {
          Object.assign(answers, await sendBatch(options, model, state, batch));
        });
        return answers;
      }),
  };
}

export function createSessionJudge({
  token,
  available,
  fetch: send = platformFetch,
  ...options
}: SessionJudgeOptions): Judge {
  // Only `ask` is taken over. The inner judge has no key, so its own `available` would be false.
  const { ask } = createRemoteJudge({
    ...options,
    apiKey: undefined,
    attempts: SESSION_ATTEMPTS,
    async fetch(url, init) {
      // Runs for every attempt, so a retry picks up a token renewed in the meantime.
      const accessToken = await token();
      // A made-up 401 takes the same path as a real refusal: it becomes an "auth" error and isn't
      // tried again.
      if (!accessToken) return new Response("not signed in", { status: 401 });
      // Replaces the empty bearer header that `sendBatch` wrote. The lower-case name must match
      // the one there, or both headers would be sent.
      return send(url, { ...init, headers: { ...init.headers, authorization: `Bearer ${accessToken}` } });
    },
  });
  return {
    name: "ruk",
    // A getter, so that signing in or out shows at the next read. A plain field would keep the
    // value from creation.
    get available() {
      return available();
    },
    ask,
  };
}

/** The wait in milliseconds that a Retry-After header asks for. */
export function parseRetryAfter(header: string | null | undefined): number | undefined {
  // A blank header must be caught first, because `Number("")` is 0 and would mean no wait at all.
  if (!header?.trim()) return undefined;
  const seconds = Number(header);
  // The header holds either seconds or an HTTP date: "20" gives 20,000, and a date gives the time
  // left until then. Unreadable text becomes NaN, and a past date ends up as 0.
  const ms = Number.isFinite(seconds) ? seconds * 1000 : Date.parse(header) - Date.now();
  return Number.isNaN(ms) ? undefined : Math.max(0, ms);
}

/**
 * Looks up the global `fetch` at each call, so a replacement installed later is used too.
 */
const platformFetch: Fetch = (url, init) => fetch(url, init);
const timer = (ms: number) => new Promise<void>((resume) => setTimeout(resume, ms));

/** Lost connections, 429 and server errors are tried again. */
async function sendBatch(
  options: RemoteJudgeOptions,
  model: string,
  state: unknown,
  questions: JudgeQuestions,
): Promise<JudgeAnswers> {
  const {
    apiKey = "",
    baseUrl = "",
    url = baseUrl + SERVICE_PATH,
    attempts = 4,
    fetch: send = platformFetch,
    sleep = timer,
  } = options;
  const request = {
    method: "POST",
    headers: { authorization: `Bearer ${apiKey}`, "content-type": "application/json" },
    body: JSON.stringify({ state, model, questions }),
  };
  for (let attempt = 0; ; attempt++) {
    // A rejection becomes a value, so lost connections and refusals share the retry logic below.
    // This also covers a session token that fails to load.
    const response = await send(url, request).catch(
      (error) => new JudgeError(errorMessage(error), undefined, "network"),
    );
    const isLost = response instanceof JudgeError;
    if (!isLost && response.ok) {
      const body = fieldsOf(await response.json());
      // An incomplete answer throws out of the loop, so it isn't retried despite its 502 status,
      // and its usage isn't reported.
      const answers = readAnswers(body.answers, questions);
      if (body.usage) options.onUsage?.(body.usage, typeof body.model === "string" ? body.model : model);
      return answers;
    }
    const error = isLost ? response : await refusalOf(response);
    // `attempt` counts from 0, so with 4 attempts the error is thrown at attempt 3, after three
    // waits.
    if (!isPassing(error) || attempt + 1 >= attempts) throw error;
    const retryAfter = isLost ? undefined : parseRetryAfter(response.headers.get("retry-after"));
    // The random factor applies only to the computed wait, since `*` binds tighter than `??`. The
    // base goes 500, 1000, 2000, 4000 and stays at 8000, and the factor spreads out clients that
    // failed together.
    await sleep(retryAfter ?? Math.min(8000, 500 * 2 ** attempt) * (0.75 + Math.random() / 2));
  }
}

function readAnswers(given: unknown, questions: JudgeQuestions): JudgeAnswers {
  const answers: JudgeAnswers = {};
  for (const [id, answer] of Object.entries(fieldsOf(given))) if (isAnswer(answer)) answers[id] = answer;
  // Answers of an unknown type were dropped above, so they count as missing here. One gap fails
  // the whole batch.
  const unanswered = Object.keys(questions).find((id) => !answers[id]);
  if (unanswered !== undefined) throw new JudgeError(`Ruk returned no answer for "${unanswered}"`, 502);
  return answers;
}

/** The service guarantees the fields of each type. */
function isAnswer(value: unknown): value is JudgeAnswer {
  const { type } = fieldsOf(value);
  return type === "choice" || type === "noul" || type === "score";
}

async function refusalOf(response: Response): Promise<JudgeError> {
  const { status } = response;
  // A body that can't be read counts as empty. It is cut before `refusalCode` sees it, so a marker
  // counts only within the first 300 characters.
  const body = (await response.text().catch(() => "")).slice(0, 300);
  return new JudgeError(body ? `Ruk ${status}: ${body}` : `Ruk ${status}`, status, refusalCode(status, body));
}

/**
 * The order decides when several signs apply: a 500 that mentions "billing_error" is "billing",
 * and a 401 is "auth" whatever its body says.
 */
function refusalCode(status: number, body: string): JudgeErrorCode | undefined {
  if (status === 402 || body.includes("billing_error")) return "billing";
  if (status === 401 || status === 403) return "auth";
  if (body.includes(JUDGE_UNAVAILABLE)) return "unavailable";
  return body.includes("judge_network") ? "network" : undefined;
}

/**
 * A missing status means that no response came. A plain 503 passes, but one marked
 * "judge_unavailable" has a code that ends the ask at once.
 */
function isPassing({ code, status }: JudgeError): boolean {
  return (
    (code === undefined || code === "network") && (status === undefined || status === 429 || status >= 500)
  );
}
