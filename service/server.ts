export interface ServiceOptions {
  /** Where accounts, documents and hosted charts are kept; made when it's missing. */
  folder: string;
  /** A free port is taken when none is given. */
  port?: number;
  /** The origin of the application's pages, which alone may call the service from a page. */
  appOrigin: string;
}

export interface RunningService {
  /** "http://127.0.0.1:PORT", without a trailing slash. */
  address: string;
  close(): Promise<void>;
}

/** Starts the local web service on loopback. It answers at once; its database opens behind it. */
export async function startService(_options: ServiceOptions): Promise<RunningService> {
  throw new Error("The local web service isn't built yet");
}
