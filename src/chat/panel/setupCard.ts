// Shows the next step before the user can chat with an agent: connect, install or sign in.

import { type ConnectionState, isLocalProvider, type ProviderInfo } from "../../agent/protocol";
import { element, withAttributes } from "../../ui/element";
import { LOGIN_COMMAND, providerTrouble, webAddress } from "./agentChoice";
import { actionRow, chatButton, copyButton, linkButton, outsideLink, workingDots } from "./chatControls";
import type { ChatPanelOptions } from "./chatPanelTypes";

export interface SetupContext
  extends Pick<ChatPanelOptions, "connection" | "setupAppUrl" | "installGuideUrl"> {
  /** The last Connect action returned true. */
  wasConnectApproved: boolean;
  connect(): void;
  retryButton(): HTMLElement;
}

export const SETUP_LINK_LABEL = "Set up in Plovinta";

/**
 * The head names the provider and its trouble. The steps below it may be empty, which leaves the
 * head alone.
 */
export function setupCard(provider: ProviderInfo, context: SetupContext): HTMLElement {
  const head = element(
    "div",
    "pv-chat-setup-head",
    element("span", "pv-chat-setup-name", provider.label),
    element("span", "pv-chat-setup-pill", providerTrouble(provider)),
  );
  return element("div", "pv-chat-setup-card", head, ...setupSteps(provider, context));
}

export function connectionBlock(state: ConnectionState, context: SetupContext): HTMLElement {
  return element("div", "pv-chat-connect", ...connectionParts(state, context));
}

export function gateTitle(text: string): HTMLElement {
  return element("p", "pv-chat-gate-title", text);
}

/**
 * The first case that applies wins: the provider's own setup address, a note, the app's setup
 * address, then commands for the terminal. A provider with both an address and a note therefore
 * gets a link labelled with the note, while a note without an address leads to the connection
 * block and isn't shown here.
 */
function setupSteps(provider: ProviderInfo, context: SetupContext): HTMLElement[] {
  const { id, note, installed, installCommand } = provider;
  const { connection, setupAppUrl } = context;
  const setupUrl = webAddress(provider.setupUrl);
  if (setupUrl) return [actionRow(linkButton(note ?? SETUP_LINK_LABEL, setupUrl), context.retryButton())];
  // The relay's own state, where there is one, goes before the general connection state.
  if (note) return [connectionBlock(connection.relayState ?? connection.state, context)];
  if (setupAppUrl) return [actionRow(linkButton(SETUP_LINK_LABEL, setupAppUrl))];
  // A local provider that isn't installed and has an install command gets two steps, Install and
  // Sign in. Once installed it gets just Sign in. Neither applies to a provider that isn't local
  // and has no command, so the list is empty.
  return [
    ...(!installed && installCommand ? [commandStep("Install", installCommand)] : []),
    ...(isLocalProvider(id) ? [commandStep("Sign in", LOGIN_COMMAND[id])] : []),
  ];
}

function commandStep(name: string, command: string): HTMLElement {
  const copy = copyButton(command, { variant: "ghost", size: "xs", className: "pv-chat-cmd-copy" });
  return element(
    "div",
    "pv-chat-step",
    name,
    element("div", "pv-chat-cmd", element("code", "", command), copy),
  );
}

/**
 * Searching and pairing return early, since there is nothing to press in them. The other states
 * end in a title and a Connect button.
 */
function connectionParts(state: ConnectionState, context: SetupContext): HTMLElement[] {
  const { connection, setupAppUrl, installGuideUrl, wasConnectApproved, connect } = context;
  if (state === "searching") return [workingDots("Looking for the relay")];
  if (state === "pairing") {
    // Until there is a code the paragraph is empty. The live region lets a screen reader announce
    // the code without moving the focus.
    const code = withAttributes(element("p", "pv-chat-code", connection.pairCode ?? ""), {
      "aria-live": "polite",
    });
    return [gateTitle("Approve this code in Plovinta"), code];
  }
  // Empty unless the state is offline and a guide address is known, so both returns below can
  // spread it at their end.
  const guide = state === "offline" && installGuideUrl ? [offlineGuide(installGuideUrl)] : [];
  // With an address for the app, opening it is the main action and Connect is muted beside it.
  // Offline without that address falls through to the general title, where Connect is the primary
  // button.
  if (state === "offline" && setupAppUrl) {
    const actions = actionRow(
      linkButton("Open Plovinta", setupAppUrl),
      chatButton("Connect", "muted", connect),
    );
    return [gateTitle("Plovinta Desktop not found"), actions, ...guide];
  }
  // Connect had returned true and yet the state is unpaired, so the title says how the request
  // ended. Before a first try, the same state shows the general title.
  const title = wasConnectApproved && state === "unpaired" ? "Not approved" : "Connect Claude Code or Codex";
  return [gateTitle(title), actionRow(chatButton("Connect", "primary", connect)), ...guide];
}

function offlineGuide(downloadUrl: string): HTMLElement {
  const lead =
    "Plovinta Desktop runs Claude Code or Codex on your own Claude or ChatGPT plan, so Plovinta adds no AI cost.";
  const steps = [
    outsideLink("Download Plovinta Desktop", downloadUrl),
    "Open it. It stays in the menu bar (Windows: system tray).",
    "Click Connect, then approve the code in Plovinta.",
  ].map((step) => element("li", "", step));
  return element(
    "div",
    "pv-chat-guide",
    element("p", "pv-chat-guide-lead", lead),
    element("ol", "pv-chat-guide-steps", ...steps),
  );
}
