// Plans and agendas in their datasheet: columns, days without a year, the calendar, and what stays with an activity.
import { expect, test } from "vitest";
import { addDays, toIsoDate } from "../../kernel/values/dates";
import { formatGanttDate } from "../../models/gantt/ganttDates";
import { starter } from "../../testing/chartOf";
import { type OpenSheet, openSheet } from "../../testing/openSheet";

/** A plan whose activities all take the same month. */
const planOf = (...names: string[]) => [
  "Activity|Start|End",
  ...names.map((name) => `${name}|2027-01-04|2027-01-31`),
];

test.each([
  ["Activity|Start|End|Milestone|Owner", ["start", "end", "milestone", "text"]],
  ["Vorgang|Verantwortlich|Beginn|Ende", ["text", "start", "end"]],
  ["Task|From date|Until", ["start", "end"]],
  ["Vorgangsname|Dauer|Anfang|Fertig stellen", ["text", "start", "end"]],
  ["Vorgang|Firma|von|bis|Meilenstein", ["text", "start", "end", "milestone"]],
  ["Activity|Topic|From|To", ["text", "start", "end"]],
])("the columns of a pasted plan are told by their headers: %s", (header, kinds) => {
  const sheet = openSheet(starter("gantt"));
  const cells = kinds.map((kind) => (kind === "text" ? "Ann" : "Mo 04.01.27"));
  sheet.paste([header, ["Rohbau", ...cells], ["Dach", ...cells]]);
  expect(sheet.spec.gantt?.columns?.map(({ kind }) => kind)).toEqual(kinds);
  expect(sheet.table.values[0]).toEqual(kinds.map((kind) => (kind === "text" ? "Ann" : "2027-01-04")));
});

test.each([
  ["gantt", ["Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28"]],
  [
    "gantt",
    ["Our plan||", "Activity|Start|End", "Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28"],
  ],
  ["agenda", ["Design|first", "Build|then"]],
  ["agenda", ["Design", "Build"]],
])("a list that is pasted over a %s shows its first line, and no title", (id, list) => {
  const sheet = openSheet(starter(id));
  const names = () => sheet.table.series.map(({ name }) => name);
  sheet.paste(list);
  expect(names()).toEqual(["Design", "Build"]);
  sheet.clear();
  sheet.paste(list);
  expect(names()).toEqual(["Design", "Build"]);
});

test("the next state of a plan has the present header if it comes without one, and no milestones of the last", () => {
  const sheet = openSheet(starter("gantt"));
  const [header, ...plan] = [
    "Activity|Start|End|Owner|Milestone",
    "Design|2027-01-04|2027-01-31|Anna|",
    "Build|2027-02-01|2027-02-28|Ben|2027-03-01",
  ];
  sheet.paste([header, ...plan]);
  const { table, spec } = sheet;
  sheet.paste(plan.toReversed());
  expect(sheet.table.categories).toEqual(table.categories);
  expect(sheet.spec.gantt?.columns).toEqual(spec.gantt?.columns);
  sheet.paste([header, ...plan].map((row) => row.split("|").slice(0, 3)));
  expect(sheet.shown()).toEqual([
    "Start|End|Owner",
    "Design|2027-01-04|2027-01-31|Anna",
    "Build|2027-02-01|2027-02-28|Ben",
  ]);
});

test("the next state of a plan keeps the remarks that were added to the last one", () => {
  const plan = ["Activity|Start|End", "Design|2027-01-04|2027-01-31", "Build|2027-02-01|2027-02-28"];
  const sheet = openSheet(starter("gantt"));
  sheet.paste(plan);
  sheet.type(0, 3, "Remark");
  sheet.type(2, 3, "Critical");
  const next = ["Activity|Start|End", "Build|2027-02-08|2027-03-07", "Test|2027-03-08|2027-03-31"];
  sheet.paste(next);
  expect(sheet.shown()).toEqual([
    "Start|End|Remark",
    "Build|2027-02-08|2027-03-07|Critical",
    "Test|2027-03-08|2027-03-31|",
  ]);
  sheet.paste(next.slice(1));
  expect(sheet.shown()[0]).toBe("Start|End|Remark");
  sheet.paste(["Activity|Start|End", "Pilot|2027-02-08|2027-03-07", "Rollout|2027-03-08|2027-03-31"]);
  expect(sheet.shown()[0]).toBe("Start|End");
});

