/** The origins of the product's site: an https one with and without "www.". */
export function siteOrigins(address: string): string[] {
  const { origin, protocol, host } = new URL(address);
  if (protocol !== "https:") return [origin];
  const bare = host.replace(/^www\./, "");
  return [`https://${bare}`, `https://www.${bare}`];
}

/** Whether an address belongs to the product: https on its site's domain, or the local service itself. */
export function isProductPage(address: string, siteOrigin: string): boolean {
  if (!URL.canParse(address) || !URL.canParse(siteOrigin)) return false;
  const url = new URL(address);
  const site = new URL(siteOrigin);
  if (url.origin === site.origin) return true;
  const isWithinSite = url.hostname === site.hostname || url.hostname.endsWith(`.${site.hostname}`);
  return site.protocol === "https:" && url.protocol === "https:" && isWithinSite;
}
