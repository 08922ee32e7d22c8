// For looking at a running page from its console: what the widgets last did, and counts of what is open.
// `__qdEventState` always holds it; lines are printed only while `__qdEventDebug` is true.

const COUNTERS = {
  activeChartSessions: 0,
  activeInputGuardSessions: 0,
  attachedKeyboardDocuments: 0,
  activePopupOverlays: 0,
  activeWheelOutsideListeners: 0,
  activeControlOutsideListeners: 0,
  activeDragCaptures: 0,
  totalPointerListeners: 0,
  totalKeyboardListeners: 0,
  activeControlMounts: 0,
  controlMountCount: 0,
  controlDisposeCount: 0,
  dragStartCount: 0,
  dragCancelCount: 0,
  dragEndCount: 0,
  noDragPointerSkips: 0,
};

export type DebugCounter = keyof typeof COUNTERS;

export interface DebugState extends Record<DebugCounter, number> {
  lastUpdateAt: string;
  lastScope?: string;
  lastMessage?: string;
  lastPopupOverlayClass?: string;
}

declare global {
  interface Window {
    /** A tool may have replaced it with something partial. */
    __qdEventState?: Partial<DebugState>;
    __qdEventDebug?: unknown;
  }
}

export function debugLog(scope: string, message: string, data?: unknown) {
  const state = debugState();
  if (scope) state.lastScope = scope;
  if (message) state.lastMessage = message;
  if (typeof window === "undefined" || window.__qdEventDebug !== true) return;
  const line = `[Plovinta:${scope}] ${message}`;
  if (data === undefined) console.debug(line);
  else console.debug(line, data);
}

export function setDebugCounter<Key extends keyof DebugState>(key: Key, value: DebugState[Key]) {
  debugState()[key] = value;
}

/** The new value, never below 0: a widget that closes twice must not hide another one that leaks. */
export function bumpDebugCounter(key: DebugCounter, delta = 1) {
  if (typeof window === "undefined") return 0;
  const state = debugState();
  const before = Number.isFinite(state[key]) ? state[key] : 0;
  state[key] = Math.max(0, before + delta);
  return state[key];
}

/** The element and up to two ancestors, such as "button.pv-ui-btn <- div#root". */
export function describeElement(element: Element | null | undefined) {
  const parts: string[] = [];
  for (let current = element; current && parts.length < 3; current = current.parentElement) {
    const id = current.id && `#${current.id}`;
    const classes = [...current.classList].slice(0, 2).map((name) => `.${name}`);
    parts.push(current.localName + id + classes.join(""));
  }
  return parts.join(" <- ") || "<none>";
}

/** The window's record with all its fields and the present time. Outside a page, a temporary record. */
function debugState(): DebugState {
  const now = new Date().toISOString();
  if (typeof window === "undefined") return { ...COUNTERS, lastUpdateAt: now };
  const state = Object.assign(window.__qdEventState ?? {}, { lastUpdateAt: now });
  window.__qdEventState = state;
  return Object.assign(state, { ...COUNTERS, ...state });
}
