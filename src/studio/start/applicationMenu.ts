import type { DesktopBridge } from "../../platform/desktopBridge";
import type { OverflowItem } from "../shell/topBar";

/**
 * The commands of an application menu, which the windows don't have. `consent` is null if no usage data is collected.
 */
export function applicationMenuItems(bridge: DesktopBridge, consent: boolean | null): OverflowItem[] {
  let isShared = consent === true;
  const share: OverflowItem = {
    label: "Share usage data",
    isChecked: () => isShared,
    onClick() {
      isShared = !isShared;
      void bridge.setAnalyticsConsent(isShared);
    },
  };
  return [...(consent === null ? [] : [share]), { label: "Quit Plovinta", onClick: () => bridge.quit() }];
}
