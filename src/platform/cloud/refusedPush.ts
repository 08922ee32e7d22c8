import { mergeEdits, withItemsOf } from "../../base/mergeEdits";
import { samePlain } from "../../base/plainCopy";
import type { CloudDoc, ConflictRule, StudioDocRow } from "./syncTypes";

export interface Settlement {
  /** The document to store in place of the refused one. */
  doc: CloudDoc;
  /** The local version under a new id, when both versions stay. */
  copy?: CloudDoc;
}

/**
 * Decides about a local document whose push was refused because the server holds `row` (or nothing). `wasSentFromHere`
 * is true if the row is an earlier push of this device whose answer got lost, `isResent` if the document is sent only
 * because the server had lost it.
 */
export function settleRefusal(
  doc: CloudDoc,
  row: StudioDocRow | null,
  {
    rule,
    wasSentFromHere,
    isResent,
    now,
  }: { rule: ConflictRule; wasSentFromHere: boolean; isResent: boolean; now: string },
): Settlement {
  const fromServer = row && serverDoc(row, null);
  if (fromServer && hasSameContent(doc, fromServer)) return { doc: fromServer };
  if (fromServer && wasSentFromHere) return { doc: { ...doc, rev: fromServer.rev } };
  // A server keeps the rows of deleted documents too: one that it doesn't have, it has lost.
  if (!fromServer) return { doc: { ...doc, rev: 0 } };
  // Whichever device refills the server first, what was deleted stays so.
  if (isResent && fromServer.deletedAt !== null) return { doc: fromServer };
  if (isResent && doc.deletedAt !== null) return { doc: { ...doc, rev: fromServer.rev } };
  if (rule === "lww") {
    // A document created here, such as a default, gives way to the one that the account already has. What it lists,
    // such as the first chat about a deck, is added to that.
    const isNewHere = doc.rev === 0 && doc.base === undefined && fromServer.deletedAt === null;
    if (isNewHere) {
      const data = withItemsOf(doc.data, fromServer.data);
      if (isResent || doc.deletedAt !== null || samePlain(data, fromServer.data)) return { doc: fromServer };
      return { doc: { ...fromServer, data, base: fromServer.data, dirty: true } };
    }
    const data = fromServer.deletedAt === null ? mergeEdits(doc.base, doc.data, fromServer.data) : doc.data;
    return { doc: { ...doc, data, base: fromServer.data, rev: fromServer.rev } };
  }
  if (doc.deletedAt !== null) return { doc: fromServer };
  return { doc: fromServer, copy: forkedCopy(doc, rule, now) };
}

/** The document under the new id that its kind gives to conflict copies. */
export function forkedCopy(doc: CloudDoc, rule: Exclude<ConflictRule, "lww">, now: string): CloudDoc {
  const { id, data } = rule.fork({ id: doc.id, data: doc.data });
  return { ...doc, id, data, rev: 0, updatedAt: now, dirty: true };
}

export function serverDoc(row: StudioDocRow, ownerId: string | null): CloudDoc {
  return {
    kind: row.kind,
    id: row.id,
    ownerId,
    data: row.data,
    rev: row.rev,
    updatedAt: row.updated_at,
    deletedAt: row.deleted_at,
    teamId: row.team_id,
    dirty: false,
  };
}

/** The content of a document as text, equal for two devices that hold the same. */
export function contentText({ data, deletedAt }: Pick<CloudDoc, "data" | "deletedAt">): string {
  return JSON.stringify([deletedAt === null, data]);
}

function hasSameContent(one: CloudDoc, other: CloudDoc): boolean {
  return contentText(one) === contentText(other);
}
