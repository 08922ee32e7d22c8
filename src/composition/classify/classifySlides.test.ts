/*
 * Runs the classification of slides from description to final kind, with scripted judges in place
 * of real ones. Slides are built from sample elements and turned into records by `describeSlide`;
 * the rules, the judge's state and the folding of duplicates are tested on these records directly.
 * The other tests pass records to `classifySlides`, which writes the kind into each record and
 * returns counts of who decided. They then look at the records, the counts, the log and the calls
 * that the judge received.
 */
import { expect, test, vi } from "vitest";
import { fieldsOf } from "../../base/fieldsOf";
import { shape, text } from "../../deck/components/samples";
import { DEFAULT_THEME, newSlide } from "../../deck/model/factories";
import type { SlideElement } from "../../deck/model/schemas";
import { chart, picture, table } from "../../testing/slideElements";
import { createAgentJudge } from "../judge/agentJudge";
import { withJudgeFallback } from "../judge/fallbackJudge";
import { type Judge, type JudgeAnswer, JudgeError, type JudgeQuestion } from "../judge/judgeTypes";
import { classifySlides } from "./classifySlides";
import { describeSlide } from "./describeSlide";
import { foldDuplicateSlides } from "./foldDuplicates";
import { judgeState } from "./judgeState";
import { CLOSING_QUESTION, FIRST_READING } from "./kindQuestions";
import { ruleKind } from "./ruleKind";

const title = (words: string) => text("title", 48, 40, 864, 60, words, { role: "title" });
/**
 * The id contains `x`, so that columns side by side on one slide have different ids.
 */
const body = (count: number, x = 48, w = 864, fontSize = 12) =>
  text(`body${x}`, x, 140, w, 300, Array(count).fill("word").join(" "), { style: { fontSize } });
/**
 * A footer, added to some slides to show that it isn't taken for a column.
 */
const pageNumber = text("page", 871, 505, 60, 20, "{page}", { role: "footer" });
const bars = chart("chart", [48, 132, 588, 324]);
/**
 * `index` counts from 0. By default the slide is the fifth of ten, away from both ends of the
 * deck.
 */
const described = (elements: SlideElement[], index = 4, source = "Deck", deckSlides = 10) =>
  describeSlide(newSlide({ elements }), DEFAULT_THEME, source, index, deckSlides);
/**
 * Starts at the fourth slide of a deck of 99, so that none is the first or among the last two, and
 * no questions about the ends mix with the counted calls.
 */
const chartSlides = (count: number) =>
  Array.from({ length: count }, (_, i) => described([title(`Slide ${i}`), bars], i + 3, "Deck", 99));
/**
 * The tests steer by the probabilities; the other fields are the same in every answer.
 */
const choice = (probabilities: Record<string, number>): JudgeAnswer => ({
  type: "choice",
  choice: "",
  probabilities,
  confidence: 0,
});

/**
 * Answers each question by calling `answer` and returns the results under the questions' ids.
 * `ask` is a mock, so tests can count its calls and read their arguments.
 */
function scriptedJudge(
  answer: (question: JudgeQuestion, state: Record<string, unknown>) => JudgeAnswer | undefined,
  name: Judge["name"] = "ruk",
) {
  const ask = vi.fn<Judge["ask"]>(async (state, questions) =>
    Object.fromEntries(
      Object.entries(questions).map(([id, question]) => [id, answer(question, fieldsOf(state))]),
    ),
  );
  return { name, available: true, ask };
}

const failingJudge = (error: Error) =>
  scriptedJudge(() => {
    // Thrown inside the async `ask`, so the caller sees a rejected promise, as from a failed
    // request.
    throw error;
  });

