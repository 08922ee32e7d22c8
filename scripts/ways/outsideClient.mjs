/*
 * Plays a program outside the application that talks to its relay over HTTP. The first step pairs
 * with the user's consent and keeps the token in `token`, which the second uses after a pause of
 * the relay. The pause brings the chat's gate up as well, so the last step checks that the agent
 * answers again.
 */
import assert from "node:assert/strict";
import { ask, newDeck, press, waitForAgent } from "../userMoves.mjs";

export const agents = { claude: { replies: [{ steps: [{ text: "Still here." }] }] } };

let token;

async function call(page, path, body) {
  // Asked for on each call, so that nothing depends on the port staying the same over a pause.
  const { port } = await page.evaluate(() => plovintaDesktop.relay.info());
  return fetch(`http://127.0.0.1:${port}/v1${path}`, {
    headers: { authorization: `Bearer ${token ?? ""}`, "content-type": "application/json" },
    ...(body && { method: "POST", body: JSON.stringify(body) }),
  });
}

export const steps = {
  "an outside client pairs with the user's consent": async ({ studio }) => {
    const page = await newDeck(await studio(), "Ledger figures");
    await waitForAgent(page);
    const request = await call(page, "/pair", { clientName: "Ledger", surface: "sheets" });
    const { pairingId, code } = await request.json();
    const sheet = page.getByRole("dialog", { name: "Ledger wants to connect" });
    await sheet.getByText(`Code ${code}`).waitFor();
    await press(sheet, "Allow");
    // Allow may take effect only after the click has returned, so the pairing is queried until its
    // answer holds a token.
    do ({ token } = await (await call(page, `/pair/${pairingId}`)).json());
    while (!token);
  },
  "after a pause of the relay its token opens what it did, and no more": async ({ studio }) => {
    const page = await studio();
    await page.evaluate(() => plovintaDesktop.relay.setPaused(true));
    await page.locator(".pv-chat-gate").waitFor();
    await page.evaluate(() => plovintaDesktop.relay.setPaused(false));
    assert.equal((await call(page, "/clients", { surface: "sheets" })).status, 200);
    // The token is still accepted, as the call before shows; 403 refuses this path alone.
    assert.equal((await call(page, "/snapshot")).status, 403);
  },
  "the chat goes on": async ({ studio }) => {
    const page = await studio();
    await page.locator(".pv-chat-gate").waitFor({ state: "hidden" });
    await ask(page, "Are you there?");
    await page.getByText("Still here.").waitFor();
  },
};
