/** An admitted request, as the routes see it. */
export interface Call {
  method: string;
  url: URL;
  origin?: string;
  /** The request comes from a page of another site that can't read the reply. */
  isBlind: boolean;
  /** Empty when none was sent. */
  token: string;
  /** Parsed JSON; an empty record for a request without a body. */
  body: unknown;
  /** Aborts when the connection closes before the reply has been written. */
  connectionLost: AbortSignal;
}

/** A reply with its own status. Any other record that a route returns is sent with 200. */
export class Reply {
  constructor(
    readonly status: number,
    readonly body: object,
  ) {}
}
