import { sha256Hex } from "../../base/digest";
import { contentText } from "./refusedPush";
import type { CloudDoc } from "./syncTypes";

type Content = Pick<CloudDoc, "data" | "deletedAt">;

/** The name under which the cache keeps the record. */
export const SENT_KEY = "sent";

/**
 * What was sent and not answered, by document key. An answer can get lost after the server has stored the
 * document; its row is then recognised as this device's own, not taken for someone else's change.
 */
export class SentPushes {
  private readonly digests = new Map<string, string[]>();

  /** `keep` stores the record where the next run of the page finds it. */
  constructor(private readonly keep: (text: string) => Promise<void>) {}

  load(text: string | undefined): void {
    try {
      for (const [key, digests] of JSON.parse(text ?? "[]")) this.digests.set(key, digests);
    } catch {
      console.warn("[cloud] the record of sent documents is damaged; it starts anew");
    }
  }

  /** Await it before sending. */
  note(key: string, content: Content): Promise<void> {
    this.digests.set(key, [...(this.digests.get(key) ?? []), digestOf(content)]);
    return this.keep(JSON.stringify([...this.digests]));
  }

  answered(key: string): void {
    this.digests.delete(key);
    void this.keep(JSON.stringify([...this.digests]));
  }

  has(key: string, content: Content): boolean {
    return (this.digests.get(key) ?? []).includes(digestOf(content));
  }
}

function digestOf(content: Content): string {
  return sha256Hex(contentText(content));
}