// The number is the slide's index, where it matters: a lone title reads as the end on the last
// slide, index 9. The first divider case has 400 words that must not count, half of them on the
// master layer and half at x=1000, beyond the slide's width of 960. The small logo must not turn
// its slide into a screenshot.
test.each<[string, SlideElement[], number?]>([
  ["cover", [title("Growth plan"), body(20)], 0],
  ["agenda", [title("Table of **contents**"), body(30)]],
  ["text-page", [title("Drivers of the growth agenda"), body(90)]],
  ["end", [title("Any questions?"), body(15)]],
  ["end", [title("Plovinta")], 9],
  ["disclaimer", [body(70, 48, 864, 9)], 9],
  ["appendix-divider", [title("Backup"), body(20)]],
  ["section-divider", [title("Market"), { ...body(200), layer: "master" }, { ...body(200), x: 1000 }]],
  [
    "section-divider",
    [
      shape("dark", 0, 0, 960, 540, { fill: "rgb(10, 20, 60)" }),
      title("Market"),
      ...[1, 2, 3, 4].map((i) => shape(`s${i}`, i, 9, 9, 9)),
    ],
  ],
  ["table", [title("Prices"), table("table", [48, 132, 864, 300])]],
  ["chart-with-comments", [title("Sales"), bars, body(6)]],
  ["full-width-chart", [title("Sales grew in every one of the regions"), bars]],
  ["screenshot", [title("The app"), body(20), picture("shot", [48, 132, 500, 300])]],
  ["screenshot", [title("The app"), picture("shot", [48, 132, 500, 300])]],
  ["section-divider", [{ ...title("Market"), y: 240 }, picture("photo", [480, 0, 480, 540])]],
  ["other", [title("Steps"), text("list", 48, 140, 864, 300, "Plan\nBuild\nRun", { role: "bullets" })]],
  ["other", [title("Steps"), text("list", 48, 140, 864, 300, "Plan\nRun", { role: "bullets" })]],
  ["screenshot", [picture("shot", [48, 40, 700, 450])]],
  [
    "screenshot",
    [{ ...title("Cards"), y: 440 }, picture("a", [0, 0, 480, 400]), picture("b", [480, 0, 480, 400])],
  ],
  ["other", [title("Terms"), body(30), picture("logo", [800, 20, 120, 40])]],
  ["executive-summary", [title("Executive summary"), body(90)]],
  ["two-column", [title("Both"), body(20, 48, 400), body(20, 500, 400)]],
  ["two-column", [title("Both"), body(20, 48, 400), body(20, 500, 400), pageNumber]],
  ["other", [title("One"), body(20, 48, 400), pageNumber]],
  ["three-column", [title("All"), body(9, 48, 250), body(9, 350, 250), body(9, 650, 250)]],
  ["text-page", [title("Terms"), body(90)]],
  ["other", [title("Terms"), body(30)]],
])("rules read a slide as %s", (kind, elements, index) => {
  expect(ruleKind(described(elements, index)).kind).toBe(kind);
});

test("a judge reads frames in percent and texts without markup, from top to bottom", () => {
  // Runs past the right edge, from 660 to 1060 on a width of 960, so its frame is cut off at 100
  // percent. Its 75 characters without markup are shortened to 60, with the ellipsis as the last.
  const note = text("note", 660, 135, 400, 324, `**Lead** ${"x".repeat(70)}`, {
    style: { fontSize: 11.6, fontWeight: 700 },
  });
  // The strict comparison also fails on keys that are present but undefined. With a deck length of
  // 0, the position must have no `last` at all.
  expect(
    judgeState(described([note, title("Sales"), bars], 4, "Deck", 0), described([title("Before")])),
  ).toStrictEqual({
    position: { number: 5, first: false },
    title: "Sales",
    background: "light",
    counts: {
      text: 2,
      labelledShapes: 0,
      words: 3,
      shapes: 0,
      charts: 1,
      tables: 0,
      pictures: 0,
      icons: 0,
      placeholders: 0,
    },
    charts: ["stackedBar 5-66,24-84"],
    text: ["5-95,7-19 Sales", `69-100,25-85 12pt bold Lead ${"x".repeat(54)}…`],
    prevTitle: "Before",
  });
});

