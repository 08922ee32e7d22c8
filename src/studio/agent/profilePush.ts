// Keeps the relay supplied with the company profile of the open deck's style, for its agents' system prompt.

import type { RelayClient } from "../../chat/connection/relayClient";
import { buildAppProfile } from "../../deck/profile";
import { ensureActiveStyle, styleStore } from "../../deck/storage/styleStore";
import { presentStyle } from "../../deck/style/presentStyle";
import type { Style } from "../../deck/style/styleSchema";
import { type StyleSummary, styleSummary } from "../../deck/style/styleSummary";
import type { StudioApi } from "../shell/studioApi";
import { followDeck } from "./followDeck";

export interface ProfilePush {
  /** The deck's own style, else the active one. */
  style(): Style | undefined;
  /** Needed in a run's context as long as the relay doesn't have the profile. */
  forContext(): StyleSummary | undefined;
}

export function startProfilePush(studio: StudioApi, relay: RelayClient, signal: AbortSignal): ProfilePush {
  const styles = styleStore();
  const style = () => {
    const stored = styles.peek(studio.store.deck.styleId) ?? styles.peekActive();
    return stored && presentStyle(stored);
  };
  let { styleId } = studio.store.deck;
  let isAccepted = false;
  let latest = Promise.resolve();

  /** Profiles are sent one after the other, so that the relay keeps the newest. */
  function push() {
    isAccepted = false;
    const pushing = latest.then(async () => {
      if (pushing !== latest || signal.aborted || relay.state !== "ready") return;
      const current = style();
      if (!current) return;
      isAccepted = (await relay.putProfile(buildAppProfile(current))) && pushing === latest;
    });
    latest = pushing;
  }

  const subscriptions = [
    relay.onState(push),
    styles.subscribe(push),
    followDeck(studio, () => {
      if (studio.store.deck.styleId === styleId) return;
      styleId = studio.store.deck.styleId;
      push();
    }),
  ];
  for (const unsubscribe of subscriptions) signal.addEventListener("abort", unsubscribe);
  ensureActiveStyle().then(push, (error) => console.warn("[studio agent] the styles can't be read:", error));

  return {
    style,
    forContext() {
      const current = isAccepted ? undefined : style();
      return current && styleSummary(current);
    },
  };
}
