/*
 * Finds a browser to launch by trying file names in the folders of PATH, then fixed macOS paths,
 * until one passes the executable test.
 */
import { accessSync, constants } from "node:fs";
import { delimiter, join } from "node:path";

const NAMES = [
  "chromium",
  "chromium-browser",
  "google-chrome-stable",
  "google-chrome",
  "microsoft-edge",
  "msedge",
];
const USUAL_PLACES = [
  "/Applications/Google Chrome.app/Contents/MacOS/Google Chrome",
  "/Applications/Chromium.app/Contents/MacOS/Chromium",
  "/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge",
];

/** The installed Chromium-family browser: PLOVINTA_BROWSER when set, else the first found, else null. */
export function findChromium() {
  // Returned without the test below.
  if (process.env.PLOVINTA_BROWSER) return process.env.PLOVINTA_BROWSER;
  const folders = (process.env.PATH ?? "").split(delimiter).filter(Boolean);
  // The order of names outranks that of folders: chromium in the last folder wins over
  // google-chrome in the first.
  const candidates = [
    ...NAMES.flatMap((name) => folders.map((folder) => join(folder, name))),
    ...USUAL_PLACES,
  ];
  return candidates.find(isExecutable) ?? null;
}

/**
 * accessSync reports by throwing, which becomes false here.
 */
function isExecutable(path) {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
