/*
 * Plays agent detection, installation and sign-in without touching the machine. The steps of both
 * agents record their outcome in two sets held by one `mockSetup` call, and `detect` builds its
 * rows from these sets, so a finished step shows at the next `detect`.
 */
import { setTimeout as wait } from "node:timers/promises";
import type { LocalProviderId, ProviderInfo } from "../../agent/protocol";
import { SPECS, uninstalledRow } from "../setup/agentSpecs";
import type { SetupSteps, StepContext } from "../setup/setupSteps";

export interface MockSetup {
  detect(): Promise<ProviderInfo[]>;
  steps: Record<LocalProviderId, SetupSteps>;
}

/** For work on the setup screens: both agents are missing at first, and the first install of Codex fails. */
export function mockSetup(delayMs = 500): MockSetup {
  const installed = new Set<LocalProviderId>();
  const signedIn = new Set<LocalProviderId>();
  let hasCodexFailed = false;

  /** Returns false when the step was cancelled. */
  async function show(lines: string[], { onLine, signal }: StepContext): Promise<boolean> {
    for (const line of lines) {
      onLine(line);
      // The timer resolves to true; an abort rejects it, which the catch turns into false. The
      // line has been reported by then, even if the step is cancelled.
      if (!(await wait(delayMs, true, { signal }).catch(() => false))) return false;
    }
    return true;
  }

  const stepsOf = (provider: LocalProviderId): SetupSteps => ({
    async install(context) {
      if (!(await show(["Downloading", "Installing"], context))) return "Cancelled";
      if (provider === "codex" && !hasCodexFailed) {
        // Set after the cancel check, so a cancelled install doesn't use up the one failure.
        hasCodexFailed = true;
        return "Download failed: network unreachable";
      }
      installed.add(provider);
      return undefined;
    },
    async signIn(context) {
      if (!(await show(["Waiting for the browser"], context))) return "Cancelled";
      signedIn.add(provider);
      return undefined;
    },
  });

  return {
    // Sign-in counts for an installed agent alone; spreading false adds no fields.
    detect: async () =>
      Object.values(SPECS).map((spec) => ({
        ...uninstalledRow(spec),
        docsUrl: "",
        ...(installed.has(spec.id) && { installed: true, loggedIn: signedIn.has(spec.id), version: "0.0.0" }),
      })),
    steps: { claude: stepsOf("claude"), codex: stepsOf("codex") },
  };
}
