import { join } from "node:path";
import { writeWhole } from "../service/files";
import { takeTeamModel } from "../service/teamModel";
import { escapeXml } from "../src/base/escapeXml";
import type { ServiceAddresses } from "./appFiles";
import { beforeQuit } from "./quit";
import { openOutside, openPath } from "./shell/systemPrograms";
import { startProblem } from "./startProblem";

export interface WebService {
  addresses(): Promise<ServiceAddresses>;
  /** The callback address that signs in this machine's own account; null when the service is hosted. */
  signInSilently(): Promise<string | null>;
  /** The address as the sign-in window is to open it; it may hold a ticket. */
  admit(address: string): Promise<string>;
  openInBrowser(address: string): Promise<void>;
}

/** The hosted web service when there is one, else the one that this process runs for its own machine. */
export function openWebService(apiBase: string | null, userFolder: string, appOrigin: string): WebService {
  const teamModel = takeTeamModel(process.env);
  if (apiBase) {
    const addresses = { siteOrigin: new URL(apiBase).origin, apiBase };
    return {
      addresses: async () => addresses,
      signInSilently: async () => null,
      admit: async (address) => address,
      openInBrowser: async (address) => openOutside(address),
    };
  }
  const starting = import("../service/server")
    .then(({ startService }) => startService({ folder: join(userFolder, "service"), appOrigin, teamModel }))
    .catch((error) => {
      console.error("[main] the web service didn't start:", error);
      const advice = "Start Plovinta again. If that doesn't help, restart the computer.";
      throw new Error(startProblem(error, userFolder) ?? `Plovinta's web service didn't start. ${advice}`);
    });
  starting.catch(() => undefined); // whoever asks for it tells the user
  beforeQuit(async () => (await starting).close());
  return {
    async addresses() {
      const { address } = await starting;
      return { siteOrigin: address, apiBase: address, isLocal: true };
    },
    signInSilently: async () => (await starting).signInLocally(),
    admit: async (address) => (await starting).admit(address),
    async openInBrowser(address) {
      const admitted = (await starting).admit(address);
      if (admitted === address) return openOutside(address);
      // Other users of this computer can read command lines, but not this file.
      const file = join(userFolder, "service", "sign-in.html");
      await writeWhole(
        file,
        `<!doctype html><meta http-equiv="refresh" content="0; url=${escapeXml(admitted)}">`,
      );
      const failure = await openPath(file);
      if (failure) console.error("[shell] the sign-in page couldn't be opened:", failure);
    },
  };
}
