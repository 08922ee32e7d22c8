import type { Page } from "playwright";
import type { Deck } from "../../src/deck/model/schemas";

export interface HiddenWindow {
  start(program?: string, args?: string[]): unknown;
  stop(): Promise<void>;
  studio(): Promise<Page>;
}

/** Stored like decks that were made before signing in, which the Studio moves into the account. */
export async function storeDecks(page: Page, decks: Deck[]) {
  await page.locator(".pvs-hm-home").waitFor();
  await page.evaluate(
    (texts) => {
      for (const [id, text] of texts) localStorage.setItem(`pvs:deck:v1:${id}`, text!);
    },
    decks.map((deck) => [deck.id, JSON.stringify({ deck, versions: [] })]),
  );
  await page.reload();
  const areTaken = () => !Object.keys(localStorage).some((key) => key.startsWith("pvs:deck:v1:"));
  await page.waitForFunction(areTaken, null, { timeout: 60_000 });
  await page.reload();
  await page.locator(".pvs-hm-home").waitFor();
}
