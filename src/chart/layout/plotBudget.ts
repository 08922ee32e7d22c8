// What stands around the plot takes its room in this order: captions, legends and axis titles, the names of the
// categories, and arrows beyond the bars. Each may take what those before it have left, but for the plot's own share.

/** The plot keeps this share of the chart's width and height. If it gets less, all texts are made smaller. */
export const LEAST_PLOT_SHARE = 0.25;

/** The most that the next part may take of a chart's length, of which `takenPx` are taken. */
export const roomBesidePlot = (chartPx: number, takenPx: number) =>
  Math.max(0, (1 - LEAST_PLOT_SHARE) * chartPx - takenPx);
