/** Hashes text to stable ids. */

import type { Wizard } from "./records.ts";

const OFFSET_BASIS = 0xcbf29ce484222325n;
const PRIME = 0x100000001b3n;

const encoder = new TextEncoder();

/** Returns the 64-bit FNV-1a hash of the text's UTF-8 bytes in hexadecimal, without padding. */
export function hashOf(text: string): string {
  let hash = OFFSET_BASIS;
  for (const byte of encoder.encode(text)) {
    hash = BigInt.asUintN(64, (hash ^ BigInt(byte)) * PRIME);
  }
  return hash.toString(16);
}

export function clusterIdOf(wizard: Wizard, signal: string): string {
  return hashOf(`${wizard}|${signal}`);
}
