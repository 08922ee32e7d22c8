// Project plans as they are pasted into Gantt charts, and their next states.
import type { Random } from "../../gallery/sweep/random";
import type { ChartModel } from "../../src/kernel/model/chartModel";
import { MONTHS } from "./languages";
import type { Invent } from "./tableCase";

export const PLANS: Record<string, Invent> = {
  "plans with years": planCase({ hasYears: true }),
  "plans without years": planCase({ hasYears: false, isOverNewYear: false }),
  "plans over New Year without years": planCase({ hasYears: false, isOverNewYear: true }),
  "plans without a header": planCase({ headers: 0 }),
  "next state of a plan": planCase({ isUpdated: true }),
  "next state without a header": planCase({ isUpdated: true, headers: 1 }),
};

const DAY = 24 * 60 * 60 * 1000;
const ACTIVITIES = [
  "Analysis",
  "Concept",
  "Design",
  "Build",
  "Data migration",
  "Test",
  "Training",
  "Rollout",
  "Hypercare",
];
const HEADERS = [
  ["Activity", "Start", "End", "Owner", "Milestone"],
  ["Task", "Start date", "End date", "Responsible", "Milestone"],
  ["Aufgabe", "Beginn", "Ende", "Verantwortlich", "Meilenstein"],
  ["Phase", "Von", "Bis", "Verantwortlich", "Meilenstein"],
];

/** In the words of a pattern. */
const DATES = {
  withYear: ["yyyy-mm-dd", "dd.mm.yyyy", "dd.mm.yy", "d Mon yyyy", "dd-Mon-yy", "d. Monat yyyy"],
  withoutYear: ["d.m.", "dd.mm.", "d Mon", "Mon d", "d. Monat"],
};

function writtenDay(time: number, pattern: string): string {
  const [year, month, day] = isoDay(time).split("-");
  const index = Number(month) - 1;
  const words: Record<string, string | number> = {
    ...{ yyyy: year, yy: year.slice(2), mm: month, m: index + 1, dd: day, d: Number(day) },
    ...{ Mon: MONTHS.English[index], Monat: MONTHS["German in full"][index] },
  };
  return pattern.replace(/[a-z]+/gi, (word) => `${words[word]}`);
}

/** A bar, or a milestone. Days are in ms. */
interface Activity {
  name: string;
  owner: string;
  start?: number;
  end?: number;
  milestone?: number;
}

/** Activities that begin one after the other on Mondays and last some weeks, perhaps with a milestone at their end. */
function inventPlan(random: Random): Activity[] {
  let start = Date.UTC(random.whole(2025, 2027), 0, 1 + random.whole(0, 364));
  start -= ((new Date(start).getUTCDay() + 6) % 7) * DAY;
  const activities = random.some(ACTIVITIES, 3, ACTIVITIES.length).map((name) => {
    start += random.whole(0, 5) * 7 * DAY;
    const owner = random.pick(["Anna", "Ben", "IT", "PMO", "Sales"]);
    return { name, owner, start, end: start + (random.whole(1, 10) * 7 - 3) * DAY };
  });
  const milestone = Math.max(...activities.map(({ end }) => end)) + 3 * DAY;
  return random.chance(0.4) ? [...activities, { name: "Go-live", owner: "PMO", milestone }] : activities;
}

/** Some weeks later: activities have slipped, one may be done, another one new, and the milestone a bar of one day. */
function nextState(random: Random, plan: readonly Activity[]): Activity[] {
  const slipped = plan.map((activity): Activity => {
    const { name, owner, start = 0, end = 0, milestone } = activity;
    if (milestone) return random.chance(0.2) ? { name, owner, start: milestone, end: milestone } : activity;
    const delay = random.chance(0.4) ? random.whole(1, 4) * 7 * DAY : 0;
    return { name, owner, start: start + (random.chance(0.5) ? delay : 0), end: end + delay };
  });
  const left = slipped.length > 3 && random.chance(0.3) ? slipped.slice(1) : slipped;
  const start = (left[0].start ?? 0) + 14 * DAY;
  const pilot = { name: "Pilot", owner: "IT", start, end: start + 18 * DAY };
  return random.chance(0.3) ? left.toSpliced(1, 0, pilot) : left;
}

