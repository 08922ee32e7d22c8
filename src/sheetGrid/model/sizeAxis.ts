export interface SizeOverride {
  readonly index: number;
  readonly size: number;
}

/** The heights of all rows, or the widths of all columns, in px: a default and a few exceptions. */
export class SizeAxis {
  readonly defaultSize: number;
  /** Sorted by index. */
  #overrides: readonly SizeOverride[] = [];
  /** Entry k is how much overrides 0 to k add to the default sizes. */
  #prefix: number[] = [];

  constructor(defaultSize: number) {
    this.defaultSize = defaultSize;
  }

  size(index: number): number {
    const override = this.#overrides[this.#findInsertion(index)];
    return override?.index === index ? override.size : this.defaultSize;
  }

  setSize(index: number, size: number): void {
    const at = this.#findInsertion(index);
    const replaced = this.#overrides[at]?.index === index ? 1 : 0;
    const added = size === this.defaultSize ? [] : [{ index, size }];
    this.#overrides = this.#overrides.toSpliced(at, replaced, ...added);
    this.#rebuildPrefix(at);
  }

  /** Position of the line with this index. */
  offset(index: number): number {
    return index * this.defaultSize + (this.#prefix[this.#findInsertion(index) - 1] ?? 0);
  }

  /** The index below `maxIndex` whose span holds the position; a boundary belongs to the index that starts there. */
  at(position: number, maxIndex: number): number {
    let low = 0;
    let high = maxIndex - 1;
    while (low < high) {
      const middle = Math.ceil((low + high) / 2);
      if (this.offset(middle) <= position) low = middle;
      else high = middle - 1;
    }
    return low;
  }

  shiftInsert(at: number, count: number): void {
    this.#overrides = this.#overrides.map(({ index, size }) => ({
      index: index >= at ? index + count : index,
      size,
    }));
  }

  /** Returns the overrides that were dropped. */
  shiftDelete(at: number, count: number): SizeOverride[] {
    const [first, end] = [this.#findInsertion(at), this.#findInsertion(at + count)];
    const dropped = this.#overrides.slice(first, end);
    this.#overrides = this.#overrides.toSpliced(first, end - first);
    this.shiftInsert(at, -count);
    this.#rebuildPrefix(first);
    return dropped;
  }

  /** The position of the first override that isn't below the index. */
  #findInsertion(index: number): number {
    let low = 0;
    let high = this.#overrides.length;
    while (low < high) {
      const middle = (low + high) >> 1;
      if (this.#overrides[middle].index < index) low = middle + 1;
      else high = middle;
    }
    return low;
  }

  #rebuildPrefix(from: number): void {
    this.#prefix.length = from;
    for (const { size } of this.#overrides.slice(from)) {
      this.#prefix.push((this.#prefix.at(-1) ?? 0) + size - this.defaultSize);
    }
  }
}
