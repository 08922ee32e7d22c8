// Stands in for the system's opener of files and addresses, which would start the machine's own programs.
console.log(`[xdg-open] ${process.argv[2]}`);
