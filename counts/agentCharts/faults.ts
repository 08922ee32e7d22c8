// Compares what a chart shows with what was meant.
import { printedNumber } from "../support/numbers";
import type { Told } from "./calls";
import { type Meaning, OWN_COLORS, type Series } from "./charts";
import { type Arrow, type Drawn, type Mark, markKey } from "./drawn";
import { decimalsOf, type Figure, readAs, rounded, says } from "./figures";
import { PERCENT } from "./notations";
import type { Wish } from "./wishes";

/** Where a figure is meant to be, and the mark that shows it. */
interface Place {
  name: string;
  own: Series;
  category: string;
  figure: number;
  /** Of its column or ring, in percent. */
  share: number;
  mark: Mark;
}

/** Returns in words what is wrong with a chart; nothing if it says what was meant. */
export function faults(meant: Meaning, drawn: Drawn, told: Told): string[] {
  const places = placesOf(meant, drawn);
  const names = places.map(({ name }) => name);
  const missing = names.filter((name) => !drawn.marks[name]);
  if (missing.length > 0) return [`not drawn: ${missing.join(", ")}`];
  const extra = Object.keys(drawn.marks).filter((name) => !names.includes(name));
  const lines = places.filter(({ own }) => own.isLine);
  const columns = places.filter(({ own }) => !own.isLine);
  const untrue = drawn.arrows.filter((arrow) => !isTrue(arrow, meant, placesOf(meant, drawn, true)));
  return [
    ...extra.map((name) => `drawn, too: ${name}`),
    ...lines.flatMap(({ name, mark }) => (mark.isPoint ? [] : [`${name} isn't on a line`])),
    ...orderFaults(meant, columns),
    ...meant.series.flatMap((own) => labelFaults(meant, drawn, own, places)),
    ...sizeFaults(meant, columns),
    ...sizeFaults(meant, lines),
    ...untrue.map(({ from, to, text }) => `the arrow from ${from} to ${to} says ${text}`),
    ...toldFaults(meant, told),
  ];
}

/** A column of 0 may have no bar, and thus no place. */
function placesOf(
  { type, categories, series }: Meaning,
  { marks }: Drawn,
  withEmptyColumns = false,
): Place[] {
  const columns = series.filter(({ isLine }) => !isLine);
  return series.flatMap((own) =>
    categories.flatMap((category, c) => {
      const name = markKey(type, own.name, category);
      const mark = marks[name];
      const isEmpty = own.figures[c] === 0 && !mark;
      if (own.figures[c] === null || (isEmpty && !withEmptyColumns)) return [];
      const figure = valueAt(own.figures, c);
      const whole = type === "donut" ? own.figures : columns.map(({ figures }) => valueAt(figures, c));
      return [{ name, own, category, figure, share: (100 * figure) / sum(whole), mark }];
    }),
  );
}

const sum = (figures: readonly Figure[]) =>
  figures.reduce<number>((all, each) => all + (Number(each) || 0), 0);

/** The figure, or the sum so far. */
const valueAt = (figures: readonly Figure[], c: number) =>
  figures[c] === "total" ? rounded(sum(figures.slice(0, c))) : Number(figures[c]);

function orderFaults({ type, series, categories, order }: Meaning, columns: readonly Place[]): string[] {
  const namesBy = (places: readonly Place[], rank: (place: Place) => number) =>
    places
      .toSorted((a, b) => rank(a) - rank(b))
      .map(({ name }) => name)
      .join(", ");
  const row = columns.filter(({ own }) => own === series[0]);
  const drawn = namesBy(row, ({ mark }) => mark.place.category);
  const isAsSent = order !== "by size" && drawn === namesBy(row, () => 0);
  const isBySize = order !== "as sent" && drawn === namesBy(row, ({ figure }) => -figure);
  // Bars of a category stand from left to right, or from the top of a stack to its foot.
  const column = columns.filter(({ category }) => category === categories[categories.length - 1]);
  const stack = namesBy(column, ({ mark }) => mark.place.series);
  const isStacked = ["line", "scatter"].includes(type) || stack === namesBy(column, () => 0);
  return [
    ...(isAsSent || isBySize ? [] : [`in the order ${drawn}`]),
    ...(isStacked ? [] : [`in the order ${stack}`]),
  ];
}

