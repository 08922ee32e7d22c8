import type { ExtensionRuntime } from "./extensionRuntime";
import { SERVICE_MESSAGES } from "./serviceMessages";

const bridged = new WeakSet<ExtensionRuntime>();

/** Answers service messages in the window and passes all others to the extension runtime. */
export function HostMessageBridge(): void {
  const runtime = globalThis.chrome?.runtime;
  // A second call would otherwise wrap the wrapper.
  if (typeof runtime?.sendMessage !== "function" || bridged.has(runtime)) return;
  const sendMessage = runtime.sendMessage.bind(runtime);
  runtime.sendMessage = (message, callback) => {
    const type = typeof message === "object" && message !== null ? message.type : "";
    // The own-property test keeps a type such as "toString" from finding an inherited function.
    if (!Object.hasOwn(SERVICE_MESSAGES, type)) return sendMessage(message, callback);
    return SERVICE_MESSAGES[type]!(message).then((reply) => {
      callback?.(reply);
      return reply;
    });
  };
  bridged.add(runtime);
}
