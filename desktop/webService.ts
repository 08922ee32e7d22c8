import { join } from "node:path";
import { takeTeamModel } from "../service/teamModel";
import type { ServiceAddresses } from "./appFiles";
import { beforeQuit } from "./quit";

export interface WebService {
  addresses(): Promise<ServiceAddresses>;
  /** The callback address that signs in this machine's own account; null when the service is hosted. */
  signInSilently(): Promise<string | null>;
  /** The address as the system's browser or the sign-in window is to open it. */
  outsideAddress(address: string): Promise<string>;
}

/** The hosted web service when there is one, else the one that this process runs for its own machine. */
export function openWebService(apiBase: string | null, userFolder: string, appOrigin: string): WebService {
  const teamModel = takeTeamModel(process.env);
  if (apiBase) {
    const addresses = { siteOrigin: new URL(apiBase).origin, apiBase };
    return {
      addresses: async () => addresses,
      signInSilently: async () => null,
      outsideAddress: async (address) => address,
    };
  }
  const starting = import("../service/server").then(({ startService }) =>
    startService({ folder: join(userFolder, "service"), appOrigin, teamModel }),
  );
  starting.catch((error) => console.error("[main] the web service didn't start:", error));
  beforeQuit(async () => (await starting).close());
  return {
    async addresses() {
      const { address } = await starting;
      return { siteOrigin: address, apiBase: address };
    },
    signInSilently: async () => (await starting).signInLocally(),
    outsideAddress: async (address) => (await starting).admit(address),
  };
}
