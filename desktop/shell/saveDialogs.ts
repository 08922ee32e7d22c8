/*
 * Saves bytes by making the page click a download link to a one-time address on the application's
 * origin. `save` stores the content under that address and waits, `answer` serves it when the
 * address is requested, and `handle` turns the browser's download events into the result. The
 * three share one map, where an entry stays until its save settles.
 */
import { randomUUID } from "node:crypto";
import type { PageReply, ShellWindow } from "./shell";

const FOLDER = "/.save/";

interface Save {
  content: Uint8Array;
  downloadId?: string;
  done(path: string | null): void;
  fail(error: Error): void;
}

/** Saves files as downloads, because those bring the system's own save dialog on every system. */
export class SaveDialogs {
  readonly #saves = new Map<string, Save>();

  constructor(private readonly appOrigin: string) {}

  async save(window: ShellWindow, defaultName: string, content: Uint8Array): Promise<string | null> {
    const address = `${this.appOrigin}${FOLDER}${randomUUID()}`;
    try {
      return await new Promise<string | null>((done, fail) => {
        this.#saves.set(address, { content, done, fail });
        const link = `Object.assign(document.createElement("a"), ${JSON.stringify({ href: address, download: defaultName })})`;
        // A click that succeeds settles nothing here: the promise then waits for `handle`. Only a
        // failed evaluation ends it at once.
        window.evaluate(`${link}.click()`).catch(fail);
      });
    } finally {
      this.#saves.delete(address);
    }
  }

  /** The content of a file that is being saved, when the address is one. */
  answer(url: URL): PageReply | null {
    const save = this.#saves.get(url.href);
    if (!save) return null;
    const headers = [{ name: "Content-Type", value: "application/octet-stream" }];
    return { status: 200, headers, body: save.content };
  }

  // biome-ignore lint/suspicious/noExplicitAny: the browser's own protocol
  handle(method: string, params: any) {
    if (method === "Browser.downloadWillBegin") {
      const begun = this.#saves.get(params.url);
      if (begun) begun.downloadId = params.guid;
      return;
    }
    // The address was matched to a guid when the download began, and later events are found by
    // that guid. Downloads that weren't started here find no entry and are ignored.
    const save = [...this.#saves.values()].find(({ downloadId }) => downloadId === params.guid);
    if (!save) return;
    if (params.state === "completed")
      if (params.filePath) save.done(params.filePath);
      else save.fail(new Error("The file is saved, but this browser doesn't say where. Update the browser."));
    else if (params.state === "canceled")
      if (params.receivedBytes > 0) save.fail(new Error("The file couldn't be written. Try another folder."));
      else save.done(null);
  }
}
