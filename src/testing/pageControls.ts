// Finds and works the controls of a page as a user would name them. Everything waits for its control to appear.
import { expect, vi } from "vitest";

export function eventually<T>(check: () => T | Promise<T>): Promise<T> {
  return vi.waitFor(check);
}

/** The visible controls whose accessible name, caption or text is `name`. */
export function controlsNamed(name: string, within = "body"): (HTMLButtonElement | HTMLInputElement)[] {
  const selector = `${within} :is(button, input, textarea, select)`;
  return [...document.querySelectorAll<HTMLButtonElement | HTMLInputElement>(selector)].filter((control) => {
    const caption = control.closest("label")?.firstElementChild?.textContent;
    return control.checkVisibility() && (control.ariaLabel ?? caption ?? control.textContent) === name;
  });
}

export function enabledControl(name: string, within?: string) {
  return eventually(
    () =>
      controlsNamed(name, within).find(({ disabled }) => !disabled) ??
      expect.unreachable(`No enabled "${name}"`),
  );
}

export async function pressButton(name: string, within?: string): Promise<void> {
  (await enabledControl(name, within)).click();
}

export async function enterText(name: string, text: string, within?: string): Promise<void> {
  const field = await enabledControl(name, within);
  field.value = text;
  field.dispatchEvent(new Event("input"));
  field.dispatchEvent(new Event("change"));
  field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter" }));
}

export function textsOf(selector: string): string[] {
  return [...document.querySelectorAll(selector)]
    .filter((el) => el.checkVisibility())
    .map((el) => el.textContent);
}

export function expectTexts(selector: string, texts: unknown[]): Promise<void> {
  return eventually(() => expect(textsOf(selector)).toEqual(texts));
}

export function dropFiles(selector: string, ...files: File[]): void {
  const dataTransfer = new DataTransfer();
  for (const file of files) dataTransfer.items.add(file);
  document.querySelector(selector)?.dispatchEvent(new DragEvent("drop", { dataTransfer, cancelable: true }));
}
