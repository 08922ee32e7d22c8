/** A browser that was killed keeps its files for some seconds more, and the next one can't open them until then. */
const PATIENCE_MS = 6000;
const PAUSE_MS = 200;

/**
 * Returns a function that resolves to the open database. The browser closes a page's connection when the disk is full;
 * the next call then opens a new one, as it does after a failed opening.
 */
export function lastingDatabase<Database extends Pick<EventTarget, "addEventListener">>(
  open: () => Promise<Database>,
): () => Promise<Database> {
  let opened: Promise<Database> | undefined;
  const forget = () => {
    opened = undefined;
  };
  return () => {
    if (!opened) {
      opened = openPatiently(open);
      opened.then((database) => database.addEventListener("close", forget), forget);
    }
    return opened;
  };
}

async function openPatiently<Database>(open: () => Promise<Database>): Promise<Database> {
  const givesUpAt = Date.now() + PATIENCE_MS;
  for (;;) {
    try {
      return await open();
    } catch (error) {
      if (Date.now() > givesUpAt) throw error;
      await new Promise((resolve) => setTimeout(resolve, PAUSE_MS));
    }
  }
}
