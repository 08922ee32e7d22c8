// Stands in for `curl` in a sealed environment. It never reaches the network, and knows only the agents' install
// scripts: each calls this program again, to play the install of the script (see script.mjs).
import { args, playSetup } from "./scriptedAgent.mjs";

const PLAY = "--play-install";
const LINES = ["Downloading", "Fetching https://downloads.invalid/latest", "\u001b[32mInstalling\u001b[0m"];

if (args[0] === PLAY) await playSetup(args[1], "install", LINES, { installed: true });
else if (args.at(-1)?.endsWith("/install.sh"))
  console.log(`exec "$HOME/bin/curl" ${PLAY} ${args.at(-1).includes("/codex/") ? "codex" : "claude"}`);
else {
  console.error("curl: (6) Could not resolve host");
  process.exitCode = 6;
}
