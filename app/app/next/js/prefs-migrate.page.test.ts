/*
 * Checks how stored preferences are brought to the current version: which migrations run, what
 * they change in localStorage, and which version is recorded afterwards. The first test uses the
 * built-in migrations, the second passes its own list.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { runPrefsMigrations } from "./prefs-migrate.ts";

const VERSION = "quib-next-prefs-version";

beforeEach(() => localStorage.clear());

// A profile without a theme or version counts as new and is only stamped. A theme without a
// version runs the migration, even where it changes nothing.
test.each<[string, stored: Record<string, string>, ran: number, changed: Record<string, string>]>([
  ["a fresh profile", {}, 0, {}],
  [
    "a profile with searches only",
    { quib_next_search_recent: "[]", "quib.deviceId.v1": "x" },
    0,
    {},
  ],
  ["an old theme", { "quib-next-theme": "finder-dark" }, 1, { "quib-next-theme": "mac-dark" }],
  ["another theme", { "quib-next-theme": "quib-default" }, 1, {}],
  ["an unreadable version", { [VERSION]: "abc" }, 1, {}],
  ["a present version", { [VERSION]: "1", "quib-next-theme": "finder-light" }, 0, {}],
  ["a version from the future", { [VERSION]: "5" }, 0, {}],
])("brings %s up to date", (_profile, stored, ran, changed) => {
  Object.assign(localStorage, stored);
  expect(runPrefsMigrations()).toEqual({ ran, version: 1 });
  // The whole storage is compared, so a stray key would fail too. The version comes last and
  // replaces a stored "abc" or "5".
  expect({ ...localStorage }).toEqual({ ...stored, ...changed, [VERSION]: "1" });
});

test("a failing migration is reported, and neither stops the next nor runs again", () => {
  const warned = vi.spyOn(console, "warn").mockImplementation(() => {});
  const failure = new Error("broken");
  const applied: number[] = [];
  const migration = (version: number, apply = () => void applied.push(version)) => ({
    version,
    description: "",
    apply,
  });
  const fail = () => {
    throw failure;
  };
  const migrations = [migration(1), migration(2, fail), migration(3)];
  localStorage.setItem(VERSION, "1");

  // Version 1 is already recorded, 2 throws and 3 succeeds, so one ran. Recording 3 despite the
  // failure keeps 2 from being tried again.
  expect(runPrefsMigrations(migrations)).toEqual({ ran: 1, version: 3 });
  expect(runPrefsMigrations(migrations)).toEqual({ ran: 0, version: 3 });
  expect(applied).toEqual([3]);
  expect(warned.mock.calls).toEqual([["[prefs-migrate] v2 failed:", failure]]);
});
