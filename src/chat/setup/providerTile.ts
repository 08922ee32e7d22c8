/*
 * Turns the relay's status into one element for each provider. A provider is first reduced to a
 * plain `Tile` record and only then rendered, so the team's extra tile takes the same path as the
 * listed ones. Whether the page is the relay's owner decides between a radio that changes the
 * default and a pill that only shows it. The module keeps no state: what a tile shows comes from
 * the context and from the two parts passed in.
 */
import { isLocalProvider, isProviderReady, type ProviderId, type ProviderInfo } from "../../agent/protocol";
import { element, withAttributes } from "../../ui/element";
import { webAddress } from "../panel/agentChoice";
import { outsideLink } from "../panel/chatControls";
import { chooseDefaultProvider, isDefaultProvider } from "./defaultProvider";
import type { GatewayForm } from "./gatewayForm";
import type { InstallArea } from "./installArea";
import { currentStatus, type SetupContext } from "./setupContext";
import { keyed, providerChip } from "./setupControls";

const TEAM_LINE = "Team endpoint";

export interface TileParts {
  install: InstallArea;
  gateway: GatewayForm;
}

interface Tile {
  id: ProviderId;
  label: string;
  state: "ok" | "warn" | "off";
  line: string;
  /** Shown at the end of the main row. */
  controls: (HTMLElement | null)[];
  rows?: (HTMLElement | null)[];
}

/** A tile for each provider of the relay, and one for a team model that the relay doesn't list. */
export function providerTiles(context: SetupContext, parts: TileParts): HTMLElement[] {
  // Once the relay is lost the status is null, so the provider tiles go and only the team's own
  // can remain.
  const providers = currentStatus(context)?.providers ?? [];
  const tiles = providers.map((provider) => providerTile(context, parts, provider));
  if (context.team && !providers.some(({ id }) => id === "team")) {
    const controls = [defaultRadio(context, "team")];
    tiles.push({ id: "team", label: context.team.label, state: "ok", line: TEAM_LINE, controls });
  }
  return tiles.map(tileElement);
}

function providerTile(context: SetupContext, { install, gateway }: TileParts, provider: ProviderInfo): Tile {
  const { id, label, installed } = provider;
  const isReady = isProviderReady(provider);
  // Only on the team's row does a note count as a missing key.
  const needsKey = id === "team" && Boolean(provider.note);
  // The guard narrows the variable `id`, not `provider.id`, so the copy carries the narrowed type.
  const agent = isLocalProvider(id) ? { ...provider, id } : null;
  const hasGatewayForm = agent !== null && installed && context.owner.isKnown;
  const keyUrl = needsKey && webAddress(provider.setupUrl);
  const trouble = installed ? pill("Signed out", "warn") : pill("Not installed");
  // An agent with `installed: true, loggedIn: false` gets "warn" and "Signed out"; one that isn't
  // installed gets "off" and "Not installed". A team without its key gets "warn" but no pill,
  // because its row has the link instead.
  return {
    id,
    label,
    state: isReady ? "ok" : installed || needsKey ? "warn" : "off",
    line: secondLine(provider),
    controls: [
      hasGatewayForm ? gateway.button(agent) : null,
      isReady ? defaultMark(context, id) : needsKey ? null : trouble,
    ],
    rows: [
      keyUrl ? element("div", "pv-rs-row", outsideLink("Add your API key", keyUrl)) : null,
      agent && !isReady ? install.view(agent) : null,
      hasGatewayForm ? gateway.view(agent) : null,
    ],
  };
}

function secondLine(provider: ProviderInfo): string {
  const { id, version, gateway } = provider;
  if (!isProviderReady(provider)) return id === "team" ? TEAM_LINE : "";
  // `||` lets an empty version fall back too. With a gateway labelled "Corp" and no version the
  // line reads "Ready · via Corp".
  const first = id === "team" ? TEAM_LINE : version || "Ready";
  return gateway ? `${first} · via ${gateway.label}` : first;
}

function defaultMark(context: SetupContext, id: ProviderId): HTMLElement | null {
  if (context.owner.isKnown) return defaultRadio(context, id);
  return isDefaultProvider(context, id) ? pill("Default", "ok") : null;
}

function defaultRadio(context: SetupContext, id: ProviderId): HTMLElement {
  // The shared name makes the radios of all tiles one group, in which the browser unchecks the old
  // choice itself.
  const radio = Object.assign(element("input"), {
    type: "radio",
    name: "pv-rs-default",
    checked: isDefaultProvider(context, id),
  });
  radio.addEventListener("change", () => void chooseDefaultProvider(context, id));
  return element("label", "pv-rs-default", radio, "Default");
}

function pill(text: string, tone?: "ok" | "warn"): HTMLElement {
  return withAttributes(element("span", "pv-rs-pill", text), tone ? { "data-tone": tone } : {});
}

function tileElement({ id, label, state, line, controls, rows = [] }: Tile): HTMLElement {
  const name = element("div", "pv-rs-name", element("b", "", label));
  if (line) name.append(element("span", id === "team" ? "pv-rs-line" : "pv-rs-line pv-rs-mono", line));
  const main = element(
    "div",
    "pv-rs-main",
    providerChip(id),
    name,
    ...controls.filter((part) => part !== null),
  );
  // `keepingFocus` finds the tile by this class when the focused control has gone.
  const tile = element("div", "pv-rs-tile", main, ...rows.filter((row) => row !== null));
  return keyed(id, withAttributes(tile, { "data-state": state, role: "group", "aria-label": label }));
}
