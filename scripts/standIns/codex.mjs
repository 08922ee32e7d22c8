// Stands in for `codex` in a sealed environment.
console.error("codex: not available in a sealed environment");
process.exit(1);
