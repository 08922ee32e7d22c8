// Which charts of a deck differ from their hosted copies. Pure.
import type { ChartElement } from "../../deck/model/schemas";

export interface ObservedChart {
  id: string;
  hostedId?: string;
  fingerprint: string;
}

/** Ids of chart elements. */
export interface ChartChanges {
  /** Their hosted copies are out of date. */
  dirty: string[];
  /** They carry the hosted id of another chart, whose copies they are, and must lose it. */
  strip: string[];
  gone: string[];
}

/** Equal for charts whose hosted copies look the same: it changes with the size, not with the place. */
export function chartFingerprint({ table, spec, w, h }: ChartElement): string {
  return JSON.stringify([table, spec, Math.round(w), Math.round(h)]);
}

export class ChartSyncState {
  /** By chart: the fingerprint of its hosted copy. */
  private readonly synced = new Map<string, string>();
  /** By hosted id: the chart that had it first. */
  private readonly owners = new Map<string, string>();

  /** Takes every chart of the deck, in order. One that is seen for the first time counts as up to date. */
  observe(charts: readonly ObservedChart[]): ChartChanges {
    const present = new Set(charts.map(({ id }) => id));
    const gone = [...this.synced.keys()].filter((id) => !present.has(id));
    for (const id of gone) this.synced.delete(id);
    for (const [hostedId, owner] of this.owners) if (!present.has(owner)) this.owners.delete(hostedId);

    const dirty: string[] = [];
    const strip: string[] = [];
    for (const { id, hostedId, fingerprint } of charts) {
      const owner = hostedId && (this.owners.get(hostedId) ?? id);
      if (!hostedId || owner !== id) {
        this.synced.delete(id);
        if (hostedId) strip.push(id);
        continue;
      }
      this.owners.set(hostedId, id);
      const known = this.synced.get(id);
      if (known === undefined) this.synced.set(id, fingerprint);
      else if (known !== fingerprint) dirty.push(id);
    }
    return { dirty, strip, gone };
  }

  markSynced(id: string, fingerprint: string): void {
    this.synced.set(id, fingerprint);
  }

  reset(): void {
    this.synced.clear();
    this.owners.clear();
  }
}
