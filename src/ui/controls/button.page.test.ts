/*
 * Checks the button factory on real elements in a page, from the class list and child markup it
 * builds to the disabled look that the injected style sheet computes.
 */
import { expect, test, vi } from "vitest";
import { createButton } from "./button";

test("a button shows its icon, then its label as plain text, and clicks until the signal ends", () => {
  const onClick = vi.fn();
  const life = new AbortController();
  const button = createButton({
    icon: "<svg></svg>",
    label: "<b>Save</b>",
    variant: "primary",
    size: "sm",
    className: "mine",
    onClick,
    signal: life.signal,
  });
  expect(button.className).toBe("pv-ui-btn pv-ui-btn--primary pv-ui-btn--sm mine");
  // The icon is parsed as markup while the label is appended as a text node, so its angle brackets
  // read back escaped.
  expect(button.innerHTML).toBe("<svg></svg>&lt;b&gt;Save&lt;/b&gt;");
  button.click();
  life.abort();
  button.click();
  expect(onClick).toHaveBeenCalledOnce();
});

test("a disabled button keeps its look under the pointer", () => {
  const [primary, ghost] = (["primary", "ghost"] as const).map((variant) =>
    createButton({ variant, label: "Go" }),
  );
  document.body.append(primary, ghost);
  primary.disabled = true;
  ghost.disabled = true;
  // Without this the opacity would still be fading when it is read, giving a value between the two
  // states.
  for (const button of [primary, ghost]) button.style.transition = "none";
  expect(getComputedStyle(primary).opacity).toBe("0.52");
  expect(getComputedStyle(ghost).opacity).toBe("1");
});
