// The page of the menu bar's popover. It draws the latest view state, and its buttons send actions back.
import type { PendingPairing, RelaySnapshot, RunSummary } from "../../src/agent/protocol";
import { element } from "../../src/ui/element";
import { type IconName, iconSvg } from "../../src/ui/icons";
import { activityPhrase, clientTitle, menuSummary, realProviders } from "./agentState";
import type { MenuAction, MenuViewState } from "./menuState";

/** The parts that a button of the page opens and closes. */
type Section = "settings" | "details";

const root = document.getElementById("root")!;
/**
 * Kept outside the drawing, since each one rebuilds the page and would otherwise close the
 * sections.
 */
const opened: Record<Section, boolean> = { settings: false, details: false };
let latest: MenuViewState | undefined;
/**
 * The last height sent. It starts at 0, so the first drawing is reported.
 */
let reportedHeight = 0;
let isPressed = false;

// During a press only the newest state is kept. The release draws it, and the ones in between are
// skipped.
plovintaMenu.onState((view) => {
  latest = view;
  if (!isPressed) draw();
});
// A button that is replaced between press and release gets no click, and a busy run sends new states all the time.
addEventListener("pointerdown", () => {
  isPressed = true;
});
// A cancelled press must end too, or `isPressed` would stay true and new states would no longer be
// drawn.
for (const type of ["pointerup", "pointercancel"])
  addEventListener(type, () =>
    setTimeout(() => {
      // Runs in a timeout so that the click, which follows pointerup, still reaches the button
      // that was pressed.
      isPressed = false;
      draw();
    }),
  );
plovintaMenu.onShown(() => {
  if (matchMedia("(prefers-reduced-motion: reduce)").matches) return;
  root.animate(
    { opacity: [0, 1], scale: [0.97, 1], translate: ["0 -4px", "0 0"] },
    { duration: 160, easing: "ease-out" },
  );
});
// Catches changes of height that come without a drawing, such as text that wraps anew.
new ResizeObserver(reportHeight).observe(root);

function draw() {
  if (!latest) return;
  const { snapshot, studio } = latest;
  // Read before the children are replaced, as the focus goes with the old button.
  const focused = root.querySelector<HTMLElement>("button:focus")?.dataset.key;
  root.replaceChildren(
    header(latest),
    ...(snapshot?.pairings.map(pairingCard) ?? []),
    ...(snapshot?.runs.map((run) => runCard(run, snapshot)) ?? []),
    ...(snapshot ? connections(snapshot, studio) : []),
    ...(opened.settings ? [settingsCard(latest)] : []),
    studio
      ? button("primary wide", "Open Plovinta", { type: "open" })
      : button("primary wide", "Plovinta AI setup", { type: "setup" }),
    button("link quit", "Quit Plovinta", { type: "quit" }),
  );
  // Without an earlier focus the key is undefined, which no button has, so nothing is focused. The
  // same goes for a button that is no longer drawn.
  [...root.querySelectorAll("button")].find(({ dataset }) => dataset.key === focused)?.focus();
  reportHeight();
}

/**
 * Both `draw` and the observer call this for one change, and the comparison keeps the second call
 * from sending the height again.
 */
function reportHeight() {
  const height = Math.ceil(root.offsetHeight);
  if (!latest || height === reportedHeight) return;
  reportedHeight = height;
  plovintaMenu.resize(height);
}

function header(view: MenuViewState): HTMLElement {
  const { tone, title, line } = menuSummary(view);
  // Parts that don't apply are false, undefined or an empty string, and `flatMap` drops them.
  const buttons = [
    line?.action && button("primary", line.action, { type: "setup" }),
    line?.alternative &&
      button("", `Use ${line.alternative.label}`, {
        type: "default-provider",
        provider: line.alternative.id,
      }),
    view.status === "paused" && button("primary", "Resume", { type: "pause" }),
  ].flatMap((shown) => shown || []);
  const gear = button("gear", "Settings", "settings");
  // The icon replaces the visible text. The name "Settings" stays in the `ariaLabel` that `button`
  // has set.
  gear.replaceChildren(icon("gear", 1.5));
  gear.ariaExpanded = String(opened.settings);
  const texts = element(
    "div",
    "grow",
    element("h1", "", title),
    ...(line ? [withTip(element("p", `line ${line.tone}`, line.text))] : []),
    ...(buttons.length > 0 ? [element("div", "row actions", ...buttons)] : []),
  );
  return element("header", "", element("i", `dot ${tone}`), texts, gear);
}

/**
 * Both buttons carry the same pairing id, so their labels keep their focus keys apart, as in "Deny
 * p1" and "Allow p1".
 */
function pairingCard({ pairingId, clientName, code }: PendingPairing): HTMLElement {
  return element(
    "section",
    "card attention",
    element("b", "", `${clientName} wants to connect`),
    element(
      "div",
      "row",
      element("code", "grow", `Code ${code}`),
      button("", "Deny", { type: "decide", pairingId, approve: false }),
      button("primary", "Allow", { type: "decide", pairingId, approve: true }),
    ),
  );
}