test.each([
  ["renamed", ["Kickoff", "Concept", "Design"], "Concept"],
  ["followed by a new one", ["Kickoff", "Concept", "Requirements", "Design"], "Requirements"],
  ["renamed before a new one", ["Kickoff", "Concept", "Design", "Build"], "Concept"],
])("in a pasted plan, the mark of an activity that was %s is on the right one", (_, names, marked) => {
  const plan = starter("gantt");
  for (const rows of [plan.table.series, plan.table.values]) rows.splice(3);
  plan.spec.points = { "r2:0": { fill: "red" } };
  const sheet = openSheet(plan);
  sheet.paste(["Activity|Start|End|Milestone", ...names.map((name) => `${name}|2027-01-04|2027-01-31|`)]);
  const { table, spec } = sheet;
  expect(table.series.find(({ id }) => spec.points?.[`${id}:0`])?.name).toBe(marked);
});

test("the mark of an activity stays with its name, also if that names a quarter", () => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(planOf("Release Q1", "Release Q2", "Release Q3"));
  const second = sheet.table.series[1].id;
  sheet.document.edit(({ spec }) => {
    spec.points = { [`${second}:0`]: { fill: "red" } };
  });
  sheet.paste(planOf("Release Q2", "Release Q3", "Release Q4"));
  const { table, spec } = sheet;
  expect(Object.keys(spec.points ?? {})).toEqual([`${table.series[0].id}:0`]);
});

test("rows keep the colours that a plan was built with, until another plan takes its place", () => {
  const plan = starter("gantt");
  delete plan.spec.gantt?.sample;
  const colors = Object.fromEntries(plan.table.series.map(({ id }, i) => [id, { color: { accent: i + 1 } }]));
  plan.spec.series = colors;
  const sheet = openSheet(plan);
  sheet.paste(planOf("Kickoff", "Requirements", "Design", "Build", "Test", "Launch", "Party"));
  expect(sheet.spec.series).toEqual(colors);
  sheet.paste(planOf("Permits", "Shell", "Roof", "Windows", "Heating", "Paint", "Garden", "Move"));
  expect(sheet.spec.series).toBeUndefined();
});

test("a plan keeps its phases, its looks and whole last months under edits in the sheet", () => {
  const plan = starter("gantt");
  plan.spec.points = { "r3:0": { fill: "red" }, "r4:0": { fill: "blue" } };
  const sheet = openSheet(plan);
  const redName = () => {
    const { table, spec } = sheet;
    const red = Object.entries(spec.points ?? {}).find(([, { fill }]) => fill === "red");
    return table.series.find(({ id }) => red?.[0] === `${id}:0`)?.name;
  };
  const phases = () => {
    const { table, spec } = sheet;
    return table.series.flatMap(({ id, name }) => (spec.gantt?.rows?.[id]?.separatorAbove ? name : []));
  };
  sheet.delete("rows", "Design");
  expect([redName(), phases()]).toEqual([undefined, ["Build", "Test"]]);
  sheet.undo();
  expect([redName(), phases()]).toEqual(["Design", ["Design", "Test"]]);
  sheet.type(1, 2, "Q2 2027");
  expect(sheet.table.values[0][1]).toBe("2027-06-30");
  delete sheet.spec.gantt?.inclusiveEnds;
  sheet.reopen();
  sheet.type(1, 2, "May 2027");
  expect(sheet.table.values[0][1]).toBe("2027-06-01");
});

test.each<[string, (sheet: OpenSheet) => void]>([
  [
    "its sheet was emptied",
    (sheet) => {
      sheet.clear();
      sheet.paste(["Activity|Start|End", "Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28"]);
    },
  ],
  [
    "a row was inserted",
    (sheet) => {
      sheet.insert("rows", 1);
      sheet.type(1, 0, "Permits");
    },
  ],
  ["one was added at its end", (sheet) => sheet.type(7, 0, "Party")],
])("nothing of the sample plan is left once %s", (_, edit) => {
  const sheet = openSheet(starter("gantt"));
  edit(sheet);
  const { gantt, points } = sheet.spec;
  expect([gantt?.shades, gantt?.footer, gantt?.sample, points]).toEqual(Array(4).fill(undefined));
});

