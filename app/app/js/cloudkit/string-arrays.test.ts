/*
 * Checks the encoder against fixed bytes, then feeds its output to the decoder and expects the
 * same strings. Forms that the encoder never writes, such as sets and nested lists, are laid out
 * by hand with `plist`. The last test damages encoded lists at random, where the decoder may
 * return other strings but must not throw.
 */
import { expect, test } from "vitest";
import { below, seeded } from "../lib/random.ts";
import { decodeBplistStringArray, encodeBplistStringArray } from "./string-arrays.ts";

/**
 * Copies into a plain Uint8Array, because `slice` on a Buffer shares its memory, and the damage
 * done below would then spoil the sources.
 */
const bytesOf = (base64: string) => Uint8Array.from(Buffer.from(base64, "base64"));
const hexOf = (base64: string) => Buffer.from(base64, "base64").toString("hex");
/**
 * Eight big-endian bytes, for values up to 65,535: 300 ends in 1, 44.
 */
const eight = (value: number) => [0, 0, 0, 0, 0, 0, value >> 8, value & 0xff];

/** Lays the objects out one after another. The first one is the top object. */
function plist(objects: number[][], { offsetSize = 2, referenceSize = 1 } = {}): Uint8Array {
  let end = 8;
  // Each object starts where the one before it ended: [0xb1, 1] and A start at 8 and 10. `end` is
  // then 12, the place of the offset table, so this must run before the trailer is built.
  const offsets = objects.flatMap(({ length }) => {
    end += length;
    return [...eight(end - length)].slice(8 - offsetSize);
  });
  const sizes = [0, 0, 0, 0, 0, 0, offsetSize, referenceSize];
  const trailer = [...sizes, ...eight(objects.length), ...eight(0), ...eight(end)];
  return Uint8Array.from([...Buffer.from("bplist00"), ...objects.flat(), ...offsets, ...trailer]);
}

const A = [0x51, 0x61];

test("the bytes are those that the phone app writes", () => {
  const start = "62706c6973743030";
  expect(hexOf(encodeBplistStringArray())).toBe(
    `${start}a008000000000000010100000000000000010000000000000000${"0".repeat(14)}09`,
  );
  // The list takes bytes 8 and 9 and the string 10 to 13, so the offsets are 08 and 0a and the
  // table starts at 0e.
  expect(hexOf(encodeBplistStringArray(["abc"]))).toBe(
    `${start}a10153616263080a000000000000010100000000000000020000000000000000${"0".repeat(14)}0e`,
  );
  expect(hexOf(encodeBplistStringArray(["Café"]))).toContain("6400430061006600e9");
});

// A length of 15 no longer fits in the first byte. With the list itself, 255 strings make 256
// objects and need references of two bytes, and 9,999 make the 10,000 that the decoder accepts at
// most.
test.each([
  [
    "lists around the limits of their sizes",
    [14, 15, 254, 255, 256, 9999].map((n) => list(n, "x")),
  ],
  ["plain strings", [[0, 14, 15, 255, 256, 65_535].map((n) => "a".repeat(n))]],
  ["other strings", [[14, 15, 255, 256, 65_535].map((n) => "é".repeat(n))]],
  ["equal strings, a leading mark and a pair", [["a", "a", "\uFEFFb", "🥐", "\u0000\u007F"]]],
])("%s come back as they were", (_, lists) => {
  for (const strings of lists) {
    expect(decodeBplistStringArray(encodeBplistStringArray(strings))).toEqual(strings);
  }
});

function list(length: number, text: string): string[] {
  return Array.from({ length }, (_, index) => text + index);
}

test("what does not fit is refused, or reads as no list", () => {
  expect(decodeBplistStringArray(encodeBplistStringArray(list(10_000, "x")))).toEqual([]);
  expect(decodeBplistStringArray(encodeBplistStringArray(["\uD800"]))).toEqual(["\uFFFD"]);
  expect(() => encodeBplistStringArray(["a".repeat(65_536)])).toThrow(RangeError);
  expect(() => encodeBplistStringArray(list(65_536, ""))).toThrow(RangeError);
});

// Objects count from 0, the top one. In the third case reference 2 is an integer, 3 a list and 9
// names nothing, so only the two references to A remain.
test.each<[string, unknown, string[]]>([
  ["a set", plist([[0xb1, 1], A]), ["a"]],
  ["a string alone", plist([A]), []],
  [
    "other objects between strings",
    plist([[0xa5, 1, 2, 3, 1, 9], A, [0x10, 7], [0xa1, 1]]),
    ["a", "a"],
  ],
  [
    "characters of Windows",
    plist([
      [0xa1, 1],
      [0x52, 0x80, 0x9f],
    ]),
    ["€Ÿ"],
  ],
  ["a length that is no integer", plist([[0xa2, 1, 2], [0x5f, 0x61], A]), ["", "a"]],
  ["a list that holds itself", plist([[0xa2, 1, 2], A, [0xa1, 0]]), []],
  ["a damaged list inside", plist([[0xa2, 1, 2], A, [0xaf, 0x12, 255, 255, 255, 255]]), []],
  ["references of no size", plist([[0xa1, 1], A], { referenceSize: 0 }), []],
  ["references of nine bytes", plist([[0xa1, 1], A], { referenceSize: 9 }), []],
  ["blanks and no padding", ` ${encodeBplistStringArray(["ab"]).replace(/=*$/, "\n")}`, ["ab"]],
  ["text that is not Base64", `${encodeBplistStringArray(["ab"])}*`, []],
  ["a short value", "YnBsaXN0MDA=", []],
  ["a buffer", plist([[0xa1, 1], A]).buffer, ["a"]],
  ["no value", null, []],
])("%s can be read", (_, input, strings) => {
  expect(decodeBplistStringArray(input)).toEqual(strings);
});

test("lists within lists neither overflow the stack nor are read again and again", () => {
  // Each list names the next one twice, so reading without a memory of finished lists would double
  // the work at every level. At seven bytes each, the lists end at 63,008, within offsets of two
  // bytes.
  const depth = 9_000;
  const reference = (index: number) => [index >> 8, index & 0xff];
  const objects = Array.from({ length: depth }, (_, index) => {
    const next = reference(index + 1);
    return [0xa3, ...next, ...next, ...reference(depth)];
  });
  const nested = plist([...objects, A], { referenceSize: 2 });
  expect(decodeBplistStringArray(nested)).toEqual(["a"]);
});

test("damaged property lists give a list all the same", () => {
  // A fixed seed repeats the same damage on each run.
  const random = seeded(30);
  const good = [["food", "Café", "road-trip"], list(20, "tag"), ["a".repeat(300)], list(300, "é")];
  const sources = good.map((strings) => bytesOf(encodeBplistStringArray(strings)));
  for (let round = 0; round < 10_000; round++) {
    const source = sources[round % sources.length] ?? new Uint8Array();
    const bytes = source.slice(0, below(random, 4) ? undefined : below(random, source.length));
    // Counts down to 0 inclusive, so at least one byte is written even when 0 is drawn.
    for (let changes = below(random, 4); changes >= 0; changes--) {
      // Every other change is in the trailer, which decides how the rest is read.
      const from = below(random, 2) ? Math.max(0, bytes.length - 32) : 0;
      bytes[from + below(random, bytes.length - from)] = below(random, 256);
    }
    const strings = decodeBplistStringArray(bytes);
    // An empty list passes `every`, so the expectation is reached only to fail, and then shows the
    // list.
    if (!strings.every((text) => typeof text === "string")) expect(strings).toEqual([]);
  }
});
