import { iconDataUrl } from "./";

/** The product's mark in its own colour, as the address of a picture. */
export const PRODUCT_MARK = iconDataUrl("plovintaMark", { attrs: 'fill="#1268c9"' });
