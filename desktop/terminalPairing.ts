import { once } from "node:events";
import { createInterface, type Interface } from "node:readline";
import type { Readable, Writable } from "node:stream";
import type { PendingPairing } from "../src/agent/protocol";
import { errorMessage } from "../src/base/errorMessage";
import { oneAtATime } from "../src/base/oneAtATime";
import type { RelayHost } from "./relayHost";

/** Without windows, pairing requests are put to the user in the terminal, one after the other. */
export function askPairingsInTerminal(
  host: RelayHost,
  input: Readable = process.stdin,
  output: Writable = process.stdout,
) {
  let lines: Interface | undefined;
  let open: { pairingId: string; withdraw: AbortController } | undefined;

  const pending = async () => (await host.relay?.snapshot())?.pairings ?? [];

  const askAll = oneAtATime(async () => {
    for (let [next] = await pending(); next; [next] = await pending()) await ask(next);
  });

  async function ask(pairing: PendingPairing) {
    // Opened with the first question: a process in the background is stopped when it reads from its terminal.
    lines ??= createInterface({ input, terminal: false });
    open = { pairingId: pairing.pairingId, withdraw: new AbortController() };
    output.write(question(pairing));
    const answer = await once(lines, "line", { signal: open.withdraw.signal }).catch(() => null);
    open = undefined;
    if (!answer) output.write("\nThat request is no longer waiting.\n");
    else await host.relay?.decidePairing(pairing.pairingId, /^\s*(y|yes|allow)\s*$/i.test(answer[0]));
  }

  async function withdrawIfSettled() {
    const asked = open;
    if (asked && !(await pending()).some(({ pairingId }) => pairingId === asked.pairingId))
      asked.withdraw.abort();
  }

  const report = (error: unknown) => console.error("[pairing]", errorMessage(error));
  host.refreshes.add(() => {
    withdrawIfSettled().catch(report);
    askAll().catch(report);
  });
}

/** The name and the origin are a stranger's: they must not steer the terminal. */
function question({ clientName, origin, code }: PendingPairing): string {
  const asker = `${clientName} wants to connect (from ${origin}).`.replace(/\p{C}/gu, " ");
  return `${asker}\nCode ${code}. Allow? [y/N] `;
}
