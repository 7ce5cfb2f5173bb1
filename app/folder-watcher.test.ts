import { execFileSync } from "node:child_process";
import { existsSync, mkdirSync, readFileSync, rmSync, statSync, utimesSync } from "node:fs";
import { setTimeout as pause } from "node:timers/promises";
import { beforeEach, expect, test } from "vitest";
import { collect, emptyHome, inData, inHome, put, startScriptedHost } from "./testing.ts";

const inRoot = (path: string) => inHome("Downloads/quibra", path);
const BOOKMARKS = inData("import-bookmarks.json");
const bookmarks = () => JSON.parse(readFileSync(BOOKMARKS, "utf8")).entries;

beforeEach(emptyHome);

async function start(...options: Parameters<typeof startScriptedHost>) {
  const started = await startScriptedHost(...options);
  const offers = collect(started.quib.onAutoImport);
  return { ...started, offers, paths: () => offers.map((offer) => offer.relativePath).sort() };
}

test("offers the statements that lie one folder deep, under that folder's name, and counts the same", async () => {
  const accounts = {
    "BoA/b.qfx": "BoA",
    "Joint-ish Account/j.csv": "Joint-ish Account",
    "a-b--c/x.ofx": "A B  C",
    "chase-checking/may.CSV": "Chase Checking",
    "old~/o.csv": "Old~",
  };
  const others = ["may.csv", "chase/2024/may.csv", "chase/a.txt", "chase/.a.csv", ".trash/a.csv"];
  for (const path of [...Object.keys(accounts), ...others]) put(inRoot(path));
  mkdirSync(inRoot("chase/folder.csv"));
  // Nobody writes into it, so reading it would never end.
  execFileSync("mkfifo", [inRoot("chase/a-pipe.csv")]);

  const { quib, offers } = await start();
  const offered = () => offers.map((offer) => [offer.relativePath, offer.accountName]).sort();
  await expect.poll(offered).toEqual(Object.entries(accounts));
  offers.length = 0;
  expect(await quib.rescan()).toEqual({ files: 5 });
  await expect.poll(offered).toEqual(Object.entries(accounts));
});

test("hands over the text in its own letters, under a key that keeps parts of a millisecond", async () => {
  const path = put(inRoot("amex/may.ofx"), Buffer.from("CAF\xC9", "latin1"));
  utimesSync(path, 1_700_000_000, 1_700_000_000.0625);
  expect(statSync(path).mtimeMs).toBe(1_700_000_000_062.5);
  const { offers } = await start();
  await expect
    .poll(() => offers)
    .toEqual([
      {
        csvText: "CAFÉ",
        accountName: "Amex",
        fileName: "may.ofx",
        relativePath: "amex/may.ofx",
        bookmarkKey: "amex/may.ofx|4|1700000000062.5",
      },
    ]);
});

test("a stored file comes again only when it changes or after a rescan; a failed one at each start", async () => {
  for (const name of ["failed", "stored"]) put(inRoot(`amex/${name}.csv`));
  const first = await start();
  await expect.poll(first.paths).toHaveLength(2);
  for (const { bookmarkKey, fileName } of first.offers) {
    first.quib.autoImportDone(bookmarkKey, fileName === "stored.csv");
  }
  const [key] = bookmarks();
  expect(readFileSync(BOOKMARKS, "utf8")).toBe(
    JSON.stringify({ version: 1, entries: [key] }, null, 2),
  );
  await first.host.quit();

  const { quib, offers, paths } = await start();
  await expect.poll(paths).toEqual(["amex/failed.csv"]);
  put(inRoot("amex/stored.csv"), "more text");
  await expect.poll(() => offers.map(({ csvText }) => csvText)).toEqual(["text", "more text"]);
  quib.autoImportDone(offers[1]?.bookmarkKey ?? "", true);
  expect(bookmarks()).toEqual([key, offers[1]?.bookmarkKey]);

  offers.length = 0;
  await quib.rescan();
  expect(bookmarks()).toEqual([]);
  await expect.poll(paths).toEqual(["amex/failed.csv", "amex/stored.csv"]);
});

test("makes the folder, and sees accounts that are added while it runs, also to a folder made anew", async () => {
  put(BOOKMARKS, '{"entries":7}');
  const { quib, paths } = await start();
  expect(existsSync(inRoot(""))).toBe(true);
  put(inRoot("new-bank/june.csv"));
  await expect.poll(paths).toEqual(["new-bank/june.csv"]);

  rmSync(inRoot(""), { recursive: true });
  // Long enough for the watcher to have seen it gone.
  await pause(300);
  await quib.folders.create(inRoot(""), "amex");
  put(inRoot("amex/july.csv"));
  await expect.poll(paths).toEqual(["amex/july.csv", "new-bank/june.csv"]);
});

test("on macOS iCloud Drive is watched too, also where Downloads and the bookmarks can't be written", async () => {
  put(inHome("Downloads"));
  mkdirSync(`${BOOKMARKS}.new`, { recursive: true });
  put(inHome("Library/Mobile Documents/com~apple~CloudDocs/quibra/accounts/amex/may.csv"));
  const { quib, paths } = await start({ platform: "darwin" });
  await expect.poll(paths).toEqual(["amex/may.csv"]);
  expect(await quib.rescan()).toEqual({ files: 1 });
});
