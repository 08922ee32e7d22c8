/*
 * Answers table reads and procedure calls over HTTP by turning each request into one SQL statement
 * whose result is a single JSON text. Names from the request enter the SQL through a strict check,
 * while filter values and arguments travel beside it as numbered parameters. The statement then
 * runs with the caller's claims, and its first row becomes the reply as it stands. Filters that
 * can't be read and statements that fail both end as a Refusal with the same four fields.
 */
import type { Claims } from "../accounts";
import { type Call, LARGE_BODY_BYTES, Refusal, type Reply, type Route } from "../http";
import { type Database, DatabaseError } from "./database";

const COMPARISONS: Record<string, string> = { eq: "=", neq: "<>", gt: ">", gte: ">=", lt: "<", lte: "<=" };
/**
 * Keyed by the code that a DatabaseError carries; statementRefusal gives 400 for a code that isn't
 * listed.
 */
const HTTP_STATUS: Record<string, number> = {
  "28000": 403,
  "42501": 403,
  "42P01": 404,
  "42883": 404,
  "54000": 413,
};

/**
 * The part of a hosted project's table interface that the database client uses here: filtered, ordered reads
 * and procedure calls, all with the caller's rights.
 */
export function tableRoutes(database: Database, caller: (call: Call) => Claims | null): Route[] {
  return [
    [
      "GET",
      /^\/rest\/v1\/(\w+)$/,
      async (call) => {
        const claims = caller(call);
        const { sql, parameters } = selectStatement(call.path[0]!, call.url.searchParams);
        // A new database holds no documents, so the reader needn't wait until it is made. The
        // statement is built before this, so a malformed filter is refused here too.
        if (database.isNew()) return textReply([{ body: "[]" }]);
        return textReply(await asked(database.run(claims, sql, parameters)));
      },
    ],
    [
      "POST",
      /^\/rest\/v1\/rpc\/(\w+)$/,
      async (call) => {
        const claims = caller(call);
        // Refused before the body is read, since the larger limit is meant for signed-in callers.
        if (!claims) throw statementRefusal(new DatabaseError("Sign in to store documents.", "28000"));
        const given = (await call.json(LARGE_BODY_BYTES)) as Record<string, unknown>;
        const names = Object.keys(given ?? {});
        const values = names.map((name) => parameterText(given[name]));
        // Arguments go by name, so their order in the body doesn't matter: p_kind and p_id become
        // "p_kind" => $1, "p_id" => $2.
        const list = names.map((name, index) => `${quoted(name)} => $${index + 1}`).join(", ");
        const sql = `select to_json(answer)::text as body from public.${quoted(call.path[0]!)}(${list}) as answer`;
        return textReply(await asked(database.run(claims, sql, values)));
      },
    ],
  ];
}

/** Converts a failed statement to the error that a hosted project returns. */
export async function asked<T>(answer: Promise<T>): Promise<T> {
  try {
    // The await keeps a rejection inside this try; returning the bare promise would bypass the
    // catch.
    return await answer;
  } catch (error) {
    throw error instanceof DatabaseError ? statementRefusal(error) : error;
  }
}

function statementRefusal(error: DatabaseError): Refusal {
  const { code, message, detail = null, hint = null } = error;
  // Without a code the database itself is missing, which clients take as a lost connection.
  const body = { ...(code && { code }), message, details: detail, hint };
  return new Refusal(code ? (HTTP_STATUS[code] ?? 400) : 503, message, body);
}

/**
 * The body is JSON text from the database already. As a string it is sent unchanged, so the
 * content type must be given here.
 */
function textReply(rows: Record<string, unknown>[]): Reply {
  return {
    headers: { "Content-Type": "application/json; charset=utf-8" },
    body: String(rows[0]?.body ?? "null"),
  };
}

/**
 * Only objects and arrays become JSON; a plain string would otherwise gain quotation marks.
 */
function parameterText(value: unknown): string | null {
  if (value === null || value === undefined) return null;
  return typeof value === "object" ? JSON.stringify(value) : String(value);
}

