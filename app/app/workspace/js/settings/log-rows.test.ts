/*
 * Pins how one line of a log becomes an entry: a line that is no JSON object is kept whole as an
 * INFO message.
 */
import { expect, test } from "vitest";
import { parseLogLine } from "./log-rows.ts";

test.each(['{"msg":"cut o', "null", "7", "[]", "<b>plain text</b>"])(
  "the line %j is a message",
  (line) => {
    expect(parseLogLine(line)).toEqual({ level: "INFO", msg: line });
  },
);

test.each([
  ["Renderer:WARN", "WARN"],
  ["Renderer:ERR", "ERROR"],
  ["Renderer:LOG", "INFO"],
])("a line of the page with the scope %s has the level %s", (scope, level) => {
  // The outer level is INFO in all three cases, so WARN and ERROR can only come from data.scope.
  const entry = { level: "INFO", scope: "Main", msg: "slow", data: { scope } };
  expect(parseLogLine(JSON.stringify(entry))).toEqual({ ...entry, level });
});
