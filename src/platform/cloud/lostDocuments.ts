// Finds documents that a damaged or replaced server has lost, although this device counts them as stored.
import { documentKey } from "./localCache";
import type { CloudDoc, StudioDocRow } from "./syncTypes";

/** The user's own documents that the server once accepted, and that these rows lack or hold in an older revision. */
export function lostDocuments(
  known: readonly CloudDoc[],
  rows: readonly StudioDocRow[],
  user: string | null,
): CloudDoc[] {
  const own = rows.filter(({ owner_id }) => owner_id === user);
  const byKey = new Map(own.map((row) => [documentKey({ kind: row.kind, id: row.id }), row]));
  return known.filter((doc) => {
    if (doc.ownerId !== null || doc.rev === 0) return false;
    const row = byKey.get(documentKey(doc));
    if (!row || row.rev < doc.rev) return true;
    // A new database counts revisions from 1 again.
    return row.rev === doc.rev && !doc.dirty && Date.parse(row.updated_at) !== Date.parse(doc.updatedAt);
  });
}
