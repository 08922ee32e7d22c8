import { PAGE_PORT } from "./settings";

/** Explains what a user can do about an error that prevents the start; null for any other error. */
export function startProblem(error: unknown, userFolder: string): string | null {
  const { code, syscall = "" } = error as NodeJS.ErrnoException;
  if (syscall.startsWith("spawn")) return null; // of the browser, not of the folder
  switch (code) {
    case "ENOSPC":
    case "EDQUOT":
      return `There is no room left for ${userFolder}. Free some space, then start Plovinta again.`;
    case "EACCES":
    case "EPERM":
    case "EROFS":
    case "ENOENT":
    case "ENOTDIR":
    case "EEXIST":
    case "EISDIR":
      return `Plovinta can't write to ${userFolder}. Make that folder yours to change, then start again.`;
    case "EADDRINUSE":
      return `Port ${PAGE_PORT}, where Plovinta keeps its decks, is taken by another program. End that program, then start again.`;
    default:
      return null;
  }
}
