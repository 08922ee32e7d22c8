/** A slide of 960 × 540 px fills its page at this scale: 13.333 × 96 px / 960 px. */
const PAGE_SCALE = 1.3333;

/** One slide on each page; nothing else of the window is printed. */
export const PRINT_STYLES = `
/* Laid out beside the screen: only then do its fonts load. */
.pvs-print { position: fixed; top: 0; left: -100000px; visibility: hidden; pointer-events: none; }
@media print {
  @page { size: 13.333in 7.5in; margin: 0; }
  html:has(> body > .pvs-print), body:has(> .pvs-print) {
    overflow: visible !important;
    width: auto !important;
    height: auto !important;
    margin: 0 !important;
    background: var(--pv-white) !important;
  }
  body:has(> .pvs-print) > :not(.pvs-print) { display: none !important; }
  .pvs-print { position: static; visibility: visible; }
  .pvs-print-page {
    position: relative;
    width: 13.333in;
    height: 7.5in;
    overflow: hidden;
    break-after: page;
    print-color-adjust: exact;
  }
  .pvs-print-page:last-child { break-after: auto; }
  .pvs-print-page > .pvr-slide { transform: scale(${PAGE_SCALE}); transform-origin: 0 0; }
}
`;
