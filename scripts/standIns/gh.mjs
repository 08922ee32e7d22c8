// Stands in for GitHub's client. It files nothing: it prints what it was given where the address would be.
import { readFileSync } from "node:fs";

const args = process.argv.slice(2);
if (args.includes("signed/out")) {
  console.error("Sign in first.");
  process.exit(4);
}
console.log(JSON.stringify({ args, body: readFileSync(0, "utf8") }));
