// Project plans as they are pasted into Gantt charts, and their next states.
import type { Random } from "../../gallery/sweep/random";
import type { ChartModel } from "../../src/kernel/model/chartModel";
import { MONTHS } from "./languages";
import { type Invent, paste } from "./tableCase";

export const PLANS: Record<string, Invent> = {
  "plans with years": planCase({ hasYears: true }),
  "plans without years": planCase({ hasYears: false }),
  "plans over New Year without years": planCase({ hasYears: false, isOverNewYear: true }),
  "plans without a header": planCase({ headers: 0 }),
  "next state of a plan": planCase({ isUpdated: true }),
  "next state without a header": planCase({ isUpdated: true, headers: 1 }),
};

const DAY = 24 * 60 * 60 * 1000;
const WEEK = 7 * DAY;
const ACTIVITIES = ["Analysis", "Concept", "Build", "Data migration", "Test", "Training", "Rollout"];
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
  const [Mon, Monat] = [MONTHS.English, MONTHS["German in full"]].map(
    (months) => months.split(" ")[Number(month) - 1],
  );
  const numbers = { yyyy: year, yy: year.slice(2), mm: month, m: Number(month), dd: day, d: Number(day) };
  const words: Record<string, string | number> = { ...numbers, Mon, Monat };
  return pattern.replace(/[a-z]+/gi, (word) => `${words[word]}`);
}

const isoDay = (time: number) => new Date(time).toISOString().slice(0, 10);

interface Activity {
  name: string;
  owner: string;
  /** Start and end, or the milestone, in ms. */
  days: Record<string, number>;
}

/** Activities that begin one after the other on Mondays and last some weeks, perhaps with a milestone at their end. */
function inventPlan(random: Random): Activity[] {
  let start = Date.parse("2025-01-06") + random.whole(0, 155) * WEEK;
  const activities = random.some(ACTIVITIES, 3, ACTIVITIES.length).map((name) => {
    start += random.whole(0, 5) * WEEK;
    const days = { start, end: start + random.whole(1, 10) * WEEK - 3 * DAY };
    return { name, owner: random.pick(["Anna", "Ben", "IT", "PMO", "Sales"]), days };
  });
  const milestone = Math.max(...activities.map(({ days }) => days.end)) + 3 * DAY;
  const goLive = { name: "Go-live", owner: "PMO", days: { milestone } };
  return random.chance(0.4) ? [...activities, goLive] : activities;
}

/** Some weeks later: activities have slipped, one may be done, another one new, and the milestone a bar of one day. */
function nextState(random: Random, plan: readonly Activity[]): Activity[] {
  const slipped = plan.map((activity) => {
    const { start, end, milestone } = activity.days;
    const delay = random.chance(0.4) ? random.whole(1, 4) * WEEK : 0;
    const days = { start: start + random.pick([0, delay]), end: end + delay };
    if (!milestone) return { ...activity, days };
    return random.chance(0.2) ? { ...activity, days: { start: milestone, end: milestone } } : activity;
  });
  const left = slipped.length > 3 && random.chance(0.3) ? slipped.slice(1) : slipped;
  const start = Math.min(...daysOf(left)) + 2 * WEEK;
  const pilot = { name: "Pilot", owner: "IT", days: { start, end: start + 18 * DAY } };
  return random.chance(0.3) ? left.toSpliced(1, 0, pilot) : left;
}

const daysOf = (plan: readonly Activity[]) => plan.flatMap(({ days }) => Object.values(days));

interface PlanKind {
  hasYears?: boolean;
  isOverNewYear?: boolean;
  isUpdated?: boolean;
  /** How many states of the plan are copied with their header. */
  headers?: number;
}

function planCase({ hasYears, isOverNewYear, isUpdated, headers = 9 }: PlanKind): Invent {
  return (random) => {
    const states = [inventPlan(random)];
    for (let i = isUpdated ? random.whole(1, 3) : 0; i > 0; i--)
      states.push(nextState(random, states.at(-1)!));
    const days = states.flatMap(daysOf).sort((a, b) => a - b);
    const [first, last] = [days[0], days.at(-1)!];
    const isDated = hasYears ?? random.chance(0.5);
    const isInOneYear = isoDay(first).slice(0, 4) === isoDay(last).slice(0, 4);
    if (isOverNewYear && isInOneYear) return undefined;
    // Without years, nobody understands a plan that takes longer than one, or a leap day.
    const isUnclear = last - first > 330 * DAY || days.some((day) => isoDay(day).endsWith("02-29"));
    if (!isDated && isUnclear) return undefined;

    const pattern = random.pick(isDated ? DATES.withYear : DATES.withoutYear);
    const write = (time?: number) => (time ? writtenDay(time, pattern) : "");
    // Without any header, the third column is one of dates.
    const hasOwners = headers > 0 && random.chance(0.5);
    const hasMilestones = states[0].some(({ days }) => days.milestone);
    const isShown = [true, true, true, hasOwners, hasMilestones];
    const header = random.pick(HEADERS);
    const acts = states.map((plan, i) => {
      const rows = plan.map(({ name, owner, days: { start, end, milestone } }) => [
        name,
        write(start),
        write(end),
        owner,
        write(milestone),
      ]);
      return paste((i < headers ? [header, ...rows] : rows).map((row) => row.filter((_, c) => isShown[c])));
    });
    const means = states.at(-1)!.map(({ name, owner, days }) => {
      const said = Object.entries(days).map(([kind, time]) => `${kind} ${isoDay(time)}`);
      return planLine(name, hasOwners ? [...said, owner] : said);
    });
    // People paste a plan some weeks before it begins, or while it runs.
    return { chart: "gantt", today: first + random.whole(-60, 45) * DAY, acts, means, read: planLines };
  };
}

const planLine = (name: string, cells: readonly string[]) => `${name}: ${cells.toSorted().join(", ")}`;

const planLines = ({ table, spec }: ChartModel) =>
  table.series.map(({ name }, row) => {
    const said = table.values[row].flatMap((text, column) => {
      const kind = spec.gantt?.columns?.[column]?.kind;
      return text === "" ? [] : [kind === "text" ? `${text}` : `${kind} ${text}`];
    });
    return planLine(name, said);
  });
