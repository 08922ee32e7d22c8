import type { LocalProviderId, ProviderInfo } from "../../agent/protocol";

/** A command-line agent that the relay can find, install and sign in. Its id is the name of its executable. */
export interface ProviderSpec {
  id: LocalProviderId;
  label: string;
  docsUrl: string;
  statusArgs: readonly string[];
  signInArgs: readonly string[];
  /** The vendor's install script for Linux and macOS, and the shell that it is written for. */
  installer: { url: string; shell: string };
}

export const SPECS: Record<LocalProviderId, ProviderSpec> = {
  claude: {
    id: "claude",
    label: "Claude Code",
    docsUrl: "https://docs.anthropic.com/en/docs/claude-code/overview",
    statusArgs: ["auth", "status"],
    signInArgs: ["auth", "login", "--claudeai"],
    installer: { url: "https://claude.ai/install.sh", shell: "bash" },
  },
  codex: {
    id: "codex",
    label: "Codex",
    docsUrl: "https://developers.openai.com/codex/cli",
    statusArgs: ["login", "status"],
    signInArgs: ["login"],
    installer: { url: "https://chatgpt.com/codex/install.sh", shell: "sh" },
  },
};

export const INSTALL_COMMAND: Record<LocalProviderId, string> =
  process.platform === "win32"
    ? {
        claude: "irm https://claude.ai/install.ps1 | iex",
        codex: 'powershell -ExecutionPolicy ByPass -c "irm https://chatgpt.com/codex/install.ps1 | iex"',
      }
    : { claude: shellInstall(SPECS.claude), codex: shellInstall(SPECS.codex) };

export function uninstalledRow({ id, label, docsUrl }: ProviderSpec): ProviderInfo {
  return { id, label, installCommand: INSTALL_COMMAND[id], docsUrl, installed: false, loggedIn: null };
}

function shellInstall({ installer }: ProviderSpec): string {
  return `curl -fsSL ${installer.url} | ${installer.shell}`;
}