test("the calendar of a plan has room for new activities, but a side that had none for old ones stays unless all have left", () => {
  const sheet = openSheet(starter("gantt"));
  const range = () => {
    const { start, end } = sheet.spec.gantt?.calendar ?? {};
    return [start, end];
  };
  sheet.paste(["Activity|Start|End", "Design|2030-03-04|2030-04-12", "Build|2030-04-15|2030-06-28"]);
  expect(range()).toEqual(["2030-02-25", "2030-07-08"]);
  sheet.reopen();
  sheet.type(2, 2, "2030-08-30");
  expect(range()).toEqual(["2030-02-25", "2030-09-09"]);
  sheet.undo();
  expect(range()).toEqual(["2030-02-25", "2030-07-08"]);
  Object.assign(sheet.spec.gantt?.calendar ?? {}, { start: "2030-04-01" });
  sheet.reopen();
  sheet.type(2, 2, "2030-08-30");
  expect(range()).toEqual(["2030-04-01", "2030-09-09"]);
  Object.assign(sheet.spec.gantt?.calendar ?? {}, { end: "2030-05-06" });
  sheet.reopen();
  sheet.type(2, 2, "2030-09-30");
  expect(range()).toEqual(["2030-04-01", "2030-05-06"]);
  sheet.reopen();
  sheet.paste(["Activity|Start|End", "Test|2031-03-03|2031-04-11", "Launch|2031-04-14|2031-06-27"]);
  expect(range()).toEqual(["2031-02-24", "2031-07-07"]);
});

test.each([
  ["at once", () => {}],
  ["into a reopened sheet", (sheet: OpenSheet) => sheet.reopen()],
])(
  "a day typed without its year into a long plan %s is near the old date, or the row above, or after the start of its bar",
  (_, wait) => {
    const sheet = openSheet(starter("gantt"));
    sheet.paste(["Activity|Start|End", "Design|2030-11-04|2031-03-12", "Close|2032-05-03|2032-10-29"]);
    wait(sheet);
    sheet.type(1, 2, "19 Mar");
    sheet.type(2, 2, "5 Nov");
    for (const [column, text] of ["Test", "1 Oct", "30 Jun"].entries()) sheet.type(3, column, text);
    expect(sheet.table.values).toEqual([
      ["2030-11-04", "2031-03-19"],
      ["2032-05-03", "2032-11-05"],
      ["2032-10-01", "2033-06-30"],
    ]);
  },
);

test("a new row without years goes on after a long bar, goes back to a parallel one, and passes the year's end", () => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(["Activity|Start|End", "Shell|2030-01-04|2030-09-30"]);
  const typed = [
    "Tracks|4 Oct|28 Jan",
    "Power|14 Jun|29 Oct",
    "Lathe|10 Jan|3 Mar",
    "Trial runs|8 May|9 Jun",
  ];
  for (const [i, row] of typed.entries())
    for (const [column, text] of row.split("|").entries()) sheet.type(2 + i, column, text);
  expect(sheet.table.values.slice(1)).toEqual([
    ["2030-10-04", "2031-01-28"],
    ["2030-06-14", "2030-10-29"],
    ["2031-01-10", "2031-03-03"],
    ["2031-05-08", "2031-06-09"],
  ]);
});

test("a day without its year ends a bar after its start, unless the start is to follow to an earlier day", () => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(["Activity|Start|End", "Design|2030-11-04|2030-12-18", "Build|2030-12-20|2031-01-10"]);
  sheet.type(1, 1, "3 May 2031");
  sheet.type(1, 2, "25 Jun");
  expect(sheet.table.values[0]).toEqual(["2031-05-03", "2031-06-25"]);
  sheet.type(1, 2, "20 Apr");
  sheet.type(1, 1, "14 Mar");
  expect(sheet.table.values[0]).toEqual(["2031-03-14", "2031-04-20"]);
});

test("a day of a pasted plan keeps its year when it slips, also if the sample plan had the same day", () => {
  const sheet = openSheet(starter("gantt"));
  const first = new Date(String(sheet.table.values[0][0]));
  const [day, slipped, next] = [0, 14, 400].map((count) => addDays(first, count));
  sheet.paste(["Activity|Start", `Roof|${toIsoDate(next)}`, `Walls|${toIsoDate(day)}`]);
  sheet.type(2, 1, formatGanttDate(slipped, "d MMM"));
  expect(sheet.table.values[1][0]).toBe(toIsoDate(slipped));
});

