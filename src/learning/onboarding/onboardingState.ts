// How far the user got with the setup: kept in the account when somebody is signed in, else in this page's storage.
import { clamp } from "../../base/clamp";
import { fieldsOf } from "../../base/fieldsOf";
import { Listeners } from "../../base/listeners";
import { parseJson } from "../../base/parseJson";
import { activeCloud } from "../../platform/cloud/cloudMirror";
import { importIntoCloud } from "../../platform/cloud/importLocal";
import type { CloudStore } from "../../platform/cloud/syncTypes";
import { readStored, writeStored } from "../../platform/storedValue";

export const ONBOARDING_KEY = "pvs:onboarding:v1";
const ONBOARDING_STEPS = ["welcome", "agent", "company", "decks", "analyse", "review", "finish"] as const;
const STATUSES = ["new", "active", "done", "skipped"] as const;
const RECORD_ID = "onboarding";

export type OnboardingStep = (typeof ONBOARDING_STEPS)[number];

export interface OnboardingState {
  /** "active" once the welcome step is left. */
  status: (typeof STATUSES)[number];
  step: OnboardingStep;
  /** The index of the furthest step shown. */
  reached: number;
  /** The styles that are being set up. The company step edits the first. */
  styleIds: readonly string[];
  /** The index of the style that the steps show first. */
  picked: number;
}

export const defaultOnboardingState: Readonly<OnboardingState> = {
  status: "new",
  step: "welcome",
  reached: 0,
  styleIds: [],
  picked: 0,
};

const listeners = new Listeners("onboarding");
let binding: Promise<void> | undefined;
let account: CloudStore | undefined;

/** Until `bindOnboardingState` has settled, this is what the page's own storage holds. */
export function readOnboardingState(): OnboardingState {
  void bindOnboardingState();
  return normalizeOnboardingState(account?.get("state", RECORD_ID)?.data ?? localState());
}

export function writeOnboardingState(state: OnboardingState): void {
  if (account) void account.put("state", RECORD_ID, state);
  else writeStored(ONBOARDING_KEY, JSON.stringify(state));
}

/** Hears when the state moves into the account, and when another device changes it there. */
export function onOnboardingChange(listener: () => void, signal?: AbortSignal): () => void {
  return listeners.add(listener, signal);
}

/** Moves the state into the account, if there is one. Tried once in a page's life. */
export function bindOnboardingState(getCloud?: () => Promise<CloudStore>): Promise<void> {
  binding ??= activeCloud(getCloud).then((cloud) => {
    if (!cloud || !importLocalState(cloud)) return;
    account = cloud;
    cloud.subscribe("state", ({ id }) => id === RECORD_ID && listeners.emit());
    listeners.emit();
  });
  return binding;
}

export function normalizeOnboardingState(value: unknown): OnboardingState {
  const fields = fieldsOf(value);
  const step = ONBOARDING_STEPS.find((known) => known === fields.step) ?? "welcome";
  const listed: unknown[] = Array.isArray(fields.styleIds) ? fields.styleIds : [];
  const styleIds = listed.filter((id) => typeof id === "string").filter(Boolean);
  const wholeNumber = (field: unknown) => Math.floor(Number(field)) || 0;
  return {
    status: STATUSES.find((known) => known === fields.status) ?? "new",
    step,
    reached: clamp(wholeNumber(fields.reached), stepIndex(step), ONBOARDING_STEPS.length - 1),
    styleIds,
    picked: clamp(wholeNumber(fields.picked), 0, Math.max(0, styleIds.length - 1)),
  };
}

export function stepIndex(step: OnboardingStep): number {
  return ONBOARDING_STEPS.indexOf(step);
}

export function isOnboardingOpen({ status }: OnboardingState): boolean {
  return status === "new" || status === "active";
}

/** Whether a start may stay on Home, given the company names of all styles. */
export function isOnboardingSettled(
  status: OnboardingState["status"],
  companyNames: readonly string[],
): boolean {
  return status === "done" || (status !== "active" && companyNames.some((name) => name.trim() !== ""));
}

/** Back to the welcome step, with the same styles. */
export function resetOnboarding(): void {
  writeOnboardingState({ ...defaultOnboardingState, styleIds: readOnboardingState().styleIds });
}

export function skipOnboarding(): void {
  writeOnboardingState({ ...readOnboardingState(), status: "skipped" });
}

function localState(): unknown {
  return parseJson(readStored(ONBOARDING_KEY));
}

/** False when the account can't take it yet. */
function importLocalState(cloud: CloudStore): boolean {
  const local = localState();
  if (local === undefined) return true;
  const record = { id: RECORD_ID, data: normalizeOnboardingState(local) };
  const cleanedUp = importIntoCloud(cloud, "state", [record], {
    cleanUp: () => localStorage.removeItem(ONBOARDING_KEY),
  });
  cleanedUp?.catch((error) => console.warn("[onboarding] the state stays on this device as well:", error));
  return cleanedUp !== null;
}
