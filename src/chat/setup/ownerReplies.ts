// Parses the relay's replies to its owner. Each reader returns undefined for a failed request or an unknown form.

import * as z from "zod";
import type { PendingPairing, SetupJob } from "../../agent/protocol";
import type { RelayReply } from "../connection/relayRequest";

/**
 * Only the fields that a pairing card draws or decides by are kept.
 */
export type ShownPairing = Pick<PendingPairing, "pairingId" | "code" | "clientName">;
/**
 * `SetupJobs` files a job under the id that it asked for, so the reply's own provider isn't
 * needed.
 */
export type ShownJob = Omit<SetupJob, "provider">;

/**
 * A phase outside this list fails the whole reply, and a poll then keeps the job it had.
 */
export const readJob = reader<ShownJob>(
  z.object({
    phase: z.enum(["idle", "installing", "signing-in", "done", "failed"]),
    line: z.string().optional(),
    error: z.string().optional(),
  }),
);

export const readPairings = reader<{ pairings: ShownPairing[] }>(
  z.object({
    pairings: z.array(z.object({ pairingId: z.string(), code: z.string(), clientName: z.string() })),
  }),
);

export const readModels = reader(z.object({ models: z.array(z.string()) }));

export const readSnapshot = reader(z.object({ keepWarm: z.boolean() }));

/**
 * A null reply and a refusal such as 409 both end as undefined without being parsed. `safeParse`
 * doesn't throw on a mismatch.
 */
function reader<Body>(schema: z.ZodType<Body>): (reply: RelayReply | null) => Body | undefined {
  return (reply) => (reply?.status === 200 ? schema.safeParse(reply.json).data : undefined);
}
