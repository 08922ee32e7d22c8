import { endpoints } from "../platform/session/endpoints";

/** Fetches a picture that a deck names. Decks come from anywhere, so they can't make the page call this machine or its network. */
export async function fetchPicture(address: string): Promise<Blob> {
  const url = new URL(address, location.href);
  const isOwn =
    url.protocol === "blob:" || [location.origin, new URL(endpoints.apiBase).origin].includes(url.origin);
  if (!isOwn && !isPublicAddress(url))
    throw new Error(`${address}: pictures are fetched only from the public web`);
  // A redirect could lead anywhere.
  const response = await fetch(url, { redirect: "error", credentials: "omit" });
  if (!response.ok) throw new Error(`${address}: HTTP ${response.status}`);
  return response.blob();
}

/** True for a host name on the public web; false for numeric addresses and names of a local network. */
function isPublicAddress({ protocol, hostname }: URL): boolean {
  const isLocalName = /(^|\.)(localhost|local|internal|lan|home|arpa)\.?$/.test(hostname);
  return /^https?:$/.test(protocol) && /\.[a-z][a-z0-9-]*\.?$/.test(hostname) && !isLocalName;
}
