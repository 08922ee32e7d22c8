/** The share of all members that both sets have: 1 for equal sets, 0 for disjoint or empty ones. */
export function jaccardIndex<T>(a: ReadonlySet<T>, b: ReadonlySet<T>): number {
  let shared = 0;
  for (const member of a) if (b.has(member)) shared++;
  return shared / (a.size + b.size - shared || 1);
}
