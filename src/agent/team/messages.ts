// A conversation with the team model, in the shapes of the Messages interface.

import type { ChatImage } from "../protocol";
import type { ActionResult, ToolDescriptor } from "../tools/toolTypes";

export interface TextBlock {
  type: "text";
  text: string;
}

export interface ImageBlock {
  type: "image";
  source: { type: "base64"; media_type: string; data: string };
}

export interface ToolUseBlock {
  type: "tool_use";
  id: string;
  name: string;
  input: unknown;
}

export interface ToolResultBlock {
  type: "tool_result";
  tool_use_id: string;
  is_error: boolean;
  content: string | (TextBlock | ImageBlock)[];
}

export type AssistantBlock = TextBlock | ToolUseBlock;
export type UserContent = string | (TextBlock | ImageBlock | ToolResultBlock)[];
export type TeamMessage =
  { role: "user"; content: UserContent } | { role: "assistant"; content: AssistantBlock[] };

export interface TeamTool {
  name: string;
  description: string;
  input_schema: ToolDescriptor["inputSchema"];
}

const MAX_THREADS = 50;

/** The conversations that can be continued: the last 50 that had a successful run, without their images. */
export class TeamThreads {
  readonly #threads = new Map<string, TeamMessage[]>();

  /** A copy, for the loop to extend. An unknown thread is empty. */
  read(threadId: string): TeamMessage[] {
    // The array is new, but the messages in it are shared with the stored thread, so a caller may
    // push to it but must not change a message in place.
    return [...(this.#threads.get(threadId) ?? [])];
  }

  keep(threadId: string, messages: readonly TeamMessage[]): void {
    // Setting an existing key would leave it at its old place in the Map, so the id is deleted
    // first and goes to the end. The key order thus runs from the least to the most recently kept
    // thread.
    this.#threads.delete(threadId);
    this.#threads.set(threadId, dropImages(messages));
    // One call adds at most one id, so dropping a single one is enough: with 50 threads stored,
    // keeping a new one makes 51 and removes the first key.
    const [oldest] = this.#threads.keys();
    if (this.#threads.size > MAX_THREADS) this.#threads.delete(oldest);
  }
}

export function teamTools(tools: readonly ToolDescriptor[]): TeamTool[] {
  return tools.map(({ name, description, inputSchema }) => ({
    name,
    description,
    input_schema: inputSchema,
  }));
}

export function userContent(text: string, images: readonly ChatImage[] = []): UserContent {
  // Images come ahead of the text; without images the content stays a plain string instead of a
  // list with one block.
  return images.length > 0 ? [...images.map(imageBlock), { type: "text", text }] : text;
}

export function toolResultBlock(callId: string, result: ActionResult): ToolResultBlock {
  // A failure goes back as its error string with `is_error` set, so the model reads what went
  // wrong as the tool's answer.
  const content = result.ok
    ? result.content.map((part) => (part.type === "image" ? imageBlock(part) : part))
    : result.error;
  return { type: "tool_result", tool_use_id: callId, is_error: !result.ok, content };
}

/** Replaces attached images, and those that tools returned, with the text "[image]". */
function dropImages(messages: readonly TeamMessage[]): TeamMessage[] {
  return messages.map((message) => {
    if (message.role !== "user" || typeof message.content === "string") return message;
    // Images occur at two depths, directly in a message and inside a tool result's content. New
    // blocks are built where one is replaced, so the messages passed in stay as they were.
    const content = message.content.map((block) => {
      if (block.type !== "tool_result") return withoutImage(block);
      return typeof block.content === "string"
        ? block
        : { ...block, content: block.content.map(withoutImage) };
    });
    return { role: "user", content };
  });
}

function imageBlock({ mimeType, data }: ChatImage): ImageBlock {
  return { type: "image", source: { type: "base64", media_type: mimeType, data } };
}

function withoutImage(block: TextBlock | ImageBlock): TextBlock {
  return block.type === "image" ? { type: "text", text: "[image]" } : block;
}
