import { readStored, writeStored } from "../../platform/storedValue";

/** Stores the token that a relay client gets from pairing. */
export interface RelayTokenStore {
  get(): string | null | Promise<string | null>;
  set(token: string | null): void | Promise<void>;
}

const RELAY_TOKEN_KEY = "plovinta:relay:token:studio";

/** The Studio's store. A fixed token, such as the desktop's owner token, is never written anywhere. */
export function relayTokenStore(fixed?: string | null): RelayTokenStore {
  return {
    get: () => fixed || readStored(RELAY_TOKEN_KEY),
    set(token) {
      if (!fixed) writeStored(RELAY_TOKEN_KEY, token || null);
    },
  };
}
