/*
 * Finds the shortcut records that a key event triggers, and spells a record's keys as caps. Both
 * go through one step that turns the neutral "mod" into Ctrl or Command for the platform, so the
 * caps shown agree with the keys that match. The remaining checks look at an event's target, to
 * tell controls that a key activates and places where text is typed.
 */
import { isElement, isTextEntry } from "../../ui/focus/focus";
import { detectPlatform } from "../../ui/platform";
import {
  SHORTCUTS,
  type ShortcutKey,
  type ShortcutRecord,
  type ShortcutScope,
  type ShortcutTarget,
} from "./records";

type Platform = ReturnType<typeof detectPlatform>;

/** A record's trigger with the modifiers of one platform. */
interface ShortcutTrigger extends ShortcutKey {
  readonly alt: boolean;
  readonly shift: boolean;
  readonly ctrl: boolean;
  readonly meta: boolean;
}

const CONTROLS = [
  "button, a[href], input, select, textarea, summary, [role^=menuitem]",
  ...["button", "option", "tab", "checkbox", "radio", "switch", "spinbutton"].map((role) => `[role=${role}]`),
].join(", ");

const KEY_NAMES: Readonly<Record<string, string>> = { Enter: "↵", Escape: "Esc", " ": "Space" };

/** Returns the records in table order; the caller runs the first that applies. */
export function matchShortcuts(event: KeyboardEvent, scope: ShortcutScope): ShortcutRecord[] {
  const isPlain = !event.altKey && !event.ctrlKey && !event.metaKey && !event.shiftKey;
  // A bare Enter or Space on a control belongs to that control, so no record is returned for it.
  // With a modifier held, the table is still searched.
  const activatesControl = isPlain && ["Enter", " "].includes(event.key) && isControlTarget(event.target);
  if (activatesControl) return [];
  const platform = detectPlatform();
  return SHORTCUTS.filter(
    (record) => record.scope === scope && triggerMatches(shortcutTrigger(record, platform), event),
  );
}

function shortcutTrigger({ trigger }: ShortcutRecord, platform = detectPlatform()): ShortcutTrigger {
  const { mods, ...key } = trigger;
  const hasMod = mods.includes("mod");
  return {
    ...key,
    alt: mods.includes("alt"),
    shift: mods.includes("shift"),
    ctrl: hasMod && platform !== "mac",
    meta: hasMod && platform === "mac",
  };
}

export function shortcutKeyCaps(record: ShortcutRecord, platform: Platform): string[] {
  const trigger = shortcutTrigger(record, platform);
  const isMac = platform === "mac";
  const caps: string[] = [];
  if (trigger.ctrl) caps.push("Ctrl");
  if (trigger.alt) caps.push(isMac ? "⌥" : "Alt");
  // The question mark implies Shift.
  if (trigger.shift && trigger.key !== "?") caps.push(isMac ? "⇧" : "Shift");
  if (trigger.meta) caps.push("⌘");
  return [...caps, keyCap(trigger)];
}

/** The key caps of the chart shortcut with this target, for a tooltip; empty when there is none. */
export function shortcutHint(target: ShortcutTarget | undefined): string {
  // Several records may share a target; the first in table order gives the hint.
  const record = SHORTCUTS.find((each) => each.scope === "chart" && each.target === target);
  return record ? shortcutKeyCaps(record, detectPlatform()).join(" ") : "";
}

/** Enter and Space activate such an element. */
export function isControlTarget(target: EventTarget | null | undefined): boolean {
  return !!target && isElement(target) && target.closest(CONTROLS) !== null;
}

/** A text field, an inline editor or the datasheet. */
export function isTypingTarget(target: EventTarget | null | undefined): boolean {
  if (!target || !isElement(target)) return false;
  const within = '[contenteditable=""], [contenteditable="true"], .pv-sheetgrid';
  return isTextEntry(target) || target.closest(within) !== null;
}

export function isTypingKeyEvent(event: KeyboardEvent): boolean {
  // Shift is left out of the test because it only makes capitals, while Alt, Ctrl or Command turns
  // the press into a shortcut.
  return isTypingTarget(event.target) && !event.altKey && !event.ctrlKey && !event.metaKey;
}

function triggerMatches({ keys, code, key, ...held }: ShortcutTrigger, event: KeyboardEvent): boolean {
  // Only one of the three is compared: `keys` if set, else `code`, else `key`. The modifiers must
  // then match exactly, so Ctrl+Shift+Z doesn't trigger a record for Ctrl+Z.
  const isKey = keys ? keys.includes(event.key) : code ? event.code === code : event.key === key;
  return (
    isKey &&
    event.altKey === held.alt &&
    event.shiftKey === held.shift &&
    event.ctrlKey === held.ctrl &&
    event.metaKey === held.meta
  );
}

function keyCap({ label, code, key, keys }: ShortcutKey): string {
  // A label may carry Mac modifier signs, as "⌘⌥↑" does. They are cut to leave "↑", because
  // shortcutKeyCaps adds the modifiers for the platform itself.
  if (label) return label.replace(/^[⌘⌥⇧⌃]+/, "");
  if (code) return code.replace(/^(Key|Digit)/, "");
  const name = key ?? keys?.[0] ?? "";
  // A single letter is shown as a capital, and a longer name without an entry in KEY_NAMES as it
  // stands.
  return KEY_NAMES[name] ?? (name.length === 1 ? name.toUpperCase() : name);
}
