import { setTimeout as wait } from "node:timers/promises";
import { isDeepStrictEqual } from "node:util";
import type { ModelChoice, ProviderInfo, TeamEndpoint } from "../../agent/protocol";
import { ADD_KEY_NOTE, teamModelChoices, teamModelsUrl } from "../../agent/team/teamModels";
import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import { HttpError } from "../httpError";
import { textOf } from "../outsideData";
import type { Client } from "./clients";
import type { TeamService } from "./relayOptions";
import type { RelayState } from "./stateFile";

const MODELS_FRESH_MS = 10 * 60_000;
const ATTEMPT_PAUSE_MS = 30_000;
const LISTING_TIMEOUT_MS = 5000;
/** A page that looks for the relay gives the status half a second. */
const PROBE_PATIENCE_MS = 200;

/** The models of one endpoint. The record is replaced as a whole, so that a late reply can't change its successor. */
interface ModelListing {
  known?: { models: ModelChoice[]; at: number };
  triedAt?: number;
  underWay?: Promise<void>;
}

/** The team model that the relay lists: the one of the latest report, by a client or by the application. */
export class TeamModel {
  /** The newest access token that came with a run. Never saved or logged. */
  recentAuthToken: string | undefined;
  /** The latest last. */
  readonly #reports = new Map<Client | "app", TeamEndpoint>();
  #listing: ModelListing = {};

  constructor(
    private readonly state: RelayState,
    private readonly service: TeamService | undefined,
    private readonly onChange: () => void,
  ) {}

  /** If it fails, nobody counts as signed in. */
  async appToken(): Promise<string | null> {
    try {
      return (await this.service?.getAuthToken()) || null;
    } catch {
      return null;
    }
  }

  /** Ignores values that are neither null nor an endpoint. The endpoint stays listed when its client disconnects. */
  async takeClientReport(client: Client, report: unknown): Promise<void> {
    const endpoint = parseTeam(report);
    if (endpoint === undefined) return;
    client.gone.addEventListener("abort", () => this.#reports.delete(client));
    await this.#reconcileTeam(client, endpoint);
  }

  async putAppReport(report: unknown): Promise<void> {
    const endpoint = parseTeam(report);
    if (endpoint === undefined) throw new HttpError(400, "team must be {label} or null");
    await this.#reconcileTeam("app", endpoint);
    this.onChange();
  }

  /** The row of the status, while an endpoint is listed. */
  row(): ProviderInfo | undefined {
    if (!this.state.team) return undefined;
    const { label, needsKey, keyUrl } = this.state.team;
    const row = { id: "team", label, remote: true, installCommand: "", docsUrl: "" } as const;
    if (needsKey) return { ...row, installed: false, loggedIn: null, note: ADD_KEY_NOTE, setupUrl: keyUrl };
    const models = this.#listing.known?.models;
    return { ...row, installed: true, loggedIn: true, models: models?.length ? models : undefined };
  }

  /** Lists the models if that is due. Waits only while none are known, and until the end only with `isPatient`. */
  async refreshTeamModels(isPatient: boolean): Promise<void> {
    const { service } = this;
    const listing = this.#listing;
    if (!service?.url || !this.state.team || this.state.team.needsKey) return;
    if (!listing.underWay && isDue(listing))
      listing.underWay = this.#list(service, listing).finally(() => (listing.underWay = undefined));
    if (listing.known || !listing.underWay) return;
    await (isPatient ? listing.underWay : Promise.race([listing.underWay, wait(PROBE_PATIENCE_MS)]));
  }

  async #reconcileTeam(reporter: Client | "app", endpoint: TeamEndpoint | null) {
    const { state } = this;
    this.#reports.delete(reporter);
    if (endpoint) this.#reports.set(reporter, endpoint);
    const latest = [...this.#reports.values()].at(-1) ?? null;
    if (isDeepStrictEqual(latest, state.team)) return;
    state.team = latest;
    this.#listing = {};
    if (!latest) {
      this.recentAuthToken = undefined;
      if (state.defaultOverride === "team") state.defaultOverride = null;
    }
    await state.save();
  }

  async #list({ url, fetch: send = fetch }: TeamService, listing: ModelListing) {
    const token = (await this.appToken()) ?? this.recentAuthToken;
    if (!token) return;
    listing.triedAt = Date.now();
    try {
      const response = await send(teamModelsUrl(url), {
        headers: { authorization: `Bearer ${token}` },
        signal: AbortSignal.timeout(LISTING_TIMEOUT_MS),
      });
      if (!response.ok) throw new Error(`status ${response.status}`);
      const models = teamModelChoices(await response.json(), this.state.team?.keyUrl);
      listing.known = { models, at: Date.now() };
      this.onChange();
    } catch (error) {
      console.warn("[relay] the team's models weren't listed:", errorMessage(error).replaceAll(token, "…"));
    }
  }
}

/** Null reports that the account has no team model; undefined is what can't be read as a report. */
function parseTeam(raw: unknown): TeamEndpoint | null | undefined {
  if (raw === null) return null;
  const fields = fieldsOf(raw);
  const label = textOf(fields.label).slice(0, 80);
  const keyUrl = textOf(fields.keyUrl).slice(0, 300);
  if (!label) return undefined;
  if (fields.needsKey !== true) return { label };
  return { label, needsKey: true, ...(keyUrl.startsWith("https://") && { keyUrl }) };
}

function isDue({ known, triedAt = -Infinity }: ModelListing): boolean {
  const now = Date.now();
  return now - triedAt >= ATTEMPT_PAUSE_MS && (!known || now - known.at >= MODELS_FRESH_MS);
}
