/*
 * Tests the process layer with real programs, mostly a shell or Node itself. Between them the
 * cases cover the way lines are put together, how a process ends or fails to start, and the
 * replacement of batch files on any system.
 */
import { mkdirSync, mkdtempSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { dirname, join } from "node:path";
import { expect, test } from "vitest";
import { runCli, spawnCli } from "./cliProcess";

const NEVER = new AbortController().signal;
const shell = (program: string) => ({
  cmd: "/bin/sh",
  args: ["-c", program],
  env: { PATH: process.env.PATH },
});

test("lines arrive whole, trimmed and in order, also those from before the run and a last one without line feed", async () => {
  // The three bytes of "€" are split over two writes, so they must be joined before decoding. The
  // blank line is dropped.
  const process = spawnCli(
    shell(String.raw`printf ' one\r\n \n\342\202'; sleep 0.1; printf '\254\nlast'; exit 4`),
  );
  // Waiting for the close ensures that all lines were queued before `run` is called.
  await expect.poll(() => process.alive).toBe(false);
  const lines: string[] = [];
  expect(await process.run((line) => lines.push(line), NEVER, "unread")).toEqual({ code: 4, stderrTail: "" });
  expect(lines).toEqual(["one", "€", "last"]);
});

test("a signal that has aborted already ends the process", async () => {
  const exit = await runCli({
    ...shell("exec sleep 100"),
    onLine: () => undefined,
    signal: AbortSignal.abort(),
  });
  // Null shows that a signal ended the sleep, not an exit of its own.
  expect(exit.code).toBeNull();
});

test("a program that can't be started says so in place of its errors", async () => {
  const exit = await runCli({
    cmd: "/nowhere/agent",
    args: [],
    env: {},
    onLine: () => undefined,
    signal: NEVER,
  });
  expect(exit.stderrTail).toContain("ENOENT");
});

test.each([
  [String.raw`"%_prog%"  "%dp0%\node_modules\agent\cli.js" %*`, "node_modules/agent/cli.js"],
  [String.raw`@"%~dp0\node.exe" "%~dp0\cli.mjs" %*`, "cli.mjs"],
])("a batch file gives way to the script that it names: %s", async (line, script) => {
  // The script prints the arguments it receives, so "a & b" must arrive as one argument, untouched
  // by a shell.
  const folder = mkdtempSync(join(tmpdir(), "plovinta-agent-"));
  mkdirSync(dirname(join(folder, script)), { recursive: true });
  writeFileSync(join(folder, script), "console.log(process.argv.slice(2).join())");
  writeFileSync(join(folder, "agent.cmd"), `@ECHO off\r\n${line}\r\n`);
  const lines: string[] = [];
  const args = ["--say", "a & b"];
  await runCli({
    cmd: join(folder, "agent.cmd"),
    args,
    env: {},
    onLine: (text) => lines.push(text),
    signal: NEVER,
  });
  expect(lines).toEqual([args.join()]);
});

test("a descendant that has left the process group can't keep the run open", async () => {
  // The sleeping process inherits the output and would hold it open for 100 seconds.
  const start = `require("child_process").spawn("sleep", ["100"], { detached: true, stdio: "inherit" })`;
  const args = ["-e", `const child = ${start}; child.unref(); console.log(child.pid)`];
  let pid = 0;
  const onLine = (line: string) => (pid = Number(line));
  const exit = await runCli({ cmd: process.execPath, args, env: process.env, onLine, signal: NEVER });
  // It is outside the group that the relay ends, so the test has to end it itself.
  process.kill(pid);
  expect(exit.code).toBe(0);
});
