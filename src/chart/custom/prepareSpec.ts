import { isRecord } from "../../base/fieldsOf";
import type { Palette } from "../../kernel/model/palette";
import { NAMED_COLOR_TOKENS } from "../../models/custom/colorTokens";
import type { VegaRow } from "../../models/custom/customRows";
import { inkOn } from "../inks";

/** The colours that replace the tokens of a specification. */
interface TokenColors {
  colors: Palette;
  ground: string;
}

type Fields = Record<string, unknown>;

/** A copy that the compiler understands, in which categories keep the order of the datasheet. */
export function prepareSpec(spec: Readonly<Fields>, colors: TokenColors, rows: readonly VegaRow[]): Fields {
  return Object.fromEntries(
    Object.entries(spec).flatMap(([key, value]) => {
      // Without a scheme, scales take the colours of the house.
      if (key === "scheme" && value === "plovinta") return [];
      return [[key, prepare(value, colors, rows)]];
    }),
  );
}

function prepare(value: unknown, colors: TokenColors, rows: readonly VegaRow[]): unknown {
  if (Array.isArray(value)) return value.map((entry) => prepare(entry, colors, rows));
  if (typeof value === "string") return resolveColorToken(value, colors);
  if (!isRecord(value)) return value;
  const prepared = prepareSpec(value, colors, rows);
  const sort = value.sort == null && sheetOrder(value, rows);
  return sort ? { ...prepared, sort } : prepared;
}

/** "pv:2" is a colour of the palette, others have a colour of their own. */
function resolveColorToken(text: string, { colors, ground }: TokenColors): string {
  if (!text.startsWith("pv:")) return text;
  const slot = Number(text.slice(3));
  return Number.isInteger(slot) && slot >= 1
    ? colors[(slot - 1) % colors.length]
    : text === "pv:ink" || text === "pv:muted"
      ? inkOn(ground, NAMED_COLOR_TOKENS[text])
      : (NAMED_COLOR_TOKENS[text] ?? text);
}

/** The texts of a category field as they come; the compiler would sort them by the alphabet. */
function sheetOrder({ field, type, bin, timeUnit }: Fields, rows: readonly VegaRow[]): unknown[] | undefined {
  if (typeof field !== "string" || (type !== "nominal" && type !== "ordinal") || bin || timeUnit)
    return undefined;
  const values = [...new Set(rows.map((row) => row[field]))];
  return values.some((value) => typeof value === "string") ? values : undefined;
}