function selectStatement(table: string, query: URLSearchParams) {
  const parameters: string[] = [];
  const conditions: string[] = [];
  let columns = "*";
  let tail = "";
  // Parameters may come in any order, but SQL wants "order by" before "limit". The order is
  // therefore put in front of the tail and the others behind it: limit=1&order=id gives order by
  // "id" asc limit 1.
  for (const [name, value] of query) {
    if (name === "select") columns = value === "*" ? "*" : value.split(",").map(quoted).join(", ");
    else if (name === "order") tail = ` order by ${value.split(",").map(orderTerm).join(", ")}${tail}`;
    else if (name === "limit" || name === "offset") tail += ` ${name} ${wholeNumber(value)}`;
    else if (name === "and" || name === "or")
      conditions.push(new FilterText(`${name}${value}`, parameters).condition());
    else conditions.push(new FilterText(`${name}.${value}`, parameters).comparison(true));
  }
  const where = conditions.length ? ` where ${conditions.join(" and ")}` : "";
  const rows = `select ${columns} from public.${quoted(table)}${where}${tail}`;
  // json_agg gives null for no rows, hence the empty list.
  return { sql: `select coalesce(json_agg(found), '[]')::text as body from (${rows}) as found`, parameters };
}

/** Reads "or(a.gt.1,and(a.eq.1,b.gte."x"))" into SQL; values become parameters. */
class FilterText {
  /**
   * How far the text has been read; each method moves it past what it took.
   */
  private at = 0;

  constructor(
    private readonly text: string,
    private readonly parameters: string[],
  ) {}

  /**
   * Calls itself for nested groups. The example above becomes ("a" > $1 or ("a" = $2 and "b" >=
   * $3)) with the parameters 1, 1 and x.
   */
  condition(): string {
    const group = /^(and|or)\(/.exec(this.text.slice(this.at));
    if (!group) return this.comparison(false);
    this.at += group[0].length;
    const parts = [this.condition()];
    while (this.text[this.at] === ",") {
      this.at++;
      parts.push(this.condition());
    }
    if (this.text[this.at] !== ")") throw badFilter(this.text);
    this.at++;
    return `(${parts.join(` ${group[1]} `)})`;
  }

  /** A standalone filter has its value unquoted, up to the end. */
  comparison(standsAlone: boolean): string {
    const head = /^(\w+)\.(\w+)\./.exec(this.text.slice(this.at));
    if (!head) throw badFilter(this.text);
    this.at += head[0].length;
    const value = standsAlone ? this.text.slice(this.at) : this.value();
    const column = quoted(head[1]!);
    // These three words are part of the SQL syntax and can't be parameters. Any other value after
    // "is" is refused below, as COMPARISONS has no such entry.
    if (head[2] === "is" && (value === "null" || value === "true" || value === "false"))
      return `${column} is ${value}`;
    const operator = COMPARISONS[head[2]!];
    if (!operator) throw badFilter(this.text);
    // Pushed first, so the length is this value's number. All filters of a request share the
    // array, which keeps the numbers running on.
    this.parameters.push(value);
    return `${column} ${operator} $${this.parameters.length}`;
  }

  private value(): string {
    const rest = this.text.slice(this.at);
    const quotedValue = /^"((?:[^"\\]|\\.)*)"/s.exec(rest);
    const found = quotedValue ?? /^[^,)]*/.exec(rest)!;
    // Moves by the raw length, with quotes and backslashes, not by that of the unescaped value.
    this.at += found[0].length;
    return quotedValue ? quotedValue[1]!.replace(/\\(.)/gs, "$1") : found[0];
  }
}

function orderTerm(term: string): string {
  const [column = "", direction = "asc"] = term.split(".");
  // The direction goes into the SQL as it is, so nothing but these two words may pass.
  if (direction !== "asc" && direction !== "desc") throw badFilter(term);
  return `${quoted(column)} ${direction}`;
}

function wholeNumber(text: string): number {
  if (!/^\d{1,9}$/.test(text)) throw badFilter(text);
  return Number(text);
}

/**
 * Letters, digits and underscores alone can't end the quoted name. The quotes also keep capitals,
 * which PostgreSQL would otherwise fold.
 */
function quoted(name: string): string {
  if (!/^\w+$/.test(name)) throw badFilter(name);
  return `"${name}"`;
}

function badFilter(text: string): Refusal {
  const message = `The database interface can't read "${text}".`;
  return new Refusal(400, message, { code: "PGRST100", message, details: null, hint: null });
}
