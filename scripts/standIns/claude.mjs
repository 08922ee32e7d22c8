// Stands in for `claude` in a sealed environment.
console.error("claude: not available in a sealed environment");
process.exit(1);
