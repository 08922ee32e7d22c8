const FRAME_END = /\r?\n\r?\n/;

/** Yields the JSON value of each server-sent event. Throws on one that isn't JSON, and when the stream breaks. */
export async function* readEventStream(body: ReadableStream<Uint8Array>): AsyncGenerator<unknown> {
  const reader = body.getReader();
  const decoder = new TextDecoder();
  let buffer = "";
  try {
    for (let hasEnded = false; !hasEnded; ) {
      const { done, value } = await reader.read();
      hasEnded = done;
      const frames = (buffer + decoder.decode(value, { stream: !done })).split(FRAME_END);
      buffer = done ? "" : (frames.pop() ?? "");
      for (const data of frames.map(frameData)) if (data) yield JSON.parse(data);
    }
  } finally {
    // Closes the connection when the caller leaves early. A broken stream rejects with the error already thrown.
    void reader.cancel().catch(() => undefined);
  }
}

function frameData(frame: string): string {
  return frame
    .split("\n")
    .filter((line) => line.startsWith("data:"))
    .map((line) => line.slice("data:".length).trim())
    .join("");
}
