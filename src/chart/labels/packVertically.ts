interface Block {
  height: number;
  wantedCentre: number;
}

interface Cluster {
  first: number;
  height: number;
  /** Sum over the members of where each would have the cluster's top. */
  wantedTops: number;
  count: number;
  top: number;
}

/**
 * Returns the centres of blocks that keep a gap and lie as close as possible to their wished places. The blocks must
 * be sorted by these. If they don't all fit, they start at the top of the room.
 */
export function packVertically(
  blocks: readonly Block[],
  gap: number,
  minTop: number,
  maxBottom: number,
): number[] {
  const clusters: Cluster[] = [];
  const offsets = blocks.map(({ height }) => height / 2);
  const settle = (cluster: Cluster) => {
    const wanted = cluster.wantedTops / cluster.count;
    cluster.top = Math.max(minTop, Math.min(wanted, maxBottom - cluster.height));
  };
  blocks.forEach(({ height, wantedCentre }, index) => {
    let cluster = { first: index, height, wantedTops: wantedCentre - height / 2, count: 1, top: 0 };
    settle(cluster);
    for (let above = clusters.at(-1); above; above = clusters.at(-1)) {
      if (above.top + above.height + gap <= cluster.top) break;
      clusters.pop();
      const shift = above.height + gap;
      for (let i = cluster.first; i <= index; i++) offsets[i] += shift;
      cluster = {
        first: above.first,
        height: shift + cluster.height,
        wantedTops: above.wantedTops + cluster.wantedTops - cluster.count * shift,
        count: above.count + cluster.count,
        top: 0,
      };
      settle(cluster);
    }
    clusters.push(cluster);
  });
  return clusters.flatMap(({ first, count, top }) =>
    offsets.slice(first, first + count).map((offset) => top + offset),
  );
}
