/** Choices that a seed repeats. */
export interface Random {
  /** True in this share of all cases. */
  chance(share: number): boolean;
  /** A whole number, both ends included. */
  whole(from: number, to: number): number;
  between(from: number, to: number): number;
  /** Sizes in business: as many lie between 10 and 100 as between 100 and 1,000. */
  size(from: number, to: number): number;
  pick<T>(choices: readonly T[]): T;
  /** Returns this many of the choices, or up to `most`, in their order. */
  some<T>(choices: readonly T[], count: number, most?: number): T[];
}

export function randomFrom(seed: number): Random {
  let state = Math.imul(seed + 1, 0x9e3779b1) >>> 0;
  const next = () => {
    state = (state + 0x6d2b79f5) >>> 0;
    let mixed = Math.imul(state ^ (state >>> 15), state | 1);
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61);
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32;
  };
  const whole = (from: number, to: number) => from + Math.floor(next() * (to - from + 1));
  return {
    chance: (share) => next() < share,
    whole,
    between: (from, to) => from + next() * (to - from),
    size: (from, to) => from * (to / from) ** next(),
    pick: (choices) => choices[whole(0, choices.length - 1)],
    some: (choices, least, most = least) => {
      const count = most > least ? whole(least, most) : least;
      const left = choices.map((_, index) => index);
      while (left.length > count) left.splice(whole(0, left.length - 1), 1);
      return left.map((index) => choices[index]);
    },
  };
}
