import { Listeners } from "../../base/listeners";

/** A design choice that can be changed while the application runs, without a setting of its own. */
export type Tweak =
  | (TweakInfo & { kind: "toggle"; default: boolean })
  | (TweakInfo & { kind: "choice"; default: string; options: readonly TweakOption[] })
  | (TweakInfo & { kind: "number"; default: number; min?: number; max?: number })
  | (TweakInfo & { kind: "text"; default: string })
  | (TweakInfo & { kind: "color"; default: string });

export type TweakOption = string | { value: string; label?: string };
export type TweakValue = Tweak["default"];

interface TweakInfo {
  label: string;
  group?: string;
}

type Settings<Kind extends Tweak["kind"]> = Omit<Extract<Tweak, { kind: Kind }>, "kind">;

const STORAGE_KEY = "plovinta:tweaks";

/** Asking for a tweak's value registers it; values that were changed are kept in the browser. */
class LiveTweaks {
  readonly #tweaks = new Map<string, Tweak>();
  readonly #listeners = new Listeners("tweaks");

  toggle(name: string, settings: Settings<"toggle">): boolean {
    return this.#value(name, { ...settings, kind: "toggle" }) as boolean;
  }

  choice(name: string, settings: Settings<"choice">): string {
    return this.#value(name, { ...settings, kind: "choice" }) as string;
  }

  number(name: string, settings: Settings<"number">): number {
    return this.#value(name, { ...settings, kind: "number" }) as number;
  }

  text(name: string, settings: Settings<"text">): string {
    return this.#value(name, { ...settings, kind: "text" }) as string;
  }

  color(name: string, settings: Settings<"color">): string {
    return this.#value(name, { ...settings, kind: "color" }) as string;
  }

  /** The tweaks that some part of the page has asked for so far. */
  registered(): ReadonlyMap<string, Tweak> {
    return this.#tweaks;
  }

  /** Without a value, the tweak is reset to its default. */
  set(name: string, value?: TweakValue): void {
    storeValues({ ...storedValues(), [name]: value });
    this.#notify();
  }

  /** Calls back when a tweak is registered or changed, until the returned function is called. */
  subscribe(listener: () => void): () => void {
    return this.#listeners.add(listener);
  }

  #value(name: string, tweak: Tweak): TweakValue {
    const isNew = !this.#tweaks.has(name);
    this.#tweaks.set(name, tweak);
    if (isNew) this.#notify();
    return validateTweakValue(tweak, storedValues()[name]) ?? tweak.default;
  }

  #notify() {
    this.#listeners.emit();
  }
}

export const liveTweaks = new LiveTweaks();

/** The value as the tweak takes it: numbers are brought into its range; nothing for what doesn't fit. */
export function validateTweakValue(tweak: Tweak, value: unknown): TweakValue | undefined {
  switch (tweak.kind) {
    case "toggle":
      return typeof value === "boolean" ? value : undefined;
    case "choice":
      return tweak.options.map(tweakOptionValue).find((option) => option === value);
    case "number": {
      if (typeof value !== "number" || !Number.isFinite(value)) return undefined;
      return Math.min(tweak.max ?? value, Math.max(tweak.min ?? value, value));
    }
    case "text":
      return typeof value === "string" ? value : undefined;
    case "color":
      return typeof value === "string" && value.trim() !== "" ? value : undefined;
  }
}

function tweakOptionValue(option: TweakOption): string {
  return typeof option === "string" ? option : option.value;
}

function storedValues(): Record<string, unknown> {
  try {
    const values: unknown = JSON.parse(localStorage.getItem(STORAGE_KEY) ?? "{}");
    return typeof values === "object" && values !== null ? { ...values } : {};
  } catch {
    // No storage outside of pages, and none in pages that block it: defaults apply.
    return {};
  }
}

function storeValues(values: Record<string, unknown>) {
  localStorage.setItem(STORAGE_KEY, JSON.stringify(values));
}
