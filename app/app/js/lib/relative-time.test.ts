/*
 * Checks both wordings of a day's age against one table, in two time zones.
 */
import { afterEach, expect, test, vi } from "vitest";
import { relativeTime, shortRelativeTime } from "./relative-time.ts";

afterEach(() => void vi.unstubAllEnvs());

test.each(["America/Los_Angeles", "Pacific/Auckland"])("counts from local noon in %s", (zone) => {
  vi.stubEnv("TZ", zone);
  // Ages round to whole hours: 29 minutes give 0, 30 give 1, and 23.5 hours give 24, which is a
  // day. Los Angeles loses an hour on March 8, so February 19 is 695 hours back, which still
  // rounds to 29 days.
  const cases = [
    ["2026-03-21", "12:00", "just now", "today"],
    ["2026-03-20", "12:29", "just now", "today"],
    ["2026-03-20", "12:30", "1 hours ago", "today"],
    ["2026-03-19", "11:29", "23 hours ago", "today"],
    ["2026-03-19", "11:30", "1 day ago", "yesterday"],
    ["2026-03-14", "12:00", "6 days ago", "6d ago"],
    ["2026-03-13", "12:00", "Mar 13", "7d ago"],
    ["2026-02-19", "12:00", "Feb 19", "29d ago"],
    ["2026-02-18", "12:00", "Feb 18", "Feb 18"],
    ["soon", "12:00", "", ""],
  ] as const;
  const results = cases.map(([day, time]) => {
    const now = new Date(`2026-03-20T${time}`);
    return [day, time, relativeTime(day, now), shortRelativeTime(day, now)];
  });
  expect(results).toEqual(cases);
});
