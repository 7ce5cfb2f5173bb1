/*
 * Runs the folder requests and the two ways of reading a statement against real files in a home
 * that is emptied before each test. The scripted host answers as it would answer the page, so a
 * failure shows up as an object with an error and not as a rejection. One group of cases stays
 * inside the import folder, and the other tries to leave it.
 */
import { existsSync, mkdirSync, rmSync, symlinkSync, utimesSync } from "node:fs";
import { beforeEach, expect, test } from "vitest";
import { emptyHome, inHome, put, startScriptedHost } from "../testing.ts";

const ROOT = inHome("Downloads/quibra");
const AMEX = `${ROOT}/amex`;

beforeEach(emptyHome);

test("lists the accounts' folders and their statements, the newest first", async () => {
  for (const name of ["a.csv", "B.OFX", "notes.txt", "._a.csv"]) put(`${AMEX}/${name}`);
  // A hidden folder, a loose file and, below, a link to a folder must not appear as accounts, so
  // "amex" stays the only child.
  for (const name of [".trash/a.csv", "loose.csv"]) put(`${ROOT}/${name}`);
  symlinkSync(AMEX, `${ROOT}/link`);
  // utimesSync takes seconds while the answer is in milliseconds: 1 and 2 become 1000 and 2000,
  // which puts a.csv first.
  utimesSync(`${AMEX}/B.OFX`, 1, 1);
  utimesSync(`${AMEX}/a.csv`, 2, 2);
  const { folders } = (await startScriptedHost()).quib;

  // The count is 3 although two files are listed: it includes "._a.csv", which the listing leaves
  // out for its leading dot.
  const amex = { name: "amex", path: AMEX, fileCount: 3, meta: null };
  expect(await folders.list()).toEqual([
    { id: "tx-downloads", label: "Downloads", path: ROOT, children: [amex] },
  ]);
  expect(await folders.files(AMEX)).toEqual([
    { name: "a.csv", path: `${AMEX}/a.csv`, size: 4, modified: 2000 },
    { name: "B.OFX", path: `${AMEX}/B.OFX`, size: 4, modified: 1000 },
  ]);
  // A root that is gone is left out of the list, but asking for a folder in it is an error.
  rmSync(ROOT, { recursive: true });
  expect(await folders.list()).toEqual([]);
  expect(await folders.files(AMEX)).toEqual({ error: expect.stringContaining("ENOENT") });
});

test("makes a folder, keeps what the user says of its account, and shows it", async () => {
  const { quib, desktop } = await startScriptedHost();
  const { folders } = quib;
  const meta = { accountName: "Amex Gold", owner: "Joint" };
  // The account's folder does not exist yet, and writing its details must not create it.
  expect(await folders.metaWrite(AMEX, meta)).toEqual({ error: expect.stringContaining("ENOENT") });
  expect(await folders.create(ROOT, "amex")).toEqual({ ok: true, path: AMEX });
  // Two leading dots are part of this name and no step upwards.
  expect(await folders.create(ROOT, "..notes")).toMatchObject({ ok: true });
  // A torn file reads as no details, and can be written over.
  put(`${AMEX}/.quibra-account.json`, "{torn");
  expect(await folders.metaRead(AMEX)).toBeNull();
  expect(await folders.metaWrite(AMEX, meta)).toEqual({ ok: true });
  expect(await folders.metaRead(AMEX)).toEqual(meta);
  expect(await folders.list()).toMatchObject([{ children: [{ meta }] }]);
  expect(await folders.reveal(AMEX)).toEqual({ ok: true });
  expect(desktop.shownItems).toEqual([AMEX]);
});

// The first path shares its beginning with the root, and the second climbs out to the same
// neighbour folder.
test.each([`${ROOT}-old`, `${AMEX}/../../quibra-old`, "", null])(
  "does nothing with %j, which lies outside",
  async (given) => {
    const path = given as string;
    // The files exist in the neighbour folder, so a refusal there comes from the path check and
    // not from a missing file.
    put(`${ROOT}-old/.quibra-account.json`, "{}");
    put(`${ROOT}-old/a.csv`);
    mkdirSync(AMEX, { recursive: true });
    const { quib, desktop } = await startScriptedHost();
    const { folders } = quib;
    // From the neighbour folder, "../quibra/inside" would land within the root again. It is
    // refused because the starting folder is judged before the name is joined to it.
    const answers = await Promise.all([
      folders.files(path),
      folders.importFile(`${path}/a.csv`),
      folders.metaWrite(path, { accountName: "Mine" }),
      folders.create(path, "../quibra/inside"),
      folders.create(ROOT, "../elsewhere"),
      folders.reveal(path),
    ]);
    for (const answer of answers)
      expect(answer).toEqual({ error: expect.stringMatching(/outside/) });
    expect(await folders.metaRead(path)).toBeNull();
    expect(existsSync(inHome("Downloads/elsewhere"))).toBe(false);
    expect(desktop.shownItems).toEqual([]);
  },
);

test("both ways to read a statement know Windows-1252, and keep a byte-order mark", async () => {
  // The single byte C9 is not valid UTF-8 here, but is "É" in Windows-1252.
  const old = put(`${AMEX}/old.ofx`, Buffer.from("CAF\xC9", "latin1"));
  const marked = put(`${AMEX}/marked.csv`, "\uFEFFCAFÉ");
  const { quib } = await startScriptedHost();
  for (const read of [quib.readFile, quib.folders.importFile]) {
    expect(await read(old)).toEqual({ name: "old.ofx", content: "CAFÉ" });
    expect(await read(marked)).toEqual({ name: "marked.csv", content: "\uFEFFCAFÉ" });
    expect(await read(`${AMEX}/none.csv`)).toEqual({ error: expect.stringContaining("ENOENT") });
  }
});
