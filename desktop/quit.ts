const SHUT_DOWN_LIMIT_MS = 5000;

const tasks: (() => Promise<unknown>)[] = [];
const lastSteps: (() => Promise<unknown>)[] = [];
let hasBegun = false;

export const isQuitting = () => hasBegun;

/** Runs when the application ends, beside the other tasks; all of them together get five seconds. */
export function beforeQuit(task: () => Promise<unknown>) {
  tasks.push(task);
}

/** Runs after those tasks, however long it takes, unless a signal ends the application. */
export function atOrdinaryQuit(step: () => Promise<unknown>) {
  lastSteps.push(step);
}

/** Ends the application in order; asked a second time, at once. */
export async function quit({ isSignalled = false } = {}) {
  if (hasBegun) process.exit(0);
  hasBegun = true;
  await shutDown(tasks, SHUT_DOWN_LIMIT_MS);
  if (!isSignalled) for (const step of lastSteps) await step();
  process.exit(0);
}

/** Resolves when every task has settled, or when the time is up. */
export async function shutDown(running: readonly (() => Promise<unknown>)[], limitMs: number): Promise<void> {
  let timer: NodeJS.Timeout | undefined;
  const timeUp = new Promise<void>((resolve) => {
    timer = setTimeout(resolve, limitMs);
  });
  const settled = Promise.allSettled(running.map(async (task) => task()));
  await Promise.race([settled, timeUp]);
  clearTimeout(timer);
}
