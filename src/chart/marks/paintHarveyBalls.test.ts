/*
 * Checks the Harvey ball chart from table to grid: fractions, fill paths, ball sizes, spacing and
 * the room for names. The grid tests build a real render model from a small table, while the
 * geometry helpers are also called directly with plain numbers. Nothing is painted, so no DOM is
 * needed.
 */
import { describe, expect, test } from "vitest";
import type { ChartSpec } from "../../kernel/model/chartModel";
import { chartOf } from "../../testing/chartOf";
import { buildRenderModel } from "../layout/buildRenderModel";
import {
  fitHarveyBalls,
  harveyBallFrameSize,
  harveyBallSize,
  harveyBallSpacing,
  harveyFillPath,
} from "./harveyBallGeometry";
import { harveyGrid } from "./paintHarveyBalls";

/**
 * Two rows of three columns. The negative and the blank cell are there to show that both give
 * empty balls.
 */
const VALUES = [
  [0, 25, 50],
  [100, -10, ""],
];

function gridOf(harveyBall: ChartSpec["harveyBall"], size = { width: 600, height: 300 }) {
  const { table, spec } = chartOf("harveyBall", VALUES, { harveyBall });
  return harveyGrid(buildRenderModel(table, spec, size));
}

// The largest value is 100, so 25 fills a quarter. With an override of 50 the same 25 fills half,
// and 100 is cut off at a full ball. An override of 0 is ignored.
test.each([
  [{}, [0, 0.25, 0.5, 1, 0, 0]],
  [{ maxOverride: 50 }, [0, 0.5, 1, 1, 0, 0]],
  [{ maxOverride: 0 }, [0, 0.25, 0.5, 1, 0, 0]],
])("Balls are filled by their share of the largest value, with %j", (settings, fractions) => {
  expect(gridOf(settings).balls.map(({ fraction }) => fraction)).toEqual(fractions);
});

// Fractions next to 0 and 1 count as empty and full. A full ball needs two half arcs, because an
// SVG arc that ends where it starts draws nothing.
test.each([
  [0.0005, ""],
  [0.25, "M0,0L0,-8A8,8 0 0 1 8,0Z"],
  [0.9995, "M-8,0a8,8 0 1 0 16,0a8,8 0 1 0 -16,0Z"],
])("The fill of a ball at %d", (fraction, path) => {
  // Rounds just the numbers with decimals, so that floating-point noise such as 4.9e-16 compares
  // as 0.
  const rounded = harveyFillPath(0, 0, 8, fraction).replace(
    /-?\d+\.\d+(e-?\d+)?/g,
    (n) => `${Math.round(Number(n)) + 0}`,
  );
  expect(rounded).toBe(path);
});

describe("Balls of a fixed size", () => {
  // Sizes are held between 8 and 400 px; zero and negative ones fall back to the fitted diameter,
  // here 33.
  test.each([
    [2, 8],
    [500, 400],
    [0, 33],
    [-5, 33],
  ])("%d px are drawn as %d", (ballPx, expected) => {
    expect(harveyBallSize({ ballPx }, { diameter: 33 })).toBe(expected);
  });

  test("fill the frame that is made for them", () => {
    const { table, spec } = chartOf("harveyBall", VALUES, { harveyBall: { ballPx: 44 } });
    const frame = harveyBallFrameSize(spec, table);
    expect(frame && fitHarveyBalls(frame, spec.harveyBall, table).diameter).toBeCloseTo(44);
  });

  test("keep the names of their columns whole in a frame that is a little narrower", () => {
    const { table, spec } = chartOf("harveyBall", VALUES, { harveyBall: { ballPx: 48 } });
    table.categories = ["Likelihood", "Impact", "Prepared"];
    const { width, height } = harveyBallFrameSize(spec, table)!;
    const namesAt = (width: number) =>
      fitHarveyBalls({ width, height }, spec.harveyBall, table).columnNames[0];
    expect([namesAt(width), namesAt(width - 10)]).toEqual([["Likelihood"], ["Likelihood"]]);
  });
});

// Three balls of 20 on 100 px step by (100 - 20) / 2 = 40. On 60 px they need 3 * 20 + 2 * 5 = 70,
// so 5 px stick out at each end. A single ball is centred.
test("Balls spread from end to end, and stick out evenly where there is no room", () => {
  expect(harveyBallSpacing(100, 3, 20, 5)).toEqual({ start: 0, step: 40 });
  expect(harveyBallSpacing(60, 3, 20, 5)).toEqual({ start: -5, step: 25 });
  expect(harveyBallSpacing(100, 1, 20, 5)).toEqual({ start: 40, step: 0 });
});

test("Hidden row names give their room to the balls, and long column names are wrapped", () => {
  expect(gridOf({ showYAxis: false }).rowNames).toEqual([]);
  const { table, spec } = chartOf("harveyBall", VALUES);
  table.categories = ["Availability of experienced consultants", "Price", "References"];
  const { columnNames, balls } = harveyGrid(buildRenderModel(table, spec, { width: 300, height: 300 }));
  expect(columnNames[0].lines.length).toBeGreaterThan(2);
  // A name's y is its vertical middle, so about 7 px per line leads down to its lower edge, which
  // must end above the first ball.
  expect(columnNames[0].y + 7 * columnNames[0].lines.length).toBeLessThan(balls[0].y - balls[0].radius);
});

test.each([
  [12, 4],
  [20, 2],
])(
  "Long row names of %i px wrap before they make the balls of a narrow chart tiny",
  (fontSize, columnCount) => {
    const values = [Array.from({ length: columnCount }, () => 1)];
    const { table, spec } = chartOf("harveyBall", values, {
      axes: { y: { labels: { style: { fontSize } } } },
    });
    table.series[0].name = "Digital portal and customer service of the public sector";
    const { balls } = harveyGrid(buildRenderModel(table, spec, { width: 290, height: 100 }));
    expect(balls[0].radius).toBeGreaterThan(6);
  },
);
