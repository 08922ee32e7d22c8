/*
 * Checks the writing, reading and removing of a gateway in both agents' configuration files, then
 * the relay's routes for it. The file tests share one temporary home folder: each puts a user's
 * file there, runs the functions on it and compares the text that is left with what the user had.
 * Both configuration folders are deleted after each test, so none depends on another's files. The
 * last test starts a relay and a small HTTP server that plays the gateway.
 */
import { once } from "node:events";
import {
  existsSync,
  lstatSync,
  mkdirSync,
  readFileSync,
  rmSync,
  statSync,
  symlinkSync,
  writeFileSync,
} from "node:fs";
import { createServer } from "node:http";
import { dirname, join } from "node:path";
import { parse as parseToml } from "smol-toml";
import { afterAll, afterEach, describe, expect, test } from "vitest";
import { freePort, sealThisProcess } from "../../../scripts/sealedEnvironment.mjs";
import { writeScript } from "../../../scripts/standIns/script.mjs";
import { startTestRelay } from "../../testing/testRelay";
import {
  applyClaudeGateway,
  claudeGateway,
  gatewayModel,
  removeClaudeGateway,
  writeClaudeGateway,
} from "./claudeGateway";
import { codexGateway, removeCodexGateway, writeCodexGateway } from "./codexGateway";

const { folder: home, remove } = await sealThisProcess();
/**
 * HOME alone leads the functions to the temporary folder, and the lack of other variables keeps
 * keys from outside out of the results.
 */
const env = { HOME: home };
const CLAUDE_FILE = join(home, ".claude/settings.json");
const CODEX_FILE = join(home, ".codex/config.toml");
/**
 * The key holds a quote, which must be escaped in TOML and JSON, and `$&`, which `String.replace`
 * would expand if the key were used as a replacement text.
 */
const GATEWAY = { baseUrl: "https://api.langdock.com/eu/v1", apiKey: 'se"cret$&', model: "large" };

afterAll(remove);
afterEach(() => {
  // The whole folder goes, because a backup left behind would stop the next test's `backUpOnce`
  // from making its own.
  for (const file of [CLAUDE_FILE, CODEX_FILE]) rmSync(dirname(file), { recursive: true, force: true });
});

const read = (file: string) => readFileSync(file, "utf8");
function write(file: string, text: string) {
  mkdirSync(dirname(file), { recursive: true });
  // Readable by others on purpose, so that the later checks for 0o600 show that the write narrowed
  // the mode.
  writeFileSync(file, text, { mode: 0o644 });
}

