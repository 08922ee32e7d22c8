// The items of the format bar are plain records of functions over a `BarContext`, and hold no state.
// `registry.ts` lists them for each kind of selection; `../bar/` draws and runs them.

import type { CaptionKind } from "../../chart/graphicId";
import type {
  Annotation,
  AxisName,
  ChartSpec,
  ChartType,
  FillPatternKind,
  Table,
} from "../../kernel/model/chartModel";
import type { BarIcon } from "../bar/icons";
import type { UpdateSpec } from "../commands/chartAccess";
import type { ChartCommands } from "../commands/chartCommands";
import type { FloatingBarHost, FocusedAction, FocusedActionId } from "../host";
import type { ShortcutTarget } from "../shortcuts/records";

/** "frame": nothing is selected. "mixed": parts of several kinds are. */
export type SelectionKind =
  | "frame"
  | "mixed"
  | "other"
  | "caption"
  | "axisTitle"
  | "catAxis"
  | "valAxis"
  | "legend"
  | "segment"
  | "line"
  | "slice"
  | "point"
  | "sliceName"
  | "totalLabel"
  | "segLabel"
  | "pointLabel"
  | "harvey"
  | "gantt"
  | "ganttScale"
  | "agendaItem"
  | Annotation["type"];

export interface BarTarget {
  readonly seriesId?: string;
  readonly categoryIndex?: number;
  readonly annoIndex?: number;
  readonly axis?: AxisName;
  readonly caption?: CaptionKind;
}

/**
 * All but `kind` and `targets` describe the first selected part, whose settings the items show. What is chosen is
 * written to all of `targets`.
 */
export interface BarSelection extends BarTarget {
  readonly kind: SelectionKind;
  /** One for each selected part. */
  readonly targets: readonly BarTarget[];
  /** A whole series, axis or legend: the part has no category. */
  readonly whole: boolean;
  readonly axis: AxisName;
  /** One entry of a legend. */
  readonly entry: boolean;
}

/** Made anew for every refresh, menu and click. */
export interface BarContext extends BarSelection {
  readonly chart: FloatingBarHost;
  readonly cmd: ChartCommands;
  readonly spec: ChartSpec;
  readonly table: Table;
  readonly type: ChartType;
  readonly count: number;
  readonly anno?: Annotation;
  /** The editor's action with this id; undefined where the selection doesn't offer it. */
  act(id: FocusedActionId): FocusedAction | undefined;
  write: UpdateSpec;
  del(): void;
  /** Opens the property panel. */
  more(): void;
  move?: FloatingBarHost["moveFocused"];
}

type Reading<T> = (context: BarContext) => T;

export interface FormatBarItem {
  /** Unique among the items on show; the button's `data-item`. */
  key: string;
  title: string;
  titleOf?: Reading<string | undefined>;
  /** A "split" runs `run` with its main half and opens `menu` with its chevron; a "swatch" is a menu with a chip. */
  kind: "action" | "toggle" | "menu" | "swatch" | "split";
  /** Items of different groups are divided by a separator. */
  group: number;
  icon?: BarIcon;
  iconOf?: Reading<BarIcon | undefined>;
  text?: Reading<string>;
  when?: Reading<boolean>;
  pressed?: Reading<boolean>;
  disabled?: Reading<boolean>;
  run?(context: BarContext, button: HTMLButtonElement): void;
  menu?: Reading<BarMenu>;
  /** The chip's colour. */
  swatch?: Reading<string>;
  /** Draws the chip as a ring, for the colour of a border. */
  ring?: boolean;
  /** A count; "0" is not shown. */
  badge?: Reading<string>;
  shortcut?: ShortcutTarget;
  /** Left out while several parts are selected. */
  single?: boolean;
  danger?: boolean;
}

export type BarMenu =
  | { entries: readonly BarMenuEntry[] }
  | { swatches: SwatchMenuSpec }
  | { content: HTMLElement; className?: string; onOpen?(): void; onClose?(): void };

export type BarMenuEntry = BarMenuOption | { sep: true } | { heading: string };

export interface BarMenuOption {
  label: string;
  icon?: BarIcon;
  /** Muted, at the right. */
  detail?: string;
  /** Key caps. */
  shortcut?: string;
  /** If one option has it, all options of the menu are indented for a tick. */
  checked?: boolean;
  disabled?: boolean;
  keepOpen?: boolean;
  /** Read again after an option has run that keeps the menu open. */
  live?(): { checked?: boolean; disabled?: boolean };
  run?(): void;
}

export interface SwatchMenuSpec {
  current: string;
  /** `record` is false while the user still tries colours in the picker. */
  onPick(color: string, record: boolean): void;
  /** Remembers a colour without applying it. */
  onRecord(color: string): void;
  /** Makes one undo step of all that is tried in the picker or the range panel. */
  beginStep: FloatingBarHost["beginStep"];
  /** The chart's own recent colours. */
  recents: readonly string[];
  /** The colours of the document around the chart. */
  deck: readonly string[];
  pattern?: { current?: FillPatternKind; onPick(pattern: FillPatternKind): void };
  onRange?(low: string, high: string): void;
  revert?: { label?: string; icon?: BarIcon; disabled?: boolean; run(): void };
}
