/**
 * Keys of the rows, or the columns, of a sheet. A line keeps its key while others are inserted and deleted, and gets
 * it back when its deletion is undone.
 */
export class LineKeys {
  /** Lines further out get theirs when they are first asked for. */
  #keys: number[] = [];
  #count = 0;

  at(index: number): number {
    while (this.#keys.length <= index) this.#keys.push(this.#count++);
    return this.#keys[index];
  }

  create(count: number): number[] {
    return Array.from({ length: count }, () => this.#count++);
  }

  insert(at: number, keys: readonly number[]): void {
    if (at <= this.#keys.length) this.#keys = [...this.#keys.slice(0, at), ...keys, ...this.#keys.slice(at)];
  }

  /** Returns the keys of the lines that were removed. */
  remove(at: number, count: number): number[] {
    return this.#keys.splice(at, count);
  }
}
