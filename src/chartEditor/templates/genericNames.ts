// Names that give nothing away, and so stay in a chart that is shared.

import { colName } from "../../sheetGrid/formulas/references";

/** Nothing, a year, a quarter, a fiscal year or a letter. */
const GENERIC_NAME_PATTERN = /^(|(19|20)\d\d|Q[1-4]([ '/-]?\d{2,4})?|FY[ ']?\d{2,4}|[A-Z])$/i;

export const isGenericName = (text: string) => GENERIC_NAME_PATTERN.test(text.trim());

export const neutral = (text: string, replacement: string) => (isGenericName(text) ? text : replacement);

export const genericCategoryName = (name: string, index: number) =>
  neutral(name, `Category ${colName(index)}`);
