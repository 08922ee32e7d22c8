import { spawn } from "node:child_process";
import { dirname } from "node:path";

/** Opens an address in the system's own browser. Only web and mail addresses ever leave the application. */
export function openOutside(address: string) {
  if (!/^(https?|mailto):/i.test(address)) return;
  void run(...openerOf(address)).then((error) => {
    if (error) console.error("[shell] an address couldn't be opened:", error);
  });
}

/** Opens a file with its default application. Returns the system's message if that fails, else an empty text. */
export function openPath(path: string): Promise<string> {
  return run(...openerOf(path));
}

export function showInFolder(path: string) {
  if (process.platform === "darwin") void run("open", ["-R", path]);
  else if (process.platform === "win32") void run("explorer.exe", [`/select,${path}`]);
  else void run("xdg-open", [dirname(path)]);
}

function openerOf(target: string): [program: string, args: string[]] {
  if (process.platform === "darwin") return ["open", [target]];
  if (process.platform === "win32") return ["rundll32.exe", ["url.dll,FileProtocolHandler", target]];
  return ["xdg-open", [target]];
}

/** Empty when the program succeeds. */
function run(program: string, args: string[]): Promise<string> {
  return new Promise((resolve) => {
    const child = spawn(program, args, { stdio: ["ignore", "ignore", "pipe"] });
    let text = "";
    child.stderr.on("data", (data) => {
      text += data;
    });
    child.on("error", (error) => resolve(error.message));
    child.on("exit", (code) => resolve(code ? text.trim() || `${program} ended with ${code}` : ""));
  });
}
