/*
 * Handles the two requests that change the relay's stored choices and the application's profile.
 * Both check the body first, then change the shared state, save it, and only then let the relay
 * warm up under the new values.
 */
import { isLocalProvider, type ProviderId, type RelayStatus } from "../../agent/protocol";
import { fieldsOf } from "../../base/fieldsOf";
import { parseAppProfile } from "../../deck/profile";
import { HttpError } from "../httpError";
import type { Call } from "./call";
import type { Relay } from "./relay";

export async function postSettings(relay: Relay, { body }: Call): Promise<RelayStatus> {
  const { state } = relay;
  const { defaultProvider, keepWarm } = fieldsOf(body);
  if (defaultProvider === undefined && keepWarm === undefined)
    throw new HttpError(400, "defaultProvider or keepWarm required");
  // An absent field keeps the saved choice, whereas null clears it. Everything that can be refused
  // is checked before the first assignment, so a bad `keepWarm` doesn't leave a new default
  // behind.
  const choice = defaultProvider === undefined ? state.defaultOverride : parseChoice(defaultProvider, relay);
  if (keepWarm !== undefined && typeof keepWarm !== "boolean")
    throw new HttpError(400, "keepWarm must be a boolean");

  state.defaultOverride = choice;
  state.keepWarm = keepWarm ?? state.keepWarm;
  await state.save();
  relay.warm();
  return relay.status();
}

export async function putProfile(relay: Relay, { body }: Call) {
  const profile = parseAppProfile(body);
  relay.state.profile = profile;
  await relay.state.save();
  relay.notices.onChange();
  relay.warm();
  return { profile };
}

function parseChoice(choice: unknown, relay: Relay): ProviderId | null {
  // "team" can be chosen only while a team model is listed.
  if (choice === null || isLocalProvider(choice) || (choice === "team" && relay.state.team)) return choice;
  throw new HttpError(400, "defaultProvider must be claude, codex, the team model or null");
}
