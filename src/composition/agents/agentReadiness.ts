// Apart from the registry, so that Home can ask without loading the code of agents.

let readiness: (() => boolean) | null = null;

export function setAgentReady(predicate: (() => boolean) | null): void {
  readiness = predicate;
}

/** Whether a message sent now would reach an agent. */
export function isAgentReady(): boolean {
  return readiness?.() ?? false;
}
