// The system prompt and the user prompt of every run, for all agents.

import { isRecord } from "../../base/fieldsOf";
import type { AppProfile } from "../../deck/profile";
import type { AgentSurface, RunMode } from "../protocol";
import { DATA, MODE, SPARSE, TEXT_ONLY_MODE, VOICE, VOICE_OWN } from "./blocks";
import { hasOwnWriting, profileBlock } from "./profileBlock";
import { SURFACE } from "./surfaces";

/** A text-only prompt depends on the profile alone, so a waiting agent process can serve any such run. */
export function systemPrompt(
  surface: AgentSurface,
  mode: RunMode,
  profile: AppProfile | null | undefined,
  textOnly = false,
): string {
  const voice = hasOwnWriting(profile) ? VOICE_OWN : VOICE;
  const data = mode === "write" ? "" : `${DATA} ${SPARSE}`;
  const blocks = textOnly
    ? [voice, TEXT_ONLY_MODE, profileBlock(profile)]
    : [voice, SURFACE[surface], data, MODE[mode], profileBlock(profile, surface)];
  return blocks.filter(Boolean).join("\n\n");
}

export function userPrompt(prompt: string, context?: unknown): string {
  if (context === undefined || context === null) return prompt;
  const shown = typeof context === "string" ? context : JSON.stringify(context);
  return `${prompt}\n\nContext (what the user is looking at):\n${shown}`;
}

/** The context for a run whose system prompt already carries the profile. */
export function withoutProfile(context: unknown): unknown {
  if (!isRecord(context)) return context;
  const { profile: _, ...rest } = context;
  return rest;
}
