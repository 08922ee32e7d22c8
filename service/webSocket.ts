/*
 * Speaks the server's side of the WebSocket protocol on a raw socket. After the handshake,
 * `acceptWebSocket` hands the caller a peer for sending and gets back the events to call. Incoming
 * bytes gather in `waiting`, `readFrame` cuts whole frames off its front, and `takePiece` joins
 * fragments into one text for `message`. This state belongs to one call, so connections share none
 * of it.
 */
import { createHash } from "node:crypto";
import type { IncomingMessage } from "node:http";
import type { Duplex } from "node:stream";

export interface WebSocketPeer {
  send(text: string): void;
  close(): void;
}

export interface WebSocketEvents {
  message(text: string): void;
  closed(): void;
}

/**
 * Caps a single frame as well as the sum of a message's fragments.
 */
const MESSAGE_LIMIT = 4 * 1024 * 1024;
const TEXT = 1;
const CLOSE = 8;
const PING = 9;
const PONG = 10;

/**
 * Answers an upgrade request as RFC 6455 asks, then tells the peer's events to what `connected` gives. The caller
 * handles the socket's errors.
 */
export function acceptWebSocket(
  request: IncomingMessage,
  socket: Duplex,
  head: Buffer,
  connected: (peer: WebSocketPeer) => WebSocketEvents,
): void {
  const key = request.headers["sec-websocket-key"];
  if (!key || request.headers.upgrade?.toLowerCase() !== "websocket") {
    socket.end("HTTP/1.1 400 Bad Request\r\nConnection: close\r\n\r\n");
    return;
  }
  const accept = createHash("sha1").update(`${key}258EAFA5-E914-47DA-95CA-C5AB0DC85B11`).digest("base64");
  socket.write(
    "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n" +
      `Sec-WebSocket-Accept: ${accept}\r\n\r\n`,
  );

  let waiting = head;
  let pieces: Buffer[] = [];
  // Once the socket has ended it is no longer writable, so a client's answer to our close frame
  // doesn't send a second one.
  const close = () => {
    if (!socket.writable) return;
    socket.end(frame(CLOSE, Buffer.alloc(0)));
  };
  const events = connected({
    send: (text) => void (socket.writable && socket.write(frame(TEXT, Buffer.from(text)))),
    close,
  });
  socket.on("data", (data: Buffer) => {
    waiting = waiting.length ? Buffer.concat([waiting, data]) : data;
    readFrames();
  });
  socket.on("close", () => events.closed());
  // `head` holds bytes that came along with the upgrade request. They are read later, so that this
  // function returns before the first `message`.
  if (head.length) setImmediate(readFrames);

  function readFrames() {
    for (let next = readFrame(waiting); next; next = readFrame(waiting)) {
      if (next === "invalid") {
        socket.destroy();
        return;
      }
      waiting = waiting.subarray(next.size);
      if (next.opcode === CLOSE) close();
      else if (next.opcode === PING) socket.write(frame(PONG, next.content));
      else if (next.opcode <= 2) takePiece(next.content, next.isLast);
    }
  }

  // Decodes only after joining, because a fragment may end in the middle of a UTF-8 character.
  function takePiece(content: Buffer, isLast: boolean) {
    pieces.push(content);
    if (pieces.reduce((size, piece) => size + piece.length, 0) > MESSAGE_LIMIT) socket.destroy();
    else if (isLast) {
      const text = Buffer.concat(pieces).toString("utf8");
      pieces = [];
      events.message(text);
    }
  }
}

interface Frame {
  opcode: number;
  isLast: boolean;
  content: Buffer;
  /** Bytes it took, its head included. */
  size: number;
}

/** Null until the whole frame has arrived. Frames of a client are always masked. */
function readFrame(data: Buffer): Frame | "invalid" | null {
  if (data.length < 2) return null;
  const short = data[1]! & 127;
  const lengthBytes = short === 126 ? 2 : short === 127 ? 8 : 0;
  // Two fixed bytes, the longer length if there is one, then four of mask: content of 300 bytes
  // starts at 8 and the frame takes 308.
  const start = 2 + lengthBytes + 4;
  if (data.length < start) return null;
  const length = lengthBytes
    ? Number(data.readUIntBE(lengthBytes === 8 ? 4 : 2, lengthBytes === 8 ? 6 : 2))
    : short;
  // Checked before the content has arrived, so an oversized frame is refused by its head alone and
  // never gathered.
  if ((data[1]! & 128) === 0 || length > MESSAGE_LIMIT) return "invalid";
  if (data.length < start + length) return null;
  const mask = data.subarray(start - 4, start);
  // A copy, because unmasking writes into it and `subarray` shares its memory with `data`.
  const content = Buffer.from(data.subarray(start, start + length));
  for (let index = 0; index < content.length; index++) content[index]! ^= mask[index & 3]!;
  return { opcode: data[0]! & 15, isLast: (data[0]! & 128) !== 0, content, size: start + length };
}

/**
 * Sends each message as one unmasked frame. 125 bytes fit the second byte, 300 put 126 there and
 * the length in two more, 70000 put 127 and use eight.
 */
function frame(opcode: number, content: Buffer): Buffer {
  const { length } = content;
  const head = Buffer.alloc(length < 126 ? 2 : length < 65536 ? 4 : 10);
  head[0] = 128 | opcode;
  head[1] = length < 126 ? length : length < 65536 ? 126 : 127;
  if (head.length === 4) head.writeUInt16BE(length, 2);
  if (head.length === 10) head.writeBigUInt64BE(BigInt(length), 2);
  return Buffer.concat([head, content]);
}