test("repeated agendas fold into one record that knows each one's current row, but not across decks", () => {
  // The rows lie at y=150 and y=190, each 30 high.
  const rows = ["Market", "Options"].map((label, i) => text(label, 48, 150 + 40 * i, 300, 30, label));
  // The pale shape covers the row that is not current: at 188 it dims "Options", so "Market" is
  // current, and at 148 it is the other way round.
  const agenda = (dimY: number) => [
    title("Agenda"),
    ...rows,
    shape("dim", 40, dimY, 170, 36, { fill: "rgba(255, 255, 255, 0.7)" }),
  ];
  const records = [
    described(agenda(188), 1),
    described(agenda(148), 5),
    described(agenda(148), 5, "Other deck"),
  ];
  const { kept, duplicates } = foldDuplicateSlides(records, 300);
  // The two agendas of the first deck become one record. The equal one from the other deck stays
  // on its own.
  expect([kept.length, duplicates]).toEqual([2, 1]);
  // The repeat is known by its index, 5, and its current row is kept under that number.
  expect(kept[0]).toMatchObject({
    also: [5],
    agendaCurrent: { 5: "Options" },
    agendaLook: { dim: { alpha: 0.7 } },
  });
});

// The slide with nothing but a title goes, although it stands between the other two.
test("over the limit, the richest slides stay in their order", () => {
  const records = [
    described([table("t", [0, 0, 9, 9])]),
    described([title("Light")]),
    described([bars, title("Heavy")]),
  ];
  expect(foldDuplicateSlides(records, 2)).toEqual({
    kept: [records[0], records[2]],
    duplicates: 0,
    trimmed: 1,
  });
});

// Each case gives the first reading, the second, the expected kind and the counts. In the second
// case the unlikely 5 for `team`, a kind absent from the first reading, must not win. In the
// third, the first reading leads by 0.55 and the second by just 0.2, so the first one stands.
test.each([
  [
    "an implausible kind is passed over",
    { statement: 0.5, "chart-with-comments": 0.5 },
    {},
    "chart-with-comments",
    { second: 0, agent: 0 },
  ],
  [
    "a surer second reading wins",
    { table: 0.6, matrix: 0.4 },
    { table: 0.1, matrix: 0.9, team: 5 },
    "matrix",
    { second: 1, agent: 0 },
  ],
  [
    "a less sure one doesn't",
    { table: 0.775, matrix: 0.225 },
    { table: 0.4, matrix: 0.6 },
    "table",
    { second: 0, agent: 0 },
  ],
  [
    "the agent decides what stays unsure",
    { table: 0.7, matrix: 0.3 },
    { table: 0.5, matrix: 0.5 },
    "diagram",
    { second: 0, agent: 1 },
  ],
])("%s", async (_, first, second, kind, counts) => {
  const records = chartSlides(1);
  // Questions are told apart by identity: whatever isn't the first reading gets the second answer.
  const judge = scriptedJudge((question) => choice(question === FIRST_READING ? first : second));
  // The agent is on offer in every case, so a count of 0 means that its answer wasn't used. Its
  // key 1 is the place in the request, as this slide is the fourth of its deck.
  expect(await classifySlides(records, { judge, agent: async () => ({ 1: "diagram" }) })).toEqual({
    ruk: 1,
    rules: 0,
    ...counts,
  });
  expect(records[0].kind).toBe(kind);
});

test("the ends of a deck get a second look", async () => {
  // The first slide, the last two, and one just before them that must keep its first reading.
  const records = [0, 7, 8, 9].map((index) => described([title("Words")], index));
  const judge = scriptedJudge((question, state) => {
    if (question.type === "noul") return { type: "noul", noul: 0.4 };
    if (question !== CLOSING_QUESTION) return choice({ statement: 1 });
    // On the last slide no single closing kind beats `content` at 0.45, but `end` and `contact`
    // together make 0.55, and `contact` is the stronger of them. On the slide before it, 0.4
    // against 0.6 leaves the kind as it was.
    return choice(
      fieldsOf(state.position).last ? { end: 0.2, contact: 0.35, content: 0.45 } : { end: 0.4, content: 0.6 },
    );
  });
  const log = vi.fn();
  await classifySlides(records, { judge, log });
  expect(records.map(({ kind }) => kind)).toEqual(["cover", "statement", "statement", "contact"]);
  expect(log.mock.calls.flat()).toEqual([
    "classify: Deck slide 1 is the first slide, read as cover (was statement, 40%)",
    "classify: Deck slide 10 is among the last two, read as contact (was statement, 55%)",
  ]);
});

