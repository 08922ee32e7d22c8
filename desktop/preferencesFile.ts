import { mkdirSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

/** Settings of the desktop process itself, whoever is signed in. */
export interface DesktopPrefs {
  /** The last known value of the web service's flag; absent until it has been read once. */
  studioFlag?: boolean;
  /** Whether to open at login, as chosen in a run that registers no login item. */
  openAtLoginDev?: boolean;
  /** When absent, the Dock follows the Studio flag. */
  showInDock?: boolean;
  signInSkipped?: boolean;
}

export interface Preferences {
  /** Read from the file each time; a damaged file reads as empty. */
  readPrefs(): DesktopPrefs;
  /** Lays the patch over what is stored. */
  writePrefs(patch: DesktopPrefs): void;
}

export function openPreferences(folder: string): Preferences {
  const file = join(folder, "shell.json");

  function readPrefs(): DesktopPrefs {
    try {
      const stored: unknown = JSON.parse(readFileSync(file, "utf8"));
      return typeof stored === "object" && stored !== null && !Array.isArray(stored) ? stored : {};
    } catch {
      return {};
    }
  }

  return {
    readPrefs,
    writePrefs(patch) {
      const next = JSON.stringify({ ...readPrefs(), ...patch });
      mkdirSync(folder, { recursive: true });
      // A crash in the middle of writing leaves the old file whole.
      writeFileSync(`${file}.new`, next);
      renameSync(`${file}.new`, file);
    },
  };
}
