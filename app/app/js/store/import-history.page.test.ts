/*
 * Imports three files under a set clock and checks the order of the history, then clears it.
 */
import { expect, test, vi } from "vitest";
import { clearImportHistory, getImportHistory, recordImport } from "./import-history.ts";

test("lists the latest import first", async () => {
  const entry = { account: "Visa", format: "ofx", added: 3, skipped: 1 };
  // "a" and "c" get the same time, so "c" must come first for being stored later. "b" is stored
  // second but dated earliest.
  for (const [filename, day] of Object.entries({ a: "03", b: "01", c: "03" })) {
    vi.setSystemTime(`2026-05-${day}T10:00:00.000Z`);
    await recordImport({ ...entry, filename });
  }
  vi.useRealTimers();
  expect(await getImportHistory()).toMatchObject([
    { ...entry, filename: "c", importedAt: "2026-05-03T10:00:00.000Z" },
    { filename: "a" },
    { filename: "b" },
  ]);
  await clearImportHistory();
  expect(await getImportHistory()).toEqual([]);
});
