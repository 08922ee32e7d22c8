import type { RelaySetupMount } from "../shell/studioApi";

/** Stands in for the agent setup while the agent is loaded: an Agent page opened meanwhile gets its panel then. */
export function lateSetupMount(loading: Promise<RelaySetupMount | undefined>): RelaySetupMount {
  return (container) => {
    let isDisposed = false;
    let panel: ReturnType<RelaySetupMount> | undefined;
    void loading.then((mount) => {
      if (!isDisposed) panel = mount?.(container);
    });
    return {
      dispose() {
        isDisposed = true;
        panel?.dispose();
      },
    };
  };
}
