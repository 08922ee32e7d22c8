/*
 * Puts a status notifier on the session bus, and lets the caller change or remove it before the
 * export has finished.
 */
import { sessionBus } from "./sessionBus";
import type { Tray, TrayLook, TrayOptions } from "./shell";

/** Without a panel that shows icons there is none, until one appears. */
export function createTray({ look: firstLook, onClick }: TrayOptions): Tray {
  let look = firstLook;
  // Without a bus or after an error this yields nothing, so show and destroy do nothing.
  const exported = sessionBus()
    .then(async (bus) => bus && (await import("./statusNotifier")).exportStatusNotifier(bus, look, onClick))
    .catch((error) => console.warn("[shell] there is no tray icon:", error));
  return {
    show(next: TrayLook) {
      look = next;
      void exported.then((item) => item?.show(look));
    },
    destroy: () => void exported.then((item) => item?.destroy()),
  };
}
