/** Formats the size and the age of a file for a listing. */

import { DAY_MS } from "./days.ts";

const MINUTE_MS = 60_000;
const HOUR_MS = 3_600_000;

export function fmtSize(bytes: number): string {
  if (bytes < 1024) return `${bytes} B`;
  const kilobytes = bytes / 1024;
  return kilobytes < 1024 ? `${kilobytes.toFixed(1)} KB` : `${(kilobytes / 1024).toFixed(1)} MB`;
}

/** `language` is that of the user if it is omitted. */
export function fmtRelDate(modified?: number, language?: string): string {
  if (!modified) return "";
  const age = Date.now() - modified;
  if (age < MINUTE_MS) return "just now";
  if (age < HOUR_MS) return `${Math.floor(age / MINUTE_MS)}m ago`;
  if (age < DAY_MS) return `${Math.floor(age / HOUR_MS)}h ago`;
  return new Date(modified).toLocaleDateString(language, { month: "short", day: "numeric" });
}
