import { escapeXml } from "../../src/base/escapeXml";
import { type Remote, sessionBus } from "./sessionBus";
import type { NotificationOptions, ShownNotification } from "./shell";

type Notifications = Remote<{
  Notify(...details: unknown[]): Promise<number>;
  CloseNotification(id: number): Promise<void>;
}>;

const SERVICE = "org.freedesktop.Notifications";
const USUAL_DURATION = -1;

/** Shows nothing where the desktop has no notification service. */
export function notify(options: NotificationOptions): ShownNotification {
  const shown = show(options).catch(() => undefined);
  return { close: () => void shown.then((close) => close?.()) };
}

/** Settles when it's shown, for a process that is about to end. */
export async function notifyOnce(title: string, body: string): Promise<void> {
  await show({ title, body, onClick: () => undefined }).catch(() => undefined);
}

/** Resolves with the function that takes the notification away. */
async function show({ title, body, onClick }: NotificationOptions): Promise<(() => void) | undefined> {
  const bus = await sessionBus();
  if (!bus) return undefined;
  const service = (
    await bus.getProxyObject(SERVICE, "/org/freedesktop/Notifications")
  ).getInterface<Notifications>(SERVICE);
  // The body is read as markup, and may hold a client's name.
  const id = await service.Notify(
    "Plovinta",
    0,
    "",
    title,
    escapeXml(body),
    ["default", "Open"],
    {},
    USUAL_DURATION,
  );
  const clicked = (which: unknown) => which === id && onClick();
  const closed = (which: unknown) => {
    if (which !== id) return;
    service.removeListener("ActionInvoked", clicked);
    service.removeListener("NotificationClosed", closed);
  };
  service.on("ActionInvoked", clicked);
  service.on("NotificationClosed", closed);
  // One that the user has dismissed can't be closed again.
  return () => void service.CloseNotification(id).catch(() => undefined);
}
