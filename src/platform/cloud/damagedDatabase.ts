import { fieldsOf } from "../../base/fieldsOf";
import { endpoints, LOCAL_SERVICE } from "../session/endpoints";

/** Where the service on this machine has put a database that it couldn't read; null when there is none. */
export async function damagedDatabase(): Promise<string | null> {
  if (endpoints.serviceName !== LOCAL_SERVICE) return null;
  try {
    const { damagedDatabase } = fieldsOf(await (await fetch(endpoints.runtimeConfig)).json());
    return typeof damagedDatabase === "string" ? damagedDatabase : null;
  } catch {
    return null; // the account's status tells that the service doesn't answer
  }
}
