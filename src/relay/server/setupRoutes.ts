import { isLocalProvider, type LocalProviderId, type SetupJob } from "../../agent/protocol";
import { HttpError } from "../httpError";
import type { SetupJobs } from "../setup/setupJobs";

/** Throws for other providers, as only command-line agents have a setup and a gateway. */
export function localProvider(id: string): LocalProviderId {
  if (!isLocalProvider(id)) throw new HttpError(404, "No such provider");
  return id;
}

export function startSetup(jobs: SetupJobs, provider: LocalProviderId): SetupJob {
  if (jobs.running(provider)) throw new HttpError(409, "Setup already running");
  return jobs.start(provider);
}

/** The job reads as idle only once its processes have ended. */
export function cancelSetup(jobs: SetupJobs, provider: LocalProviderId): SetupJob {
  jobs.cancel(provider);
  return jobs.get(provider);
}
