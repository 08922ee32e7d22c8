import { element } from "../../ui/element";
import { readPairings, type ShownPairing } from "./ownerReplies";
import type { SetupContext } from "./setupContext";
import { buttonRow, keyed, setupButton } from "./setupControls";

/** The requests of other programs to use the relay, each with Allow and Deny. */
export class PairingCards {
  #pending: ShownPairing[] = [];

  constructor(private readonly context: SetupContext) {}

  add(pairing: ShownPairing): void {
    if (!this.#pending.some(({ pairingId }) => pairingId === pairing.pairingId))
      this.#show([...this.#pending, pairing]);
  }

  async load(): Promise<void> {
    const { owner } = this.context;
    const listed = readPairings(await owner.request("GET", "/v1/pairings"))?.pairings;
    // A relay that has stopped takes its requests with it.
    if (listed || owner.wasLost) this.#show(listed ?? []);
  }

  view(): HTMLElement[] {
    return this.#pending.map(({ pairingId, clientName, code }) => {
      const decide = (decision: string) => () => this.#decide(pairingId, decision);
      const card = element(
        "div",
        "pv-rs-pairing",
        element("div", "pv-rs-name", element("b", "", clientName), element("span", "pv-rs-code", code)),
        buttonRow(
          setupButton({ key: `${pairingId}-deny`, label: "Deny", onClick: decide("deny") }),
          setupButton({
            key: `${pairingId}-allow`,
            label: "Allow",
            variant: "primary",
            onClick: decide("approve"),
          }),
        ),
      );
      return keyed(pairingId, card);
    });
  }

  /** When the decision doesn't arrive, the next `load` brings the card back. */
  async #decide(id: string, decision: string) {
    this.#show(this.#pending.filter(({ pairingId }) => pairingId !== id));
    await this.context.owner.request("POST", `/v1/pair/${id}/${decision}`, {});
  }

  #show(pending: ShownPairing[]) {
    this.#pending = pending;
    this.context.render();
  }
}
