/*
 * Checks where small choices and chats are kept: first in local storage alone, through the page's
 * shared store, then with an account, through stores made for a simulated cloud server and its
 * devices. The last test plays the move into the account twice, so its steps build on each other
 * and on what storage still holds.
 */
import { beforeEach, expect, test } from "vitest";
import { plainCopy } from "../base/plainCopy";
import { DEFAULT_THEME } from "../deck/model/factories";
import { applySettingsToTheme } from "../studio/decks/newDecks";
import { CloudServer } from "../testing/cloudServer";
import { agentPrefs, exportPrefs, getStudioSettings, setStudioSettings, UserStateStore } from "./userState";

const SESSIONS = "plovinta:agent:sessions:studio:deck-1:deck";

beforeEach(() => localStorage.clear());

test("without an account, choices are kept key by key, and a cleared one leaves its key", () => {
  agentPrefs.set("provider", "claude");
  agentPrefs.set("model:claude", "opus");
  exportPrefs.set("notes", "0");
  setStudioSettings({ font: "", accent: "#ABCDEF" });
  expect({ ...localStorage }).toEqual({
    "plovinta:agent:provider": "claude",
    "plovinta:agent:model:claude": "opus",
    "pvs:export:notes": "0",
    "pvs:settings:v1": '{"accent":"#ABCDEF"}',
  });
  agentPrefs.set("provider", null);
  agentPrefs.set("model:claude", "");
  exportPrefs.set("notes", null);
  setStudioSettings({});
  expect(localStorage.length).toBe(0);
});

test("new decks take the font and the accent, unless they are none", () => {
  const theme = () => applySettingsToTheme(plainCopy(DEFAULT_THEME));
  // "red" isn't a six-digit hex colour, so reading drops it and keeps the font; the theme's
  // colours stay as they were.
  localStorage.setItem("pvs:settings:v1", '{"font":"Georgia","accent":"red"}');
  expect([getStudioSettings(), theme().fontBody]).toEqual([{ font: "Georgia" }, "Georgia"]);
  expect(theme().colors).toEqual(DEFAULT_THEME.colors);
  setStudioSettings({ accent: "#112233" });
  // The accent takes the second place of the series, and the first keeps its default.
  expect(theme().colors.series.slice(0, 2)).toEqual([DEFAULT_THEME.colors.series[0], "#112233"]);
});

test("choices and chats move to the account once, and what the account has stays", async () => {
  localStorage.setItem("plovinta:agent:provider", "codex");
  localStorage.setItem(SESSIONS, '{"active":"a"}');
  // Broken JSON is skipped and doesn't stop the other chat from moving.
  localStorage.setItem(`${SESSIONS}:broken`, "{");
  const server = new CloudServer();
  server.put("deck", "x", {}); // an account that isn't new
  const cloud = server.device();
  const state = new UserStateStore(cloud, localStorage);
  await state.start();
  expect(state.read().agent.provider).toBe("codex");
  expect(cloud.list("chat").map(({ id, data }) => [id, data])).toEqual([
    ["studio:deck-1:deck", { active: "a" }],
  ]);
  state.update(({ agent }) => {
    agent.provider = "claude";
  });
  // The move is complete, so the update went to the cloud only and storage keeps its old value.
  expect(localStorage.getItem("plovinta:agent:provider")).toBe("codex");

  // Without the mark, the next start imports again. Storage still says "codex", but the account's
  // "claude" must win.
  localStorage.removeItem("pvs:cloud:user-state-synced");
  server.put("state", "user", { agent: { provider: "claude" } });
  const known = new UserStateStore(server.device(), localStorage);
  await known.start();
  expect(known.read()).toEqual({ settings: {}, agent: { provider: "claude", models: {} }, export: {} });
});
