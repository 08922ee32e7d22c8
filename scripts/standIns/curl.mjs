// Stands in for `curl` in a sealed environment.
console.error("curl: not available in a sealed environment");
process.exit(1);
