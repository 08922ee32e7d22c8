import { injectStyle } from "../../ui/style/injectStyle";
import { Z_INDEX } from "../../ui/style/zIndex";

export function injectLinkCardStyles() {
  injectStyle("pv-connect-sheets-styles", LINK_CARD_STYLES);
}

const LINK_CARD_STYLES = `
.pv-cs-overlay {
  position: fixed;
  inset: 0;
  z-index: ${Z_INDEX.floating};
  display: grid;
  place-items: center;
  background: color-mix(in srgb, var(--pv-overlay) 40%, transparent);
  backdrop-filter: blur(7px);
}
.pv-cs-card {
  box-sizing: border-box;
  display: grid;
  width: 360px;
  padding: 24px;
  border: 1px solid var(--pv-border);
  border-radius: var(--pv-radius-panel);
  outline: none;
  background: var(--pv-surface-raised);
  box-shadow: var(--pv-shadow-floating);
  color: var(--pv-foreground);
  font: var(--pv-text-base) / 1.5 var(--pv-font-sans);
  letter-spacing: var(--pv-tracking-body);
}
.pv-cs-card h2 { margin: 0 0 6px; font-size: var(--pv-text-lg); font-weight: 600; line-height: 1.3; }
.pv-cs-card p { margin: 0 0 20px; color: var(--pv-text-secondary); }
.pv-cs-card b { color: var(--pv-foreground); font-weight: 600; }
.pv-cs-brand { display: flex; align-items: center; gap: 7px; margin-bottom: 14px; font-weight: 600; }
.pv-cs-brand::before { content: ""; width: 8px; height: 8px; border-radius: 50%; background: var(--pv-accent); }
.pv-cs-actions { display: grid; grid-template-columns: 1fr 1fr; gap: 8px; }
.pv-cs-soft, .pv-cs-go {
  height: 38px;
  border-radius: var(--pv-radius-pill);
  font: inherit;
  font-weight: var(--pv-weight-medium);
  cursor: pointer;
}
.pv-cs-soft { border: 1px solid var(--pv-border-strong); background: var(--pv-surface); color: inherit; }
.pv-cs-soft:hover { background: var(--pv-surface-muted); }
.pv-cs-go { border: 0; background: var(--pv-primary); color: var(--pv-primary-foreground); }
.pv-cs-go:hover { background: var(--pv-primary-hover); }
`;
