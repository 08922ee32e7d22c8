/** Runs `work` once at a time. Calls made during a run share it and cause one more run after it. */
export function oneAtATime(work: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined;
  let isWantedAgain = false;

  async function run() {
    do {
      isWantedAgain = false;
      await work();
    } while (isWantedAgain);
  }

  return () => {
    if (running) isWantedAgain = true;
    else
      running = run().finally(() => {
        running = undefined;
      });
    return running;
  };
}