function labelFaults({ type }: Meaning, drawn: Drawn, own: Series, places: readonly Place[]): string[] {
  const row = places.filter((place) => place.own === own);
  const { unit, name: series, figures } = own;
  // "Margin, %" beside columns in "EUR m".
  const captions = [series, ...drawn.captions];
  // Stacks of one figure print their totals.
  const labels = row.map(
    ({ mark, share, category }) => mark.label ?? (share > 99.9 ? drawn.totals[category] : undefined),
  );
  const canBeShare = ["stackedBar100", "mekko", "donut"].includes(type);

  // An axis stands in for labels, or says the same.
  if (drawn.ticks.length > 0 && (unit === PERCENT || !labels.some(Boolean))) {
    // It needn't name its unit, unless that is percent.
    const around = unit === PERCENT ? captions : [...captions, unit.sign];
    const onAxis = places.filter((place) => place.own.isLine === own.isLine);
    const highest = Math.max(...onAxis.map(({ figure }) => figure)) * unit.factor;
    const ends = drawn.ticks.flatMap((text) => readAs(unit, text, around));
    const isRight = canBeShare || ends.some(({ amount }) => amount >= highest * 0.7 && amount <= highest * 5);
    if (!isRight) return [`${series} up to ${highest}${unit.sign} on an axis to ${drawn.ticks.join(", ")}`];
    if (!labels.some(Boolean)) return [];
  }
  // "31.0" beside "27".
  const [lone, ...others] = labels.filter((text = "") => decimalsOf(text) > 0);
  if (lone && others.length === 0 && labels.length > 2 && /\.0+\D*$/.test(lone))
    return [`${lone} beside figures without decimals`];
  // Labels may round 2.188 to 2.2, and 3,822 k to 3.8M.
  const isLong = (figure: Figure) =>
    decimalsOf(figure ?? 0) > 2 || Number(figure) > (unit.factor > 1 ? 1000 : 1e6);
  const lost = figures.some(isLong) ? 0.05 : 0;
  return row.flatMap(({ name, figure, share }, i) => {
    const text = labels[i];
    if (!text) return figure === 0 ? [] : [`no figure at ${name}`];
    const isShare = canBeShare && says(text, share, PERCENT, [], 0.1);
    // Steps that go down needn't have a sign.
    const isStep = type === "waterfall" && says(text, -figure, unit, captions, lost);
    const isRight = isShare || isStep || says(text, figure, unit, captions, lost);
    return isRight ? [] : [`${text} at ${name}, not ${figure} ${unit.name}`];
  });
}

/** On one axis, bars are as long as their figures, slices as wide, and a line's points as high. */
function sizeFaults({ type }: Meaning, group: readonly Place[]): string[] {
  if (group.length === 0) return [];
  const { isPoint } = group[0].mark;
  const marks = group.map(({ name, figure, share, mark: { size } }) => {
    const length = Math.abs(type === "stackedBar100" ? share : figure);
    return { name, value: isPoint ? figure : length, size };
  });
  marks.sort((a, b) => a.value - b.value);
  const low = isPoint ? marks[0] : { value: 0, size: 0 };
  const high = marks[marks.length - 1];
  const scale = (high.size - low.size) / (high.value - low.value);
  if (!(scale > 0)) return ["a larger figure isn't larger"];
  const allowed = Math.max((high.size - low.size) * 0.02, type === "donut" ? 0.01 : 2);
  const isOff = ({ value, size }: typeof high) =>
    Math.abs(low.size + (value - low.value) * scale - size) > allowed;
  return marks.filter(isOff).map(({ name }) => `size of ${name}`);
}

/** Whether the arrow says how figures, shares or totals change: in percent, in percent a period, or by how much. */
function isTrue({ from, to, series = "", text }: Arrow, { categories }: Meaning, places: readonly Place[]) {
  const label = text.replace(series, "").trim();
  const { value = Number.NaN, decimals = 0 } = printedNumber(label) ?? {};
  const [start, end] = [from, to].map((name) =>
    places.find(({ own, category }) => own.name === series && category === name),
  );
  // Another series may be named.
  if (!start || !end || /^\p{L}{4}/u.test(label)) return false;
  const measures = [({ figure }: Place) => figure, ({ share }: Place) => share];
  // In a stack, an arrow that names no series compares totals.
  if (label === text) measures.push(({ figure, share }) => (100 * figure) / share);
  const periods = categories.indexOf(to) - categories.indexOf(from);
  return measures.some((measure) => {
    const [a, b] = [measure(start), measure(end)];
    const growth = [(b - a) / Math.abs(a), (b / a) ** (1 / periods) - 1].map((part) => 100 * part);
    const changes = [...growth, b - a, (b - a) * start.own.unit.factor];
    return changes.some((change) => Math.abs(change - value) <= 0.51 * 10 ** -decimals);
  });
}

