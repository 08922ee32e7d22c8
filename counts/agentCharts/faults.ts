// Compares what a chart shows with what was meant.

import type { Told } from "./calls";
import { type Meaning, NEWCOMERS, OWN_COLORS, SERIES, type Series } from "./charts";
import { type Arrow, type Drawn, type Mark, markKey } from "./drawn";
import { COUNT, decimalsOf, type Figure, numberIn, PERCENT, readFigure, rounded, shows } from "./figures";
import type { Wish } from "./wishes";

export interface Shown {
  drawn: Drawn;
  told: Told;
}

/** Where a figure is meant to be, and the mark that shows it. */
interface Place {
  name: string;
  own: Series;
  category: string;
  figure: number;
  mark: Mark;
}

/** Types whose labels may print shares. */
const SHARES = ["stackedBar100", "mekko", "donut"];

/** Returns in words what is wrong with a chart; nothing if it says what was meant. */
export function faults(meant: Meaning, { drawn, told }: Shown): string[] {
  const places = placesOf(meant, drawn);
  const names = places.map(({ name }) => name);
  const missing = places.filter(({ mark }) => !mark).map(({ name }) => name);
  if (missing.length > 0) return [`not drawn: ${missing.join(", ")}`];
  const extra = Object.keys(drawn.marks).filter((name) => !names.includes(name));
  const rows = meant.series.map((own) => places.filter((place) => place.own === own));
  const lines = rows.filter(([place]) => place?.own.isLine);
  const untrue = drawn.arrows.filter((arrow) => !isTrue(arrow, meant));
  return [
    ...extra.map((name) => `drawn, too: ${name}`),
    ...orderFaults(meant, rows[0]),
    ...rows.flatMap((row) => (row.length > 0 ? labelFaults(meant, drawn, row) : [])),
    ...[places.filter(({ own }) => !own.isLine), ...lines].flatMap((group) => sizeFaults(meant, group)),
    ...nameFaults(meant, drawn),
    ...untrue.map(({ from, to, text }) => `the arrow from ${from} to ${to} says ${text}`),
    ...toldFaults(meant, told, drawn),
  ];
}

function placesOf({ type, categories, series }: Meaning, drawn: Drawn): Place[] {
  return series.flatMap((own) =>
    categories.flatMap((category, c) => {
      const name = markKey(type === "donut" ? "" : own.name, category);
      const mark = drawn.marks[name];
      // A column of 0 may have no bar.
      const isSeen = own.figures[c] !== null && (mark || own.figures[c] !== 0);
      return isSeen ? [{ name, own, category, figure: valueAt(own.figures, c), mark }] : [];
    }),
  );
}

const sum = (figures: readonly Figure[]) =>
  figures.reduce<number>((all, each) => all + (Number(each) || 0), 0);

/** The figure, or the sum so far. */
function valueAt(figures: readonly Figure[], c: number): number {
  const cell = figures[c];
  return cell === "total" ? rounded(sum(figures.slice(0, c))) : (cell ?? 0);
}

const columnsOf = ({ series }: Meaning) => series.filter(({ isLine }) => !isLine);
const columnAt = (meant: Meaning, category: string) =>
  columnsOf(meant).map(({ figures }) => valueAt(figures, meant.categories.indexOf(category)));

const shareOf = (meant: Meaning, { own, category, figure }: Place) =>
  figure / sum(meant.type === "donut" ? own.figures : columnAt(meant, category));

function orderFaults({ categories, order }: Meaning, row: readonly Place[]): string[] {
  const namesBy = (rank: (place: Place) => number) =>
    row.toSorted((a, b) => rank(a) - rank(b)).map(({ category }) => category);
  const drawn = namesBy(({ mark }) => mark.place.category).join(", ");
  const asSent = namesBy(({ category }) => categories.indexOf(category)).join(", ");
  const bySize = namesBy(({ figure }) => -figure).join(", ");
  const isRight = (order !== "by size" && drawn === asSent) || (order !== "as sent" && drawn === bySize);
  return isRight ? [] : [`in the order ${drawn}`];
}

