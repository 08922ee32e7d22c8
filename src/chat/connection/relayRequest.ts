export interface RelayRequest {
  method: string;
  path: string;
  body?: unknown;
  token?: string;
  port: number;
  timeoutMs?: number;
  /** Lets the request outlive the page. */
  keepalive?: boolean;
}

export interface RelayReply {
  status: number;
  /** Null when the body isn't JSON. */
  json: unknown;
}

/** A request to the agent relay on this machine. Rejects without a timely reply. */
export async function relayRequest({
  method,
  path,
  body,
  token,
  port,
  timeoutMs = 30_000,
  keepalive = false,
}: RelayRequest): Promise<RelayReply> {
  const response = await fetch(`http://127.0.0.1:${port}${path}`, {
    method,
    keepalive,
    headers: {
      ...(token && { Authorization: `Bearer ${token}` }),
      ...(body !== undefined && { "Content-Type": "application/json" }),
    },
    ...(body !== undefined && { body: JSON.stringify(body) }),
    signal: AbortSignal.timeout(timeoutMs),
  });
  return { status: response.status, json: await response.json().catch(() => null) };
}
