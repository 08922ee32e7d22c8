/*
 * Checks on fake timers when the debounced function runs, counting calls of a mock.
 */
import { afterEach, expect, test, vi } from "vitest";
import { debounce } from "./debounce";

afterEach(() => vi.useRealTimers());

test("runs once after the last call, or at once when flushed", () => {
  vi.useFakeTimers();
  const run = vi.fn();
  const save = debounce(run);
  // Nothing is pending yet, so this must not add a run to the counts below.
  save.flush();
  save();
  vi.advanceTimersByTime(299);
  save();
  vi.advanceTimersByTime(299);
  expect(run).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(run).toHaveBeenCalledTimes(1);

  save();
  save.flush();
  expect(run).toHaveBeenCalledTimes(2);
  // The flush has cleared its timer, so neither waiting nor flushing again runs it.
  vi.runAllTimers();
  save.flush();
  expect(run).toHaveBeenCalledTimes(2);
});

test("runs in time although the calls never pause", () => {
  vi.useFakeTimers();
  const run = vi.fn();
  const save = debounce(run, 300, 1000);
  // Calls every 100 ms never leave the 300 ms pause, so the runs come at 1000 and 2000 ms.
  for (let ms = 0; ms < 2500; ms += 100) {
    save();
    vi.advanceTimersByTime(100);
  }
  expect(run).toHaveBeenCalledTimes(2);
});
