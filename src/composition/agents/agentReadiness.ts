// Separate from the registry, so that Home can use it without loading the code of agents.

let readiness: (() => boolean) | null = null;

export function setAgentReady(predicate: (() => boolean) | null): void {
  readiness = predicate;
}

/** Whether a message sent now would reach an agent. */
export function isAgentReady(): boolean {
  return readiness?.() ?? false;
}
