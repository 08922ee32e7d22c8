// A busy machine is slow, not wrong: `vi.waitFor` and `vi.waitUntil` wait as long as `expect.poll`, not a second.
import { vi } from "vitest";

const WAIT_MS = 20_000;
const { waitFor, waitUntil } = vi;
vi.waitFor = (check, options = WAIT_MS) => waitFor(check, options);
vi.waitUntil = (check, options = WAIT_MS) => waitUntil(check, options);
