import { homedir } from "node:os";
import { join } from "node:path";
import { version } from "../package.json";

/** Origin of the application's pages. No server has this address: the shell answers all requests to it. */
export const APP_ORIGIN = "https://plovinta.localhost";
export const AUTH_SCHEME = "plovinta";
/** Without a display the pages are served here, always the same, so that decks are found again. */
export const PAGE_PORT = 4650;

export interface Settings {
  version: string;
  dev: boolean;
  test: boolean;
  /** Files are saved here without a dialog. */
  testSaveFolder: string | null;
  /** For tests of the sign-in window, which then shows a blank page. */
  testSignInWindow: boolean;
  /** Decides for or against the Studio without asking the web service. */
  studioPin: boolean | null;
  /** The web service to use in place of the one on this machine, without a trailing slash. */
  apiBase: string | null;
  allowLoginItem: boolean;
  /** False by default for a clone, which collects usage data only when told to. */
  collectsUsage: boolean;
  /** A git address; never under `--dev`. */
  updateFeed: string | null;
  feedbackRepo: string | null;
  debuggingPort?: number;
  /** Used in place of the relay's own ports. */
  relayPorts?: number[];
  /** The relay offers its mock agent. */
  relayMock: boolean;
  /** The relay only pretends to install and sign in agents; a number is each step's pause in milliseconds. */
  relayMockSetup: boolean | number;
  userFolder: string;
}

export function readSettings(argv: readonly string[], env: NodeJS.ProcessEnv): Settings {
  const dev = argv.includes("--dev");
  const test = dev && env.PLOVINTA_TEST === "1";
  const pin = dev ? env.PLOVINTA_STUDIO : undefined;
  const debuggingPort = dev ? Number(env.PLOVINTA_DEBUGGING_PORT) : 0;
  const relayPorts = (dev ? (env.PLOVINTA_RELAY_PORTS ?? "") : "")
    .split(",")
    .map(Number)
    .filter((port) => Number.isInteger(port) && port > 0);
  const mockSetup = dev ? env.PLOVINTA_RELAY_MOCK_SETUP : undefined;
  return {
    version,
    dev,
    test,
    testSaveFolder: (dev && env.PLOVINTA_TEST_SAVE_DIR) || null,
    testSignInWindow: test && env.PLOVINTA_TEST_GATE === "1",
    studioPin: pin === "0" || pin === "1" ? pin === "1" : null,
    apiBase: env.PLOVINTA_API_BASE?.replace(/\/+$/, "") || null,
    allowLoginItem: !dev || env.PLOVINTA_ALLOW_LOGIN_ITEM === "1",
    collectsUsage: env.PLOVINTA_ANALYTICS_DEV === "1",
    updateFeed: (!dev && env.PLOVINTA_UPDATE_FEED) || null,
    feedbackRepo: env.GITHUB_FEEDBACK_REPO || null,
    debuggingPort: debuggingPort > 0 ? debuggingPort : undefined,
    relayPorts: relayPorts.length > 0 ? relayPorts : undefined,
    relayMock: dev && env.PLOVINTA_RELAY_MOCK === "1",
    relayMockSetup: Number(mockSetup) || Boolean(mockSetup),
    userFolder: join(applicationData(env), "Plovinta"),
  };
}

function applicationData(env: NodeJS.ProcessEnv): string {
  if (process.platform === "darwin") return join(homedir(), "Library", "Application Support");
  if (process.platform === "win32") return env.APPDATA || join(homedir(), "AppData", "Roaming");
  return env.XDG_CONFIG_HOME || join(homedir(), ".config");
}