describe("Codex's file", () => {
  // One `model` stands at the top level and one in a table. Only the first competes with the
  // gateway's, so only that one may be switched off.
  const OWN = '# mine\nmodel = "own"\nmodel_reasoning_effort = "high"\n\n[profiles.fast]\nmodel = "mini"\n';

  const CRLF = OWN.replaceAll("\n", "\r\n");

  test.each([
    OWN,
    OWN.trim(),
    `\n\n${OWN}\n\n`,
    CRLF,
    CRLF.trim(),
    '\uFEFFmodel = "own"',
    "# note",
    "\n",
    "",
  ])("is restored byte for byte after two writes: %j", async (own) => {
    write(CODEX_FILE, own);
    // The second write has to strip the first one's blocks before adding its own. This one has no
    // model, so the user's line must be switched off even then.
    await writeCodexGateway(env, { baseUrl: "https://old.example", apiKey: "old" });
    await writeCodexGateway(env, GATEWAY);
    // One distinct line end means that the added lines took over the user's, be it "\n" or "\r\n".
    expect(new Set(read(CODEX_FILE).match(/\r?\n/g)).size).toBe(1);
    // `trim` removes the byte order mark that one case begins with, here and in the user's text.
    expect(parseToml(read(CODEX_FILE).trim())).toMatchObject({
      ...parseToml(own.trim()),
      model: "large",
      model_provider: "plovinta_gateway",
      model_providers: {
        plovinta_gateway: { base_url: GATEWAY.baseUrl, experimental_bearer_token: GATEWAY.apiKey },
      },
    });
    expect(codexGateway(env)).toEqual({ label: "Langdock", hasKey: true });
    expect(statSync(CODEX_FILE).mode & 0o777).toBe(0o600);

    await removeCodexGateway(env);
    // The backup equals the user's text too, which shows that the second write didn't replace it
    // with a file that already held a gateway.
    expect([read(CODEX_FILE), read(`${CODEX_FILE}.plovinta-backup`)]).toEqual([own, own]);
  });

  test.each([OWN, OWN.trim()])(
    "keeps what was added behind the gateway on lines of its own: %j",
    async (own) => {
      const added = '[projects.a]\ntrust_level = "trusted"\n';
      write(CODEX_FILE, own);
      await writeCodexGateway(env, GATEWAY);
      write(CODEX_FILE, read(CODEX_FILE) + added);
      await removeCodexGateway(env);
      // Both cases end alike. The trimmed text has no final line end, so the one added before the
      // provider's block now separates the user's last line from the added table and stays. With
      // the untrimmed text it would be a blank line and is removed.
      expect(read(CODEX_FILE)).toBe(OWN + added);
    },
  );

  // In these files the edit by lines and the TOML parser disagree. A missed `model` key gives a
  // duplicate that can't be parsed, a prefix put inside a long string changes a setting's value,
  // and the last case can't be parsed to begin with.
  test.each([
    ["a quoted model key", '"model" = "own"\n'],
    ["a bracket line in a long string", 'notes = """\n[draft]\n"""\nmodel = "own"\n'],
    ["a model line in a long string", 'notes = """\nmodel = the one I like\n"""\n'],
    ["a fault of its own", "model_x = \n"],
  ])("with %s is left as it is", async (_, own) => {
    write(CODEX_FILE, own);
    await expect(writeCodexGateway(env, GATEWAY)).rejects.toThrow(/can't be added to .*config\.toml/);
    expect(read(CODEX_FILE)).toBe(own);
  });

  // Without the first end marker, the first block stretches to the last one and takes in the
  // user's lines. Without the last, a begin marker is left over. In the third case the markers
  // pair up, but the table's header isn't a line that the gateway writes.
  test.each<[string, (text: string) => string]>([
    ["the first end marker was deleted", (text) => text.replace("# plovinta-gateway end\n", "")],
    ["the last end marker was deleted", (text) => text.replace(/# plovinta-gateway end\n$/, "")],
    [
      "a table was added inside a block",
      (text) => text.replace(/(?=# plovinta-gateway end\n$)/, '[projects.a]\nname = "a"\n'),
    ],
  ])("is neither written nor cleared when %s", async (_, edit) => {
    write(CODEX_FILE, OWN);
    await writeCodexGateway(env, GATEWAY);
    const edited = edit(read(CODEX_FILE));
    write(CODEX_FILE, edited);
    await expect(writeCodexGateway(env, GATEWAY)).rejects.toThrow("Mend that");
    await expect(removeCodexGateway(env)).rejects.toThrow("Mend that");
    expect(read(CODEX_FILE)).toBe(edited);
  });

  test("may name a provider of the user's own, whose key is a variable", () => {
    // The quoted table name has to match the unquoted "corp" of `model_provider`. The key is
    // looked up through `env_key`, so the same file gives false or true depending on the
    // environment.
    write(
      CODEX_FILE,
      'model_provider = "corp"\n[model_providers."corp"]\nbase_url = "https://llm.example/v1"\nenv_key = "CORP_KEY"\n',
    );
    expect(codexGateway(env)).toEqual({ label: "llm.example", hasKey: false });
    expect(codexGateway({ ...env, CORP_KEY: "k" })?.hasKey).toBe(true);
  });
});

describe("Claude Code's file", () => {
  // The `env` inside `hooks` and the "}" in a string look like the part that is edited, but must
  // survive. The model variable in the real `env` isn't one that the gateway writes, so it must
  // stay as well.
  const OWN = { theme: "dark", env: { ANTHROPIC_DEFAULT_OPUS_MODEL: "o" }, hooks: { env: ["}"] } };

  test.each([JSON.stringify(OWN), `\uFEFF${JSON.stringify(OWN, null, "\t")}`, '{"a": 1}', ""])(
    "keeps the settings and the link that it was: %j",
    async (own) => {
      const target = join(home, ".claude/dotfiles/settings.json");
      // Also creates the folder that the link is placed in. The link's relative target counts from
      // there.
      write(target, own);
      symlinkSync("dotfiles/settings.json", CLAUDE_FILE);
      await writeClaudeGateway(env, GATEWAY);
      expect(claudeGateway(env)).toMatchObject({ label: "Langdock", smallModel: "large" });
      expect(statSync(target).mode & 0o777).toBe(0o600);
      // A write without a model has to clear the model of the write before it.
      await writeClaudeGateway(env, { ...GATEWAY, model: undefined });
      expect(claudeGateway(env)?.smallModel).toBeUndefined();

      await removeClaudeGateway(env);
      // The settings come back in the writer's own format, with two spaces and no byte order mark,
      // while the backup beside the link keeps the user's exact text.
      const settings = `${JSON.stringify(JSON.parse(own.trim() || "{}"), null, 2)}\n`;
      expect([read(target), read(`${CLAUDE_FILE}.plovinta-backup`)]).toEqual([settings, own]);
      expect(lstatSync(CLAUDE_FILE).isSymbolicLink()).toBe(true);
    },
  );

  test("keeps what was changed in it meanwhile, whatever the backup says", async () => {
    await writeClaudeGateway(env, GATEWAY);
    expect(read(CLAUDE_FILE)).toBe(`${JSON.stringify(JSON.parse(read(CLAUDE_FILE)), null, 2)}\n`);
    // The first write found no file to back up, so the backup made now already contains the
    // gateway. Removal works on the current file and doesn't restore the backup, hence only the
    // theme is left.
    await writeClaudeGateway(env, GATEWAY);
    write(CLAUDE_FILE, read(CLAUDE_FILE).replace("{", '{\n  "theme":"light",'));
    await removeClaudeGateway(env);
    expect(read(CLAUDE_FILE)).toBe('{\n  "theme": "light"\n}\n');
  });

  test("loses the user's own API key to the gateway, however often it stands there", async () => {
    // `JSON.parse` keeps the last of two equal names, and the file is written anew from the parsed
    // object, so neither key can remain.
    write(CLAUDE_FILE, '{"env": {"ANTHROPIC_API_KEY": "a", "ANTHROPIC_API_KEY": "b"}}');
    await writeClaudeGateway(env, GATEWAY);
    expect(JSON.parse(read(CLAUDE_FILE)).env).not.toHaveProperty("ANTHROPIC_API_KEY");
  });

  test("that is no object is left as it is", async () => {
    write(CLAUDE_FILE, "[]");
    await expect(writeClaudeGateway(env, GATEWAY)).rejects.toThrow(`${CLAUDE_FILE} is not a JSON object`);
    // No backup either, because the settings are parsed before one is made.
    expect([read(CLAUDE_FILE), existsSync(`${CLAUDE_FILE}.plovinta-backup`)]).toEqual(["[]", false]);
  });

  test("keeps the user's own API key from the gateway, and the vendor's address is no gateway", async () => {
    const own = { ...env, ANTHROPIC_API_KEY: "own", ANTHROPIC_BASE_URL: "https://api.anthropic.com" };
    // An address on the vendor's own domain gives no gateway, so the environment comes back with
    // its key.
    expect(applyClaudeGateway(own)).toEqual({ env: own });
    await writeClaudeGateway(env, GATEWAY);
    // The same environment now yields the gateway, since the values in the settings file go before
    // those of the environment.
    const applied = applyClaudeGateway(own);
    expect(applied.env).toMatchObject({
      ANTHROPIC_AUTH_TOKEN: GATEWAY.apiKey,
      ANTHROPIC_BASE_URL: GATEWAY.baseUrl,
    });
    expect(applied.env).not.toHaveProperty("ANTHROPIC_API_KEY");
    // A built-in name counts in any letter case and with its suffix, and gives way to the
    // gateway's configured model, as does no name at all. Another name is kept.
    const models = ["Sonnet[1m]", undefined, "custom-1"];
    expect(models.map((model) => gatewayModel(model, applied.gateway, false))).toEqual([
      undefined,
      undefined,
      "custom-1",
    ]);
  });
});

test("the routes check the address, list models, and make a signed-out agent usable", async () => {
  const port = await freePort();
  const gateway = createServer(({ url, headers }, response) => {
    // Only the exact path and header get a 200, so the spaces and the final slash in `baseUrl` and
    // the spaces around the key have to be gone by the time the request is sent.
    response.statusCode = url === "/v1/models" && headers.authorization === "Bearer key" ? 200 : 401;
    // Of these entries the one without an id is left out, and the number 2 is listed as "2".
    response.end(JSON.stringify({ data: [{ id: "a" }, {}, { id: 2 }] }));
  });
  await once(gateway.listen(port, "127.0.0.1"), "listening");
  writeScript(home, { codex: { signedIn: false } });
  const relay = await startTestRelay();
  const baseUrl = ` http://127.0.0.1:${port}/v1/ `;
  // `fields` comes last, so a call can replace the valid address or key with a faulty one.
  const send = async (method: string, path: string, fields?: object) =>
    (await relay.call(method, `/v1/gateway/codex${path}`, { baseUrl, apiKey: " key ", ...fields })).json;

  expect(await send("PUT", "", { baseUrl: "llm.example" })).toEqual({ error: "baseUrl must be a URL" });
  expect(await send("PUT", "", { baseUrl: "http://localhost.example" })).toEqual({
    error: "baseUrl must be https",
  });
  expect(await send("POST", "/models")).toEqual({ models: ["a", "2"] });
  expect(await send("PUT", "/models", { apiKey: "wrong" })).toEqual({ error: "The gateway answered 401" });
  // The error may be shown to the user, so it must not quote the second line of the key.
  expect((await send("POST", "/models", { apiKey: "two\nlines" })).error).not.toContain("lines");
  // Neither the rejected addresses nor the model requests have written a configuration.
  expect(existsSync(CODEX_FILE)).toBe(false);

  expect(await send("PUT", "")).toEqual({ ok: true, gateway: { label: "127.0.0.1" } });
  // The `codex` script is signed out, so the run can reach its end only because of the gateway;
  // after the removal there is no default provider again.
  expect((await (await relay.connect()).run({})).at(-1)).toMatchObject({ type: "run.done" });
  expect(await send("DELETE", "")).toEqual({ ok: true, gateway: null });
  expect((await relay.snapshot()).defaultProvider).toBeNull();
  await relay.close();
  gateway.close();
});
