import type { Rect, Size } from "../../base/rect";
import type { ChartSpec, Table } from "../../kernel/model/chartModel";
import type { HostView } from "./editorCore";
import type { FrameChangeReason } from "./frame/resizeableBox";
import type { ChartEditSession } from "./session";

/** The part of the mount options that the core reads. Rectangles are in mount coordinates. */
export interface CoreOptions {
  mount: HTMLElement | ShadowRoot;
  /** In sheet order. */
  table: Table;
  spec: ChartSpec;
  /** The first layout rectangle; without one, `width` by `height` at the mount's origin. */
  rect?: Rect;
  width?: number;
  height?: number;
  /** The size of `rect` in chart units. With it a resize lays the chart out anew; without it, scales it. */
  designReferenceSize?: Size;
  /** `rect` is the chart's frame as it was saved: the chart is fitted into it, as on a slide. */
  preserveInitialRect?: boolean;
  /** The saved frame, where `rect` is not. */
  committedFrameScreen?: Rect;
  /** Absent: the host's units are the mount's. */
  hostView?: HostView;
  rotatable?: boolean;
  rotation?: number;
  zIndex?: number;
  dragBounds?: () => Rect | undefined;
  /** The area that an edit may make a chart with this frame fill. */
  growthRoom?: (frame: Rect) => Rect | undefined;
  /** Adjusts the frame during a move; `legends` are the places of the detached legends. */
  moveSnap?: (rect: Rect, legends: readonly Rect[]) => Rect;
  metaText?: (rect: Rect) => string;
  /** The editor's accent colours when absent. */
  palette?: () => readonly string[];
  /** The colour under the chart; white when absent. */
  ground?: string;
  /** The history of an earlier editor of this chart, to continue it. */
  session?: ChartEditSession;
  /** Called for each new undo entry. */
  onEdit?: () => void;
  onRectChange?: (rect: Rect, reason: FrameChangeReason) => void;
  /** "toggle": other legends are detached now. "programmatic": only their sizes have changed. */
  onDetachedLegendsChange?: (reason: "toggle" | "programmatic") => void;
}
