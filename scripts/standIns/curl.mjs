// Stands in for `curl` in a sealed environment. It never reaches the network, and knows only the agents' install
// scripts: each calls this program again, to play the install of the script (see script.mjs).
import { scriptOf } from "./script.mjs";
import { args, playSetup } from "./scriptedAgent.mjs";

const PLAY = "--play-install";
const LINES = ["Downloading", "Fetching https://downloads.invalid/latest", "\u001b[32mInstalling\u001b[0m"];

if (args[0] === PLAY) await playSetup(args[1], "install", LINES, { installed: true });
else if (args.at(-1)?.endsWith("/install.sh")) {
  const agent = args.at(-1).includes("/codex/") ? "codex" : "claude";
  console.log(`exec "$HOME/bin/curl" ${PLAY} ${agent}`);
  if (scriptOf(agent).install?.isCutOff) {
    console.error("curl: (18) transfer closed with outstanding read data remaining");
    process.exitCode = 18;
  }
} else {
  console.error("curl: (6) Could not resolve host");
  process.exitCode = 6;
}
