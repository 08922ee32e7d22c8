import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdirSync, readlinkSync, rmSync, statfsSync, writeFileSync } from "node:fs";
import { hostname } from "node:os";
import { join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { setTimeout as wait } from "node:timers/promises";

export interface BrowserStart {
  program: string;
  profileFolder: string;
  debuggingPort?: number;
}

export interface FirstWindow {
  address: string;
  width: number;
  height: number;
}

export interface BrowserProcess {
  child: ChildProcess;
  input: Writable;
  output: Readable;
}

const LONGEST_ENDING_MS = 4000;
const LOCK_CHECK_MS = 50;
/** The type numbers that Linux uses for NFS, SMB, CIFS and SMB2. */
const NETWORK_FILE_SYSTEMS = [0x6969, 0x517b, 0xff534d42, 0xfe534d42];
const SWITCHED_OFF = [
  "CalculateNativeWinOcclusion",
  "Translate",
  "MediaRouter",
  "GlobalMediaControls",
  // Made for browsing, and each costs time before the first page: a process for the next tab, and guesses about sites.
  "SpareRendererForSitePerProcess",
  "OptimizationHints",
  "SegmentationPlatform",
];

/**
 * The browser of a killed desktop process ends a moment after it. Until then it would open the next window itself, out
 * of this process' control.
 */
export async function awaitEarlierBrowser(profileFolder: string) {
  const endsBy = Date.now() + LONGEST_ENDING_MS;
  while (Date.now() < endsBy && isRunning(Number(/-(\d+)$/.exec(lockOf(profileFolder))?.[1])))
    await wait(LOCK_CHECK_MS);
}

/**
 * Removes the profile's lock if it was left by a killed browser before the computer was renamed. Otherwise the next
 * browser would ask whether to open a profile that is in use elsewhere. Call it only in the process that owns the user
 * folder.
 */
export function removeForeignLock(profileFolder: string) {
  const [, host] = /^(.*)-\d+$/.exec(lockOf(profileFolder)) ?? [];
  if (host === undefined || host === hostname() || isOnNetwork(profileFolder)) return;
  for (const name of ["SingletonLock", "SingletonCookie", "SingletonSocket"])
    rmSync(join(profileFolder, name), { force: true });
}

/** A profile on a network drive may really be in use on another computer. */
function isOnNetwork(folder: string): boolean {
  return NETWORK_FILE_SYSTEMS.includes(statfsSync(folder).type);
}

/** "HOST-PID" while a browser uses the profile, and after one that was killed. */
function lockOf(profileFolder: string): string {
  try {
    return readlinkSync(join(profileFolder, "SingletonLock"));
  } catch {
    return "";
  }
}

function isRunning(pid: number): boolean {
  try {
    return pid > 0 && process.kill(pid, 0);
  } catch {
    return false;
  }
}

/** Starts the browser with a first window. It ends when its last window closes, or when its pipes do. */
export function startBrowser(start: BrowserStart, window: FirstWindow): BrowserProcess {
  prepareProfile(start.profileFolder);
  const debugging = start.debuggingPort ? [`--remote-debugging-port=${start.debuggingPort}`] : [];
  const child = spawn(
    start.program,
    [
      ...sharedArguments(start.profileFolder),
      "--remote-debugging-pipe",
      ...debugging,
      appArgument(window.address),
      `--window-size=${window.width},${window.height}`,
    ],
    {
      stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
      // Control-C in a terminal reaches the whole process group. A browser that it ends loses what pages stored last.
      detached: process.platform !== "win32",
      // The toolkit of the system's dialogs would load a graphics driver for itself, for a tenth of a second.
      env: { ...process.env, GDK_GL: "disable" },
    },
  );
  return { child, input: child.stdio[3] as Writable, output: child.stdio[4] as Readable };
}

/** A second launch with the same profile hands its window to the browser that runs. */
export function launchWindow({ program, profileFolder }: BrowserStart, address: string): ChildProcess {
  return spawn(program, [...sharedArguments(profileFolder), appArgument(address)], { stdio: "ignore" });
}

/** Other users can read command lines, so the window is sent to the full address only after it has opened. */
function appArgument(address: string): string {
  return `--app=${address.replace(/[?#].*/s, "")}`;
}

function sharedArguments(profileFolder: string): string[] {
  // The browser refuses to start as root with its sandbox, and warns in each window without it.
  const asRoot = process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : [];
  // The first page would wait for the network's own process. Other systems keep it: there it has a sandbox.
  const network = process.platform === "linux" ? ["--enable-features=NetworkServiceInProcess2"] : [];
  return [
    `--user-data-dir=${profileFolder}`,
    "--no-first-run",
    "--no-default-browser-check",
    "--disable-sync",
    "--disable-background-networking",
    "--disable-component-update",
    "--disable-default-apps",
    "--disable-extensions",
    "--disable-breakpad",
    // Agents work on in windows that others cover.
    "--disable-background-timer-throttling",
    "--disable-backgrounding-occluded-windows",
    "--disable-renderer-backgrounding",
    `--disable-features=${SWITCHED_OFF.join(",")}`,
    ...network,
    // The profile holds no passwords. Without these options, the system may ask for its key ring at every start.
    "--password-store=basic",
    "--use-mock-keychain",
    ...asRoot,
  ];
}

/** Makes the browser ask where to save files, so that windows get the system's own save dialog. */
function prepareProfile(folder: string) {
  const preferences = join(folder, "Default", "Preferences");
  if (existsSync(preferences)) return;
  mkdirSync(join(folder, "Default"), { recursive: true });
  writeFileSync(
    preferences,
    JSON.stringify({
      download: { prompt_for_download: true },
      credentials_enable_service: false,
      autofill: { profile_enabled: false, credit_card_enabled: false },
      translate: { enabled: false },
    }),
  );
  writeFileSync(join(folder, "First Run"), "");
}
