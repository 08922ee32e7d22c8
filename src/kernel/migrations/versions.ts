import { version as RELEASE } from "../../../package.json";

/** The version that documents are stamped with: inside a browser extension, that of its manifest. */
export function appVersion(): string {
  try {
    return extensionRuntime()?.getManifest?.().version?.trim() || RELEASE;
  } catch {
    // The extension was updated or removed while the page was open.
    return RELEASE;
  }
}

/** Negative when `a` is older than `b`. Whatever isn't numbers joined by dots counts as older than any version. */
export function compareVersions(a: string | undefined, b: string | undefined): -1 | 0 | 1 {
  const left = versionNumbers(a);
  const right = versionNumbers(b);
  if (!left || !right) return left ? 1 : right ? -1 : 0;
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    const difference = (left[i] ?? 0) - (right[i] ?? 0);
    if (difference !== 0) return difference < 0 ? -1 : 1;
  }
  return 0;
}

function versionNumbers(version: string | undefined): number[] | undefined {
  const text = version?.trim() ?? "";
  return /^\d+(?:\.\d+)*$/.test(text) ? text.split(".").map(Number) : undefined;
}

interface ExtensionRuntime {
  getManifest?(): { version?: string };
}

/** The `chrome.runtime` of extension pages. */
function extensionRuntime(): ExtensionRuntime | undefined {
  return (globalThis as { chrome?: { runtime?: ExtensionRuntime } }).chrome?.runtime;
}
