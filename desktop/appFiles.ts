import { readFile } from "node:fs/promises";
import { extname, join, normalize, sep } from "node:path";
import type { PageHeader, PageReply } from "./shell/shell";

/** The web service's addresses in the form that pages get them. */
export interface ServiceAddresses {
  siteOrigin: string;
  apiBase: string;
  isLocal?: boolean;
}

const TYPES: Record<string, string> = {
  ".html": "text/html; charset=utf-8",
  ".js": "text/javascript; charset=utf-8",
  ".css": "text/css; charset=utf-8",
  ".json": "application/json; charset=utf-8",
  ".map": "application/json; charset=utf-8",
  ".svg": "image/svg+xml",
  ".png": "image/png",
  ".jpg": "image/jpeg",
  ".woff2": "font/woff2",
  ".wasm": "application/wasm",
};
export const POPOVER_PAGE = "/desktop/menuBar.html";
/** The popover makes no network requests; it only uses its bridge. */
const POPOVER_POLICY =
  "default-src 'none'; script-src 'self'; style-src 'self' 'unsafe-inline'; font-src 'self'; img-src 'self'; base-uri 'none'";
const SERVICE_SCRIPT = "/service.js";
const WEB_FONT_SHEETS = "https://fonts.googleapis.com";
const WEB_FONT_FILES = "https://fonts.gstatic.com";
const DATABASES = "https://*.supabase.co wss://*.supabase.co";

/**
 * Answers requests of the application's own pages from its folder, as a plain web server would.
 * `hostedService` is the web service's address when it isn't on this machine.
 */
export function appFiles(
  root: string,
  hostedService: string | null,
  service: () => Promise<ServiceAddresses>,
) {
  const policy = { name: "Content-Security-Policy", value: contentPolicy(hostedService) };
  return async ({ pathname }: URL): Promise<PageReply> => {
    if (pathname === SERVICE_SCRIPT)
      return reply(200, TYPES[".js"]!, await service().then(serviceScript, problemScript));
    const file = fileOf(root, pathname);
    if (!file) return reply(403, "text/plain", "forbidden");
    try {
      const type = TYPES[extname(file)] ?? "application/octet-stream";
      const answer = reply(200, type, await readFile(file));
      if (extname(file) === ".html")
        answer.headers.push(pathname === POPOVER_PAGE ? { ...policy, value: POPOVER_POLICY } : policy);
      return answer;
    } catch {
      return reply(404, "text/plain", "not found");
    }
  };
}

/**
 * A deck can name any picture address, and must not reach this machine's other ports that way. Pages don't wait for
 * the local service's port, so their own policy can't name it: this script narrows it before anything is drawn.
 */
function serviceScript(addresses: ServiceAddresses): string {
  const policy = {
    httpEquiv: "Content-Security-Policy",
    content: `img-src 'self' data: blob: ${new URL(addresses.apiBase).origin}`,
  };
  return `globalThis.plovintaService = ${JSON.stringify(addresses)};
document.head.append(Object.assign(document.createElement("meta"), ${JSON.stringify(policy)}));`;
}

/** Shows the sentence in place of the page, which can't do anything without the service. */
function problemScript(error: Error): string {
  const style =
    "display: grid; place-content: center; height: 100vh; margin: 0 auto; max-width: 480px;" +
    "font: 15px/1.5 Inter, system-ui, sans-serif; text-align: center; color: #171717; background: #f5f5f5";
  return `stop();
const body = Object.assign(document.createElement("body"), ${JSON.stringify({ textContent: error.message, role: "alert" })});
body.style.cssText = ${JSON.stringify(style)};
document.documentElement.append(body);`;
}

/** Null for a path that leads out of the folder. */
function fileOf(root: string, pathname: string): string | null {
  const file = normalize(join(root, decodeURIComponent(pathname)));
  return file === root || file.startsWith(root + sep) ? file : null;
}

function reply(status: number, type: string, body: string | Uint8Array): PageReply {
  const headers = [
    { name: "Content-Type", value: type },
    { name: "Cache-Control", value: "no-cache" },
  ];
  return { status, headers, body: typeof body === "string" ? Buffer.from(body) : body };
}

function contentPolicy(hostedService: string | null): string {
  // Loopback is the agent relay and, when it isn't hosted, the web service.
  const service = `http://127.0.0.1:* ${hostedService ? new URL(hostedService).origin : ""}`.trim();
  return [
    "default-src 'self'",
    "script-src 'self'",
    `style-src 'self' 'unsafe-inline' ${service} ${WEB_FONT_SHEETS}`,
    `img-src 'self' data: blob: ${service}`,
    `font-src 'self' data: ${service} ${WEB_FONT_FILES}`,
    `connect-src 'self' data: blob: ${service} ws://127.0.0.1:* ${DATABASES} ${WEB_FONT_SHEETS} ${WEB_FONT_FILES}`,
    "base-uri 'none'",
  ].join("; ");
}

/** The hosted web service doesn't list the application's origin, so it is added here to let pages read the replies. */
export function withAppOrigin(headers: PageHeader[], appOrigin: string): PageHeader[] {
  const replaced = /^(access-control-allow-(origin|credentials)|vary)$/i;
  return [
    ...headers.filter(({ name }) => !replaced.test(name)),
    { name: "Access-Control-Allow-Origin", value: appOrigin },
    { name: "Vary", value: "Origin" },
  ];
}
