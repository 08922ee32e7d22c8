/** Runs `work` once at a time. Calls made during a run share it and cause one more run after it. */
export function oneAtATime(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined;
  let isWantedAgain = false;

  async function run() {
    try {
      do {
        isWantedAgain = false;
        await work();
      } while (isWantedAgain);
    } finally {
      running = undefined; // at once: a call in between would wait for a run that never comes
    }
  }

  return () => {
    if (running) isWantedAgain = true;
    else running = run();
    return running;
  };
}
