/**
 * Preferences in the page's local storage. Storage may be full, blocked or
 * absent, and no preference is worth a failure: what cannot be read counts as
 * absent, what cannot be written is not remembered.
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

/** The value stored as JSON, of whatever shape; text that is not JSON counts as absent. */
export function readJsonPref(key: string): unknown {
  const text = readPref(key);
  return text === undefined ? undefined : attempt(() => JSON.parse(text));
}

export function writeJsonPref(key: string, value: unknown): void {
  attempt(() => localStorage.setItem(key, JSON.stringify(value)));
}

/** The members of a stored JSON object. None for anything else, and none without a key. */
export function readMapPref(key: string | null | undefined): Map<string, unknown> {
  const stored = key ? readJsonPref(key) : undefined;
  const isObject = typeof stored === "object" && stored !== null && !Array.isArray(stored);
  return new Map(isObject ? Object.entries(stored) : []);
}

export function prefKeys(): string[] {
  return attempt(() => Object.keys(localStorage)) ?? [];
}
