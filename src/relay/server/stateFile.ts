import { readFileSync } from "node:fs";
import {
  AGENT_SURFACES,
  type AgentSurface,
  PROVIDER_IDS,
  type ProviderId,
  type TeamEndpoint,
} from "../../agent/protocol";
import { fieldsOf, isRecord } from "../../base/fieldsOf";
import { oneAtATime } from "../../base/oneAtATime";
import { type AppProfile, parseAppProfile } from "../../deck/profile";
import { replaceFile } from "../files";
import { type Fields, jsonFields, oneOf, recordsOf, textOf } from "../outsideData";

export interface PairedClient {
  token: string;
  clientName: string;
  surface: AgentSurface;
  createdAt: string;
}

/** The relay's stored state. After changing a field, call `save`. */
export class RelayState {
  /** Paired clients by token. */
  readonly paired = new Map<string, PairedClient>();
  defaultOverride: ProviderId | null;
  team: TeamEndpoint | null;
  profile: AppProfile | null;
  /** Keep a spare agent process for text-only runs. */
  keepWarm: boolean;
  /** The model of the last text-only run; empty for the agent's own default. */
  textModel: string;

  /** Missing or damaged fields of the file get their defaults. */
  constructor(private readonly file: string) {
    const stored = readFields(file);
    for (const entry of recordsOf(stored.paired)) {
      const token = textOf(entry.token);
      const surface = oneOf(AGENT_SURFACES, entry.surface) ?? "studio";
      const client = {
        token,
        clientName: textOf(entry.clientName),
        surface,
        createdAt: textOf(entry.createdAt),
      };
      if (token) this.paired.set(token, client);
    }
    const { label } = fieldsOf(stored.team);
    this.defaultOverride = oneOf(PROVIDER_IDS, stored.defaultProvider) ?? null;
    // Whether a key is still needed is for the next report to say.
    this.team = typeof label === "string" ? { label } : null;
    this.profile = isRecord(stored.profile) ? parseAppProfile(stored.profile) : null;
    this.keepWarm = stored.keepWarm !== false;
    this.textModel = typeof stored.textModel === "string" ? stored.textModel : "haiku";
  }

  readonly save = oneAtATime(() => {
    const { paired, defaultOverride: defaultProvider, team, profile, keepWarm, textModel } = this;
    const stored = { paired: [...paired.values()], defaultProvider, team, profile, keepWarm, textModel };
    return replaceFile(this.file, JSON.stringify(stored, null, 2));
  });
}

function readFields(file: string): Fields {
  try {
    return jsonFields(readFileSync(file, "utf8"));
  } catch {
    return {}; // the first start
  }
}
