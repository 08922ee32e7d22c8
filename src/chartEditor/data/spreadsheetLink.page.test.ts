/*
 * Runs the connection to a spreadsheet from the editor's commands, with a scripted extension that
 * supplies the replies. startConnecting begins a connection, polls until the overlay is up and
 * keeps the request id; the select function it returns answers under that id, which is what makes
 * the waiting code accept the values. The tests then compare the table, the stored link, the
 * snackbar and the messages that the extension received. Results that follow a reply arrive
 * asynchronously, so they are polled for before the plain assertions run.
 */
import { expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { starter } from "../../testing/chartOf";
import { mountEditor } from "../../testing/mountEditor";
import { scriptedExtension } from "../../testing/scriptedExtension";

const LINK = { kind: "gsheet", fileId: "file", sheet: "Sales", gid: "7", range: "A1:C2" } as const;
const overlay = () => document.querySelector(".pv-cs-overlay");
const snackbar = () => document.querySelector(".pv-snackbar")?.textContent;
const pressButton = (name: string) =>
  userEvent.click(page.getByRole("button", { name, exact: true, disabled: false }));

function mountChart({ id = "line", isLinked = false } = {}) {
  const model = starter(id);
  if (isLinked) model.spec.data = LINK;
  const { chart, editor, core, mount } = mountEditor(model, { featureFlags: { connectSheets: true } });
  const showsBadge = () => mount.querySelector(".pv-data-linked-badge")?.checkVisibility();
  return { chart, ...editor, model, showsBadge, current: () => core.document.sheet };
}

/** Connects up to the point where the user selects a range. */
async function startConnecting(options?: Parameters<typeof mountChart>[0]) {
  const extension = scriptedExtension(() => ({ ok: true, fileId: "file" }));
  const mounted = mountChart(options);
  mounted.commands.connectSheets();
  await expect.poll(overlay).not.toBeNull();
  // The id comes from the open request. In an unlinked chart a pick request precedes it, and that
  // one carries no id.
  const requestId = extension.received.at(-1)?.requestId;
  const select = (values: unknown) =>
    extension.send({
      type: "QD_SHEETS_CONNECT_RESULT",
      requestId,
      values,
      sheetName: "Sales",
      gid: "7",
      range: "A1:C2",
    });
  return { ...mounted, extension, requestId, select };
}

test("a selected range becomes the table; other requests and a second connection are ignored", async () => {
  const { extension, commands, select, current, showsBadge } = await startConnecting();
  // The first connection is still waiting here. If this call were not refused, a second
  // QD_CONNECT_PICK would turn up in the list of messages below.
  commands.connectSheets();
  extension.send({ type: "QD_SHEETS_CONNECT_CANCEL", requestId: "another" });
  // The null row is dropped, "1,200" is read as 1200, and the number 4 passes through the text "4"
  // back to a figure, which leaves the single row [1200, 4].
  select([["", "FY24", "FY25"], null, ["Platform", "1,200", 4]]);
  await expect.poll(showsBadge).toBe(true);
  expect(current()).toMatchObject({ table: { values: [[1200, 4]] }, spec: { data: LINK } });
  expect(extension.received.map(({ type }) => type)).toEqual([
    "QD_CONNECT_PICK",
    "QD_SHEETS_OPEN_FOR_CONNECT",
  ]);
  // Zero listeners shows that ending the wait also unsubscribes from the extension's messages.
  expect([snackbar(), overlay(), extension.listeners.size]).toEqual(["Connected to Google Sheets", null, 0]);
});

test("a linked plan is read again without the picker, and keeps its dates", async () => {
  const { extension, select, current } = await startConnecting({ id: "gantt", isLinked: true });
  select([
    ["Task", "Start", "End"],
    ["Build", "1 Mar 2026", "2026-04-01"],
  ]);
  await expect.poll(() => current().table.values).toEqual([["2026-03-01", "2026-04-01"]]);
  expect(extension.received).toMatchObject([{ type: "QD_SHEETS_OPEN_FOR_CONNECT", fileId: "file" }]);
});

// The outer array of each case is the argument list. The first selection has two rows but a single
// column, so it has a category and no series; the second is not an array and yields no rows.
test.each([[[["corner"], ["Platform"]]], ["no list"]])("the selection %j is refused", async (values) => {
  const { select, chart } = await startConnecting();
  select(values);
  await expect.poll(snackbar).toBe("That selection doesn't look like a data table.");
  expect(chart.hasUnsavedChanges()).toBe(false);
});

test.each(["Cancel", "closing the editor"])("%s ends the wait and tells the extension", async (how) => {
  const { extension, requestId, chart } = await startConnecting();
  if (how === "Cancel") await pressButton("Cancel");
  else chart.dispose();
  expect([overlay(), extension.received.at(-1)]).toEqual([
    null,
    { type: "QD_SHEETS_CONNECT_CANCEL", requestId },
  ]);
});

// A reply of undefined has neither ok nor an error text, so the default message of the failing
// step appears: the picker without a link, the spreadsheet with one. An error text from the
// extension takes precedence over the default.
test.each([
  [false, undefined, "Couldn't open the picker."],
  [true, undefined, "Couldn't open the spreadsheet."],
  [true, { ok: false, error: "No access" }, "No access"],
])("linked: %s, the reply %j shows %j", async (isLinked, reply, message) => {
  scriptedExtension(() => reply);
  mountChart({ isLinked }).commands.connectSheets();
  await expect.poll(snackbar).toBe(message);
  expect(overlay()).toBeNull();
});

test("switching to manual data asks first, keeps the values and opens the datasheet", async () => {
  const { commands, sheet, current, model, showsBadge } = mountChart({ isLinked: true });
  commands.useManualData();
  // Refusing the question must leave the link in place and the datasheet closed.
  await pressButton("Cancel");
  expect([showsBadge(), sheet?.isOpen()]).toEqual([true, false]);
  commands.useManualData();
  await pressButton("Switch to manual");
  await expect.poll(showsBadge).toBe(false);
  expect([current().table, sheet?.isOpen()]).toEqual([model.table, true]);
});
