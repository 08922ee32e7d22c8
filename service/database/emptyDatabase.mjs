// An empty database, made once with the application and copied for each new user: making one takes some four seconds
// and 700 MB.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { dirname } from "node:path";
import { fileURLToPath } from "node:url";
import { PGlite } from "@electric-sql/pglite";

const FILE = fileURLToPath(new URL("../../dist/emptyDatabase.tar.gz", import.meta.url));

export async function buildEmptyDatabase() {
  const database = await PGlite.create();
  const content = await database.dumpDataDir("gzip");
  await database.close();
  mkdirSync(dirname(FILE), { recursive: true });
  writeFileSync(FILE, Buffer.from(await content.arrayBuffer()));
}

/** Nothing where the application hasn't been built, as in tests: a database is then made from nothing. */
export function emptyDatabase() {
  return existsSync(FILE) ? new Blob([readFileSync(FILE)], { type: "application/x-gzip" }) : undefined;
}
