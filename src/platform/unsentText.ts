import { cloud } from "./cloud/cloud";

/** A text that its user hasn't sent yet. It stays on this device, where neither a crash nor a restart loses it. */
export interface UnsentText {
  /** Empty when there is none. */
  read(): string;
  write(text: string): void;
}

/** The same name gives the same text, also after a restart. */
export function unsentText(name: string): UnsentText {
  const note = `unsent:${name}`;
  return {
    read: () => cloud.deviceNote(note) ?? "",
    write: (text) => cloud.setDeviceNote(note, text),
  };
}
