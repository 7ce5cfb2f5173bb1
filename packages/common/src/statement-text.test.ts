import { expect, test } from "vitest";
import { readStatementText } from "./statement-text.ts";

test.each([
  ["UTF-8", [0x43, 0xc3, 0xa9, 0xe2, 0x82, 0xac]],
  ["Windows-1252", [0x43, 0xe9, 0x80]],
  ["UTF-16", [0xff, 0xfe, 0x43, 0, 0xe9, 0, 0xac, 0x20]],
])("reads the letters of a statement in %s", (_, bytes) => {
  expect(readStatementText(Uint8Array.from(bytes))).toBe("Cé€");
});
