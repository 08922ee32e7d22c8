// The agent in the Studio's window. This file joins the parts: `agentConnections` reaches the relay and the team model,
// the tools of `composition/studioTools` work on the deck, and `chatRuns` adds the window's state to a message and
// shows its result. Nothing here is loaded before the window is visible.

import type { RunConnection } from "../../agent/protocol";
import type { ActionResult } from "../../agent/tools/toolTypes";
import type { RelayClient } from "../../chat/connection/relayClient";
import { type AgentPrefs, setAgentPrefsStore } from "../../chat/panel/agentChoice";
import { ChatPanel } from "../../chat/panel/chatPanel";
import type { ChatScope, QuickAction } from "../../chat/panel/chatPanelTypes";
import { mountAgentSetup } from "../../chat/setup/setupPanel";
import { hasReadyProvider, setAgentConnection, setAgentReady } from "../../composition/agents/agentRegistry";
import { selectJudge } from "../../composition/agents/selectJudge";
import { createDeckFlow } from "../../composition/flow/deckFlow";
import { referenceLibrary } from "../../composition/library/referenceLibrary";
import { createStudioTools } from "../../composition/studioTools/createStudioTools";
import type { Deck } from "../../deck/model/schemas";
import { desktopBridge } from "../../platform/desktopBridge";
import { customChartsFlag } from "../../platform/featureFlags";
import { unsentText } from "../../platform/unsentText";
import { agentPrefs, chatStorage } from "../../platform/userState";
import { element } from "../../ui/element";
import type { RelaySetupMount, StudioApi } from "../shell/studioApi";
import { createChatConnection, createRelayClient, type StudioAgentOptions } from "./agentConnections";
import { createChatRuns, refreshFlags } from "./chatRuns";
import { createFlowBar } from "./flowBar";
import { followDeck } from "./followDeck";
import { createSlidesExporter, exportToGoogleSlides } from "./googleSlidesExport";
import { startProfilePush } from "./profilePush";
import { buildSiteProfile } from "./siteProfile";

/**
 * What the window keeps of the mounted agent, until `dispose` takes it down again.
 */
export interface StudioAgent {
  /**
   * The relay itself, even when the chat goes through a router.
   */
  readonly connection: RelayClient;
  /** The chat's connection: the relay, or a router over the relay and the team model. */
  readonly chat: RunConnection;
  /**
   * Null without a team label in the options; the setup panel gets the same object.
   */
  readonly team: { label: string; prefs: AgentPrefs } | null;
  readonly mountSetup: RelaySetupMount;
  /** Stops the deck flow. */
  cancelAll(): void;
  exportToGoogleSlides(deck: Deck): Promise<ActionResult>;
  dispose(): void;
}

const SCOPES: readonly ChatScope[] = [
  { id: "slide", label: "Slide" },
  { id: "deck", label: "Whole deck" },
];

const QUICK_ACTIONS: readonly QuickAction[] = [
  {
    label: "Tighten titles",
    prompt: "Tighten the action titles so each states the takeaway in one line.",
    mode: "chat",
  },
  { label: "Check numbers", prompt: "Check the figures for consistency and fix any errors.", mode: "chat" },
];

/**
 * Builds the parts in order of need: the tools before the relay client that executes them, the
 * relay before the profile push, and that before the chat's connection, which asks for the style.
 * The caller has to call `dispose` to undo the registrations.
 */
