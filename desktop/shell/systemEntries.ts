// The application's entries in the system: the handler of plovinta:// addresses, and the start at login.
import { execFile, execFileSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { dirname, join } from "node:path";

export interface LoginItem {
  readonly isSet: boolean;
  set(on: boolean): void;
}

const RUN_KEY = "HKCU\\Software\\Microsoft\\Windows\\CurrentVersion\\Run";

/** `command` is the program with its arguments. On macOS only an application bundle can own a scheme. */
export function registerScheme(scheme: string, command: readonly string[]) {
  // Both registry entries lie under the current user's key. The empty "URL Protocol" value marks
  // the class as an address scheme, and the default value of shell\open\command holds the command
  // line to run.
  if (process.platform === "win32") {
    const key = `HKCU\\Software\\Classes\\${scheme}`;
    execFile("reg", ["add", key, "/v", "URL Protocol", "/d", "", "/f"], warnOfFailure);
    // Quotes keep a part with spaces in one piece, and Windows puts the address in place of %1:
    // C:\My Apps\p.exe becomes "C:\My Apps\p.exe" "%1".
    const open = `${command.map((part) => `"${part}"`).join(" ")} "%1"`;
    execFile("reg", ["add", `${key}\\shell\\open\\command`, "/ve", "/d", open, "/f"], warnOfFailure);
  } else if (process.platform === "linux") {
    // With || instead of ??, a variable that is set but empty also falls back to the folder in the
    // home directory.
    const data = process.env.XDG_DATA_HOME || join(homedir(), ".local", "share");
    const file = join(data, "applications", "plovinta.desktop");
    const entry = desktopEntry(command, `MimeType=x-scheme-handler/${scheme};\n`, " %u");
    // An entry with the same text ends the work here, so xdg-mime runs only after the text has
    // changed, for instance because the program moved.
    if (existsSync(file) && readFileSync(file, "utf8") === entry) return;
    writeWithFolder(file, entry);
    execFile("xdg-mime", ["default", "plovinta.desktop", `x-scheme-handler/${scheme}`], warnOfFailure);
  }
}

export function loginItem(command: readonly string[]): LoginItem {
  if (process.platform === "win32")
    return {
      get isSet() {
        try {
          // reg ends with an error code when the value doesn't exist, which execFileSync turns
          // into an exception. The answer therefore comes from the registry at each read, and a
          // change made elsewhere is seen.
          execFileSync("reg", ["query", RUN_KEY, "/v", "Plovinta"], { stdio: "ignore" });
          return true;
        } catch {
          return false;
        }
      },
      set(on) {
        const value = command.map((part) => `"${part}"`).join(" ");
        const args = on
          ? ["add", RUN_KEY, "/v", "Plovinta", "/d", value, "/f"]
          : ["delete", RUN_KEY, "/v", "Plovinta", "/f"];
        execFileSync("reg", args, { stdio: "ignore" });
      },
    };
  const [file, entry] =
    process.platform === "darwin"
      ? [join(homedir(), "Library", "LaunchAgents", "app.plovinta.plist"), launchAgent(command)]
      : [
          join(process.env.XDG_CONFIG_HOME || join(homedir(), ".config"), "autostart", "plovinta.desktop"),
          desktopEntry(command),
        ];
  return {
    // The file itself is the setting: its presence means on, and no copy of the state is kept.
    get isSet() {
      return existsSync(file);
    },
    set(on) {
      if (on) writeWithFolder(file, entry);
      else rmSync(file, { force: true });
    },
  };
}

function desktopEntry(command: readonly string[], extra = "", argument = ""): string {
  // Inside the quotes, a backslash goes before each quote, backslash, dollar sign and backtick. A
  // percent sign is doubled because a single one starts a field code, so /opt/50% becomes
  // "/opt/50%%". The caller's " %u" is such a code and is therefore appended outside this step.
  const quoted = command.map((part) => `"${part.replace(/["\\$`]/g, "\\$&").replaceAll("%", "%%")}"`);
  return `[Desktop Entry]\nType=Application\nName=Plovinta\n${extra}Exec=${quoted.join(" ")}${argument}\n`;
}

function launchAgent(command: readonly string[]): string {
  // Writes a character as its numeric reference, so & becomes &#38;. One pass handles all three
  // characters, so the & of a new reference isn't escaped again.
  const escaped = (text: string) => text.replace(/[&<>]/g, (character) => `&#${character.charCodeAt(0)};`);
  const parts = [...command, "--at-login"].map((part) => `<string>${escaped(part)}</string>`).join("");
  return `<?xml version="1.0" encoding="UTF-8"?>
<plist version="1.0"><dict>
<key>Label</key><string>app.plovinta</string>
<key>ProgramArguments</key><array>${parts}</array>
<key>RunAtLoad</key><true/>
</dict></plist>
`;
}

function writeWithFolder(file: string, text: string) {
  mkdirSync(dirname(file), { recursive: true });
  writeFileSync(file, text);
}

/**
 * Registration runs in the background, and a failure ends in this warning instead of stopping the
 * caller.
 */
function warnOfFailure(error: Error | null) {
  if (error) console.warn("[shell] the address scheme was not registered:", error.message);
}
