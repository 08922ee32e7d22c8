/*
 * Shows a colour sample beside three buttons, each opening a colour chooser anchored to itself.
 * The choosers report to `paint`, which takes a CSS background, so single colours and gradients go
 * the same way. The recent and document colours are set up first, since the last line may open a
 * chooser at once.
 */
import { ColorPresetsDropdown, showRangePanel } from "../../src/chartToolbar/colors/colorMenu";
import { PATTERN_FILLS } from "../../src/chartToolbar/colors/colorOptions";
import { openColorPicker } from "../../src/chartToolbar/colors/colorPicker";
import {
  recordRecentColor,
  setDocumentColorsSource,
  useColorSession,
} from "../../src/chartToolbar/colors/recentColors";
import { createButton } from "../../src/ui/controls/button";

/** The ways to choose a colour. `?open=1` to `?open=3` opens one of them. */
export function show(host: HTMLElement) {
  useColorSession("gallery");
  for (const color of ["#7c3aed", "#f59e0b", "#0d9488"]) recordRecentColor(color);
  setDocumentColorsSource(() => ["#0f172a", "#be123c"]);
  host.style.cssText = "display: flex; gap: 12px; align-items: center; padding: 24px";
  const sample = document.createElement("div");
  sample.style.cssText = "width: 240px; height: 34px; border-radius: 8px; background: #2563eb";
  const paint = (background: string) => {
    sample.style.background = background;
  };
  const hints = ["1", "2", "3", "4", "5", "6", "7", "8", "9"];

  const button = (label: string, open: (anchor: HTMLElement) => void) => {
    // `opener` may refer to itself here, because the handler runs only on a click, when the
    // constant is set.
    const opener = createButton({ label, onClick: () => open(opener) });
    return opener;
  };
  const openers = [
    button("Colour", (anchor) =>
      ColorPresetsDropdown({
        anchor,
        initialColor: "#2563eb",
        onConfirm: paint,
        shortcutHints: hints,
        // Picking a pattern leaves the sample unchanged.
        onPickPattern: () => undefined,
        onRange: (low, high) => paint(`linear-gradient(90deg, ${low}, ${high})`),
      }),
    ),
    button("Colour scale", (anchor) =>
      showRangePanel({
        anchor,
        lowLabel: "Iberia",
        highLabel: "Germany",
        onChange: (low, high) => paint(`linear-gradient(90deg, ${low}, ${high})`),
      }),
    ),
    button("Any colour", (anchor) =>
      openColorPicker({
        anchor,
        initialColor: "#7c3aedcc",
        recentColors: ["#7c3aed", "#f59e0b"],
        patterns: PATTERN_FILLS,
        onConfirm: paint,
      }),
    ),
  ];
  host.append(sample, ...openers);
  const open = Number(new URLSearchParams(location.search).get("open"));
  // `?open=2` clicks the button at index 1. Without the parameter the number is 0, index -1 holds
  // nothing, and no chooser opens.
  openers[open - 1]?.click();
}