function labelFaults(meant: Meaning, drawn: Drawn, row: readonly Place[]): string[] {
  const { unit, name: series, isLine } = row[0].own;
  // "Margin, %" beside columns in "EUR m".
  const captions = [...(series.includes(",") ? [series] : []), ...Object.values(drawn.captions)];
  // Stacks of one figure print their totals.
  const isAlone = (category: string) => columnAt(meant, category).filter(Boolean).length === 1;
  const labels = row.map(
    ({ mark, category }) => mark.label ?? (isAlone(category) ? drawn.totals[category] : ""),
  );
  const canBeShare = SHARES.includes(meant.type);

  if (!labels.some(Boolean) && drawn.ticks.length > 0) {
    // An axis stands in for labels.
    const ticks = drawn.ticks.flatMap((text) => readFigure(text, captions).slice(0, 1));
    const onAxis = meant.series.filter((own) => Boolean(own.isLine) === Boolean(isLine));
    const highest = Math.max(...onAxis.flatMap(({ figures }) => figures.map(Number))) * unit.factor;
    const top = Math.max(...ticks.map(({ amount }) => amount));
    const isSameUnit = ticks.some(({ sign }) => sign === "%") === (unit === PERCENT);
    const isRight = canBeShare || (isSameUnit && top >= highest * 0.7 && top <= highest * 5);
    return isRight ? [] : [`${series} up to ${highest}${unit.sign} on an axis to ${drawn.ticks.join(", ")}`];
  }
  // "36,300.0" beside "32,600".
  const [lone, ...others] = labels.filter((text) => decimalsOf(text) > 0);
  if (lone && others.length === 0 && labels.length > 2 && /\.0+\D*$/.test(lone))
    return [`${lone} beside figures without decimals`];
  // Labels may round 2.188 to 2.2, and 3,822 k to 3.8M.
  const isLong = (figure: Figure) =>
    decimalsOf(figure ?? 0) > 2 || Number(figure) > (unit.factor > 1 ? 1000 : 1e6);
  const lost = meant.series.some(({ figures }) => figures.some(isLong)) ? 0.05 : 0;
  return row.flatMap((place, i) => {
    const text = labels[i];
    if (!text) return place.figure === 0 ? [] : [`no figure at ${place.name}`];
    // Steps that go down needn't have a sign.
    const figure = meant.type === "waterfall" && !text.includes("-") ? Math.abs(place.figure) : place.figure;
    const isShare =
      canBeShare && shows(readFigure(text), shareOf(meant, place) * 100, PERCENT, { lost: 0.1 });
    const isRight = shows(readFigure(text, captions), figure, unit, { isSignNeeded: unit !== COUNT, lost });
    return isShare || isRight ? [] : [`${text} at ${place.name}, not ${place.figure} ${unit.name}`];
  });
}

/** On one axis, bars are as long as their figures, slices as wide, and a line's points as high. */
function sizeFaults(meant: Meaning, group: readonly Place[]): string[] {
  if (group.length === 0) return [];
  const isPoint = group[0].mark.kind === "point";
  const lengthOf = (place: Place) => {
    if (isPoint) return place.figure;
    return meant.type === "stackedBar100" ? shareOf(meant, place) : Math.abs(place.figure);
  };
  const marks = group.map((place) => ({ name: place.name, value: lengthOf(place), size: place.mark.size }));
  marks.sort((a, b) => a.value - b.value);
  const low = isPoint ? marks[0] : { value: 0, size: 0 };
  const high = marks[marks.length - 1];
  const scale = (high.size - low.size) / (high.value - low.value);
  if (!(scale > 0)) return ["a larger figure isn't larger"];
  const allowed = Math.max((high.size - low.size) * 0.02, meant.type === "donut" ? 0.01 : 2);
  const wrong = marks.filter(
    ({ value, size }) => Math.abs(low.size + (value - low.value) * scale - size) > allowed,
  );
  return wrong.map(({ name }) => `size of ${name}`);
}

function nameFaults({ type, categories, series }: Meaning, { texts }: Drawn): string[] {
  const rows = type !== "donut" && series.length > 1 ? series.map(({ name }) => name) : [];
  // Narrow columns of a mekko have no room for a name.
  const columns = ["scatter", "mekko"].includes(type) ? [] : categories;
  const unnamed = [...columns, ...rows].filter((name) => !texts.some((text) => text.includes(name)));
  const strange = texts.filter((text) => /^Series \d|undefined|NaN/.test(text));
  return [...unnamed.map((name) => `${name} has no name`), ...strange.map((text) => `says "${text}"`)];
}

/** Whether the arrow says how the figures change between its ends, in percent or in their unit. */
function isTrue({ from, to, series, text }: Arrow, meant: Meaning): boolean {
  const [read] = readFigure(text.replace(series ?? "", ""));
  const isOfOther = [...SERIES.flat(), ...NEWCOMERS].some((name) => name !== series && text.includes(name));
  if (!read || isOfOther) return false;
  const { type, categories, series: all } = meant;
  const own = all.find(({ name }) => name === series);
  const ownAt = (name: string) => (own ? valueAt(own.figures, categories.indexOf(name)) : Number.NaN);
  const measures = [ownAt];
  if (SHARES.includes(type)) measures.push((name) => (100 * ownAt(name)) / sum(columnAt(meant, name)));
  // Without a series, it goes from total to total, among lines from the highest to the highest.
  if (!series || type.startsWith("stackedBar"))
    measures.push(
      (name) => sum(columnAt(meant, name)),
      (name) => Math.max(...columnAt(meant, name)),
    );
  const years = Math.abs(categories.indexOf(to) - categories.indexOf(from));
  return measures.some((measure) => {
    const [a, b] = [measure(from), measure(to)];
    const percents = [(b - a) / Math.abs(a), (b / a) ** (1 / years) - 1].map((share) => share * 100);
    const changes = [...percents, b - a, (b - a) * all[0].unit.factor];
    return changes.some((change) => Math.abs(change - read.amount) <= read.step * 0.51);
  });
}