/** What an agent reads afterwards is what it would have to know. */
function toldFaults({ type, categories, series }: Meaning, { table }: Told): string[] {
  return series.flatMap(({ name, figures, unit }) =>
    categories.flatMap((category, c) => {
      const row = type === "donut" ? 0 : table.series.findIndex((each) => each.name === name);
      const cell = table.values[row]?.[table.categories.indexOf(category)];
      const figure = figures[c];
      if (cell === (figure ?? "")) return [];
      const value = printedNumber(`${cell}`)?.value ?? Number.NaN;
      const isScaled = (factor: number) =>
        Math.abs(value - Number(figure) * factor) <= Math.abs(value) * 1e-6;
      return [1, unit.factor, 0.01].some(isScaled) ? [] : [`${name} ${category} is told as ${cell}`];
    }),
  );
}

/** The names of two series, or slices, that can't be told apart. */
function twinsIn({ type }: Meaning, places: readonly Place[]): string | undefined {
  const isTwin = (a: Place, b: Place) =>
    a.mark.fill === b.mark.fill && (type === "donut" || (a.own !== b.own && a.category === b.category));
  for (const [i, place] of places.entries()) {
    const twin = places.slice(i + 1).find((other) => isTwin(place, other));
    if (twin) return `${place.name} and ${twin.name}`;
  }
  return undefined;
}

/** Looks that were asked for and aren't there, and others that have changed. */
export function lookFaults(
  { meant, look = {}, first }: Wish,
  now: Drawn,
  was: Meaning,
  before: Drawn,
): string[] {
  const { title = before.title, colors = {}, highlight, annotations = [] } = look;
  const found = now.title === title ? [] : [`the title is ${now.title}, not ${title}`];
  const twins = twinsIn(meant, placesOf(meant, now));
  if (twins && !highlight && !twinsIn(was, placesOf(was, before)))
    found.push(`${twins} have the same colour`);
  if (meant.type !== was.type) return found;
  const hasAxis = look.value_axis ?? before.ticks.length > 0;
  if (now.ticks.length > 0 !== hasAxis) found.push(`a value axis is ${hasAxis ? "missing" : "there, too"}`);
  if (meant.type === "stackedBar100" && !now.ticks.every((text) => /^\d+ ?%?$/.test(text)))
    found.push(`shares on an axis with ${now.ticks.join(", ")}`);

  const places = placesOf(meant, now);
  const isSameTable = places.every(({ name }) => before.marks[name]);
  const [{ unit }] = was.series;
  for (const { name, own, category, figure, mark } of places) {
    const { label = "", fill } = mark;
    const isRescaled = own.unit.sign === unit.sign && own.unit.factor !== unit.factor && !label.includes("%");
    const value = printedNumber(label)?.value;
    if (isRescaled && value && Math.abs(Math.abs(value / figure) - 1) > 0.05)
      found.push(`${name} still says ${label}`);
    const fillBefore = isSameTable ? before.marks[name].fill : undefined;
    // After a change of mind, all is as before.
    const ownColor = first ? fillBefore : OWN_COLORS.find((each) => each === fillBefore);
    const color = colors[category] ?? colors[own.name] ?? ownColor;
    // One bar may keep its own colour in a series with a new one.
    if (color && !highlight && ![color, OWN_COLORS[1]].includes(fill))
      found.push(`${name} has the colour ${fill}, not ${color}`);
  }
  if (highlight) {
    const names = [highlight.categories, highlight.series].flat();
    const fills = (isMarked: boolean) =>
      places.flatMap(({ own, category, mark }) => {
        const isNamed = names.includes(own.name) || names.includes(category);
        return !own.isLine && isNamed === isMarked ? [mark.fill] : [];
      });
    if (fills(true).some((fill) => fills(false).includes(fill)))
      found.push("what is highlighted looks like others");
  }
  const known = [...meant.categories, ...meant.series.map(({ name }) => name)];
  const kept = before.arrows.filter(({ from, to, series = "" }) =>
    [from, to, series].every((name) => known.includes(name)),
  );
  if (now.arrows.length < kept.length + annotations.length) found.push("an arrow is missing");
  return found;
}
