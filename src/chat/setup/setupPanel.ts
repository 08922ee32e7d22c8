// The screen on which agents are installed, signed in and chosen. Each part keeps its own state and draws itself
// from it; after any change the panel is drawn anew, and `patchChildren` keeps what has stayed the same.

import { desktopBridge } from "../../platform/desktopBridge";
import { element, withAttributes } from "../../ui/element";
import { patchChildren } from "../../ui/patchChildren";
import { GatewayForm } from "./gatewayForm";
import { hero } from "./hero";
import { InstallArea } from "./installArea";
import { keepingFocus } from "./keepFocus";
import { OwnerAccess } from "./ownerAccess";
import { PairingCards } from "./pairingCards";
import { providerTiles } from "./providerTile";
import { SettingsPopover } from "./settingsPopover";
import type { AgentSetupAccount, AgentSetupOptions, SetupContext } from "./setupContext";
import { productTitle, textButton } from "./setupControls";
import { SetupJobs } from "./setupJobs";
import { injectAgentSetupStyles } from "./setupStyles";
import { StatusCheck } from "./statusCheck";

/**
 * On the desktop the pairings are loaded again at this interval, so a request that no connection
 * event announced appears up to about four seconds late.
 */
const PAIRING_POLL_MS = 4_000;
/** After this many expired requests, the user is asked whether to continue. */
const MAX_PAIR_ATTEMPTS = 4;

export function mountAgentSetup(
  container: HTMLElement,
  options: AgentSetupOptions = {},
): { dispose(): void } {
  injectAgentSetupStyles(container.ownerDocument);
  const root = container.appendChild(element("div", "pv-rs"));
  const life = new AbortController();
  const owner = new OwnerAccess((options.desktop && desktopBridge()?.relay) || null);
  // `render` is hoisted, so it can be handed over here, but it reads `tileParts`, `pairings` and
  // `settings`: a part that called it from its constructor would throw, as these constants aren't
  // set yet.
  const context: SetupContext = { ...options, owner, signal: life.signal, render };
  const check = new StatusCheck(context);
  const jobs = new SetupJobs(context);
  const tileParts = { install: new InstallArea(context, jobs, check), gateway: new GatewayForm(context) };
  const pairings = new PairingCards(context);
  const settings = new SettingsPopover(context);
  const keepFocus = keepingFocus(root);

  function render() {
    // Loads that are still under way at `dispose` may call this later, when the root has been
    // removed.
    if (life.signal.aborted) return;
    const tiles = providerTiles(context, tileParts);
    const parts = [header(options, settings), hero(context, check, tiles), ...pairings.view()];
    keepFocus(() => patchChildren(root, parts));
  }

  followConnection(context, pairings);
  owner.changes.add(({ isBack }) => {
    // `dispose` doesn't take this listener out of the set, so a late change has to end here.
    if (life.signal.aborted) return;
    // Left to itself, the connection would find a resumed relay only some seconds later.
    if (isBack) void options.connection?.start();
    if (owner.isKnown) void jobs.load();
    void settings.load();
    render();
  });
  render();
  void settings.load();
  void pairings.load();
  const pairingPoll = owner.desktopRelay
    ? setInterval(() => void pairings.load(), PAIRING_POLL_MS)
    : undefined;

  return {
    dispose() {
      // Aborting comes first: it unsubscribes from the connection and turns each later `render`
      // into a no-op before the root goes.
      life.abort();
      clearInterval(pairingPoll);
      root.remove();
    },
  };
}

function followConnection({ connection, owner, signal, render }: SetupContext, pairings: PairingCards) {
  if (!connection) return;
  // Runs from a timer, so it reads the connection's state afresh and not as it was when the event
  // came. With `pairAttempts` at 3 it pairs again, at 4 it doesn't.
  const pairAgainIfExpired = () => {
    const hasExpired = connection.state === "unpaired" && connection.pairExpired;
    if (hasExpired && !owner.isKnown && connection.pairAttempts < MAX_PAIR_ATTEMPTS && !signal.aborted)
      void connection.pair();
  };
  const subscriptions = [
    connection.onState((state) => {
      // The pairing that has just ended is still the connection's current one.
      if (state === "unpaired") setTimeout(pairAgainIfExpired);
      render();
    }),
    connection.onStatus(render),
    connection.on((event) => event.type === "pairing" && pairings.add(event.pairing)),
  ];
  // Each of the three calls has returned its own unsubscribe function, so the abort in `dispose`
  // ends them all.
  for (const unsubscribe of subscriptions) signal.addEventListener("abort", unsubscribe);
  void connection.refreshStatus();
}

function header({ brandMarkUrl, account }: AgentSetupOptions, settings: SettingsPopover): HTMLElement {
  const title = brandMarkUrl ? productTitle(brandMarkUrl) : element("h2", "pv-rs-title", "Connect an agent");
  // Without an `account` the first entry is undefined; the `flatMap` below drops such entries, so
  // that `element` gets only real children.
  const parts = [account && accountLine(account), settings.view()];
  return element("header", "pv-rs-head", title, ...parts.flatMap((part) => part ?? []));
}

/**
 * A known email wins over a pending sign-in. The style sheet cuts a long address off with an
 * ellipsis, so the `title` holds it in full.
 */
function accountLine({ email, pending, signIn, cancel }: AgentSetupAccount): HTMLElement {
  const line = (...parts: HTMLElement[]) => element("div", "pv-rs-account", ...parts);
  if (email) return line(withAttributes(element("span", "", email), { title: email }));
  if (!pending) return line(textButton("Sign in", signIn));
  return line(element("span", "", "Finish signing in in your browser"), textButton("Cancel", cancel));
}
