import { isLocalProvider, isProviderReady, type ProviderId, type ProviderInfo } from "../../agent/protocol";

export const MOCK_ROW: ProviderInfo = {
  id: "mock",
  label: "Mock agent",
  installed: true,
  loggedIn: true,
  installCommand: "",
  docsUrl: "",
};

/** The saved choice while it is usable, else the first usable agent. A team model is never chosen unasked. */
export function chooseDefault(
  providers: readonly ProviderInfo[],
  saved: ProviderId | null,
): ProviderId | null {
  const usable = providers.filter(isProviderReady).map(({ id }) => id);
  const wanted = saved ?? MOCK_ROW.id;
  return usable.includes(wanted) ? wanted : (usable.find(isLocalProvider) ?? null);
}
