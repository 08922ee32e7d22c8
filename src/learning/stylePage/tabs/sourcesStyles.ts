/*
 * Holds the CSS for the analysis part of the sources tab: its head, the run log and the links to
 * the results. It is injected by script when that tab is mounted.
 */
import { injectStyle } from "../../../ui/style/injectStyle";

/**
 * Reads a constant that is declared further down, so it must not be called while this module is
 * still loading.
 */
export function injectPipelineStyles(): void {
  injectStyle("pvs-style-pipeline-styles", PIPELINE_STYLES);
}

/**
 * The log's fixed height with `overflow-y` makes it a box that scrolls, which `createRunLog` needs
 * to follow new lines. The class `is-error` comes from there too, and its selector outranks the
 * one for `b`, so the leading word of an error turns red as well.
 */
const PIPELINE_STYLES = `
.pvs-sp { max-width: 860px; }
.pvs-sp-head { display: flex; flex-wrap: wrap; align-items: center; gap: 8px; }
.pvs-sp-head > h3 { margin-right: auto; }
.pvs-sp-log {
  height: 150px;
  padding: 10px 14px;
  overflow-y: auto;
  border-radius: var(--pv-radius-10);
  background: var(--pv-slate-900);
  color: var(--pv-slate-200);
  font: var(--pv-text-sm) / 1.7 var(--pv-font-mono);
  letter-spacing: 0;
  overflow-wrap: anywhere;
}
.pvs-sp-log::-webkit-scrollbar-track { margin: 6px 0; }
.pvs-sp-log > div { animation: pvs-fade 0.2s; }
.pvs-sp-log b { color: var(--pv-blue-300); font-weight: 600; }
.pvs-sp-log .is-error, .pvs-sp-log .is-error b { color: var(--pv-red-300); }
.pvs-sp-links { display: grid; grid-template-columns: repeat(auto-fit, minmax(170px, 1fr)); gap: 10px; }
.pvs-sp-links > button {
  display: flex;
  align-items: center;
  justify-content: space-between;
  height: 44px;
  padding: 0 12px 0 14px;
  border: 1px solid var(--border);
  border-radius: var(--pv-radius-10);
  background: var(--surface);
  color: var(--heading);
  font-size: var(--pv-text-base);
  font-weight: var(--pv-weight-medium);
  transition: border-color 0.15s var(--ease), background-color 0.15s var(--ease), color 0.15s var(--ease);
}
.pvs-sp-links > button:hover { border-color: var(--pv-blue-300); background: var(--tint); color: var(--primary-hover); }
@media (prefers-reduced-motion: reduce) {
  .pvs-sp-log > div { animation: none; }
  .pvs-sp-links > button { transition: none; }
}
`;