const isoDay = (time: number) => new Date(time).toISOString().slice(0, 10);
const yearOf = (time: number) => new Date(time).getUTCFullYear();
const daysOf = (plan: readonly Activity[]) =>
  plan.flatMap(({ start, end, milestone }) => [start, end, milestone].filter((day) => day !== undefined));

interface PlanKind {
  hasYears?: boolean;
  isOverNewYear?: boolean;
  isUpdated?: boolean;
  /** How many states of the plan are copied with their header. */
  headers?: number;
}

function planCase({
  hasYears,
  isOverNewYear,
  isUpdated,
  headers = Number.POSITIVE_INFINITY,
}: PlanKind): Invent {
  return (random) => {
    const states = [inventPlan(random)];
    for (let i = isUpdated ? random.whole(1, 3) : 0; i > 0; i--)
      states.push(nextState(random, states.at(-1)!));
    const days = states.flatMap(daysOf).sort((a, b) => a - b);
    const [first, last] = [days[0], days.at(-1)!];
    const isDated = hasYears ?? random.chance(0.5);
    if (isOverNewYear !== undefined && isOverNewYear !== yearOf(first) < yearOf(last)) return undefined;
    // Without years, nobody understands a plan that takes longer than one, or a leap day.
    const isUnclear = last - first > 330 * DAY || days.some((day) => isoDay(day).endsWith("02-29"));
    if (!isDated && isUnclear) return undefined;

    const header = random.pick(HEADERS);
    // Without any header, the third column is one of dates.
    const hasOwners = headers > 0 && random.chance(0.5);
    const pattern = random.pick(isDated ? DATES.withYear : DATES.withoutYear);
    const write = (time?: number) => (time ? writtenDay(time, pattern) : "");
    const acts = states.map((plan, i) => {
      const rows = plan.map((each) => [
        each.name,
        write(each.start),
        write(each.end),
        each.owner,
        write(each.milestone),
      ]);
      const hasMilestones = (i < headers ? plan : states[0]).some(({ milestone }) => milestone);
      const isShown = [true, true, true, hasOwners, hasMilestones];
      return {
        paste: (i < headers ? [header, ...rows] : rows).map((row) => row.filter((_, c) => isShown[c])),
      };
    });
    const plan = states.at(-1)!;
    const firstYear = isDated ? undefined : yearOf(Math.min(...daysOf(plan)));
    const means = plan.map(({ name, owner, ...own }) => {
      const said = Object.entries(own).map(([kind, time]) => `${kind} ${isoDay(time)}`);
      return planLine(name, hasOwners ? [...said, owner] : said, firstYear);
    });
    // People paste a plan some weeks before it begins, or while it runs.
    const today = first + random.whole(-60, 45) * DAY;
    return { chart: "gantt", today, acts, means, read: (chart) => planLines(chart, isDated) };
  };
}

/** With `firstYear`, that of a plan without years, the line tells only how many years later a day lies. */
function planLine(name: string, cells: readonly string[], firstYear?: number): string {
  const line = `${name}: ${cells.toSorted().join(", ")}`;
  if (!firstYear) return line;
  return line.replace(/\d{4}(?=-\d\d-\d\d)/g, (year) => `year ${Number(year) - firstYear + 1}`);
}

function planLines({ table, spec }: ChartModel, hasYears: boolean): string[] {
  const years = table.values
    .flat()
    .flatMap((text) => `${text}`.match(/^\d{4}(?=-\d\d-\d\d$)/)?.map(Number) ?? []);
  return table.series.map(({ name }, row) => {
    const said = table.values[row].flatMap((text, column) => {
      const kind = spec.gantt?.columns?.[column]?.kind;
      return text === "" ? [] : [kind === "text" ? `${text}` : `${kind} ${text}`];
    });
    return planLine(name, said, hasYears ? undefined : Math.min(...years));
  });
}
