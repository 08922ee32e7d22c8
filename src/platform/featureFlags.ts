// Features that the web service switches on. Whatever can't be read is off.

import { fieldsOf } from "../base/fieldsOf";
import { desktopBridge } from "./desktopBridge";
import flagDefaults from "./flagDefaults.json";
import { endpoints } from "./session/endpoints";

export const FEATURE_FLAG_NAMES = [
  "detachedLegend",
  "chartDirections",
  "templates",
  "dualSeriesType",
  "menuPieChart",
  "menuScatterPlot",
  "menuMekkoChart",
  "menuBubbleChart",
  "menuHarveyBall",
  "menuGantt",
  "menuAgenda",
  "referrals",
  "keyboardShortcuts",
  "connectSheets",
  "icons",
  "surveys",
  "arrange",
  "sheetsTools",
  "slidesTables",
  "slidesProductivity",
  "deckChecks",
  "components",
  "layouts",
  "agentAssist",
  "studio",
  "nativeSlides",
  "nativePowerPoint",
  "customCharts",
  "slideLibrary",
  "numberLinks",
  "barsStayClear",
  "clickAwayUndo",
  "guideBook",
  "qwenChat",
] as const;

export type FeatureFlagName = (typeof FEATURE_FLAG_NAMES)[number];
export type FeatureFlags = Readonly<Record<FeatureFlagName, boolean>>;

/** A flag's last known value, for callers that can't wait. */
export interface FlagGate {
  /** Reads the flag again. Never rejects. */
  refresh(): Promise<boolean>;
  get(): boolean;
}

const READ_TIMEOUT_MS = 5_000;

/** All off, unless a build turns some on in `flagDefaults.json`. */
const DEFAULT_FEATURE_FLAGS = flagsOf(fieldsOf(flagDefaults));

export const customChartsFlag = createFlagGate(
  () => readFeatureFlag("customCharts"),
  DEFAULT_FEATURE_FLAGS.customCharts,
);
export const slideLibraryFlag = createFlagGate(() => readFeatureFlag("slideLibrary"), false);

/** Rejects when neither the desktop process nor the service answers. */
export async function readFeatureFlag(name: FeatureFlagName): Promise<boolean> {
  const bridge = desktopBridge();
  if (bridge?.featureFlags) return fieldsOf(await bridge.featureFlags())[name] === true;
  const response = await fetch(endpoints.featureFlags, { signal: AbortSignal.timeout(READ_TIMEOUT_MS) });
  return response.ok && fieldsOf(fieldsOf(await response.json()).flags)[name] === true;
}

function createFlagGate(read: () => Promise<boolean>, isForced: boolean): FlagGate {
  let isOn = false;
  return {
    async refresh() {
      isOn = await read().catch(() => false);
      return isForced || isOn;
    },
    get: () => isForced || isOn,
  };
}

function flagsOf(given: Record<string, unknown>): FeatureFlags {
  const entries = FEATURE_FLAG_NAMES.map((name) => [name, given[name] === true]);
  return Object.freeze(Object.fromEntries(entries));
}
