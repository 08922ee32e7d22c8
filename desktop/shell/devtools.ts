import type { Readable, Writable } from "node:stream";

export interface DevtoolsEvent {
  method: string;
  // The protocol's records are as many as its events; each handler names the fields that it reads.
  // biome-ignore lint/suspicious/noExplicitAny: the browser's own protocol
  params: any;
  /** The page that it concerns, or none for the browser itself. */
  sessionId?: string;
}

export interface Devtools {
  // biome-ignore lint/suspicious/noExplicitAny: the browser's own protocol
  send(method: string, params?: object, sessionId?: string): Promise<any>;
}

/** The command was under way when the browser ended, or came after that. */
export class BrowserEnded extends Error {
  constructor() {
    super("The browser has ended");
  }
}

interface Answer {
  id: number;
  result: unknown;
  error?: { message: string };
}

/** The browser's control protocol over a pair of pipes: JSON texts, each ended by a zero byte. */
export function connectDevtools(
  input: Writable,
  output: Readable,
  onEvent: (event: DevtoolsEvent) => void,
): Devtools {
  const waiting = new Map<number, { resolve(value: unknown): void; reject(error: Error): void }>();
  let lastId = 0;
  let isClosed = false;
  let pieces: Buffer[] = [];

  output.on("data", (data: Buffer) => {
    let start = 0;
    for (let end = data.indexOf(0); end !== -1; end = data.indexOf(0, start)) {
      receive(Buffer.concat([...pieces, data.subarray(start, end)]).toString("utf8"));
      pieces = [];
      start = end + 1;
    }
    if (start < data.length) pieces.push(data.subarray(start));
  });
  const close = () => {
    isClosed = true;
    for (const { reject } of waiting.values()) reject(new BrowserEnded());
    waiting.clear();
  };
  output.on("close", close);
  output.on("error", close);
  input.on("error", close);

  function receive(text: string) {
    const message = JSON.parse(text) as Answer | DevtoolsEvent;
    if (!("id" in message)) return onEvent(message);
    const caller = waiting.get(message.id);
    waiting.delete(message.id);
    if (message.error) caller?.reject(new Error(message.error.message));
    else caller?.resolve(message.result);
  }

  return {
    send(method, params = {}, sessionId) {
      const id = ++lastId;
      return new Promise((resolve, reject) => {
        if (isClosed) return reject(new BrowserEnded());
        waiting.set(id, { resolve, reject });
        input.write(`${JSON.stringify({ id, method, params, sessionId })}\0`);
      });
    },
  };
}
