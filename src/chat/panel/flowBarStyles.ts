/** The deck flow's status strip, which shares the chat's column. */
export const FLOW_BAR_STYLES = `
.pv-flow, .pv-flow-body { display: flex; flex-direction: column; min-height: 0; }
.pv-flow { height: 100%; }
.pv-flow-body { flex: 1; }
.pv-flow-body > .pv-chat--column { flex: 1; height: auto; }
.pv-flowbar {
  display: flex;
  flex: none;
  flex-wrap: wrap;
  align-items: center;
  gap: 8px 12px;
  min-height: 48px;
  padding: 10px 16px;
  border-bottom: 1px solid var(--pv-border);
  background: var(--pv-surface-muted);
  font-size: var(--pv-text-sm);
}
.pv-flowbar-text { flex: 1 1 140px; min-width: 0; font-weight: var(--pv-weight-medium); overflow-wrap: anywhere; }
.pv-flowbar-actions { display: flex; flex: none; gap: 6px; }
.pv-flowbar-actions:empty { display: none; }
.pv-flowbar-track { height: 3px; margin-top: 6px; overflow: hidden; border-radius: var(--pv-radius-pill); background: var(--pv-control-track); }
.pv-flowbar-fill {
  width: 0;
  height: 100%;
  border-radius: inherit;
  background: var(--pv-accent);
  transition: width var(--pv-duration-considered) var(--pv-ease-standard);
}
.pv-flowbar-track.is-indeterminate > .pv-flowbar-fill { width: 38% !important; animation: pv-flowbar-slide 1.1s ease-in-out infinite; }
@keyframes pv-flowbar-slide { from { translate: -100%; } to { translate: 265%; } }
`;
