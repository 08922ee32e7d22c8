/** Decides how key caps are written and whether Command or Ctrl is the main modifier. */
export function detectPlatform(): "mac" | "win" {
  return /mac|iphone|ipad/i.test(`${navigator.platform ?? ""} ${navigator.userAgent ?? ""}`) ? "mac" : "win";
}

/** A shortcut, written as on a Mac ("⇧⌘Z"), as the keyboard at hand has it. */
export function shortcutText(keys: string): string {
  if (detectPlatform() === "mac") return keys;
  return keys
    .replace("⇧", "Shift+")
    .replace("⌥", "Alt+")
    .replace("⌘", "Ctrl+")
    .replace("⌫", "Del")
    .replace("Shift+Ctrl+", "Ctrl+Shift+");
}
