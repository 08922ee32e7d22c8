/*
 * Builds the top section of the agent setup: a mark, a headline with optional detail and buttons,
 * and the tiles below. The tone is worked out first and passed to the headline, and it also
 * animates the mark and goes into the data-tone attribute. Nothing is stored here, so each call
 * reads the context and the running check afresh.
 */
import { element, withAttributes } from "../../ui/element";
import { chatMark } from "../panel/chatControls";
import { currentStatus, isAnyProviderReady, isReachable, type SetupContext } from "./setupContext";
import { buttonRow, copyBlock, setupButton, statusDot } from "./setupControls";
import type { StatusCheck } from "./statusCheck";

const START_COMMAND = "npm start";

type Tone = "ok" | "wait" | "off";

interface Headline {
  title: string;
  detail?: HTMLElement;
  actions?: HTMLElement[];
}

/** Says in a line whether an agent can be reached, above the tiles. */
export function hero(context: SetupContext, check: StatusCheck, tiles: HTMLElement[]): HTMLElement {
  const tone = toneOf(context, check);
  const { title, detail, actions } = headline(context, check, tone);
  const heading = withAttributes(element("h3", "pv-rs-status", statusDot(), title), {
    "aria-live": "polite",
  });
  const top = element(
    "div",
    "pv-rs-hero-top",
    chatMark("pv-rs-hero-mark", { size: 26, animated: tone === "wait" }),
    element("div", "pv-rs-hero-text", heading, ...(detail ? [detail] : [])),
    ...(actions ? [buttonRow(...actions)] : []),
  );
  // Without tiles there is no container either, so no empty box is left in the section.
  const list = tiles.length > 0 ? [element("div", "pv-rs-tiles", ...tiles)] : [];
  return withAttributes(element("section", "pv-rs-hero", top, ...list), { "data-tone": tone });
}

/**
 * A team is enough for "ok", otherwise a reachable relay with a ready provider is needed.
 * Connecting counts as "wait" only until the relay can be reached: if it is reachable but no
 * provider is ready and no check runs, the tone is "off", even while the state is "searching".
 */
function toneOf(context: SetupContext, check: StatusCheck): Tone {
  const { connection, team, owner } = context;
  if (team || (isReachable(context) && isAnyProviderReady(context))) return "ok";
  const isConnecting =
    owner.isPending || connection?.state === "pairing" || connection?.state === "searching";
  return check.isRunning || (isConnecting && !isReachable(context)) ? "wait" : "off";
}

function headline(context: SetupContext, check: StatusCheck, tone: Tone): Headline {
  const { connection, owner, team, desktop } = context;
  // Handled before all else, even with a team, because an approval is waiting for the user.
  if (connection?.state === "pairing") {
    const { pairCode } = connection;
    const pairAgain = () => {
      // The open request is ended before a new one is made.
      connection.cancelPair();
      return connection.pair();
    };
    return {
      title: "Approve in the Plovinta desktop app",
      detail: pairCode ? element("p", "pv-rs-sub", "Code ", element("b", "pv-rs-code", pairCode)) : undefined,
      actions: [
        setupButton({ key: "pair-again", label: "Retry", onClick: pairAgain }),
        setupButton({ key: "cancel-pair", label: "Cancel", onClick: () => connection.cancelPair() }),
      ],
    };
  }
  const looking = { title: "Looking for your agent" };
  // Without a status nothing can be said about agents. A team still counts as connected, and the
  // command to copy is left out on the desktop.
  if (!connection || !currentStatus(context)) {
    // A desktop process that runs a relay is about to be asked for its status.
    if (!team && (owner.isPending || (owner.isKnown && connection?.state === "searching"))) return looking;
    return {
      title: team ? "Connected" : "Relay not running",
      detail: desktop ? undefined : copyBlock(START_COMMAND),
      actions: [check.button("check", "Retry", "primary")],
    };
  }
  // Connect is offered only when there is no owner access and none is on its way. An expired
  // request changes the title, not the button.
  if (connection.state === "unpaired" && !owner.isKnown && !owner.isPending) {
    const onClick = () => connection.pair();
    return {
      title: connection.pairExpired ? "Approval request expired" : "Allow Plovinta to use your agent",
      actions: [setupButton({ key: "pair", label: "Connect", variant: "primary", onClick })],
    };
  }
  if ((connection.state === "searching" || owner.isPending) && !isReachable(context)) return looking;
  // A status is known here. With no provider ready, the title says so even while a check runs and
  // the mark is animated.
  return { title: tone === "ok" ? "Connected" : "No agent signed in" };
}
