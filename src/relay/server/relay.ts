/*
 * Builds the parts of a relay around one saved state and one set of host callbacks, and carries
 * out the operations that need several of them at once. Construction mostly wires the parts
 * together; `start` supplies the port, begins the periodic sweep and prepares a spare agent, and
 * `stop` takes all this down in a fixed order. Detected agents, the mock row and the team row are
 * merged into a single list, from which the status, the snapshot and the default provider for runs
 * are derived.
 */
import { mkdirSync } from "node:fs";
import { join } from "node:path";
import { systemPrompt } from "../../agent/prompts/systemPrompt";
import {
  type ProviderId,
  type ProviderInfo,
  RELAY_APP_ID,
  RELAY_FEATURES,
  RELAY_PROTOCOL_VERSION,
  type RelaySnapshot,
  type RelayStatus,
} from "../../agent/protocol";
import { errorMessage } from "../../base/errorMessage";
import { fieldsOf } from "../../base/fieldsOf";
import { claudeProvider } from "../agents/claudeProvider";
import { codexProvider } from "../agents/codexProvider";
import { createTeamProvider } from "../agents/teamProvider";
import { coolClaude, warmClaude } from "../agents/warmClaude";
import { mockProvider } from "../mock/mockAgent";
import { mockSetup } from "../mock/mockSetup";
import { Actions } from "../runs/actions";
import { Runs } from "../runs/runs";
import { cliEnv } from "../setup/agentEnvironment";
import { detectProviders } from "../setup/detectProviders";
import { SetupJobs } from "../setup/setupJobs";
import { newToken, safeEqual } from "../tokens";
import { Client, Clients } from "./clients";
import { Pairings } from "./pairing";
import { type HostNotices, hostNotices, type RelayOptions } from "./relayOptions";
import { RelayState } from "./stateFile";
import { chooseDefault, MOCK_ROW } from "./status";
import { TeamModel } from "./teamEndpoint";

const SWEEP_MS = 5000;
/**
 * Hex digits and hyphens in either case, 8 to 64 characters. "AB12-cd34" passes; "abc1234" is one
 * character short, and "abcdefgh" fails on its g and h. Other ids are ignored without failing the
 * registration.
 */
const USER_ID = /^[\da-f-]{8,64}$/i;

/** All state of one relay, and the operations that span several of its parts. Started once. */
export class Relay {
  /** Zero until the relay has started. */
  port = 0;
  readonly ownerToken: string;
  readonly notices: HostNotices;
  readonly state: RelayState;
  readonly clients: Clients;
  readonly pairings: Pairings;
  readonly team: TeamModel;
  readonly actions = new Actions();
  readonly runs: Runs;
  readonly setup: SetupJobs;
  /** The rows of the command-line agents. */
  readonly detect: (force: boolean) => Promise<ProviderInfo[]>;
  readonly #workDir: string;
  #sweeper: NodeJS.Timeout | undefined;
  #isStopped = false;

