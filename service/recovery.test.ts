import { mkdir, mkdtemp, readdir, rm, writeFile } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { openAccounts } from "./accounts";
import { localDatabase } from "./database/database";
import { startService } from "./server";

const disk = vi.hoisted(() => ({ isFull: false }));
vi.mock("./files", async (importOriginal) => {
  const files = await importOriginal<typeof import("./files")>();
  const checkRoom = (folder: string) => {
    if (disk.isFull) throw new Error("no space left");
    files.checkRoom(folder);
  };
  return { ...files, checkRoom };
});

let folder: string;
beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), "plovinta-recovery-"));
  vi.spyOn(console, "warn").mockImplementation(() => undefined);
});
afterEach(async () => {
  vi.useRealTimers();
  await rm(folder, { recursive: true, force: true });
});

const setAside = async () => (await readdir(folder)).filter((name) => name.includes(".damaged-"));

test.each<[string, (file: string) => Promise<unknown>, number]>([
  ["missing", async () => undefined, 0],
  ["cut", (file) => writeFile(file, '{"signingKey":"ab'), 1],
  ["unreadable", (file) => mkdir(file), 1],
])("the user stays the same when the accounts are %s", async (_, damage, aside) => {
  const { local } = await openAccounts(folder);
  const file = join(folder, "accounts.json");
  await rm(file);
  await damage(file);
  expect((await openAccounts(folder)).local.id).toBe(local.id);
  expect(await setAside()).toHaveLength(aside);
});

test("the database goes on after a statement that overwhelms it, and a damaged one is set aside, but not by a full disk", {
  timeout: 180_000,
}, async () => {
  const path = join(folder, "database");
  const first = localDatabase(path);
  await expect(first.run(null, "select $1::json", ["[".repeat(100_000)])).rejects.toThrow();
  await expect.poll(() => first.run(null, "select 1 as one"), { timeout: 60_000 }).toEqual([{ one: 1 }]);
  await first.close();
  expect(await setAside()).toEqual([]);

  await writeFile(join(path, "global", "pg_control"), "");
  const second = localDatabase(path);
  disk.isFull = true;
  await expect(second.run(null, "select 1 as one")).rejects.toThrow("no space left");
  expect(await setAside()).toEqual([]);
  disk.isFull = false;
  expect(await second.run(null, "select 1 as one")).toEqual([{ one: 1 }]);
  await second.close();
  expect(await setAside()).toHaveLength(1);
});

test("pages are told where a damaged database lies", async () => {
  for (const day of ["20260102", "20260101"]) await mkdir(join(folder, `database.damaged-${day}`));
  const service = await startService({ folder, appOrigin: "https://app.example" });
  const { damagedDatabase } = await (await fetch(`${service.address}/api/runtime-config`)).json();
  await service.close();
  expect(damagedDatabase).toBe(join(folder, "database.damaged-20260102"));
});

test("tickets lapse, signing out ends the session, and strangers can send little and learn no name", async () => {
  const service = await startService({ folder, appOrigin: "https://app.example" });
  const send = (method: string, path: string, body: unknown) =>
    fetch(service.address + path, { method, body: JSON.stringify(body) });
  const session = new URLSearchParams((await service.signInLocally()).split("#")[1]);
  const refresh = { refreshToken: session.get("refreshToken") };
  const statuses = [];
  for (const method of ["POST", "DELETE", "POST"])
    statuses.push((await send(method, "/api/auth/session", refresh)).status);
  expect(statuses).toEqual([200, 204, 401]);
  expect((await send("POST", "/api/events", ["x".repeat(1_000_000)])).status).toBe(413);
  expect(await (await fetch(service.address)).text()).not.toContain(session.get("email"));

  const admitted = service.admit(`${service.address}/auth`);
  vi.useFakeTimers({ toFake: ["Date"], now: Date.now() + 3 * 60_000 });
  expect((await fetch(admitted)).status).toBe(403);
  await service.close();
});
