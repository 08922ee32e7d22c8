// The database runs on a thread of its own: opening it takes seconds of computing, which no window waits for.
import { existsSync, rmSync, writeFileSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { parentPort, workerData } from "node:worker_threads";
import { PGlite } from "@electric-sql/pglite";
import { emptyDatabase } from "./emptyDatabase.mjs";

// Parameters arrive as text, which Postgres reads by the type it expects at their place.
const asText = Object.fromEntries(
  [16, 20, 21, 23, 25, 114, 700, 701, 1043, 1114, 1184, 1700, 2950, 3802].map((type) => [type, String]),
);

const { folder, unfinishedMark } = workerData;
if (existsSync(unfinishedMark)) rmSync(folder, { recursive: true, force: true });
const isNew = !existsSync(folder);
if (isNew) writeFileSync(unfinishedMark, "");

// Postgres would reserve 128 MB for some megabytes of documents.
const startParams = [...PGlite.defaultStartParams, "-c", "shared_buffers=8MB"];
const database = new PGlite({
  dataDir: folder,
  startParams,
  loadDataDir: isNew ? emptyDatabase() : undefined,
});
const opened = open();
opened.catch((error) => parentPort.postMessage({ unopened: String(error?.message ?? error) }));

parentPort.on("message", async ({ call, claims, sql, parameters }) => {
  // Calls wait for the next attempt when the database doesn't open.
  if (
    !(await opened.then(
      () => true,
      () => false,
    ))
  )
    return;
  try {
    if (call === "close") {
      await database.close();
      parentPort.postMessage({ answer: call, rows: [] });
      return;
    }
    const rows = await database.transaction(async (transaction) => {
      await transaction.query(
        "select set_config('request.jwt.claims', $1, true), set_config('role', $2, true)",
        [claims ? JSON.stringify(claims) : "", claims ? "authenticated" : "anon"],
      );
      return (await transaction.query(sql, parameters, { serializers: asText })).rows;
    });
    parentPort.postMessage({ answer: call, rows });
  } catch (error) {
    const { code, message, detail, hint } = error;
    parentPort.postMessage({ answer: call, error: { code, message, detail, hint } });
    // Some failures leave the session unable to run anything more. A new worker opens it afresh.
    await database
      .query("select 1")
      .catch((broken) => parentPort.postMessage({ failed: String(broken?.message) }));
  }
});

async function open() {
  await database.waitReady;
  await database.exec("set timezone to 'UTC'");
  for (const file of ["hostedPlatform.sql", "schema.sql", "localFeed.sql"])
    await database.exec(await readFile(new URL(file, import.meta.url), "utf8"));
  rmSync(unfinishedMark, { force: true });
  await database.listen("studio_docs", (change) => parentPort.postMessage({ change: JSON.parse(change) }));
}
