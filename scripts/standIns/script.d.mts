/** Scripts for the stand-ins of a home folder. An agent that isn't listed is not installed. */
export type StandInScript = Partial<Record<"claude" | "codex", AgentScript>>;

export interface AgentScript {
  /** True unless said otherwise. The scripted install sets it. */
  installed?: boolean;
  /** True unless said otherwise. The scripted sign-in sets it. */
  signedIn?: boolean;
  /** Every run fails with a usage limit that ends in an hour. */
  usageLimit?: boolean;
  ignoresSigterm?: boolean;
  /** Each run starts a child that ignores SIGTERM and outlives it, with or without the agent's output. */
  leavesChild?: "holdingOutput" | "detachedFromOutput";
  /** The process keeps running after its answer. */
  lingers?: boolean;
  install?: SetupScript;
  signIn?: SetupScript;
  /** The first one that matches the prompt is played. If none does, the agent answers "Done." */
  replies?: Reply[];
}

export interface SetupScript {
  lines?: string[];
  /** After each line. */
  pauseMs?: number;
  /** Printed last, and the program fails. */
  error?: string;
  /** The program reports success and has changed nothing. */
  hasNoEffect?: boolean;
  /** The connection breaks while the install script is downloaded, after its first command. */
  isCutOff?: boolean;
}

export interface Reply {
  /** A regular expression, in any letter case; a plain phrase will do. Without it, every prompt fits. */
  when?: string;
  steps: Step[];
}

/**
 * Texts and arguments may hold `{{context.currentSlideId}}` (of the run's context), `{{match.1}}` (a group of
 * `when`) and `{{result.slides.0.id}}` (of the last tool result, read as JSON where it is that).
 */
export type Step =
  /** Claude Code streams it word by word. */
  | { text: string; wordPauseMs?: number }
  /** Called at the run's MCP endpoint. After a failure, which is logged, the reply continues. */
  | { tool: string; args?: Record<string, unknown> }
  /** Only reported, like a call of another MCP server. */
  | { server: string; otherTool: string; args?: Record<string, unknown>; result?: string; fails?: boolean }
  | { waitMs: number }
  /** Ends the run with a reported failure. */
  | { fail: string }
  /** Ends the process without a result. */
  | { exit: number; stderr?: string }
  /** A line of output as it stands; a record as JSON. */
  | { print: string | object };

export type LogEntry = { agent: "claude" | "codex"; pid: number } & (
  | { event: "start"; args: string[] }
  | { event: "child"; childPid: number }
  | {
      event: "prompt";
      args: string[];
      /** Codex gets its system prompt as the beginning of `prompt`. */
      system?: string;
      prompt: string;
      images: { mimeType: string; data: string }[];
      sessionId: string;
      isResumed: boolean;
      /** Names of the environment variables. */
      variables: string[];
    }
  | { event: "tools"; names: string[] }
  | { event: "toolResult"; tool: string; isError: boolean; content: unknown[]; ms: number }
);

export function writeScript(home: string, script: StandInScript): void;
export function readLog(home: string): LogEntry[];
