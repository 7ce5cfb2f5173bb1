/**
 * Reads and writes preferences in local storage. Storage may be full, blocked or missing, so these
 * functions never throw: a failed read counts as no value, and a failed write is ignored.
 */

import { attempt } from "./attempt.ts";

export function readPref(key: string): string | undefined {
  return attempt(() => localStorage.getItem(key)) ?? undefined;
}

export function writePref(key: string, value: string): void {
  attempt(() => localStorage.setItem(key, value));
}

export function removePref(key: string): void {
  attempt(() => localStorage.removeItem(key));
}

/** Returns the parsed value, or undefined if it is missing or is not valid JSON. */
export function readJsonPref(key: string): unknown {
  const text = readPref(key);
  return text === undefined ? undefined : attempt(() => JSON.parse(text));
}

export function writeJsonPref(key: string, value: unknown): void {
  attempt(() => localStorage.setItem(key, JSON.stringify(value)));
}

/** Returns a stored JSON object as a map. The map is empty for any other value or without a key. */
export function readMapPref(key: string | null | undefined): Map<string, unknown> {
  const stored = key ? readJsonPref(key) : undefined;
  const isObject = typeof stored === "object" && stored !== null && !Array.isArray(stored);
  return new Map(isObject ? Object.entries(stored) : []);
}

export function prefKeys(): string[] {
  return attempt(() => Object.keys(localStorage)) ?? [];
}
