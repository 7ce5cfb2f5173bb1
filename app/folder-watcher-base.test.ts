import { mkdirSync, readFileSync, rmSync, symlinkSync } from "node:fs";
import { homedir } from "node:os";
import { relative } from "node:path";
import { setTimeout as pause } from "node:timers/promises";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import {
  expandRoot,
  startWatching,
  type WatchConfig,
  type WatchRoot,
} from "./folder-watcher-base.ts";
import { writeSlowly } from "./folders/write-slowly.ts";
import { emptyHome, inHome, put } from "./testing.ts";

beforeEach(emptyHome);

function watch(roots: WatchRoot[], config: WatchConfig<WatchRoot> = {}) {
  const seen: string[] = [];
  const controller = startWatching({
    roots,
    watcherOpts: { writeWait: { quietMs: 40, pollMs: 10 } },
    onFile: (path, { label }) => seen.push(`${label} ${relative(homedir(), path)}`),
    onUnlink: (path) => seen.push(`removed ${relative(homedir(), path)}`),
    ...config,
  });
  onTestFinished(controller.stop);
  return { controller, seen };
}

test.each<[WatchRoot, string[]]>([
  [{ path: "~/cloud" }, ["cloud"]],
  [{ path: "~cloud", glob: "" }, ["cloud"]],
  [{ path: "~/missing" }, []],
  [{ path: "" }, []],
  [{ path: "." }, []],
  [{ path: "~/cloud", glob: "Drive-*/quib" }, ["cloud/Drive-Home/quib", "cloud/Drive-Work/quib"]],
  [{ path: "~/cloud", glob: "Drive-W??k" }, ["cloud/Drive-Work"]],
  [{ path: "~/cloud", glob: "drive-*" }, []],
  [{ path: "~/cloud", glob: "Old (1)" }, ["cloud/Old (1)"]],
  [{ path: "~/cloud", glob: "Old....." }, []],
  [{ path: "~/cloud", glob: "Drive-*/" }, []],
  [JSON.parse('{"path":7}'), []],
])("the root %j stands for %j", (root, folders) => {
  for (const folder of ["Drive-Home/quib", "Drive-Work/quib", "Drive-None", "Old (1)"]) {
    mkdirSync(inHome("cloud", folder), { recursive: true });
  }
  symlinkSync(inHome("cloud/Drive-Home"), inHome("cloud/Drive-Link"));
  expect(expandRoot(root)).toEqual(folders.map((folder) => inHome(folder)));
});

test("reports what is there, what comes, changes and goes, but nothing hidden", async () => {
  const hidden = [".private/a.md", ".b.md", "node_modules/c.md", "d.lock", "e.swp"];
  for (const name of [...hidden, "kept.md"]) put(inHome("notes", name));
  put(inHome(".config/notes/f.md"));
  const { seen } = watch([
    { label: "Hidden", path: "~/.config/notes" },
    { label: "Notes", path: "~/notes" },
  ]);
  await expect.poll(() => seen).toEqual(["Notes notes/kept.md"]);

  const path = put(inHome("notes/deep/er/new.md"));
  await expect.poll(() => seen).toHaveLength(2);
  put(path, "TEXT");
  await expect.poll(() => seen).toHaveLength(3);
  rmSync(path);
  await expect
    .poll(() => seen.slice(1))
    .toEqual([
      "Notes notes/deep/er/new.md",
      "Notes notes/deep/er/new.md",
      "removed notes/deep/er/new.md",
    ]);
});

test("a file that is still being written when watching begins is reported once, whole", async () => {
  const path = put(inHome("notes/long.md"), "");
  const lengths: number[] = [];
  watch([{ path: "~/notes" }], {
    watcherOpts: {},
    onFile: (file) => lengths.push(readFileSync(file).length),
  });
  await writeSlowly(path, Array(3).fill("x".repeat(100)));
  await expect.poll(() => lengths).toEqual([300]);
});

test("a root that stays keeps its watcher, and only a restart reports its files again", async () => {
  for (const folder of ["a", "b", "c"]) put(inHome(folder, "note.md"));
  const a = { id: "a", label: "A", path: "~/a" };
  const b = { id: "b", label: "B", path: "~/b" };
  const { controller, seen } = watch([a, { ...b, enabled: false }]);
  await expect.poll(() => seen).toEqual(["A a/note.md"]);

  controller.setRoots([{ ...a, label: "Renamed" }, b]);
  await expect.poll(() => seen).toContain("B b/note.md");
  put(inHome("a/later.md"));
  await expect.poll(() => seen).toEqual(["A a/note.md", "B b/note.md", "A a/later.md"]);
  expect(controller.listExpanded()).toBe(2);

  seen.length = 0;
  controller.restart([b]);
  put(inHome("a/unwatched.md"));
  await expect.poll(() => seen).toEqual(["B b/note.md"]);
  controller.stop();
  expect(controller.listExpanded()).toBe(0);
});

test("listeners run one at a time, and one that fails stops nothing", async () => {
  const errors = vi.spyOn(console, "error").mockImplementation(() => {});
  for (const name of ["1", "2", "3"]) put(inHome("notes", name));
  const steps: string[] = [];
  watch([{ path: "~/notes" }], {
    async onFile() {
      steps.push("begins");
      await pause(30);
      steps.push("ends");
      throw new Error("unreadable");
    },
  });
  await expect.poll(() => errors).toHaveBeenCalledTimes(3);
  expect(steps.join(" ")).toBe("begins ends begins ends begins ends");
});
