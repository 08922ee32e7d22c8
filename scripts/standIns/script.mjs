// The stand-ins of a sealed environment do what `stand-ins.json` in its home folder says, and note what they were
// asked in `stand-ins.log`. script.d.mts describes both. A running Plovinta notices another `installed` or
// `signedIn` at its next detection (`/v1/status?refresh`); replies are read anew for every run.
import { appendFileSync, existsSync, readFileSync, renameSync, writeFileSync } from "node:fs";
import { join } from "node:path";

const scriptFile = (home) => join(home, "stand-ins.json");
const logFile = (home) => join(home, "stand-ins.log");

export function writeScript(home, script) {
  const draft = `${scriptFile(home)}.${process.pid}`;
  writeFileSync(draft, JSON.stringify(script, null, 2));
  renameSync(draft, scriptFile(home));
}

export function readLog(home) {
  if (!existsSync(logFile(home))) return [];
  const wholeLines = readFileSync(logFile(home), "utf8").split("\n").slice(0, -1);
  return wholeLines.map((line) => JSON.parse(line));
}

export function scriptOf(agent) {
  const own = readScript()[agent];
  return { installed: Boolean(own), signedIn: Boolean(own), ...own };
}

export function changeScript(agent, patch) {
  writeScript(process.env.HOME, { ...readScript(), [agent]: { ...scriptOf(agent), ...patch } });
}

export function log(agent, entry) {
  const line = JSON.stringify({ agent, pid: process.pid, ...entry });
  appendFileSync(logFile(process.env.HOME), `${line}\n`);
}

function readScript() {
  const file = scriptFile(process.env.HOME);
  return existsSync(file) ? JSON.parse(readFileSync(file, "utf8")) : {};
}
