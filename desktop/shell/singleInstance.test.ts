/*
 * Checks `takeInstance` with real sockets in temporary folders, where child processes play a first
 * instance that has crashed or is ending. Each test sets up what such an instance leaves at the
 * address, then launches and looks at who becomes first.
 */
import { spawn, spawnSync } from "node:child_process";
import { once } from "node:events";
import { mkdirSync, mkdtempSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { takeInstance } from "./singleInstance";

test("of several launches after a crash one is the first; the others hand their arguments to it", async () => {
  const folder = mkdtempSync(join(tmpdir(), "plovinta-"));
  // Killed as soon as it listens, the child can't remove its socket file, so the address stays
  // taken with nobody answering.
  const crash = `require("net").createServer().listen(${JSON.stringify(join(folder, "instance"))}, () => process.kill(process.pid, "SIGKILL"))`;
  spawnSync(process.execPath, ["-e", crash]);

  const launches: string[][] = [];
  const launch = (...args: string[]) =>
    takeInstance(folder, args, (later) => {
      launches.push(later);
      return "already open";
    });
  const together = await Promise.all(["a", "b", "c"].map((arg) => launch(arg)));
  expect(together.filter(({ isFirst }) => isFirst)).toHaveLength(1);
  expect(await launch("plovinta://open")).toEqual({ isFirst: false, answer: "already open" });
  // Two of the three simultaneous launches and the later one: 2 + 1 = 3.
  expect(launches).toHaveLength(3);
  expect(launches.at(-1)).toEqual(["plovinta://open"]);
});

test("whatever lies at the address or beside it, the first launch takes its place", async () => {
  const folder = mkdtempSync(join(tmpdir(), "plovinta-"));
  mkdirSync(join(folder, "instance", "inner"), { recursive: true });
  const lock = join(folder, "instance.clearing");
  writeFileSync(lock, "");
  // A modification time of 1970 is far beyond the 5000 ms limit, so the lock counts as abandoned
  // and is removed.
  utimesSync(lock, 0, 0);
  expect(await takeInstance(folder, [], () => "")).toEqual({ isFirst: true });
});

test("a launch while the first one is ending takes its place", async () => {
  const folder = mkdtempSync(join(tmpdir(), "plovinta-"));
  const address = JSON.stringify(join(folder, "instance"));
  // Accepts a connection but never replies, and exits 200 ms later, so the handover yields null
  // and the launch goes on to take the address.
  const ending = `require("net").createServer(() => setTimeout(process.exit, 200)).listen(${address}, () => console.log())`;
  const first = spawn(process.execPath, ["-e", ending]);
  await once(first.stdout, "data");
  expect(await takeInstance(folder, [], () => "")).toEqual({ isFirst: true });
});
