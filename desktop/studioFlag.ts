import { fieldsOf } from "../src/base/fieldsOf";
import type { Preferences } from "./preferencesFile";

const FETCH_TIMEOUT_MS = 5000;

export interface StudioFlag {
  readonly isOn: boolean;
  /** The flag has never been read: read it before the first window is chosen. */
  readonly isUnknown: boolean;
  /** Asks the web service. The value stays as it is when that fails. */
  refreshStudioFlag(): Promise<void>;
}

/** Whether this account has the Studio, or only the agent setup. */
export function openStudioFlag(
  pin: boolean | null,
  preferences: Preferences,
  fetchFlags: () => Promise<Record<string, unknown>>,
): StudioFlag {
  let isOn = pin ?? preferences.readPrefs().studioFlag === true;
  return {
    get isOn() {
      return isOn;
    },
    get isUnknown() {
      return pin === null && preferences.readPrefs().studioFlag === undefined;
    },
    async refreshStudioFlag() {
      if (pin !== null) return;
      try {
        const studioFlag = (await fetchFlags()).studio === true;
        preferences.writePrefs({ studioFlag });
        isOn = studioFlag;
      } catch (error) {
        console.warn("[studio flag] not refreshed:", error instanceof Error ? error.message : error);
      }
    },
  };
}

export async function fetchFeatureFlags(apiBase: string): Promise<Record<string, unknown>> {
  const signal = AbortSignal.timeout(FETCH_TIMEOUT_MS);
  const response = await fetch(`${apiBase}/api/feature-flags`, { signal });
  if (!response.ok) throw new Error(`feature flags ${response.status}`);
  return fieldsOf(fieldsOf(await response.json()).flags);
}
