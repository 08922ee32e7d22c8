/*
 * Covers the repair of stored setup state, the rule for when a setup counts as settled, and the
 * path of the state from page storage into an account shared by two devices. The binding is made
 * once per page, so the last test walks that whole path in one go.
 */
import { expect, test, vi } from "vitest";
import { CloudServer } from "../../testing/cloudServer";
import {
  bindOnboardingState,
  defaultOnboardingState,
  isOnboardingSettled,
  normalizeOnboardingState,
  ONBOARDING_KEY,
  onOnboardingChange,
  readOnboardingState,
  resetOnboarding,
} from "./onboardingState";

// Each case lists just the fields that differ from the defaults. "review" has index 5 and so lifts
// reached from 2 to 5, while 99 falls to 6, the last step.
test.each([
  ["text", {}],
  [
    { step: "review", reached: 2 },
    { step: "review", reached: 5 },
  ],
  [{ step: "later", status: "busy", reached: 99, picked: 3 }, { reached: 6 }],
  [
    { styleIds: ["a", "", 7, "b"], picked: 9, reached: "2.9" },
    { styleIds: ["a", "b"], picked: 1, reached: 2 },
  ],
])("a stored %j is corrected field by field", (stored, fields) => {
  expect(normalizeOnboardingState(stored)).toEqual({ ...defaultOnboardingState, ...fields });
});

test.each([
  ["skipped", [" "], false],
  ["new", ["", "Nordhavn"], true],
  ["active", ["Nordhavn"], false],
  ["done", [], true],
] as const)("a setup that is %s with the companies %j is settled: %s", (status, names, isSettled) => {
  expect(isOnboardingSettled(status, names)).toBe(isSettled);
});

test("the state moves into the account, and follows it from there", async () => {
  localStorage.setItem(ONBOARDING_KEY, JSON.stringify({ status: "done", step: "finish", styleIds: ["a"] }));
  const server = new CloudServer();
  const cloud = server.device("me");
  // Must come before the first read, which would otherwise bind without this test's cloud.
  await bindOnboardingState(async () => cloud);
  await vi.waitFor(() => expect(localStorage.getItem(ONBOARDING_KEY)).toBeNull());
  expect(readOnboardingState().status).toBe("done");

  resetOnboarding();
  await cloud.flush();
  const other = server.device("me");
  await other.ready();
  expect(other.get("state", "onboarding")?.data).toEqual({ ...defaultOnboardingState, styleIds: ["a"] });

  const listener = vi.fn();
  onOnboardingChange(listener);
  await other.put("state", "onboarding", { status: "skipped" });
  await other.flush();
  await cloud.pull();
  expect(listener).toHaveBeenCalled();
  expect(readOnboardingState().status).toBe("skipped");
});
