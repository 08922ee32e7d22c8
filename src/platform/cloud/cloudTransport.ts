import type { SupabaseClient } from "@supabase/supabase-js";
import * as z from "zod";
import { renewAccessToken } from "../session/session";
import { requireBackendClient } from "./backendClient";
import { type RemoteTransport, type StudioDocRow, SyncError } from "./syncTypes";

const BUCKET = "studio-blobs";
const ROWS_PER_PAGE = 200;
/** Writes that run at the same moment may become visible in another order than their times say. */
const OVERLAP_MS = 10_000;
const RESUBSCRIBE_MS = 5_000;

const rowSchema = z.object({
  owner_id: z.string(),
  kind: z.string(),
  id: z.string(),
  team_id: z.string().nullable(),
  data: z.unknown(),
  rev: z.number().int(),
  updated_at: z.string(),
  deleted_at: z.string().nullable(),
}) satisfies z.ZodType<StudioDocRow>;

const putAnswerSchema = z.discriminatedUnion("ok", [
  z.object({ ok: z.literal(true), rev: z.number().int(), updated_at: z.string() }),
  z.object({ ok: z.literal(false), row: rowSchema.nullable() }),
]);

/** The hosted database behind the cloud store. `renewToken` is asked when it refuses the present token. */
export function createCloudTransport(
  requireClient: () => Promise<SupabaseClient>,
  renewToken: () => Promise<string | null>,
): RemoteTransport {
  /** Runs a request, and once more with a new token when the first was refused. */
  async function signedIn<T>(request: (client: SupabaseClient) => Promise<T>): Promise<T> {
    const client = await requireClient();
    try {
      return await request(client);
    } catch (error) {
      const isRefused = error instanceof SyncError && error.code === "signed-out";
      if (!isRefused || !(await renewToken())) throw error;
      return request(client);
    }
  }

  return {
    put: (kind, id, data, baseRev, teamId, isDeleted) =>
      signedIn(async (client) => {
        const {
          data: answer,
          error,
          status,
        } = await client.rpc("studio_put", {
          p_kind: kind,
          p_id: id,
          p_data: storableJson(data),
          p_base_rev: baseRev,
          p_team_id: teamId,
          p_deleted: isDeleted,
        });
        // A body over the HTTP size limit is refused before the procedure runs, which would name the reason.
        if (status === 413) throw new SyncError("too-large");
        if (error) raiseSyncError(error);
        return putAnswerSchema.parse(answer);
      }),

    pull: (cursor) =>
      signedIn(async (client) => {
        const rows = new Map<string, StudioDocRow>();
        for (let last: StudioDocRow | undefined; ; ) {
          const page = client
            .from("studio_docs")
            .select("*")
            .order("updated_at")
            .order("id")
            .limit(ROWS_PER_PAGE)
            .retry(false);
          const since = cursor && new Date(Date.parse(cursor) - OVERLAP_MS).toISOString();
          const { data, error } = await (last
            ? page.or(from(last))
            : since
              ? page.gte("updated_at", since)
              : page);
          if (error) raiseSyncError(error);
          const known = rows.size;
          for (const row of z.array(rowSchema).parse(data)) {
            rows.set(JSON.stringify([row.owner_id, row.kind, row.id]), row);
            last = row;
          }
          if (data.length < ROWS_PER_PAGE || rows.size === known) return [...rows.values()];
        }
      }),

    subscribe(onRow, onGap) {
      let stop: () => void = () => undefined;
      let isCancelled = false;

      async function open() {
        const client = await requireClient();
        await client.realtime.setAuth(); // without a token of ours, the client asks for new ones itself
        if (isCancelled) return;
        const channel = client
          .channel("studio_docs")
          .on("postgres_changes", { event: "*", schema: "public", table: "studio_docs" }, (change) => {
            const row = rowSchema.safeParse(change.new);
            // Long rows are announced without their data.
            if (row.success && "data" in change.new) onRow(row.data);
            else onGap();
          })
          // Postgres changes arrive only from this event on, shortly after the channel reports "SUBSCRIBED".
          .on("system", {}, ({ extension, status }) => {
            if (extension === "postgres_changes" && status === "ok") onGap();
          })
          .subscribe((status) => {
            if (status !== "CLOSED") onGap();
          });
        stop = () => void client.removeChannel(channel);
      }

      function openUntilDone() {
        open().catch(() => {
          const timer = setTimeout(openUntilDone, RESUBSCRIBE_MS);
          stop = () => clearTimeout(timer);
          if (isCancelled) stop();
        });
      }

      openUntilDone();
      return () => {
        isCancelled = true;
        stop();
      };
    },

    async upload(path, blob) {
      const contentType = blob.type || "application/octet-stream";
      const bucket = (await requireClient()).storage.from(BUCKET);
      const { error } = await bucket.upload(path, blob, { contentType, upsert: false });
      if (error && !/already exists|duplicate/i.test(error.message))
        throw new SyncError(error.status ? "other" : "network", error.message);
    },

    async download(path) {
      const { data } = await (await requireClient()).storage.from(BUCKET).download(path);
      return data;
    },
  };
}

/** The application's own connection. */
export const cloudTransport = createCloudTransport(requireBackendClient, renewAccessToken);

function raiseSyncError({ code, message }: { code?: string; message: string }): never {
  // PGRST30x: the token has expired or isn't accepted.
  if (code === "28000" || code?.startsWith("PGRST30")) throw new SyncError("signed-out", message);
  if (code === "54000") throw new SyncError("too-large", message);
  throw new SyncError(code ? "other" : "network", message);
}

/** The rows at and after the last one of a page; that one comes again. */
function from({ updated_at: time, id }: StudioDocRow): string {
  const lastId = `"${id.replace(/["\\]/g, "\\$&")}"`;
  return `updated_at.gt."${time}",and(updated_at.eq."${time}",id.gte.${lastId})`;
}

/** Postgres refuses the character 0 and halves of surrogate pairs, which pasted texts may hold. */
export function storableJson(data: unknown): unknown {
  const text = JSON.stringify(data) ?? "null";
  if (!/\\u(0000|d[89a-f])/.test(text)) return data;
  const storable = text.replace(/\\(u0000|ud[89a-f]..|.)/g, (found, what: string) =>
    what === "u0000" ? "" : what.startsWith("ud") ? "\ufffd" : found,
  );
  return JSON.parse(storable);
}