test("an agent that judges is asked about the ends of all decks in one run", async () => {
  const runs: string[][] = [];
  const judge = createAgentJudge(async (prompt) => {
    // The ids are read back from the prompt, which ends with the questions as JSON.
    const ids = Object.keys(fieldsOf(JSON.parse(prompt.split("Questions:\n")[1])));
    runs.push(ids);
    return JSON.stringify(Object.fromEntries(ids.map((id) => [id, "statement"])));
  });
  const records = ["A", "B"].flatMap((source) =>
    [0, 8, 9].map((index) => described([title(`${source} ${index}`)], index, source)),
  );
  await classifySlides(records, { judge });
  // The first run asks for the kinds of all six slides. The second asks about the ends: three
  // slides from each of the two decks, together.
  expect(runs.map(({ length }) => length)).toEqual([6, 6]);
});

test("a judge that keeps failing is dropped, and rules read the rest", async () => {
  const judge = failingJudge(new Error("broken"));
  const log = vi.fn();
  expect(await classifySlides(chartSlides(30), { judge, log })).toMatchObject({ ruk: 0, rules: 30 });
  // Far fewer calls than the 30 slides, so the judge was given up early.
  expect(judge.ask.mock.calls.length).toBeLessThan(10);
  expect(log).toHaveBeenCalledWith("classify: Deck slide 4: broken");
  // Requests that fail side by side must not each announce the stop.
  expect(log.mock.calls.flat().filter((line) => line.includes("judge stopped"))).toHaveLength(1);
});

// Unlike the broken judge above, this error means that there is no judge to expect, so it isn't
// worth a log line. Progress must still reach the end.
test("a service without a judge reads as having none: rules, and nothing in the log", async () => {
  const judge = failingJudge(new JudgeError("Ruk 503: judge_unavailable", 503, "unavailable"));
  const [log, onProgress] = [vi.fn(), vi.fn()];
  expect(await classifySlides(chartSlides(30), { judge, log, onProgress })).toMatchObject({ rules: 30 });
  expect(log).not.toHaveBeenCalled();
  expect(onProgress).toHaveBeenLastCalledWith(30, 30);
});

// `sizesAsked` returns the number of questions in each call that reaches the agent.
test("the agent judge is asked in tens, also when it takes over midway, and only about slides without a kind", async () => {
  const sizesAsked = async (wrap: (agent: Judge) => Judge) => {
    const agent = scriptedJudge(() => choice({ table: 1 }), "agent");
    const records = chartSlides(27);
    // Already has a kind, so 26 slides are left to ask about, while progress still counts 27.
    records[26].kind = "team";
    const onProgress = vi.fn();
    expect(await classifySlides(records, { judge: wrap(agent), onProgress })).toMatchObject({
      ruk: 26,
      rules: 0,
    });
    expect(onProgress).toHaveBeenLastCalledWith(27, 27);
    return agent.ask.mock.calls.map(([, questions]) => Object.keys(questions).length);
  };
  expect(await sizesAsked((agent) => agent)).toEqual([10, 10, 6]);
  const broke = failingJudge(new JudgeError("Ruk 402", 402, "billing"));
  // The first judge is asked about single slides. Six such requests pass to the agent as they are,
  // and the remaining 20 slides go in two tens.
  expect(await sizesAsked((agent) => withJudgeFallback(broke, agent))).toEqual([1, 1, 1, 1, 1, 1, 10, 10]);
});

test("a gate that rejects stops the work", async () => {
  const judge = scriptedJudge(() => choice({ table: 1 }));
  // Lets the first call through, rejects the second and would let later ones pass, so it is the
  // rejection alone that ends the work.
  const gate = vi
    .fn(async () => {})
    .mockResolvedValueOnce()
    .mockRejectedValueOnce(new Error("stopped"));
  await expect(classifySlides(chartSlides(30), { judge, gate })).rejects.toThrow("stopped");
  // Gives work that is still pending a chance to run, so that calls made after the rejection would
  // be counted too.
  await new Promise((resume) => setTimeout(resume));
  expect(judge.ask.mock.calls.length).toBeLessThan(7);
});
