/*
 * Builds the Settings page from groups of rows whose controls save each change at once, so there
 * is no save step. The controls take their values from the stored user state when the page is
 * built and don't follow later changes made elsewhere; Home builds the page anew on each visit.
 * Only the login switch works asynchronously, through the desktop bridge.
 */
import { CLAUDE_MODEL_CHOICES } from "../../chat/panel/agentChoice";
import { FONT_CHOICES } from "../../deck/model/factories";
import { type DesktopRelay, desktopBridge } from "../../platform/desktopBridge";
import {
  getAgentModel,
  getAgentProvider,
  getStudioSettings,
  setAgentModel,
  setAgentProvider,
  setStudioSettings,
} from "../../platform/userState";
import { createButton } from "../../ui/controls/button";
import { type SelectOption, selectControl, setSwitch, switchControl } from "../../ui/controls/fields";
import { element } from "../../ui/element";
import { rowGroup, settingRow, titledPanel } from "./pageParts";

interface WorkspaceActions {
  openProfile(): void;
  runSetup(): void;
}

const PROVIDERS: readonly SelectOption[] = [
  { id: "", label: "Automatic" },
  { id: "claude", label: "Claude Code" },
  { id: "codex", label: "Codex" },
];
/**
 * Only shown while no accent is stored. It isn't saved until the user picks a colour.
 */
const DEFAULT_ACCENT = "#2563eb";

/** Without `workspace`, the page has no Workspace group. */
export function createSettingsPage(workspace?: WorkspaceActions): HTMLElement {
  const groups = [agentGroup(), newDeckGroup(), ...(workspace ? [workspaceGroup(workspace)] : [])];
  return titledPanel("Settings", ...groups);
}

function agentGroup(): HTMLElement {
  const models = chips("Model", CLAUDE_MODEL_CHOICES, getAgentModel("claude"), (id) =>
    setAgentModel("claude", id),
  );
  const modelRow = settingRow("spark", "Model", models);
  // Reads the stored provider, so a choice has to be saved before this runs. The row is hidden for
  // Codex alone: with Automatic it stays, and the choice is saved as Claude's model.
  const showModelRow = () => {
    modelRow.hidden = getAgentProvider() === "codex";
  };
  const providers = chips("Agent", PROVIDERS, getAgentProvider(), (id) => {
    setAgentProvider(id);
    showModelRow();
  });
  showModelRow();
  // Without a desktop bridge that has a relay, the row is left out.
  const relay = desktopBridge()?.relay;
  const loginRows = relay ? [settingRow("power", "Open at login", openAtLoginSwitch(relay))] : [];
  return rowGroup("Agent", settingRow("agent", "Agent", providers), modelRow, ...loginRows);
}

function openAtLoginSwitch(relay: DesktopRelay): HTMLElement {
  // The switch starts as off and is corrected when the relay answers. If the user turns it on
  // before that, a late answer of "off" must not undo the click.
  let isClicked = false;
  const control = switchControl(false, "Open at login", (on) => {
    isClicked = true;
    relay.setOpenAtLogin(on).catch((error) => {
      console.error("[studio] open at login could not be set", error);
      // Puts the switch back when the relay refuses: after a failed change to on, it shows off
      // again.
      setSwitch(control, !on);
    });
  });
  relay.getOpenAtLogin().then(
    (on) => !isClicked && setSwitch(control, on),
    (error) => console.warn("[studio] open at login could not be read", error),
  );
  return control;
}

function newDeckGroup(): HTMLElement {
  const settings = getStudioSettings();
  const fonts = [
    { id: "", label: "Template default" },
    ...FONT_CHOICES.map((font) => ({ id: font, label: font })),
  ];
  const font = selectControl("Default font", settings.font ?? "", fonts);
  // Reads the settings again instead of spreading `settings`, which is as old as the page.
  // Otherwise a font chosen after an accent would bring the old accent back.
  font.addEventListener("change", () => setStudioSettings({ ...getStudioSettings(), font: font.value }));
  const accent = element("input", "pvs-hm-color");
  Object.assign(accent, {
    type: "color",
    ariaLabel: "Default accent",
    value: settings.accent ?? DEFAULT_ACCENT,
  });
  // `input` also fires while the user drags in the colour picker, so each step is saved.
  accent.addEventListener("input", () => setStudioSettings({ ...getStudioSettings(), accent: accent.value }));
  return rowGroup(
    "New deck defaults",
    settingRow("text", "Font", font),
    settingRow("palette", "Accent", accent),
  );
}

function workspaceGroup({ openProfile, runSetup }: WorkspaceActions): HTMLElement {
  return rowGroup(
    "Workspace",
    settingRow("building", "Company profile", createButton({ label: "Edit", onClick: () => openProfile() })),
    settingRow("spark", "Setup", createButton({ label: "Run setup again", onClick: () => runSetup() })),
  );
}

/**
 * A row of buttons of which at most one is on. A click saves the choice first and then marks it.
 * If `current` matches no option, none is marked.
 */
function chips(
  name: string,
  options: readonly SelectOption[],
  current: string,
  onChoose: (id: string) => void,
) {
  // Uses `choices`, which is declared below, so the first call has to come after it.
  const mark = (chosen: string) => {
    for (const { id, button } of choices) {
      button.classList.toggle("is-on", id === chosen);
      button.ariaPressed = String(id === chosen);
    }
  };
  const choices = options.map(({ id, label }) => {
    const button = element("button", "pvs-chip", label);
    button.type = "button";
    button.addEventListener("click", () => {
      onChoose(id);
      mark(id);
    });
    return { id, button };
  });
  mark(current);
  const row = element("div", "pvs-chips", ...choices.map(({ button }) => button));
  Object.assign(row, { role: "group", ariaLabel: name });
  return row;
}
