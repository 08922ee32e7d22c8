// An installed browser brings keys and menus of its own: reload, zoom, print, find, "Inspect". The script here runs
// first in every page of every window and keeps the browser from acting on them. Pages still get each event.

/** With Control or Command, these edit text or close the window. */
const KEPT_KEYS = "^([acvxyzwq]|arrow.*|home|end|backspace|delete|insert|enter)$";

/** `isMac`: Command is the browser's modifier there, and Control and Alt move in texts. */
export function browserKeysScript(isMac: boolean): string {
  return `{
  const isMac = ${isMac};
  const isBrowserKey = (event) => {
    // With other alphabets, shortcuts are identified by the key's position.
    const isLetterPlace = /^Key/.test(event.code) && !/^[ -~]+$/.test(event.key);
    const key = (isLetterPlace ? event.code.slice(3) : event.key).toLowerCase();
    if (/^(f\\d+|browser.*)$/.test(key)) return !event.altKey;
    if (isMac ? event.metaKey : event.ctrlKey && !event.altKey) {
      const opensInspector = key === "c" && (event.shiftKey || event.altKey);
      const hidesWindow = isMac && /^[hm]$/.test(key);
      const clearsData = event.shiftKey && /^(delete|a)$/.test(key);
      return opensInspector || clearsData || !(hidesWindow || /${KEPT_KEYS}/.test(key));
    }
    return !isMac && event.altKey && !event.ctrlKey && /^(arrowleft|arrowright|home|[def])$/.test(key);
  };
  // The event must look untouched to the page's own listeners, which ignore events that another one has handled.
  const keepFromBrowser = (event) => {
    event.preventDefault();
    let isHandled = false;
    Object.defineProperties(event, {
      defaultPrevented: { get: () => isHandled },
      preventDefault: { value: () => void (isHandled = true) },
    });
  };
  const first = { capture: true, passive: false };
  addEventListener("keydown", (event) => isBrowserKey(event) && keepFromBrowser(event), first);
  addEventListener("wheel", (event) => event.ctrlKey && keepFromBrowser(event), first);
  addEventListener("contextmenu", keepFromBrowser, first);
}`;
}
