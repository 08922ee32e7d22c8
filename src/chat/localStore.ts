// Local storage for hosts that bring no store of their own. Where it fails, nothing is remembered.

/** Null removes the key. */
export function writeStored(key: string, value: string | null): void {
  try {
    if (value === null) localStorage.removeItem(key);
    else localStorage.setItem(key, value);
  } catch (error) {
    console.warn("[chat] local storage refused a value:", error);
  }
}
