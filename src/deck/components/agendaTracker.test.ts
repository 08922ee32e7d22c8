/*
 * Checks agenda tracking on a made-up slide: finding the rows, learning a look from two slides,
 * and marking another row with it. Each case builds its elements afresh through `agenda`, so none
 * depends on another. Learned looks are fed back into restyling, which ties the two halves
 * together.
 */
import { expect, test } from "vitest";
import type { SlideElement, TextBoxStyle } from "../model/schemas";
import { agendaRows, learnAgendaLook, restyleAgendaTracker } from "./agendaTracker";
import { shape, text } from "./samples";

const names = ["Market", "Offer", "Team", "Plan", "Risks"];

/** An agenda of five rows with a number badge each. */
function agenda(current = 0, look: TextBoxStyle = {}, fill = "#000000"): SlideElement[] {
  // With `current` 0 no row stands out, since `i === -1` never holds. The numbers such as "1." are
  // texts of their own, which the row finder has to reject.
  return [
    text("title", 48, 40, 800, 40, "Agenda", { role: "title" }),
    ...names.flatMap((name, i) => [
      shape(`badge${i}`, 48, 120 + i * 50, 30, 30, {
        shape: "ellipse",
        fill: i === current - 1 ? fill : "#000000",
      }),
      text(`no${i}`, 48, 120 + i * 50, 30, 30, `${i + 1}.`),
      text(`row${i}`, 100, 120 + i * 50, 300, 30, name, {
        style: { color: "#000000", ...(i === current - 1 ? look : {}) },
      }),
    ]),
  ];
}

const colorOf = (elements: readonly SlideElement[], id: string) => {
  const element = elements.find((other) => other.id === id);
  return element?.kind === "text"
    ? element.style.color
    : element?.kind === "shape"
      ? element.fill
      : undefined;
};

test("rows are the labels under the title, with the badges on their lines", () => {
  const rows = agendaRows(agenda());
  expect(rows.map(({ label }) => label.text)).toEqual(names);
  // Rows are 50 apart, and a marker's centre may lie at most 19 from that of a label 30 high, so
  // the neighbours' badges don't count.
  expect(rows[1].markers.map(({ id }) => id)).toEqual(["badge1"]);
});

test("without a learned look the other rows fade", () => {
  // Black moved 0.6 of the way to white is 153 per channel, hence #999999.
  const marked = restyleAgendaTracker(agenda(), 2, undefined, "#ffffff");
  expect(["row0", "badge0", "row1", "badge1"].map((id) => colorOf(marked, id))).toEqual([
    "#999999",
    "#999999",
    "#000000",
    "#000000",
  ]);
  for (const none of [0, 6])
    expect(restyleAgendaTracker(agenda(), none, undefined, "#ffffff")).toEqual(agenda());
});

test("the way a company marks the current row is learned from two slides and used for a third", () => {
  const look = learnAgendaLook(agenda(1, { fontWeight: 700 }), agenda(2, { fontWeight: 700 }));
  expect(look).toEqual({ current: { label: { fontWeight: 700 } }, other: { label: { fontWeight: 400 } } });
  // Row 1 is bold in the input and has to lose it: the learned look of the other rows carries an
  // explicit 400.
  const marked = restyleAgendaTracker(agenda(1, { fontWeight: 700 }), 4, look, "#ffffff");
  const weights = agendaRows(marked).map(({ label }) => label.style.fontWeight);
  expect(weights).toEqual([400, 400, 400, 700, 400]);
  // Emphasis decides which look is the current one, not the argument of `agenda`: the black badge
  // outweighs the pale one.
  expect(learnAgendaLook(agenda(1, {}, "#94a3b8"), agenda(2, {}, "#94a3b8"))).toEqual({
    current: { marker: { fill: "#000000" } },
    other: { marker: { fill: "#94a3b8" } },
  });
  expect(learnAgendaLook(agenda(), agenda())).toBeUndefined();
});

test("a panel over the other rows is learned as such", () => {
  const panel = shape("panel", 40, 160, 400, 200, { fill: "rgba(255, 255, 255, 0.6)" });
  const look = learnAgendaLook(agenda(), [...agenda(), panel]);
  expect(look).toEqual({ dim: { color: "#ffffff", alpha: 0.6 } });
  // The first panel runs from 120 - 8 to 220 - 4, the second from 250 + 4 to 350 + 8. Sideways, 48
  // - 9 to 400 + 9 gives 370.
  const panels = restyleAgendaTracker(agenda(), 3, look, "#ffffff").filter(({ name }) => name === "dim");
  // Rows 1 and 2 end at 200, row 3 stands from 220 to 250.
  expect(panels).toMatchObject([
    { x: 39, y: 112, w: 370, h: 104 },
    { y: 254, h: 104 },
  ]);
});
