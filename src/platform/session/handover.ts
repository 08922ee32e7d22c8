const HANDOFF_TIMEOUT_MS = 3_000;
const PAIR_CODE = /^[A-Za-z0-9_-]+$/;

/** The session handed over under the code, unchecked; null when there is none. The site's own pages name no origin. */
export async function takeSessionHandoff(code: string, siteOrigin = ""): Promise<unknown> {
  if (!PAIR_CODE.test(code)) return null;
  try {
    const signal = AbortSignal.timeout(HANDOFF_TIMEOUT_MS);
    const response = await fetch(`${siteOrigin}/api/addin/pair/${code}`, { signal });
    return response.ok ? await response.json() : null;
  } catch {
    return null;
  }
}
