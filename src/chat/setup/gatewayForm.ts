/*
 * Draws the gateway form from a few fields and asks the context for a redraw when they change. The
 * button on a tile opens or closes the form by replacing the draft, and the view builds the
 * controls, whose handlers write to the draft or to the chosen preset and typed address, which
 * outlive it. Saving, removing and fetching models share one send method, which marks the form as
 * busy, redraws it, waits for the relay, and leaves either the result or an error. Replies can
 * arrive after the draft or gateway has changed, so handlers compare before they apply them.
 */
import type { LocalProviderId } from "../../agent/protocol";
import { element } from "../../ui/element";
import { replyText } from "../connection/relayReplies";
import type { RelayReply } from "../connection/relayRequest";
import type { AgentInfo } from "./installArea";
import { NOT_RUNNING_MESSAGE } from "./ownerAccess";
import { readModels } from "./ownerReplies";
import type { SetupContext } from "./setupContext";
import { buttonRow, disclosureButton, errorText, keyed, setupButton } from "./setupControls";

export interface GatewayPreset {
  id: string;
  label: string;
  /** Absent where the user types the address. */
  baseUrls?: Readonly<Record<LocalProviderId, string>>;
}

/**
 * The first entry is the choice at the start. Order matters: an option's position in the select is
 * used as the index here. The addresses come from a function declared at the end, which works
 * because function declarations are hoisted.
 */
const GATEWAY_PRESETS: readonly GatewayPreset[] = [
  { id: "langdock-eu", label: "Langdock EU", baseUrls: langdockUrls("eu") },
  { id: "langdock-us", label: "Langdock US", baseUrls: langdockUrls("us") },
  { id: "custom", label: "Custom URL" },
];

const EXAMPLE_URLS = {
  claude: "https://gateway.example.com/anthropic",
  codex: "https://gateway.example.com/openai/v1",
};
/** The relay detects the agents again before it replies, which can take 10 s and more. */
const GATEWAY_TIMEOUT_MS = 25_000;

/** Fields that are reset whenever the form opens or closes. */
interface Draft {
  /**
   * Decides which tile shows the form, and which address of a preset is used.
   */
  provider: LocalProviderId;
  key: string;
  /** Empty for the gateway's default. */
  model: string;
  /**
   * Empty until a fetch brings some. While it is empty, a button to fetch them stands in for the
   * list.
   */
  models: string[];
  error: string;
  isRemovalAsked: boolean;
}

/** Sends an agent's model traffic through a company's gateway. One form serves all tiles of a panel. */
export class GatewayForm {
  /**
   * Null while the form is closed. Opening makes a new object, so comparing by identity tells
   * whether the same opening is still on screen.
   */
  #draft: Draft | null = null;
  /**
   * This and the typed address are kept outside the draft, so they survive a switch to the other
   * agent.
   */
  #preset = GATEWAY_PRESETS[0];
  #custom = "";
  /**
   * The request that is running. It is shared by all openings of the form, so a form opened
   * meanwhile can't send either.
   */
  #busy: "save" | "remove" | "models" | null = null;

  constructor(private readonly context: SetupContext) {}

