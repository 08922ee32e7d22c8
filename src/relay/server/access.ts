import type { RelayOptions } from "./relayOptions";

const DEV_ORIGIN = /^http:\/\/(localhost|127\.0\.0\.1)(:\d+)?$/;

/** A web page can point a name of its own at this machine, and would then send no Origin header. */
export function isOwnHost(host: string | undefined, port: number): boolean {
  return host === `127.0.0.1:${port}` || host === `localhost:${port}`;
}

/** Agents and the desktop process send no origin. */
export function originAllowed(
  origin: string | undefined,
  { origins = [], devOrigins = false }: Pick<RelayOptions, "origins" | "devOrigins">,
): boolean {
  if (origin === undefined || origin.startsWith("chrome-extension://")) return true;
  return origins.includes(origin) || (devOrigins && DEV_ORIGIN.test(origin));
}

export function corsHeaders(origin: string): Map<string, string> {
  return new Map([
    ["Access-Control-Allow-Origin", origin],
    ["Vary", "Origin"],
    ["Access-Control-Allow-Methods", "GET, POST, PUT, DELETE, OPTIONS"],
    ["Access-Control-Allow-Headers", "Authorization, Content-Type, Mcp-Session-Id"],
    ["Access-Control-Allow-Private-Network", "true"],
    ["Access-Control-Max-Age", "600"],
  ]);
}

/** Returns the token of an Authorization header; empty when it has none. */
export function bearer(header = ""): string {
  return header.startsWith("Bearer ") ? header.slice("Bearer ".length) : "";
}
