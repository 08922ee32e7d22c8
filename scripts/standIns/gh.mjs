// Stands in for `gh` in a sealed environment.
console.error("gh: not available in a sealed environment");
process.exit(1);