  button({ id, gateway }: AgentInfo): HTMLElement {
    const toggle = () => this.#open(this.#draft?.provider === id ? null : id);
    const button = disclosureButton("gateway", "Company gateway", this.#draft?.provider === id, toggle);
    button.toggleAttribute("data-on", Boolean(gateway));
    return keyed(`${id}-gateway`, button);
  }

  /** Null unless it is open for this agent. */
  view({ id, gateway }: AgentInfo): HTMLElement | null {
    const draft = this.#draft;
    if (draft?.provider !== id) return null;
    const save = setupButton({
      key: "save",
      label: this.#busy === "save" ? "Saving" : "Save",
      variant: "primary",
      isDisabled: !this.#canSend(draft),
    });
    // Having the type submit and no click handler, a press and Enter in a field take the same way
    // through the submit event.
    save.type = "submit";
    const cancel = setupButton({ key: "cancel", label: "Cancel", onClick: () => this.#open(null) });
    const form = element(
      "form",
      "pv-rs-form",
      ...this.#fields(draft),
      ...(draft.error ? [errorText(draft.error)] : []),
      buttonRow(
        save,
        cancel,
        ...(gateway ? [element("span", "pv-rs-spacer"), this.#removeButton(draft)] : []),
      ),
    );
    // The relay validates the address and explains what is wrong with it.
    form.noValidate = true;
    form.addEventListener("submit", (event) => {
      // The browser would otherwise load a new page with the form's data.
      event.preventDefault();
      // Tested again with the same rule as the button, so sending doesn't depend on how the button
      // was last drawn.
      if (this.#canSend(draft)) void this.#save(draft);
    });
    return form;
  }

  #open(provider: LocalProviderId | null) {
    // Null stays null and closes the form. Any agent gets a fresh draft, which drops the key,
    // models and error of the one before.
    this.#draft = provider && { provider, key: "", model: "", models: [], error: "", isRemovalAsked: false };
    this.context.render();
  }

  #fields(draft: Draft): HTMLElement[] {
    const preset = this.#choice("preset", GATEWAY_PRESETS, this.#preset.id, (index) => {
      this.#preset = GATEWAY_PRESETS[index];
      // Models belong to the gateway that listed them, so another choice brings back the button to
      // fetch them.
      Object.assign(draft, { models: [], model: "" });
    });
    // Built on every draw, but placed in the form only for a preset without addresses of its own.
    const address = this.#input("address", this.#custom, (text) => {
      this.#custom = text;
    });
    Object.assign(address, { type: "url", placeholder: EXAMPLE_URLS[draft.provider] });
    const key = this.#input("key", draft.key, (text) => {
      draft.key = text;
    });
    Object.assign(key, { type: "password", placeholder: "Personal API key" });
    return [
      field("Gateway", preset),
      ...(this.#preset.baseUrls ? [] : [field("Base URL", address)]),
      field("API key", key),
      field("Model", this.#modelControl(draft)),
    ];
  }

  #modelControl(draft: Draft): HTMLElement {
    if (draft.models.length === 0)
      return setupButton({
        key: "model",
        label: this.#busy === "models" ? "Fetching" : "Fetch models",
        isDisabled: !this.#canSend(draft),
        onClick: () => this.#fetchModels(draft),
      });
    // The empty id comes first and reads "Default". With "large" and "small" fetched there are
    // three options, and index 2 gives "small".
    const choices = ["", ...draft.models].map((id) => ({ id, label: id || "Default" }));
    return this.#choice("model", choices, draft.model, (index) => {
      draft.model = choices[index].id;
    });
  }

  #removeButton(draft: Draft): HTMLElement {
    const label = draft.isRemovalAsked ? "Confirm remove" : "Remove";
    const button = setupButton({
      key: "remove",
      label: this.#busy === "remove" ? "Removing" : label,
      isDisabled: this.#busy !== null,
      onClick: () => this.#remove(draft),
    });
    button.classList.toggle("pv-rs-danger", draft.isRemovalAsked);
    return button;
  }

  #input(key: string, value: string, onInput: (text: string) => void): HTMLInputElement {
    const input = Object.assign(element("input", "pv-rs-input"), {
      value,
      autocomplete: "off",
      spellcheck: false,
    });
    input.addEventListener("input", () => {
      // The text is stored before the redraw, which builds the input again from the stored value
      // and updates which buttons are enabled.
      onInput(input.value);
      this.context.render();
    });
    return keyed(key, input);
  }

  #choice(
    key: string,
    choices: readonly { id: string; label: string }[],
    value: string,
    onChoose: (index: number) => void,
  ): HTMLElement {
    const select = element("select", "pv-rs-input", ...choices.map(({ id, label }) => new Option(label, id)));
    select.value = value;
    select.addEventListener("change", () => {
      // The options were made from the choices in the same order, so the position is a valid index
      // into them.
      onChoose(select.selectedIndex);
      this.context.render();
    });
    return keyed(key, select);
  }

  /**
   * A preset's address for this agent goes first. Otherwise it is the typed one without outer
   * spaces, so a blank field counts as no address.
   */
  #baseUrl({ provider }: Draft): string {
    return this.#preset.baseUrls?.[provider] ?? this.#custom.trim();
  }

  #canSend(draft: Draft): boolean {
    return !this.#busy && draft.key.trim() !== "" && this.#baseUrl(draft) !== "";
  }

  /**
   * The body is fixed when the button is pressed. The status is refreshed before the form closes,
   * so the tile is up to date by then.
   */
  #save(draft: Draft): Promise<void> {
    const body = { baseUrl: this.#baseUrl(draft), apiKey: draft.key, model: draft.model };
    return this.#send("save", draft, { method: "PUT", body }, async () => {
      await this.context.connection?.refreshStatus(true);
      // If the user closed the form or opened another while waiting, that later choice stands.
      if (this.#draft === draft) this.#draft = null;
    });
  }

  async #remove(draft: Draft): Promise<void> {
    // The first press just sets the flag and redraws the button as a confirmation. Opening or
    // closing the form makes a new draft and so takes the flag back.
    if (!draft.isRemovalAsked) {
      Object.assign(draft, { isRemovalAsked: true, error: "" });
      return this.context.render();
    }
    await this.#send("remove", draft, { method: "DELETE", body: {} }, async () => {
      await this.context.connection?.refreshStatus(true);
      draft.isRemovalAsked = false;
    });
  }

  #fetchModels(draft: Draft): Promise<void> {
    const body = { baseUrl: this.#baseUrl(draft), apiKey: draft.key };
    // The address in the body is the one that was asked. A reply that can't be read gives an empty
    // list, which keeps the fetch button.
    return this.#send("models", draft, { method: "POST", suffix: "/models", body }, (reply) => {
      // Another gateway may have been chosen in the meantime.
      if (body.baseUrl === this.#baseUrl(draft)) draft.models = readModels(reply)?.models ?? [];
    });
  }

  /**
   * Busy is set and drawn before the request leaves, and holds until onSuccess has finished,
   * including a status refresh, so nothing else can be sent in between. Any status but 200 becomes
   * an error: the reply's own text, "Failed" if it has none, or the message that nothing is
   * running if there was no reply.
   */
  async #send(
    action: "save" | "remove" | "models",
    draft: Draft,
    { method, suffix = "", body }: { method: string; suffix?: string; body: object },
    onSuccess: (reply: RelayReply) => void | Promise<void>,
  ) {
    const { owner, render } = this.context;
    this.#busy = action;
    draft.error = "";
    render();
    const reply = await owner.request(
      method,
      `/v1/gateway/${draft.provider}${suffix}`,
      body,
      GATEWAY_TIMEOUT_MS,
    );
    if (reply?.status === 200) await onSuccess(reply);
    else draft.error = reply ? replyText(reply, "error") || "Failed" : NOT_RUNNING_MESSAGE;
    this.#busy = null;
    render();
  }
}

/**
 * The region ends the path for claude, but comes before a final version part for codex.
 */
function langdockUrls(region: string): Record<LocalProviderId, string> {
  const host = "https://api.langdock.com";
  return { claude: `${host}/anthropic/${region}`, codex: `${host}/openai/${region}/v1` };
}

/** A button keeps its own words as its name, so it gets no label. */
function field(name: string, control: HTMLElement): HTMLElement {
  const tag = control instanceof HTMLButtonElement ? "div" : "label";
  return keyed(name, element(tag, "pv-rs-field", element("span", "", name), control));
}
