import { Listeners } from "../../base/listeners";
import { oneAtATime } from "../../base/oneAtATime";
import type { LocalDocuments } from "./localDocuments";
import type { CloudSyncOptions, SyncStatus, Unsent } from "./syncTypes";

interface SyncSessionOptions extends Pick<CloudSyncOptions, "lastUser" | "onSession"> {
  currentUser: CloudSyncOptions["userId"];
  documents: LocalDocuments;
  signal: AbortSignal;
  /** Reads this device's copy of the user's documents. */
  open(userId: string): Promise<void>;
  /** Somebody is signed in for the first time since the start: the work with the server can begin. */
  begin(): Promise<void>;
  /** The user is signed in again. */
  resume(): Promise<void>;
}

/** The user whose documents the store holds. They stay with that account, even if another user signs in. */
export class SyncSession {
  readonly statusListeners = new Listeners<[status: SyncStatus]>("cloud");
  private user: string | null = null;
  private current: SyncStatus = "signed-out";
  private left: Unsent | null = null;

  constructor(private readonly options: SyncSessionOptions) {}

  get userId(): string | null {
    return this.user;
  }

  get status(): SyncStatus {
    return this.current;
  }

  get unsent(): Unsent | null {
    return this.left;
  }

  setUnsent(next: Unsent | null): void {
    if (next === this.left) return;
    this.left = next;
    this.statusListeners.emit(this.current);
  }

  setStatus(next: SyncStatus): void {
    if (next === this.current) return;
    this.current = next;
    this.statusListeners.emit(next);
  }

  /** Opens the documents of who is signed in, or was last. */
  async open(): Promise<void> {
    const { currentUser, lastUser } = this.options;
    const user = await currentUser();
    const shown = user ?? lastUser?.get() ?? null;
    if (shown) await this.options.open(shown);
    this.user = user;
    if (user) this.current = "active";
  }

  async start(): Promise<SyncStatus> {
    const { signal, onSession } = this.options;
    if (this.user) await this.begin(this.user);
    if (onSession && !signal.aborted)
      signal.addEventListener(
        "abort",
        onSession(() => void this.changed()),
      );
    return this.current;
  }

  /** Call it before anything is sent or taken over. */
  async isOwnAccount(): Promise<boolean> {
    const isOwn = this.user !== null && (await this.options.currentUser()) === this.user;
    if (this.options.signal.aborted) return false;
    if (!isOwn) this.setStatus("signed-out");
    else if (this.current === "signed-out") this.setStatus("active");
    return isOwn;
  }

  /** Someone signed in or out: starts a store that had no user yet, resumes one that was signed out. */
  private readonly changed = oneAtATime(async () => {
    const { currentUser, documents, signal, open, resume } = this.options;
    const user = await currentUser();
    if (signal.aborted) return;
    if (this.user === null && user !== null && (documents.userId ?? user) === user) {
      if (documents.userId === null) await open(user);
      this.user = user;
      this.setStatus("active");
      await this.begin(user);
    } else if (this.user !== null) {
      const wasSignedOut = this.current === "signed-out";
      if ((await this.isOwnAccount()) && wasSignedOut) await resume();
    }
  });

  private begin(userId: string): Promise<void> {
    this.options.lastUser?.set(userId);
    return this.options.begin();
  }
}