function runCard({ id, activity, clientLabel }: RunSummary, { clients }: RelaySnapshot): HTMLElement {
  // A run names its client by label alone, so the first client with that label is taken. If there
  // is none, the label is shown as it came.
  const client = clients.find(({ label }) => label === clientLabel);
  const place = element("p", "line", `in ${client ? clientTitle(client) : clientLabel}`);
  const texts = element("div", "grow", withTip(element("b", "cut", activityPhrase(activity))), place);
  const stop = button("", "Stop", { type: "stop-run", runId: id });
  return element("section", "card", element("div", "row", texts, stop), element("div", "progress"));
}

function connections({ clients, profileName }: RelaySnapshot, hasStudio: boolean): HTMLElement[] {
  const chips = clients.map((client) =>
    withTip(
      element(
        "span",
        "chip",
        element("i", `dot ${client.surface}`),
        element("span", "cut", clientTitle(client)),
      ),
    ),
  );
  const list = element("div", "chips", ...(chips.length > 0 ? chips : [element("p", "line", "Nothing yet")]));
  // The profile's name is appended after the button is made, so the focus key and the accessible
  // name remain "Style" whatever the profile is called.
  const style = button("style row", "Style", { type: "profile" });
  style.append(element("span", "grow cut", profileName || "Not set"), icon("chevronRight", 2));
  return [element("section", "", element("h2", "", "Connected to"), list), ...(hasStudio ? [style] : [])];
}

function settingsCard(view: MenuViewState): HTMLElement {
  const { snapshot, port, version } = view;
  const installed = snapshot ? realProviders(snapshot).filter((provider) => provider.installed) : [];
  // Falls back to the first installed assistant if the default is missing or not installed. With a
  // default of claude and only codex and team installed, codex is shown as chosen.
  const chosen = installed.find(({ id }) => id === snapshot?.defaultProvider) ?? installed[0];
  const choices = installed.map((provider) => {
    const choice = button("", provider.label, { type: "default-provider", provider: provider.id });
    choice.ariaPressed = String(provider === chosen);
    return choice;
  });
  const segments = Object.assign(element("div", "segments", ...choices), {
    role: "group",
    ariaLabel: "Default assistant",
  });
  const detail = (label: string, value: string) =>
    element("div", "row line", element("span", "grow", label), element("code", "value", value));
  // Rows that don't apply are false and are dropped at the end. The choice of an assistant needs
  // at least two that are installed.
  const rows = [
    switchRow("Open at login", view.openAtLogin, (value) => ({ type: "pref", key: "openAtLogin", value })),
    view.mac &&
      switchRow("Show in Dock", view.showInDock, (value) => ({ type: "pref", key: "showInDock", value })),
    installed.length > 1 && element("div", "row wraps", element("span", "", "Default assistant"), segments),
    installed.some(({ id }) => id === "claude") &&
      switchRow("Keep Claude ready", snapshot?.keepWarm === true, (value) => ({ type: "keep-warm", value })),
    switchRow("Pause Plovinta AI", view.status === "paused", () => ({ type: "pause" })),
    element("hr"),
    button("link", opened.details ? "Hide details" : "Details", "details"),
    opened.details && detail("Address", port ? `127.0.0.1:${port}` : "none"),
    opened.details && detail("Version", version || "dev"),
  ];
  return element("section", "card", ...rows.flatMap((row) => row || []));
}

/**
 * `actionFor` gets the value that a click asks for, the opposite of the shown one. The switch
 * doesn't flip by itself: it changes when a new state is drawn. Pausing ignores the value, as the
 * same action also resumes.
 */
function switchRow(label: string, isOn: boolean, actionFor: (value: boolean) => MenuAction): HTMLElement {
  const control = button("switch", label, actionFor(!isOn));
  // Empties the button, because its text stands beside it. The label element around both makes a
  // click on the text press the switch.
  Object.assign(control, { role: "switch", ariaChecked: String(isOn), textContent: "" });
  return element("label", "row", element("span", "grow", label), control);
}

/**
 * A string names a section, which is toggled within the page. An object is an action and goes
 * through the bridge.
 */
function button(className: string, label: string, action: MenuAction | Section): HTMLButtonElement {
  const control = element("button", className, label);
  control.ariaLabel = label;
  control.dataset.key = focusKey(label, action);
  control.addEventListener("click", () =>
    typeof action === "string" ? toggle(action) : plovintaMenu.action(action),
  );
  return control;
}

/** Finds a button again after a drawing. The focus must not pass to the same button of another run or request. */
function focusKey(label: string, action: MenuAction | Section): string {
  // Sections use their own name, since the label of "details" changes to "Hide details" when it is
  // opened and the focus would be lost.
  if (typeof action === "string") return action;
  if (action.type === "stop-run") return `${label} ${action.runId}`;
  return action.type === "decide" ? `${label} ${action.pairingId}` : label;
}

/**
 * Draws at once from the latest state, as no reply will come for a change that stays in the page.
 */
function toggle(section: Section) {
  opened[section] = !opened[section];
  draw();
}

function icon(name: IconName, stroke: number): HTMLElement {
  return Object.assign(element("span", "icon"), { innerHTML: iconSvg(name, { stroke, size: 16 }) });
}

/**
 * Copies the text once, so the element must already have its children.
 */
function withTip(text: HTMLElement): HTMLElement {
  text.title = text.textContent ?? "";
  return text;
}
