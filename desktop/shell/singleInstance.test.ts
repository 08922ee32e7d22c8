import { spawnSync } from "node:child_process";
import { mkdtempSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, test } from "vitest";
import { takeInstance } from "./singleInstance";

test("a later launch hands its arguments to the first, whatever an earlier crash has left behind", async () => {
  const folder = mkdtempSync(join(tmpdir(), "plovinta-"));
  const crash = `require("net").createServer().listen(${JSON.stringify(join(folder, "instance"))}, () => process.kill(process.pid, "SIGKILL"))`;
  spawnSync(process.execPath, ["-e", crash]);

  const launches: string[][] = [];
  const onLaunch = (args: string[]) => {
    launches.push(args);
    return "already open";
  };
  expect(await takeInstance(folder, [], onLaunch)).toEqual({ isFirst: true });
  const second = await takeInstance(folder, ["plovinta://open"], () => "");
  expect(second).toEqual({ isFirst: false, answer: "already open" });
  expect(launches).toEqual([["plovinta://open"]]);
});
