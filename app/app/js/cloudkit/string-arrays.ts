/**
 * Reads and writes lists of strings as binary property lists, the form in which CloudKit keeps the
 * tags of a payment. The format is Apple's "bplist00". All of its integers are big-endian.
 */

import { readWindows1252 } from "@quibra/common";
import { attempt } from "../lib/attempt.ts";
import { remember } from "../lib/remember.ts";

/** A list is read as the indexes of its objects, and an object of any other kind as undefined. */
type PlistObject = string | number | readonly number[] | undefined;

const HEADER = "bplist00";
const TRAILER_SIZE = 32;
const SMALLEST_SIZE = HEADER.length + TRAILER_SIZE;
const MOST_OBJECTS = 10_000;

/** The high half of an object's first byte. The low half is its length, or 15 for a longer one. */
const KIND = { integer: 0x10, ascii: 0x50, utf16: 0x60, array: 0xa0, set: 0xb0 };
const LONG = 15;

/** The largest number of two bytes, the most that the encoder writes for a length or a reference. */
const LONGEST = 0xffff;

/** A byte-order mark at the beginning is a character of the string. */
const UTF16 = new TextDecoder("utf-16be", { ignoreBOM: true });

/**
 * Returns the strings of a list or a set, without its other objects. `input` is Base64 or bytes. If
 * it cannot be read, the result is empty.
 */
export function decodeBplistStringArray(input: unknown): string[] {
  return attempt(() => readStrings(bytesOf(input))) ?? [];
}

/**
 * Returns the list as Base64. The same strings always give the same text. Throws if there are more than
 * 65,535 of them, or if one is longer than that.
 */
export function encodeBplistStringArray(strings?: readonly string[] | null): string {
  const list = strings ?? [];
  const count = list.length + 1;
  // The number of objects decides, not the largest index, so 255 strings already take two bytes.
  const referenceSize = count <= 0xff ? 1 : 2;
  const references = list.map((_, index) => bigEndian(index + 1, referenceSize));
  const array = startOf(KIND.array, list.length) + references.join("");

  let data = HEADER;
  const positions: number[] = [];
  for (const object of [array, ...list.map(encodeString)]) {
    positions.push(data.length);
    data += object;
  }
  const table = data.length;
  const offsetSize = table <= 0xff ? 1 : table <= 0xffff ? 2 : 4;
  const sizes = bigEndian(offsetSize, 7) + bigEndian(referenceSize, 1);
  const trailer = sizes + [count, 0, table].map((value) => bigEndian(value, 8)).join("");
  const offsets = positions.map((position) => bigEndian(position, offsetSize));
  return btoa(data + offsets.join("") + trailer);
}

// The encoder's functions return binary strings, whose characters are bytes.

function encodeString(text: string): string {
  if (/^\p{ASCII}*$/u.test(text)) return startOf(KIND.ascii, text.length) + text;
  const units = Array.from({ length: text.length }, (_, index) =>
    bigEndian(text.charCodeAt(index), 2),
  );
  return startOf(KIND.utf16, text.length) + units.join("");
}

function startOf(kind: number, length: number): string {
  if (length > LONGEST) throw new RangeError(`${length} is too long for a property list`);
  if (length < LONG) return bigEndian(kind + length, 1);
  const power = length <= 0xff ? 0 : 1;
  return (
    bigEndian(kind + LONG, 1) + bigEndian(KIND.integer + power, 1) + bigEndian(length, 1 + power)
  );
}

function bigEndian(value: number, size: number): string {
  const bytes = Array.from({ length: size }, (_, index) =>
    Math.floor(value / 256 ** (size - 1 - index)),
  );
  return String.fromCharCode(...bytes.map((byte) => byte % 256));
}

/** Throws if `input` is neither Base64 nor bytes. */
function bytesOf(input: unknown): Uint8Array {
  if (input instanceof Uint8Array) return input;
  if (input instanceof ArrayBuffer) return new Uint8Array(input);
  if (typeof input !== "string") throw new TypeError("Neither text nor bytes");
  return Uint8Array.from(atob(input), (character) => character.charCodeAt(0));
}

