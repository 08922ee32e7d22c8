import type { Preferences } from "./preferencesFile";
import type { LoginItem } from "./shell/systemEntries";

export interface ShellPreferences {
  readonly openAtLogin: boolean;
  readonly showInDock: boolean;
  setOpenAtLogin(on: boolean): void;
  set(key: "openAtLogin" | "showInDock", value: boolean): void;
}

/**
 * The choices that the menu bar and the agent setup offer. Without a login item the choice is only stored:
 * a run from the sources would register the development runtime.
 */
export function shellPreferences(
  preferences: Preferences,
  loginItem: LoginItem | null,
  isStudio: () => boolean,
): ShellPreferences {
  function setOpenAtLogin(on: boolean) {
    loginItem?.set(on);
    preferences.writePrefs({ ...(loginItem ? {} : { openAtLoginDev: on }), loginConfigured: true });
  }
  return {
    get openAtLogin() {
      return loginItem ? loginItem.isSet : preferences.readPrefs().openAtLoginDev === true;
    },
    get showInDock() {
      return preferences.readPrefs().showInDock ?? isStudio();
    },
    setOpenAtLogin,
    set(key, value) {
      if (key === "openAtLogin") setOpenAtLogin(value);
      else preferences.writePrefs({ showInDock: value });
    },
  };
}
