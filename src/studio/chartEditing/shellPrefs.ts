import { fieldsOf } from "../../base/fieldsOf";
import { parseJson } from "../../base/parseJson";
import type { ToolbarAnchor } from "../../chartToolbar/host";
import { writeStored } from "../../platform/storedValue";

const KEY = "pvd:shellPrefs:v1";
const ANCHORS: readonly ToolbarAnchor[] = ["chart", "slide"];
const MENU_POSITIONS = ["tl", "tc", "tr", "ml", "mr", "bl", "bc", "br"] as const;

/** Settings of the chart editor on this device. */
export interface ShellPrefs {
  toolbarAnchor?: ToolbarAnchor;
  menuPosition?: (typeof MENU_POSITIONS)[number];
}

/** The stored values that are valid. */
export function readShellPrefs(): ShellPrefs {
  try {
    const stored = fieldsOf(parseJson(localStorage.getItem(KEY)));
    const toolbarAnchor = ANCHORS.find((anchor) => anchor === stored.toolbarAnchor);
    const menuPosition = MENU_POSITIONS.find((position) => position === stored.menuPosition);
    return { ...(toolbarAnchor && { toolbarAnchor }), ...(menuPosition && { menuPosition }) };
  } catch {
    // Without storage the defaults hold.
    return {};
  }
}

export function writeShellPrefs(patch: ShellPrefs) {
  writeStored(KEY, JSON.stringify({ ...readShellPrefs(), ...patch }));
}
