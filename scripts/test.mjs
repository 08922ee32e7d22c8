// npm test [-- vitest arguments]
import { spawnSync } from "node:child_process";
import { join } from "node:path";
import { createSealedEnvironment } from "./sealedEnvironment.mjs";
import { ensureSetup, ROOT } from "./setup.mjs";

ensureSetup();
const { env, remove } = await createSealedEnvironment();
const vitest = join(ROOT, "node_modules", "vitest", "vitest.mjs");
const result = spawnSync(process.execPath, [vitest, "run", ...process.argv.slice(2)], {
  cwd: ROOT,
  env,
  stdio: "inherit",
});
// Comes before process.exit, which would cut the removal off.
await remove();
// status is null when a signal ended Vitest; that counts as a failure, with exit code 1.
process.exit(result.status ?? 1);
