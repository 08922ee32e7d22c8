import { expect, test } from "vitest";
import { text } from "../../deck/components/samples";
import { assignTextRoles } from "./textRoles";

test.each([
  ["Source: Port survey", 490, "source"],
  ["**Source:** Port survey", 490, "source"],
  ["Quellen: Hafenumfrage", 490, "source"],
  ["Source: Port survey", 200, "body"],
  ["Our source", 490, "body"],
])("%s at %i is a text of role %s", (words, y, role) => {
  const line = text("line", 48, y, 400, 20, words, { style: { fontSize: 10 } });
  assignTextRoles([line]);
  expect(line.role).toBe(role);
});