/** Throws if the data is damaged. */
function readStrings(bytes: Uint8Array): string[] {
  const header = String.fromCharCode(...bytes.subarray(0, HEADER.length));
  if (bytes.length < SMALLEST_SIZE || header !== HEADER) return [];

  const trailer = bytes.length - TRAILER_SIZE;
  const offsetSize = integerAt(bytes, trailer + 6, 1);
  const referenceSize = integerAt(bytes, trailer + 7, 1);
  const count = integerAt(bytes, trailer + 8, 8);
  const top = integerAt(bytes, trailer + 16, 8);
  const table = integerAt(bytes, trailer + 24, 8);
  const areSizes = [offsetSize, referenceSize].every((size) => size >= 1 && size <= 8);
  if (!areSizes || count > MOST_OBJECTS) return [];

  const positions = integersAt(bytes, table, offsetSize, count);
  // Many lists may name one object, so each is read once.
  const objectAt = remember((position: number) => readObject(bytes, position, referenceSize));
  const objectOf = (index: number) => {
    const position = positions[index];
    return position === undefined ? undefined : objectAt(position);
  };
  const list = objectOf(top);
  if (!isList(list)) return [];
  readNested(list, objectOf);
  return list.map(objectOf).filter((object) => typeof object === "string");
}

/**
 * Reads all lists within the list, at any depth. Throws if one of them is damaged or holds itself. Its
 * own stack takes the place of recursion, because the depth can be that of the whole file.
 */
function readNested(list: readonly number[], objectOf: (index: number) => PlistObject): void {
  const finished = new Set<PlistObject>();
  const path = [{ list, next: 0 }];
  const open = new Set<PlistObject>([list]);
  for (let place = path.at(-1); place; place = path.at(-1)) {
    const index = place.list[place.next];
    place.next += 1;
    if (index === undefined) {
      finished.add(place.list);
      open.delete(place.list);
      path.pop();
      continue;
    }
    const object = objectOf(index);
    if (open.has(object)) throw new RangeError("A list holds itself");
    if (!isList(object) || finished.has(object)) continue;
    open.add(object);
    path.push({ list: object, next: 0 });
  }
}

function readObject(bytes: Uint8Array, position: number, referenceSize: number): PlistObject {
  const marker = bytes[position];
  if (marker === undefined) return undefined;
  const kind = marker & 0xf0;
  if (isInteger(marker)) return integerAt(bytes, position + 1, 2 ** (marker - KIND.integer));
  if (kind === KIND.ascii) {
    const { start, length } = extentOf(bytes, position);
    return readWindows1252(bytes.subarray(start, start + length));
  }
  if (kind === KIND.utf16) {
    const { start, length } = extentOf(bytes, position);
    const units = bytes.subarray(start, start + 2 * length);
    return UTF16.decode(units);
  }
  if (kind === KIND.array || kind === KIND.set) {
    const { start, length } = extentOf(bytes, position);
    return integersAt(bytes, start, referenceSize, length);
  }
  return undefined;
}

/** Returns where the object's content starts, and its length in units of its kind. */
function extentOf(bytes: Uint8Array, position: number): { start: number; length: number } {
  const length = integerAt(bytes, position, 1) % 16;
  const start = position + 1;
  if (length < LONG) return { start, length };
  const marker = integerAt(bytes, start, 1);
  if (!isInteger(marker)) return { start, length: 0 };
  const size = 2 ** (marker - KIND.integer);
  return { start: start + 1 + size, length: integerAt(bytes, start + 1, size) };
}

function isList(object: PlistObject): object is readonly number[] {
  return typeof object === "object";
}

/** Integers have 1, 2, 4 or 8 bytes. */
function isInteger(marker: number): boolean {
  return marker >= KIND.integer && marker <= KIND.integer + 3;
}

/** Throws if the integers run past the end of the data. */
function integersAt(bytes: Uint8Array, start: number, size: number, count: number): number[] {
  if (start + size * count > bytes.length) throw new RangeError("The property list is cut off");
  return Array.from({ length: count }, (_, index) => integerAt(bytes, start + size * index, size));
}

/** Exact up to 2 to the power of 53. */
function integerAt(bytes: Uint8Array, start: number, size: number): number {
  if (start + size > bytes.length) throw new RangeError("The property list is cut off");
  return bytes.subarray(start, start + size).reduce((value, byte) => value * 256 + byte, 0);
}
