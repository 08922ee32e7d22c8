// The places that a chart has had on its host's page. New room around the chart brings it back to them.

import type { Rect } from "../../base/rect";
import type { PlotRect } from "../../chart/layout/renderModel";

/** The distance between a frame and the drawing in it, in chart units. */
export type Margin = Record<"left" | "top" | "right" | "bottom", number>;

export interface Place {
  layoutRect: Rect;
  scale: number;
  frame: Rect;
  margin: Margin;
  /** The place that the chart would have with more room around it. */
  home: Home | undefined;
}

interface Home extends Place {
  /** In chart coordinates. */
  plot: PlotRect | undefined;
}

export class FramePlaces {
  /** Set while the chart is moved or made smaller for lack of room. */
  home: Home | undefined;
  /** The chart's place before the edits since it last fitted its room. */
  #start: Home | undefined;

  /** Returns the place that the chart had to leave, if any. From now on it is where it belongs. */
  takeHome(): Home | undefined {
    const { home } = this;
    this.home = undefined;
    return home;
  }

  /** The first edit since the chart last fitted its room decides where it started. */
  start(place: Home) {
    this.#start ??= place;
  }

  /** Returns where the chart started. The next edit starts anew. */
  takeStart(): Home | undefined {
    const start = this.#start;
    this.#start = undefined;
    return start;
  }

  /** The page was scrolled or zoomed: places on it are others now. */
  follow(moved: (rect: Rect) => Rect, factor: number) {
    this.home &&= {
      ...this.home,
      layoutRect: moved(this.home.layoutRect),
      scale: this.home.scale * factor,
      frame: moved(this.home.frame),
    };
  }

  forget() {
    this.home = undefined;
    this.#start = undefined;
  }
}
