import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, statSync } from "node:fs";
import { setTimeout as pause } from "node:timers/promises";
import type { DocumentRoot } from "@quibra/common";
import { beforeEach, expect, test } from "vitest";
import { collect, emptyHome, inData, inHome, put, startScriptedHost } from "./testing.ts";

const ROOTS = inData("document-roots.json");
const UUID = expect.stringMatching(/^[0-9a-f-]{14}4[0-9a-f-]{21}$/);

/** As the page might send them, with fields missing. */
const loose = (...roots: unknown[]) => roots as DocumentRoot[];

beforeEach(emptyHome);

test("a first start on macOS finds the notes of every cloud drive, and the next has the same roots", async () => {
  const folders = [
    "Library/Mobile Documents/com~apple~CloudDocs/quib",
    "Library/CloudStorage/GoogleDrive-ann@example.com/My Drive/quib",
    "Library/CloudStorage/OneDrive-Personal/quib",
    "Library/CloudStorage/OneDrive-Work/quib",
    "Library/CloudStorage/OneDrive-Work/other",
    "Documents/quib",
  ];
  for (const folder of folders) put(inHome(folder, "a.md"));
  const { quib, host } = await startScriptedHost({ platform: "darwin" });
  const notes = collect(quib.docs.onAutoImport);
  await expect
    .poll(() => notes.map(({ rootLabel }) => rootLabel).sort())
    .toEqual(["Documents", "Google Drive", "OneDrive", "OneDrive", "iCloud Drive"]);
  const roots = await quib.docs.rootsList();
  const usual = { id: UUID, enabled: true, recursive: true, isDefault: true };
  expect(roots).toMatchObject([usual, usual, usual, { ...usual, glob: null }]);
  await host.quit();
  expect(await (await startScriptedHost()).quib.docs.rootsList()).toEqual(roots);
});

test.each([
  { stored: '{"roots":[]}', labels: [] },
  { stored: '{"roots":[null,{"label":"Mine","path":3},"x"]}', labels: ["Mine"] },
  { stored: '{"roots":[{"label":"Mine"', labels: ["Documents"], isSetAside: true },
  { stored: '[{"label":"Mine"}]', labels: ["Documents"], isSetAside: true },
])("the stored roots $stored are never lost", async ({ stored, labels, isSetAside }) => {
  put(ROOTS, stored);
  const { quib } = await startScriptedHost();
  const roots = await quib.docs.rootsList();
  expect(roots).toMatchObject(labels.map((label) => ({ label, recursive: true })));
  expect(readFileSync(isSetAside ? `${ROOTS}.bad` : ROOTS, "utf8")).toBe(stored);
});

test("the page's list is filled in and saved; what is no list changes nothing", async () => {
  const { quib } = await startScriptedHost();
  const saved = await quib.docs.rootsSet(loose({ path: "~/Notes", extra: 1 }, null));
  const root = { id: UUID, label: "Untitled", path: "~/Notes", glob: null };
  expect(saved).toEqual([{ ...root, enabled: true, recursive: true, isDefault: false }]);
  expect(await quib.docs.rootsSet(JSON.parse("{}"))).toEqual(saved);
  expect(JSON.parse(readFileSync(ROOTS, "utf8"))).toEqual({ version: 1, roots: saved });
  expect(existsSync(`${ROOTS}.bad`)).toBe(false);

  mkdirSync(`${ROOTS}.new`);
  await expect(quib.docs.rootsSet([])).rejects.toThrow();
  expect(await quib.docs.rootsList()).toEqual(saved);
});

test("sends each note once for each root that holds it, and again at a rescan", async () => {
  for (const name of ["README.MD", "scan.pdf", ".md", "sub/plan.yml"]) put(inHome("Notes", name));
  const { quib } = await startScriptedHost();
  const notes = collect(quib.docs.onAutoImport);
  const sent = () => notes.map((note) => `${note.rootId} ${note.relativePath}`).sort();
  await quib.docs.rootsSet(
    loose(
      { id: "deep", path: "~/Notes" },
      { id: "flat", path: "~/Notes", recursive: false },
      { id: "off", path: "~/Notes", enabled: false },
      { id: "sub", path: "~/Notes/sub" },
      { id: "missing", path: "~/Nowhere" },
    ),
  );
  const all = ["deep README.MD", "deep sub/plan.yml", "flat README.MD", "sub plan.yml"];
  await expect.poll(sent).toEqual(all);
  notes.length = 0;
  expect(await quib.docs.rescan()).toEqual({ rescanned: 4 });
  await expect.poll(sent).toEqual(all);
});

test("a note comes with its digest, and a renamed one goes and comes", async () => {
  const path = put(inHome("Documents/quib/a.md"), "abc");
  const { quib } = await startScriptedHost();
  const notes = collect(quib.docs.onAutoImport);
  const removed = collect(quib.docs.onFileRemoved);
  const rootId = (await quib.docs.rootsList())[0]?.id;
  const note = {
    absolutePath: path,
    relativePath: "a.md",
    rootId,
    rootLabel: "Documents",
    fileText: "abc",
    mtime: statSync(path).mtimeMs,
    size: 3,
    sha256: "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad",
  };
  await expect.poll(() => notes).toEqual([note]);

  // Neither an editor's way of saving nor a file that is no note is a removal.
  renameSync(path, `${path}.old`);
  await pause(10);
  put(path, "abcd");
  await expect.poll(() => notes[1]?.fileText).toBe("abcd");
  rmSync(`${path}.old`);

  const renamed = inHome("Documents/quib/b.md");
  renameSync(path, renamed);
  await expect.poll(() => notes[2]).toMatchObject({ absolutePath: renamed, relativePath: "b.md" });
  expect(removed).toEqual([{ absolutePath: path, rootId }]);
});
