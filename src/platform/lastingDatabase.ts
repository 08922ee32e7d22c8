/**
 * Returns a function that answers the open database. The browser closes a page's connection when the disk is full;
 * the next call then opens a new one, as it does after an attempt that failed.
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
      opened = open();
      opened.then((database) => database.addEventListener("close", forget), forget);
    }
    return opened;
  };
}
