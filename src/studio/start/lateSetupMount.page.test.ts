/*
 * A resolved promise stands for the loaded agent, so that the order of opening, leaving and
 * loading alone decides who gets the panel.
 */
import { expect, test, vi } from "vitest";
import { element } from "../../ui/element";
import { lateSetupMount } from "./lateSetupMount";

test("only a page that is still open gets the panel, and disposes of it", async () => {
  const dispose = vi.fn();
  const mount = vi.fn(() => ({ dispose }));
  const loading = Promise.resolve(mount);
  const open = element("div", "open");
  // Disposed before the promise's callback can run, so `mount` never sees this container.
  lateSetupMount(loading)(element("div", "left")).dispose();
  const page = lateSetupMount(loading)(open);
  await loading;
  expect(mount).toHaveBeenCalledExactlyOnceWith(open);
  page.dispose();
  expect(dispose).toHaveBeenCalledOnce();
});
