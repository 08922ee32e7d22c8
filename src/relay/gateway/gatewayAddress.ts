const LANGDOCK_DOMAIN = "langdock.com";

export function gatewayLabel(baseUrl: string): string {
  if (!URL.canParse(baseUrl)) return "Gateway";
  return isOnDomain(baseUrl, LANGDOCK_DOMAIN) ? "Langdock" : new URL(baseUrl).hostname;
}

/** Subdomains count. */
export function isOnDomain(address: string, domain: string): boolean {
  return URL.canParse(address) && `.${new URL(address).hostname}`.endsWith(`.${domain}`);
}

/** Whether a key may be sent there: encrypted, or without leaving this machine. */
export function isSafeForKeys(address: string): boolean {
  const { protocol, hostname } = new URL(address);
  return protocol === "https:" || hostname === "localhost" || hostname === "127.0.0.1";
}

export function withoutTrailingSlashes(address: string): string {
  return address.replace(/\/+$/, "");
}
