/*
 * Takes uploads and serves them again, splitting each object between a row in `storage.objects`
 * and a file in `folder`. The row's metadata holds the file's random name and its content type,
 * which is how a download gets from bucket and name to the bytes. Both routes pass the caller's
 * claims to `database.run`, and a failed insert is reshaped by `storageRefusal`.
 */
import { randomUUID } from "node:crypto";
import { rm } from "node:fs/promises";
import { join } from "node:path";
import type { Claims } from "../accounts";
import { readWhole, writeWhole } from "../files";
import { type Call, LARGE_BODY_BYTES, Refusal, type Route } from "../http";
import { type Database, DatabaseError } from "./database";
import { asked } from "./tables";

/**
 * The storage buckets of a hosted project: who may read and write an object is up to the database's
 * policies, its bytes are a file of its own.
 */
export function blobRoutes(
  database: Database,
  folder: string,
  caller: (call: Call) => Claims | null,
): Route[] {
  // The bucket ends at the first slash and the name keeps the rest:
  // `/storage/v1/object/media/a/b.png` gives `media` and `a/b.png`.
  const objectPath = /^\/storage\/v1\/object\/([^/]+)\/(.+)$/;
  return [
    [
      "POST",
      objectPath,
      async (call) => {
        const claims = caller(call);
        if (!claims) throw noRights();
        const [bucket = "", name = ""] = call.path;
        const { bytes, type } = await uploadedFile(call);
        // A fresh name for each upload, so a refused duplicate can't overwrite the bytes of the
        // object that's already there.
        const file = randomUUID();
        // The bytes first: an object that's listed can always be read.
        await writeWhole(join(folder, file), bytes);
        try {
          const sql = "insert into storage.objects (bucket_id, name, metadata) values ($1, $2, $3)";
          await asked(database.run(claims, sql, [bucket, name, JSON.stringify({ file, type })]));
        } catch (error) {
          // Without its row no download could find this file, so it is removed before the error is
          // passed on.
          await rm(join(folder, file), { force: true });
          throw storageRefusal(error);
        }
        return { body: { Id: file, Key: `${bucket}/${name}` } };
      },
    ],
    [
      "GET",
      objectPath,
      async (call) => {
        const sql = "select metadata::text as found from storage.objects where bucket_id = $1 and name = $2";
        // Null claims are allowed here, unlike for an upload. A row that the policies hide looks
        // like one that doesn't exist, so both give the same 404.
        const [row] = await asked(database.run(caller(call), sql, call.path));
        const { file, type } = row ? JSON.parse(String(row.found)) : { file: null, type: "" };
        const bytes = file && (await readWhole(join(folder, file)));
        if (!bytes)
          throw new Refusal(404, "Object not found", storageError("404", "not_found", "Object not found"));
        // Whatever its type, a browser that opens the address doesn't render the content.
        return { headers: { "Content-Type": type, "Content-Security-Policy": "sandbox" }, body: bytes };
      },
    ],
  ];
}

async function uploadedFile(call: Call): Promise<{ bytes: Uint8Array; type: string }> {
  const type = call.headers["content-type"] ?? "application/octet-stream";
  const body = await call.bytes(LARGE_BODY_BYTES);
  if (!type.startsWith("multipart/form-data")) return { bytes: body, type };
  // The whole header is handed on because it carries the boundary that separates the form's parts.
  const form = await new Response(new Uint8Array(body), { headers: { "content-type": type } }).formData();
  const file = form.get("");
  if (!(file instanceof Blob)) throw new Refusal(400, "The upload has no file.");
  return { bytes: new Uint8Array(await file.arrayBuffer()), type: file.type || "application/octet-stream" };
}

/**
 * Returns the error for the caller to throw. 23505 is Postgres's code for a broken unique
 * constraint, 42501 for missing rights, which includes a row that a policy turns away. An error
 * without a case here is passed on as it came.
 */
function storageRefusal(error: unknown): unknown {
  const code = error instanceof Refusal && "code" in error.body ? error.body.code : undefined;
  if (code === "23505") {
    const message = "The resource already exists";
    return new Refusal(400, message, storageError("409", "Duplicate", message));
  }
  if (code === "42501") return noRights();
  return error instanceof DatabaseError ? new Refusal(503, error.message) : error;
}

function noRights(): Refusal {
  const message = "This object may not be stored with your rights.";
  return new Refusal(400, message, storageError("403", "Unauthorized", message));
}

/**
 * The body's `statusCode` is separate from the HTTP status: a duplicate is sent as 400 with 409 in
 * the body.
 */
function storageError(statusCode: string, error: string, message: string) {
  return { statusCode, error, message };
}
