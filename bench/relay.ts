/*
 * Puts the real relay under load with scripted agents and checks that runs leave no processes,
 * open runs or memory behind. It first times single tool calls and the status, then sends a small
 * batch of runs, measures the heap, sends the full batch and measures again. manyRuns lets four
 * workers share one client, and oneRun decides by index how a run ends. The agents' log in the
 * home directory supplies the process ids for the checks and for killing an agent.
 */
import assert from "node:assert/strict";
import { homedir } from "node:os";
import { setTimeout as wait } from "node:timers/promises";
import { setFlagsFromString } from "node:v8";
import { runInNewContext } from "node:vm";
import { readLog, writeScript } from "../scripts/standIns/script.mjs";
import { textResult } from "../src/agent/tools/toolTypes";
import { fieldsOf } from "../src/base/fieldsOf";
import { startTestRelay, survivors, type TestClient, type TestRelay } from "../src/testing/testRelay";
import { medianMs } from "./support/measure";
import { MANY_CALLS, medianCallMs } from "./support/scriptedToolCalls";

const RUNS = 200;
const AT_ONCE = 4;
/** A run that stayed in memory would hold its context: 20 MB for all of them. */
const CONTEXT = "x".repeat(100_000);
/**
 * A tenth of the contexts' total size, so some 20 contexts left in memory are enough to fail.
 */
const MAX_GROWTH_MB = 2;

/** The real relay with scripted agents. Fails when a run leaves anything behind. */
export async function run() {
  const replies = [
    MANY_CALLS,
    { when: "Hang [\\w-]{36}", steps: [{ tool: "get_slide", args: { hangs: true } }] },
    { steps: [{ text: "Looking." }, { tool: "get_deck" }, { text: "Done." }] },
  ];
  writeScript(homedir(), { claude: { replies, leavesChild: "detachedFromOutput" }, codex: { replies } });
  const relay = await startTestRelay();
  try {
    await relay.call("POST", "/v1/settings", { keepWarm: false });
    // This run makes the calls that medianCallMs then takes from the home directory, so it must
    // come first.
    await withClient(relay, (client) => client.run({ prompt: "many calls" }));
    const callMs = await medianCallMs(homedir());
    const statusMs = await medianMs(() => relay.call("GET", "/v1/status"));

    // Twenty runs before the first heap measurement, so that what is set up once and kept doesn't
    // count as growth.
    await manyRuns(relay, RUNS / 10);
    const before = await heapMb();
    const runsMs = await manyRuns(relay, RUNS);
    const growth = (await heapMb()) - before;
    assert(growth < MAX_GROWTH_MB, `Memory grew by ${growth.toFixed(1)} MB`);
    return [
      { name: "a tool call from the agent to a client and back", goalMs: 10, ms: callMs },
      { name: "the status", goalMs: 10, ms: statusMs },
      {
        name: `${RUNS} runs, a third cancelled or killed (memory grew by ${growth.toFixed(2)} MB)`,
        ms: runsMs,
      },
    ];
  } finally {
    // The relay closes before the script is emptied, and both happen even when a check fails.
    await relay.close();
    writeScript(homedir(), {});
  }
}

function manyRuns(relay: TestRelay, count: number): Promise<number> {
  return withClient(relay, async (client) => {
    const start = performance.now();
    // The workers share this queue. The length check and the shift happen without an await between
    // them, so no index is taken twice.
    const waiting = Array.from({ length: count }, (_, index) => index);
    const runIds: string[] = [];
    const work = async () => {
      while (waiting.length > 0) runIds.push(await oneRun(relay, client, waiting.shift()!));
    };
    await Promise.all(Array.from({ length: AT_ONCE }, work));
    // Taken before the checks below, which therefore don't count.
    const ms = performance.now() - start;

    // A child entry names the process the agent left behind in childPid; for the other entries the
    // agent's own pid counts.
    const pids = readLog(homedir()).map((entry) => (entry.event === "child" ? entry.childPid : entry.pid));
    assert.deepEqual(await survivors(pids), []);
    assert.deepEqual((await relay.snapshot()).runs, []);
    for (const runId of runIds) {
      const types = (await client.ended(runId)).map(({ type }) => type);
      // The first final event must also be the last event: nothing may follow it, not even a
      // second ending.
      assert.equal(
        types.findIndex((type) => type === "run.done" || type === "run.error"),
        types.length - 1,
      );
      const countOf = (wanted: string) => types.filter((type) => type === wanted).length;
      // Holds for cut-short runs too: a tool call that was begun needs its result event.
      assert.equal(countOf("run.tool_result"), countOf("run.tool"));
    }
    return ms;
  });
}

/** Every third run waits in a tool call, and is cancelled there or loses its agent. */
async function oneRun(relay: TestRelay, client: TestClient, index: number): Promise<string> {
  // Indexes 0, 6 and 12 are cancelled, 3, 9 and 15 lose their agent. As the provider changes with
  // the index modulo 4, twelve runs cover both endings with both providers.
  const isCutShort = index % 3 === 0;
  const prompt = `${isCutShort ? "Hang" : "Work"} ${client.id} ${index}.`;
  const runId = await client.start({
    provider: index % 4 < 2 ? "claude" : "codex",
    prompt,
    context: CONTEXT,
  });
  if (isCutShort) {
    // Without this wait the run could be cut before it reached its tool call.
    await client.next(runId, "action");
    if (index % 2 === 0) relay.stopRun(runId);
    else {
      // The client id and the full stop make the prompt unique: "3." isn't found in the prompt of
      // run 33.
      const agent = readLog(homedir()).findLast(
        (entry) => entry.event === "prompt" && entry.prompt.includes(prompt),
      );
      process.kill(agent!.pid, "SIGKILL");
    }
  }
  assert.equal(
    (await client.next(runId, "run.done", "run.error")).type,
    isCutShort ? "run.error" : "run.done",
  );
  return runId;
}

/**
 * Removes the client before returning, so that the heap is measured after the relay was told to
 * let it go.
 */
async function withClient<T>(relay: TestRelay, work: (client: TestClient) => Promise<T>): Promise<T> {
  const client = await relay.connect({
    perform: (_, args) => (fieldsOf(args).hangs ? null : textResult("ok")),
  });
  const result = await work(client);
  await relay.call("DELETE", `/v1/clients/${client.id}`);
  return result;
}

async function heapMb(): Promise<number> {
  setFlagsFromString("--expose-gc");
  // Memory of requests is freed in steps, each after a collection.
  for (let round = 0; round < 4; round++) {
    await wait(1000);
    // The flag affects contexts created after it was set, so gc is reached through a new one.
    runInNewContext("gc()");
  }
  return process.memoryUsage().heapUsed / 1e6;
}
