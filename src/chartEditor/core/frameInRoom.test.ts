import { expect, test } from "vitest";
import { frameInRoom, turnedBounds } from "./frameInRoom";

const ROOM = { x: 50, y: 20, width: 860, height: 500 };

test.each([0, 30, 90, 180, 270, 315])("a frame turned by %d° that grows stays in its room", (degrees) => {
  const start = { x: 300, y: 180, width: 300, height: 200 };
  for (const [width, height] of [
    [340, 200],
    [300, 700],
    [1200, 220],
    [900, 900],
  ]) {
    const grown = { x: 280, y: 60, width, height };
    const kept = frameInRoom(grown, start, ROOM, degrees);
    const bounds = turnedBounds(kept, degrees);
    expect(bounds.x).toBeGreaterThanOrEqual(ROOM.x - 1e-6);
    expect(bounds.y).toBeGreaterThanOrEqual(ROOM.y - 1e-6);
    expect(bounds.x + bounds.width).toBeLessThanOrEqual(ROOM.x + ROOM.width + 1e-6);
    expect(bounds.y + bounds.height).toBeLessThanOrEqual(ROOM.y + ROOM.height + 1e-6);
    if (width === 340) expect([kept.width, kept.height]).toEqual([width, height]);
    expect(Math.min(kept.width / start.width, kept.height / start.height)).toBeGreaterThanOrEqual(1 - 1e-9);
  }
});
