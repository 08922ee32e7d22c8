/*
 * Checks the untyped body of a run request and builds a typed one from it. A bad prompt, mode or
 * image is refused with a 400, while an unusable model, thread id or token counts as absent. The
 * order of the checks decides which error the caller sees: prompt, mode, client, then images.
 */
import {
  CHAT_IMAGE_MIMES,
  type ChatImage,
  MAX_CHAT_IMAGES,
  MAX_IMAGE_B64,
  RUN_MODES,
  type RunRequest,
} from "../../agent/protocol";
import { fieldsOf } from "../../base/fieldsOf";
import { HttpError } from "../httpError";
import { asText, oneOf, textOf } from "../outsideData";
import type { Client } from "../server/clients";

const MAX_AUTH_TOKEN_LENGTH = 4096;
/**
 * Asks for at least one character of the alphabet; a data URL fails on its colon.
 */
const BASE64 = /^[A-Za-z0-9+/]+=*$/;

/** A provider that doesn't exist fails the run, not the request. */
export interface AcceptedRequest extends Omit<RunRequest, "provider"> {
  provider?: string;
  images: ChatImage[];
}

/** Reads the body of POST /v1/runs. `findClient` throws for a client that isn't the caller's. */
export function parseRunRequest(
  body: unknown,
  findClient: (id: string) => Client,
): { client: Client; request: AcceptedRequest } {
  const fields = fieldsOf(body);
  const prompt = textOf(fields.prompt);
  if (!prompt.trim()) throw new HttpError(400, "prompt required");
  const mode = oneOf(RUN_MODES, fields.mode);
  if (!mode) throw new HttpError(400, "mode must be chat, write or build");
  const client = findClient(textOf(fields.clientId));
  const authToken = textOf(fields.authToken);
  // A token of 4097 characters is dropped without an error. An empty model or thread id becomes
  // undefined, but an empty provider stays an empty string.
  const request = {
    prompt,
    mode,
    images: chatImages(fields.images),
    provider: fields.provider === undefined || fields.provider === null ? undefined : asText(fields.provider),
    model: textOf(fields.model) || undefined,
    threadId: textOf(fields.threadId) || undefined,
    context: fields.context,
    textOnly: fields.textOnly === true,
    authToken: (authToken.length <= MAX_AUTH_TOKEN_LENGTH && authToken) || undefined,
  };
  return { client, request };
}

/**
 * The default covers a missing list; null is refused.
 */
function chatImages(images: unknown = []): ChatImage[] {
  if (!Array.isArray(images) || images.length > MAX_CHAT_IMAGES)
    throw new HttpError(400, `images must be an array of at most ${MAX_CHAT_IMAGES}`);
  // An entry that is no object reads as one without fields, and fails on its type.
  return images.map(fieldsOf).map((image) => {
    const mimeType = oneOf(CHAT_IMAGE_MIMES, image.mimeType);
    const data = textOf(image.data);
    if (!mimeType) throw new HttpError(400, "image mimeType must be png, jpeg, webp or gif");
    if (!BASE64.test(data)) throw new HttpError(400, "image data must be base64");
    if (data.length > MAX_IMAGE_B64) throw new HttpError(400, "image too large");
    return { mimeType, data };
  });
}
