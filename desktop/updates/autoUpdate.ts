import { downloadUpdate, installUpdate, type Update } from "./gitFeed";

export interface AutoUpdateOptions {
  /** The folder that the application runs from. */
  clone: string;
  /** A git address: https, ssh or a folder. */
  feed: string;
  /** Asks the user; true for the first button. */
  ask(question: { message: string; detail: string; buttons: [yes: string, no: string] }): Promise<boolean>;
  /** Quits in order and starts the application again. */
  restart(): void;
}

export interface AutoUpdate {
  /** The last step of an ordinary quit. Does nothing without a downloaded update. */
  install(): Promise<void>;
}

const CHECK_INTERVAL_MS = 4 * 60 * 60 * 1000;

/** Checks now and every four hours. Each version is offered once. */
export function startAutoUpdate({ clone, feed, ask, restart }: AutoUpdateOptions): AutoUpdate {
  let ready: Update | null = null;

  async function check() {
    // A feed that can't be reached is asked again at the next check, without a message.
    const update = await downloadUpdate(clone, feed).catch(() => null);
    if (!update) return;
    const isOffered = update.version === ready?.version;
    ready = update;
    if (isOffered) return;
    const message = `Plovinta ${update.version} is ready`;
    if (await ask({ message, detail: "Restart to finish updating.", buttons: ["Restart now", "Later"] }))
      restart();
  }

  void check();
  setInterval(check, CHECK_INTERVAL_MS).unref();
  return {
    async install() {
      if (!ready) return;
      await installUpdate(clone, ready).catch((error) =>
        console.error("[update] it wasn't installed:", error.message),
      );
    },
  };
}
