import { expect, test } from "vitest";
import { parseTsv, serializeTsv } from "./tsv";

test.each<[string, string[][]]>([
  ["", []],
  ["\n", [[""]]],
  [
    "a\tb\r\n\tc\r\n",
    [
      ["a", "b"],
      ["", "c"],
    ],
  ],
  ["Alpha\vNorth\t1", [["Alpha\nNorth", "1"]]],
  ['"two\nlines"\t"say ""hi"""!\t5" disk', [["two\nlines", 'say "hi"!', '5" disk']]],
])("%j is read as %j", (text, rows) => expect(parseTsv(text)).toEqual(rows));

test("what is written reads back the same", () => {
  const rows = [
    ['"quoted"', "a\tb", ""],
    ["line\r\nbreak", "", "x"],
  ];
  expect(parseTsv(serializeTsv(rows))).toEqual(rows);
});
