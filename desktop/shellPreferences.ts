import type { Preferences } from "./preferencesFile";
import type { LoginItem } from "./shell/systemEntries";

export interface ShellPreferences {
  readonly openAtLogin: boolean;
  readonly showInDock: boolean;
  set(key: "openAtLogin" | "showInDock", value: boolean): void;
}

/**
 * The choices that the menu bar and the agent setup offer. Without a login item the choice is only stored:
 * a developer's run would register itself.
 */
export function shellPreferences(
  preferences: Preferences,
  loginItem: LoginItem | null,
  isStudio: () => boolean,
): ShellPreferences {
  return {
    get openAtLogin() {
      return loginItem ? loginItem.isSet : preferences.readPrefs().openAtLoginDev === true;
    },
    get showInDock() {
      return preferences.readPrefs().showInDock ?? isStudio();
    },
    set(key, value) {
      if (key === "showInDock") preferences.writePrefs({ showInDock: value });
      else if (loginItem) loginItem.set(value);
      else preferences.writePrefs({ openAtLoginDev: value });
    },
  };
}
