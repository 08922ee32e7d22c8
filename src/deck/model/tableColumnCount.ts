/** Rows may be shorter than the longest one. */
export function tableColumnCount({ rows }: { rows: readonly (readonly unknown[])[] }): number {
  return Math.max(1, ...rows.map((row) => row.length));
}
