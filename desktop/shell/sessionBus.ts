// The Linux desktop's session bus, through which the tray icon and notifications are shown. Other systems, and
// sessions without a bus, have neither.
import type { EventEmitter } from "node:events";
import type { MessageBus, ProxyObject } from "@jellybrick/dbus-next";

/** An interface of another program on the bus, with these of its methods. */
export type Remote<Methods> = ReturnType<ProxyObject["getInterface"]> & Methods;

let connected: Promise<MessageBus | null> | undefined;

/** Null where there is no bus. */
export function sessionBus(): Promise<MessageBus | null> {
  connected ??= connect().catch(() => null);
  return connected;
}

async function connect(): Promise<MessageBus | null> {
  const busAddress = process.env.DBUS_SESSION_BUS_ADDRESS;
  if (process.platform !== "linux" || !busAddress) return null;
  const bus = (await import("@jellybrick/dbus-next")).sessionBus({ busAddress });
  return new Promise((resolve) => {
    bus.on("connect", () => resolve(bus));
    // Stays subscribed, so that an error of a lost bus doesn't end the process.
    const events: Pick<EventEmitter, "on"> = bus;
    events.on("error", () => resolve(null));
  });
}