test("a day without its year is the same again when its deleted row or its text is restored", () => {
  const sheet = openSheet(starter("gantt"));
  sheet.paste(["Activity|Start|End", "Design|2030-11-04|2031-03-12", "Close|2032-05-03|2032-10-29"]);
  sheet.type(2, 1, "10 May");
  const { values } = sheet.table;
  expect(values[1][0]).toBe("2032-05-10");
  sheet.delete("rows", "Close");
  sheet.undo();
  expect(sheet.table.values).toEqual(values);
  sheet.type(2, 1, "10 May 2034");
  sheet.undo();
  expect(sheet.table.values).toEqual(values);
});

test.each([
  [undefined, "29/03", "05/04"],
  ["MM/dd", "03/29", "04/05"],
])(
  "a day and month in figures are read in the order of the plan's format: %s",
  (dateFormat, pasted, typed) => {
    const sheet = openSheet(starter("gantt"));
    Object.assign(sheet.spec.gantt ?? {}, { dateFormat });
    const design = `Design|2030-03-04|${pasted}|2/3`;
    sheet.paste(["Activity|Start|End|Progress", design, "Build|2030-04-15|2030-06-28|"]);
    expect(sheet.table.values[0]).toEqual(["2030-03-04", "2030-03-29", "2/3"]);
    sheet.type(1, 2, typed);
    expect(sheet.table.values[0]).toEqual(["2030-03-04", "2030-04-05", "2/3"]);
  },
);

test("equal days without years, pasted over the sample plan, are in the same year", () => {
  const sheet = openSheet(starter("gantt"));
  const { start } = sheet.spec.gantt!.calendar!;
  const far = formatGanttDate(addDays(new Date(start), 45 + 182), "d MMM");
  sheet.paste(["Activity|Start|End", ...Array.from({ length: 6 }, (_, i) => `Step ${i}|${far}|${far}`)]);
  expect(new Set(sheet.table.values.flat()).size).toBe(1);
});

test.each([
  [
    "lies in a single year",
    [
      "Programme|12-May|18-Dec",
      "Marketing|1-Apr|30-Sep",
      "Design|1-Jan|30-Jun",
      "Test|1-Oct|30-Nov",
      "Launch|18-Dec|18-Dec",
    ],
    [0, 0, 0, 0, 0, 0, 0, 0, 0, 0],
  ],
  [
    "goes on over New Year",
    ["Analysis|15 Sep|24 Sep|2/3", "Build|21 Oct|25 Nov|1/3", "Test|3 Jan|26 Jan|"],
    [0, 0, 0, 0, 1, 1],
  ],
  [
    "may have its last row first",
    ["Test|3.1.|26.1.", "Build|21.10.|5.1.", "Design|15.9.|1.11."],
    [1, 1, 0, 1, 0, 0],
  ],
])(
  "a plan that is pasted without years over the sample %s, also with another name",
  (_, activities, years) => {
    const sheet = openSheet(starter("gantt"));
    sheet.paste(["Activity|Start|End|Progress", ...activities]);
    sheet.type(1, 0, "Relaunch");
    const days = sheet.table.values.flatMap((row) => row.slice(0, 2));
    const found = days.map((day) => new Date(String(day)).getUTCFullYear());
    expect(found.map((year) => year - Math.min(...found))).toEqual(years);
  },
);

test("a plan that is typed over the sample without years goes on from row to row", () => {
  const sheet = openSheet(starter("gantt"));
  const first = new Date(String(sheet.table.values[0][0]));
  const days = Array.from({ length: 20 }, (_, i) => addDays(first, 32 * i));
  for (const [i, day] of days.entries())
    sheet.type(1 + Math.floor(i / 2), 1 + (i % 2), formatGanttDate(day, "d MMM"));
  const { values } = sheet.table;
  expect(values.slice(0, 10).flatMap((row) => row.slice(0, 2))).toEqual(days.map(toIsoDate));

  const [far, later] = [1100, 1114].map((count) => addDays(first, count));
  sheet.type(11, 1, toIsoDate(far));
  sheet.reopen();
  sheet.type(11, 1, formatGanttDate(later, "d MMM"));
  expect(sheet.table.values[10][0]).toBe(toIsoDate(later));
});