export function mountStudioAgent(studio: StudioApi, options: StudioAgentOptions = {}): StudioAgent {
  // One signal for the relay client, the profile push and the question about a pending setup, so
  // that a single abort reaches all three.
  const life = new AbortController();
  const { signal } = life;
  setAgentPrefsStore(agentPrefs);

  // `profile` is declared further down, so it is wrapped in a function that reads it when a run
  // needs it. Reading it here, or calling the function before that declaration has run, would
  // throw.
  const runs = createChatRuns(studio, () => profile.forContext());
  const executor = createStudioTools(studio, {
    allowCustom: customChartsFlag.get,
    onStartFlow: runs.startFlowAfterRun,
    slideLibrary: referenceLibrary,
  });
  const relay = createRelayClient(executor, options, signal);
  // Not awaited: the panel is mounted without waiting for the flags.
  void refreshFlags();
  setAgentConnection(relay);
  // Evaluated anew at each call, so a relay that connects or drops later needs no new
  // registration. A ready relay without a ready provider doesn't count.
  setAgentReady(() => relay.state === "ready" && hasReadyProvider(relay.status));
  const profile = startProfilePush(studio, relay, signal);
  const connection = createChatConnection(relay, executor, profile.style, options);

  const flowBar = createFlowBar(studio.chatSlot.closest(".pvs-root"), (message) => studio.toast(message));
  const body = element("div", "pv-flow-body");
  // Flow bar and chat share this one element, so removing it in `dispose` takes both out of the
  // page.
  const container = studio.chatSlot.appendChild(element("div", "pv-flow", flowBar.bar, body));
  const chat = new ChatPanel(body, {
    connection,
    surface: "studio",
    placeholder: "Ask about this deck",
    stopModes: ["chat"],
    // A function, because the store's deck can be replaced while the panel lives; `followDeck`
    // below refreshes the chat.
    documentId: () => studio.store.deck.id,
    storage: chatStorage,
    // Unsent text is kept per deck: for a deck with the id "a1" the key is "chat message:a1".
    unsent: (deckId) => unsentText(`chat message:${deckId}`),
    scopes: SCOPES,
    quickActions: QUICK_ACTIONS,
    getContext: runs.context,
    onRunEnd(mode, _prompt, outcome) {
      if (mode === "chat") runs.finish(outcome);
    },
    // Only an unpaired relay starts pairing; in any other state the setup opens.
    onConnect: () => (relay.state === "unpaired" ? relay.pair() : studio.openRelaySetup()),
  });

  // The flow runs over the relay directly, not over the chat's connection, so a router doesn't
  // affect it.
  const flow = createDeckFlow({
    host: studio,
    connection: relay,
    chat,
    ui: flowBar.ui,
    profile: profile.forContext,
    style: async () => profile.style(),
    judge: selectJudge,
  });

  // Each entry is the function that ends its subscription; `dispose` calls them all.
  const subscriptions = [
    studio.onFlowAction(flow.handle),
    studio.onFlowStop(flow.cancelAll),
    followDeck(studio, () => chat.refresh()),
    studio.onAskAi(({ draft, send, origin }) => {
      // Noted before the draft is set, because `send` can start a run at once, and its context
      // comes from `runs`.
      runs.noteDraft(origin);
      chat.setDraft(draft, send);
    }),
  ];
  studio.setProfileBuilder((address) => buildSiteProfile(relay, address));
  studio.setSlidesExporter(createSlidesExporter(relay));
  const team = options.teamLabel ? { label: options.teamLabel, prefs: agentPrefs } : null;
  // The studio and the caller get the same function, so the setup looks alike wherever it is
  // mounted.
  const mountSetup: RelaySetupMount = (host) =>
    mountAgentSetup(host, { connection: relay, desktop: true, team });
  studio.setRelaySetupMount(mountSetup);
  openSetupWhenAsked(studio, signal);

  return {
    connection: relay,
    chat: connection,
    team,
    mountSetup,
    cancelAll: flow.cancelAll,
    exportToGoogleSlides: (deck) => exportToGoogleSlides(relay, deck),
    // The abort comes first, so that a profile push still waiting in line sends nothing more. The
    // flow goes before the chat it uses, and the chat before its connection.
    dispose() {
      life.abort();
      flow.dispose();
      setAgentConnection(null);
      setAgentReady(null);
      for (const unsubscribe of subscriptions) unsubscribe();
      studio.setSlidesExporter(null);
      studio.setProfileBuilder(null);
      chat.dispose();
      connection.stop();
      container.remove();
    },
  };
}

/** The menu bar may have asked before this page was ready. */
function openSetupWhenAsked(studio: StudioApi, signal: AbortSignal) {
  // Without the desktop bridge, or a relay on it, nobody can ask from a menu bar.
  const hosted = desktopBridge()?.relay;
  if (!hosted) return;
  // The answer to `takePendingSetup` arrives later, perhaps after `dispose`, hence the look at the
  // signal.
  const open = () => !signal.aborted && studio.openRelaySetup();
  // Taken in either case, or the next window would open the setup once more.
  hosted.onOpenSetup(() => void hosted.takePendingSetup().then(open));
  // Covers a request made before the listener above existed; unlike there, the setup opens only if
  // one was pending.
  void hosted.takePendingSetup().then((isPending) => isPending && open());
}
