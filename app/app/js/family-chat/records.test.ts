import { expect, test } from "vitest";
import { colorForMemberId, initialsFor } from "./records.ts";

test.each([
  ["", "#0064E1"],
  ["abc", "#FF9500"],
  // Its hash is the lowest 32-bit number, whose absolute value does not fit into 32 bits.
  ["polygenelubricants", "#A2845E"],
])("the member %j has the colour %s", (id, color) => {
  expect(colorForMemberId(id)).toBe(color);
});

test.each([
  ["  ", "?"],
  ["a", "A"],
  ["anna", "AN"],
  [" ann  maria lee ", "AL"],
])("the name %j has the initials %s", (name, initials) => {
  expect(initialsFor(name)).toBe(initials);
});
