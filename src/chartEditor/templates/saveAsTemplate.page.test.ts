/*
 * Drives the save dialog in a real page, from the editor's command to the request that the host
 * receives. Each test opens it through `openDialog`, finds its parts by `data-role`, and compares
 * what the dialog shows with what is handed over.
 */
import { expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { ChartModel } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { EDITABLE_CHARTS } from "../../testing/editableCharts";
import { mountEditor } from "../../testing/mountEditor";
import type { TemplateSaveRequest } from "./saveAsTemplate";

const role = (name: string) => document.querySelector<HTMLElement>(`[data-role="${name}"]`)!;
const choose = (visibility: string) =>
  document.querySelector<HTMLElement>(`[data-v="${visibility}"]`)!.click();
const cells = (name: string) => [...role(name).querySelectorAll("td")].map(({ textContent }) => textContent);

async function openDialog(model: ChartModel = chartOf("stackedBar", [[40, 25]])) {
  const requests: TemplateSaveRequest[] = [];
  const onLeave = vi.fn();
  const mounted = mountEditor(model, {
    featureFlags: { templates: true },
    onLeave,
    onSaveAsTemplate: (request) => requests.push(request),
  });
  mounted.editor.commands.saveTemplate();
  await vi.waitUntil(() => role("name"), 10_000);
  // `request` waits for the first answer, as the request is put together after the dialog has
  // closed.
  return { ...mounted, requests, onLeave, request: () => vi.waitUntil(() => requests[0], 10_000) };
}

test("a shared template carries the scrubbed chart, as the dialog showed it", async () => {
  const model = chartOf("stackedBar", [[40, 25]], { title: { text: "Titan" } });
  // The markup must show as plain text, and "2024" is a name that may stay.
  model.table.categories = ["<b>North</b>", "2024"];
  const { request } = await openDialog(model);
  await userEvent.keyboard("  Bridge ");
  choose("team");
  // Each row gives a label and a value. The largest value, 40, becomes 100, and 25 becomes 62.5.
  expect([cells("rawTbl"), cells("safeTbl")]).toEqual([
    ["<b>North</b>", "40", "2024", "25"],
    ["Category A", "100", "2024", "62.5"],
  ]);
  // Without rescaling the shared values are the user's own, while the names remain replaced.
  role("rescale").click();
  expect([cells("safeTbl")[1], role("save").textContent]).toEqual(["40", "Share to team"]);
  role("save").click();

  // The typed name arrives trimmed, and `model` still has the original table beside the scrubbed
  // one.
  expect(await request()).toMatchObject({
    name: "Bridge",
    category: "Finance",
    visibility: "team",
    previewDataUrl: expect.stringMatching(/^data:image\/png/),
    model: { table: model.table },
    sharedModel: { table: { categories: ["Category A", "2024"], values: [[40, 25]] } },
  });
});

test("a private one carries none, and needs a name", async () => {
  const { request } = await openDialog();
  // Going through "team" first shows that the comparison is hidden again, not just hidden at the
  // start.
  choose("team");
  choose("private");
  await userEvent.click(role("save"));
  expect([role("scrub").checkVisibility(), document.activeElement]).toEqual([false, role("name")]);
  await userEvent.keyboard("Mine{Enter}");
  expect(await request()).not.toHaveProperty("sharedModel");
});

test("the chart's keys rest under the dialog, and Escape closes the dialog alone", async () => {
  const { chart, requests, onLeave } = await openDialog();
  // With the focus on a button, the "y" isn't typed into the name field, where it could never act
  // as a key of the chart.
  role("cancel").focus();
  await userEvent.keyboard("y{Escape}");
  expect([role("name"), requests, onLeave.mock.calls, chart.hasUnsavedChanges()]).toEqual([
    null,
    [],
    [],
    false,
  ]);
});

test("a plan has no numbers to rescale, and the dialog goes with the editor", async () => {
  const { chart } = await openDialog(EDITABLE_CHARTS.gantt());
  choose("public");
  // The comparison is there for a plan too, but without the switch for numbers.
  expect([role("scrub").checkVisibility(), role("rescaleRow").checkVisibility()]).toEqual([true, false]);
  chart.dispose();
  expect(role("name")).toBeNull();
});
