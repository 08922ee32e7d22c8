/*
 * Checks that a second call gets its own run whether it comes during the first, while that ends,
 * or afterwards.
 */
import { expect, test } from "vitest";
import { oneAtATime } from "./oneAtATime";

test.each([0, 1, 2, 3, 4, 5])(
  "a call that comes %i ticks after the first causes a run of its own",
  async (ticks) => {
    let runs = 0;
    const run = oneAtATime(async () => {
      runs++;
    });
    void run();
    for (let tick = 0; tick < ticks; tick++) await Promise.resolve();
    await run();
    expect(runs).toBe(2);
  },
);
