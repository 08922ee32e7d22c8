// The relay is a loopback HTTP server in the desktop process. Clients (the Studio, add-ons that have paired) register,
// start runs and long-poll their events. A run starts an agent, which calls tools at the run's MCP endpoint; each call
// goes to the client as an "action" event, and its answer back to the agent.
// relay.ts puts the parts together and routes.ts lists the API; this file binds the port.
import { once } from "node:events";
import { createServer, type Server } from "node:http";
import { RELAY_APP_ID, RELAY_PORTS } from "../../agent/protocol";
import { fieldsOf } from "../../base/fieldsOf";
import { detectProviders } from "../setup/detectProviders";
import { handleRequest } from "./httpExchange";
import { Relay } from "./relay";
import type { RelayHandle, RelayOptions } from "./relayOptions";

const PROBE_TIMEOUT_MS = 1500;
/** Longer than clients keep an idle connection: a request sent just as the relay closes one would be lost. */
const IDLE_CONNECTION_MS = 10 * 60_000;

/** Rejects when another relay runs, or no port is free. */
export async function startRelay(options: RelayOptions): Promise<RelayHandle> {
  // Clients give the first status half a second, and asking the agents takes longer.
  if (!options.detect && !options.mockSetup) await detectProviders();
  const relay = new Relay(options);
  const server = createServer({ keepAliveTimeout: IDLE_CONNECTION_MS }, (request, response) => {
    handleRequest(relay, request, response).catch(() => response.destroy());
  });
  relay.start(await bindFirstFree(server, options.ports ?? RELAY_PORTS));

  return {
    port: relay.port,
    ownerToken: relay.ownerToken,
    snapshot: () => relay.snapshot(),
    stopRun(runId) {
      const run = relay.runs.get(runId);
      run?.cancel();
      return run !== undefined;
    },
    answerAction(actionId, result) {
      const action = relay.actions.get(actionId);
      if (!action || relay.clients.get(action.clientId)?.token !== relay.ownerToken) return false;
      action.answer(result);
      return true;
    },
    decidePairing: (pairingId, approve) => relay.pairings.resolvePairing(pairingId, approve),
    async close() {
      await relay.stop();
      const closed = new Promise((resolve) => server.close(resolve));
      server.closeAllConnections();
      await closed;
    },
  };
}

async function bindFirstFree(server: Server, ports: readonly number[]): Promise<number> {
  for (const port of ports) {
    try {
      await once(server.listen(port, "127.0.0.1"), "listening");
      return Number(fieldsOf(server.address()).port);
    } catch (error) {
      if (fieldsOf(error).code !== "EADDRINUSE") throw error;
      if (await answersAsRelay(port)) throw new Error(`A Plovinta relay is already running on port ${port}`);
    }
  }
  throw new Error("No free relay port");
}

function answersAsRelay(port: number): Promise<boolean> {
  return fetch(`http://127.0.0.1:${port}/v1/status`, { signal: AbortSignal.timeout(PROBE_TIMEOUT_MS) })
    .then(async (response) => fieldsOf(await response.json()).app === RELAY_APP_ID)
    .catch(() => false);
}
