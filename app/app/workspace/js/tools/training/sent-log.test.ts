/*
 * Checks that the log recognises known examples, stays within its limits of count and storage, and
 * counts nothing as sent when its stored content is unusable.
 */
import { afterEach, expect, test, vi } from "vitest";
import { fingerprint, getSentLog, type Labelling, markFailed, markQueued } from "./sent-log.ts";

const KEY = "quib_training_sent_log";

afterEach(() => vi.unstubAllGlobals());

const example = (raw_anonymized: string): Labelling => ({
  ...{ raw_anonymized, cat: " Dining", sub: "", type: "PAYMENT", amount_sign: "debit" },
});

/** Fills the log with 2,000 entries, the oldest last. The storage holds so many characters. */
function fillLog(room = Number.POSITIVE_INFINITY): void {
  // Each index lowers the time by a millisecond, so entry 0 is the newest and entry 1999 the
  // oldest.
  const entryOf = (_: unknown, index: number) => [
    `cafe ${index}|dining||payment|debit`,
    { status: "sent", ts: new Date(2_000_000 - index).toISOString() },
  ];
  const stored = new Map([
    [KEY, JSON.stringify(Object.fromEntries(Array.from(Array(2000), entryOf)))],
  ]);
  vi.stubGlobal("localStorage", {
    getItem: (key: string) => stored.get(key) ?? null,
    setItem(key: string, value: string) {
      if (value.length > room) throw new Error("QuotaExceededError");
      stored.set(key, value);
    },
  });
}

test("a new entry takes the place of the oldest, or of half of them if the storage is full", () => {
  const known = example("Cafe 0 ");
  expect(fingerprint(known)).toBe("cafe 0|dining||payment|debit");
  for (const [room, count] of [
    [Number.POSITIVE_INFINITY, 2000],
    [150_000, 1000],
  ]) {
    fillLog(room);
    // "Cafe 0 " matches the stored entry 0 once trimmed and in lower case, so only the other
    // example is queued. That makes 2001 entries, of which the oldest is dropped. If 2000 are too
    // long for the room, the newest 1000 are written.
    expect(markQueued([known, example("new")])).toEqual([example("new")]);
    const log = getSentLog();
    expect(log.size).toBe(count);
    expect([log.has(fingerprint(known)), log.has("cafe 1999|dining||payment|debit")]).toEqual([
      true,
      false,
    ]);
  }
});

test("without a usable log, nothing counts as sent", () => {
  markFailed([example("a")], "refused");
  expect(getSentLog().size).toBe(0);
  // Broken JSON, a list instead of an object, and an entry that is no record.
  for (const text of ["{", "[1]", '{"a":null}']) {
    vi.stubGlobal("localStorage", { getItem: () => text });
    expect([getSentLog().size, markQueued([example("a")]).length]).toEqual([0, 1]);
  }
});
