/*
 * Reads a plan of unknown shape into typed activities, calendar, shades and date lines, and ends
 * at the first member that breaks a rule, naming its path. Every date passes through
 * `optionalDate`, which yields text or nothing; `requiredDate` adds that nothing isn't enough.
 * Ends of spans are read with `isEnd`, which is handed on to the date parser. Optional members
 * that were omitted are dropped from the result.
 */
import { withoutUnset } from "../kernel/model/specOverrides";
import { type DateReading, parseGanttDate } from "../kernel/values/dateInput";
import type { GanttActivityInput, GanttInput } from "./chartInputTypes";
import {
  type Fields,
  fail,
  isFilledText,
  isFiniteNumber,
  isObjectLike,
  optionalBoolean,
  optionalText,
} from "./inputChecks";

export function parseGanttInput(input: unknown): GanttInput {
  if (!isObjectLike(input)) fail("gantt must be an object");
  const { activities } = input;
  if (!Array.isArray(activities) || activities.length === 0) {
    fail("gantt.activities must be a non-empty array");
  }
  return withoutUnset<GanttInput>({
    activities: activities.map((activity, i) => parseActivity(activity, `gantt.activities[${i}]`)),
    calendar: input.calendar === undefined ? undefined : parseCalendar(input.calendar),
    shades: optionalList(input.shades, "gantt.shades", (shade, path) => ({
      from: requiredDate(shade.from, `${path}.from`),
      to: requiredDate(shade.to, `${path}.to`, { isEnd: true }),
      label: optionalText(shade.label, `${path}.label`),
    })),
    dateLines: optionalList(input.dateLines, "gantt.dateLines", (line, path) => ({
      date: requiredDate(line.date, `${path}.date`),
      label: optionalText(line.label, `${path}.label`),
    })),
  });
}

function parseActivity(activity: unknown, path: string): GanttActivityInput {
  if (!isObjectLike(activity)) fail(`${path} must be an object`);
  const { name, progress } = activity;
  // Blanks are trimmed only for the check; the name itself is kept as given.
  if (!isFilledText(name)) fail(`${path}.name must be a non-empty string`);
  const start = optionalDate(activity.start, `${path}.start`);
  const end = optionalDate(activity.end, `${path}.end`, { isEnd: true });
  // A start without an end fails, and so does the reverse. Both may be missing, as for an activity
  // that has only a milestone.
  if ((start === undefined) !== (end === undefined)) {
    fail(`${path}: start and end must both be given, or both omitted`);
  }
  const milestone = optionalDate(activity.milestone, `${path}.milestone`);
  // The negation wraps the whole condition, so NaN and texts such as "40" fail as well as -1 and
  // 101. Both 0 and 100 pass.
  if (progress !== undefined && !(isFiniteNumber(progress) && progress >= 0 && progress <= 100)) {
    fail(`${path}.progress must be a number between 0 and 100`);
  }
  const planned = optionalBoolean(activity.planned, `${path}.planned`);
  return withoutUnset({ name, start, end, milestone, progress, planned });
}

/**
 * Unlike an activity, a calendar may give just one of its two ends.
 */
function parseCalendar(calendar: unknown): GanttInput["calendar"] {
  if (!isObjectLike(calendar)) fail("gantt.calendar must be an object");
  return withoutUnset({
    start: optionalDate(calendar.start, "gantt.calendar.start"),
    end: optionalDate(calendar.end, "gantt.calendar.end", { isEnd: true }),
  });
}

/**
 * A missing list stays undefined and an empty one stays empty. `parse` gets only entries known to
 * be objects, each with its own path, such as "gantt.shades[0]", for its error sentences.
 */
function optionalList<T extends object>(
  list: unknown,
  path: string,
  parse: (entry: Fields, path: string) => T,
): T[] | undefined {
  if (list === undefined) return undefined;
  if (!Array.isArray(list)) fail(`${path} must be an array`);
  return list.map((entry: unknown, i) => {
    const entryPath = `${path}[${i}]`;
    if (!isObjectLike(entry)) fail(`${entryPath} must be an object`);
    return withoutUnset(parse(entry, entryPath));
  });
}

function requiredDate(value: unknown, path: string, reading?: DateReading): string {
  // `optionalDate` returns undefined only for a missing value, as an unreadable one has already
  // failed inside it with its own sentence.
  return optionalDate(value, path, reading) ?? fail(`${path} is required`);
}

/** A day as text, or "today", which stays a word so that the line moves with the days. */
function optionalDate(value: unknown, path: string, reading?: DateReading): string | undefined {
  if (value === undefined) return undefined;
  // Null, numbers and blank texts end here; only undefined counts as omitted.
  if (!isFilledText(value)) fail(`${path} must be a non-empty string`);
  // Comes before the parser so that the word isn't turned into a fixed day. Case and outer blanks
  // don't matter: " Today " becomes "today".
  if (value.trim().toLowerCase() === "today") return "today";
  return (
    parseGanttDate(value, reading) ??
    fail(
      `${path}: could not parse "${value}" as a date (ISO like "2026-01-05", or natural language like "5 Jan 2026")`,
    )
  );
}
