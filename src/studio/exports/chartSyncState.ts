// Which charts of a deck differ from their hosted copies. Pure.
import type { ChartElement } from "../../deck/model/schemas";

export interface ObservedChart {
  /** Unique within the deck. */
  key: string;
  hostedId?: string;
  fingerprint: string;
}

/** Keys of charts. */
export interface ChartChanges {
  /** Charts whose hosted copies are out of date. */
  dirty: string[];
  /** Charts with the hosted id of the chart that they were copied from, which must be removed. */
  strip: string[];
  gone: string[];
}

/** Equal for charts whose hosted copies look the same: it changes with the size, not with the place. */
export function chartFingerprint({ table, spec, w, h }: ChartElement): string {
  return JSON.stringify([table, spec, Math.round(w), Math.round(h)]);
}

export class ChartSyncState {
  /** The fingerprint of each chart's hosted copy, by chart. */
  private readonly synced = new Map<string, string>();
  /** The first chart with each hosted id. */
  private readonly owners = new Map<string, string>();

  /** Takes every chart of the deck, in order. One that is seen for the first time counts as up to date. */
  observe(charts: readonly ObservedChart[]): ChartChanges {
    const present = new Set(charts.map(({ key }) => key));
    const gone = [...this.synced.keys()].filter((key) => !present.has(key));
    for (const key of gone) this.synced.delete(key);
    for (const [hostedId, owner] of this.owners) if (!present.has(owner)) this.owners.delete(hostedId);

    const dirty: string[] = [];
    const strip: string[] = [];
    for (const { key, hostedId, fingerprint } of charts) {
      const owner = hostedId && (this.owners.get(hostedId) ?? key);
      if (!hostedId || owner !== key) {
        this.synced.delete(key);
        if (hostedId) strip.push(key);
        continue;
      }
      this.owners.set(hostedId, key);
      const known = this.synced.get(key);
      if (known === undefined) this.synced.set(key, fingerprint);
      else if (known !== fingerprint) dirty.push(key);
    }
    return { dirty, strip, gone };
  }

  markSynced(key: string, fingerprint: string): void {
    this.synced.set(key, fingerprint);
  }

  reset(): void {
    this.synced.clear();
    this.owners.clear();
  }
}