  constructor(readonly options: RelayOptions) {
    const notices = hostNotices(options);
    this.notices = notices;
    // `||` rather than `??` lets an empty option or environment variable fall through, so a blank
    // owner token can't result; the last resort is a newly generated one.
    this.ownerToken = options.ownerToken || process.env.PLOVINTA_RELAY_TOKEN || newToken();
    this.#workDir = join(options.dataDir, "work");
    mkdirSync(this.#workDir, { recursive: true });
    this.state = new RelayState(join(options.dataDir, "relay-tokens.json"));
    this.clients = new Clients(notices.onChange);
    this.pairings = new Pairings(this.state, notices);
    this.team = new TeamModel(this.state, options.team, notices.onChange);

    const teamProvider = createTeamProvider({
      url: options.team?.url ?? "",
      // Read from the state at each call, so a label that is changed while the relay runs shows up
      // without building the provider again.
      label: () => this.state.team?.label ?? "the team model",
      fetch: options.team?.fetch,
    });
    // The host's providers are spread last: an entry in `options.providers` replaces the built-in
    // one with the same id, and the others stay.
    this.runs = new Runs({
      providers: {
        claude: claudeProvider,
        codex: codexProvider,
        team: teamProvider,
        mock: mockProvider,
        ...options.providers,
      },
      state: this.state,
      team: this.team,
      actions: this.actions,
      notices,
      workDir: this.#workDir,
      // Passed as functions because neither value is settled yet: the port is still zero during
      // construction, and the default depends on detection and on settings that can change later.
      port: () => this.port,
      defaultProvider: () => this.#defaultProvider(),
    });

    const scripted = options.mockSetup
      ? mockSetup(options.mockSetup === true ? undefined : options.mockSetup)
      : null;
    // Scripted detection wins over the host's, and either one over the real one. Only the real
    // detection receives `force`; a replacement is simply called again.
    const ownDetection = scripted?.detect ?? options.detect;
    this.detect = (force) => ownDetection?.() ?? detectProviders({ force });
    this.setup = new SetupJobs({
      detect: () => this.detect(true),
      steps: scripted?.steps,
      onChange: notices.onChange,
      onReady: (provider) => {
        notices.onEvent("relay_provider_ready", { provider });
        // A provider that has just become ready can change which one is the default, so the need
        // for a spare is decided again.
        this.warm();
      },
    });
  }

  start(port: number): void {
    this.port = port;
    // `unref` keeps this timer from holding the process open by itself.
    this.#sweeper = setInterval(() => this.#sweep(), SWEEP_MS).unref();
    this.warm();
  }

  /** Ends all runs and requests. Clients are still notified that their runs were cancelled. */
  async stop(): Promise<void> {
    // Set before anything is awaited. A `#warmSpare` that is still waiting for detection looks at
    // this flag when it resumes; otherwise it could start a process after `coolClaude` has run,
    // and nothing would end it.
    this.#isStopped = true;
    coolClaude();
    clearInterval(this.#sweeper);
    this.setup.closeAll();
    // Runs close before the clients are disconnected, because the news of a cancelled run still
    // has to go out through its client.
    await this.runs.close();
    for (const client of this.clients.all()) client.disconnect();
    this.pairings.wakeAll();
  }

  /** With `refresh`, the agents are detected anew, and the caller waits for the result. */
  async status(refresh = false): Promise<RelayStatus> {
    const [agents] = await Promise.all([this.detect(refresh), this.team.refreshTeamModels(refresh)]);
    const providers = this.#withOwnRows(agents);
    return {
      app: RELAY_APP_ID,
      protocol: RELAY_PROTOCOL_VERSION,
      version: this.options.version ?? "dev",
      providers,
      defaultProvider: chooseDefault(providers, this.state.defaultOverride),
      features: [...RELAY_FEATURES],
    };
  }

  async snapshot(): Promise<RelaySnapshot> {
    const { providers, defaultProvider } = await this.status();
    return {
      port: this.port,
      providers,
      defaultProvider,
      keepWarm: this.state.keepWarm,
      clients: this.clients.all().map(({ id, surface, label }) => ({ id, surface, label })),
      runs: this.runs.summaries(),
      pairings: this.pairings.pendingPairings(),
      profileName: this.state.profile?.name ?? null,
      issues: this.runs.standingIssues(),
    };
  }

  async registerClient(body: unknown, token: string): Promise<{ clientId: string }> {
    const fields = fieldsOf(body);
    const client = new Client(fields, token);
    this.clients.add(client);
    await this.team.takeClientReport(client, fields.team);
    if (typeof fields.userId === "string" && USER_ID.test(fields.userId))
      this.notices.onIdentity(fields.userId);
    this.notices.onChange();
    return { clientId: client.id };
  }

  startPairing(body: unknown, origin: string | undefined): { pairingId: string; code: string } {
    // Clears out stale pairings right away instead of leaving them until the next timer tick, so
    // they are gone before the new request is added.
    this.#sweep();
    const pairing = this.pairings.add(fieldsOf(body), origin);
    // Only clients that registered with the owner token are told, as the event carries the pairing
    // code. A client with a paired token never sees it.
    for (const client of this.clients.all())
      if (safeEqual(client.token, this.ownerToken)) client.push({ type: "pairing", pairing });
    this.notices.onPairingRequest(pairing);
    return { pairingId: pairing.pairingId, code: pairing.code };
  }

  /** Starts, replaces or ends the spare process for text-only runs, without making the caller wait. */
  warm(): void {
    this.#warmSpare().catch((error) => console.error("[relay] no spare agent:", errorMessage(error)));
  }

  async #warmSpare() {
    const isClaudeDefault = (await this.#defaultProvider()) === "claude";
    // Detection may have taken a while, so the relay can have stopped since the call. The state is
    // read only after this point, and so reflects settings changed in the meantime.
    if (this.#isStopped) return;
    const { keepWarm, profile, textModel } = this.state;
    // A spare is kept only if the setting asks for it, Claude is the default, and Claude is
    // neither mocked nor replaced by the host. In every other case a spare left from earlier is
    // ended.
    if (!keepWarm || !isClaudeDefault || this.options.mock || this.options.providers?.claude)
      return coolClaude();
    const system = systemPrompt("docs", "write", profile, true);
    warmClaude({ system, model: textModel || undefined, workDir: this.#workDir, env: cliEnv() });
  }

  async #defaultProvider(): Promise<ProviderId | null> {
    return chooseDefault(this.#withOwnRows(await this.detect(false)), this.state.defaultOverride);
  }

  #withOwnRows(agents: ProviderInfo[]): ProviderInfo[] {
    const teamRow = this.team.row();
    // With codex detected, mock mode on and a team row present, the order is codex, mock, team.
    // Without the last two, the list is just the detected agents.
    return [...agents, ...(this.options.mock ? [MOCK_ROW] : []), ...(teamRow ? [teamRow] : [])];
  }

  #sweep() {
    this.clients.sweep();
    this.pairings.sweep();
  }
}
