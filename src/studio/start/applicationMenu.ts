import type { DesktopBridge } from "../../platform/desktopBridge";
import type { OverflowItem } from "../shell/topBar";

/** What an application menu would hold; the windows have none. `consent` is null while no usage data is collected. */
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
