import type { DBSchema, IDBPDatabase, StoreKey, StoreNames, StoreValue } from "idb";

/**
 * Puts one value so that it is kept even when the page closes right after the call: a transaction that commits by
 * itself waits for an answer that a closed page no longer hears, and is undone.
 */
export async function putAtOnce<Schema extends DBSchema, Name extends StoreNames<Schema>>(
  database: IDBPDatabase<Schema>,
  name: Name,
  value: StoreValue<Schema, Name>,
  key: StoreKey<Schema, Name>,
): Promise<void> {
  const transaction = database.transaction(name, "readwrite");
  const put = transaction.store.put(value, key);
  transaction.commit();
  await Promise.all([put, transaction.done]);
}
