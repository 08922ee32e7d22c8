/** Decides how key caps are written and whether Command or Ctrl is the main modifier. */
export function detectPlatform(): "mac" | "win" {
  return /mac|iphone|ipad/i.test(`${navigator.platform ?? ""} ${navigator.userAgent ?? ""}`) ? "mac" : "win";
}