/** What an agent reads afterwards is what it would have to know. */
function toldFaults({ type, categories, series }: Meaning, { table, unit = "" }: Told, { captions }: Drawn) {
  const wrong = series.flatMap(({ name, figures, unit: meant }) =>
    categories.flatMap((category, c) => {
      const row = type === "donut" ? 0 : table.series.findIndex((each) => each.name === name);
      const cell = table.values[row]?.[table.categories.indexOf(category)];
      const figure = figures[c];
      if (cell === figure || (figure === null && cell === "")) return [];
      const factors = [1, meant.factor, meant === PERCENT ? 0.01 : 1];
      const isRight =
        typeof cell === "string" && typeof figure === "number"
          ? shows(readFigure(cell, [unit, ...Object.values(captions)]), figure, meant, {
              isSignNeeded: false,
            })
          : factors.some((factor) => Math.abs(Number(cell) / (Number(figure) * factor) - 1) < 1e-6);
      return isRight ? [] : [`${name} ${category} is told as ${cell}`];
    }),
  );
  return wrong.slice(0, 3);
}

/** Looks that were asked for and aren't there, and others that have changed. */
export function lookFaults(
  { meant, asked = {} }: Wish,
  { drawn: now }: Shown,
  { drawn: before }: Shown,
  was: Meaning,
) {
  const { isTurned, isRescaled, hasArrow, title = before.captions.title, colors = {}, highlight } = asked;
  const isLook = Object.keys(asked).length > 0 && !isTurned && !isRescaled;
  const isSameType = meant.type === was.type;
  const places = placesOf(meant, now);
  const isSameTable = isSameType && places.every(({ name }) => before.marks[name]);
  const found: string[] = [];
  if (now.captions.title !== title) found.push(`the title is ${now.captions.title}, not ${title}`);
  for (const { name, own, category, figure, mark } of places) {
    const { label = "", fill } = mark;
    if (isRescaled && label && Math.abs(numberIn(label) / Math.abs(figure) - 1) > 0.05)
      found.push(`${name} still says ${label}`);
    if (!isSameTable) continue;
    const { label: oldLabel = "", fill: oldFill } = before.marks[name];
    if (isLook && label !== oldLabel) found.push(`${name} was ${oldLabel}, is ${label}`);
    const isInSameUnit = label.replace(/[\d.,-]/g, "") === oldLabel.replace(/[\d.,-]/g, "");
    const isExact = decimalsOf(oldLabel) > 2 && decimalsOf(figure) > 2 && isInSameUnit;
    if (label && isExact && decimalsOf(label) < 3) found.push(`${name} has lost decimals: ${label}`);
    // One bar may keep its own colour in a series with a new one.
    const isOwn = OWN_COLORS.includes(oldFill.toLowerCase());
    const color = colors[category] ?? (isOwn ? undefined : colors[own.name]);
    if (color && fill.toLowerCase() !== color) found.push(`${name} has the colour ${fill}`);
    if (isOwn && !color && !colors[own.name] && !highlight && fill !== oldFill)
      found.push(`${name} has lost its colour`);
  }
  if (highlight) {
    const names = [...(highlight.categories ?? []), ...(highlight.series ?? [])];
    const isMarked = ({ own, category }: Place) => names.includes(own.name) || names.includes(category);
    const columns = places.filter(({ own }) => !own.isLine);
    const others = columns.filter((place) => !isMarked(place)).map(({ mark }) => mark.fill);
    if (columns.some((place) => isMarked(place) && others.includes(place.mark.fill)))
      found.push("what is highlighted looks like others");
  }
  if (isTurned) {
    const side = meant.type === "clusteredBar" ? "category" : "series";
    const names = places.filter(({ category }) => category === meant.categories[0]).map(({ name }) => name);
    const orderIn = ({ marks }: Drawn) =>
      names.toSorted((a, b) => marks[a].place[side] - marks[b].place[side]);
    if (orderIn(now).join() !== orderIn(before).toReversed().join())
      found.push(`the series stand as ${orderIn(now).join(", ")}`);
  }
  // Among several bars of a category, an arrow needs one of them. Where nothing changes, it has nothing to say.
  const canHave = (arrow: Arrow) => {
    const isOverTotals = meant.type !== "clusteredBar" || meant.series.length === 1;
    const hasPlace = arrow.series ? meant.series.some(({ name }) => name === arrow.series) : isOverTotals;
    const hasEnds = [arrow.from, arrow.to].every((name) => meant.categories.includes(name));
    return hasPlace && hasEnds && !isTrue({ ...arrow, text: "0%" }, meant);
  };
  const { categories, series } = meant;
  const asker = {
    from: categories[0],
    to: categories[categories.length - 1],
    series: series[0].name,
    text: "",
  };
  const arrows = [...before.arrows, ...(hasArrow ? [asker] : [])].filter(canHave);
  if (now.arrows.length < arrows.length && isSameType) found.push("an arrow is missing");
  for (const { text } of isLook ? before.arrows : [])
    if (!now.arrows.some((arrow) => arrow.text === text)) found.push(`an arrow no longer says ${text}`);
  return found;
}
