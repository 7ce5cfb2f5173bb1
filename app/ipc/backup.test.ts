import { mkdirSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { createScriptedDesktop } from "../desktop/scripted.ts";
import { startHost } from "../host.ts";
import { userDataFolder } from "../paths.ts";

const FILE = join(userDataFolder(), "pre-import-backup.json");

vi.spyOn(console, "log").mockImplementation(() => {});
const desktop = createScriptedDesktop({ paths: { userData: userDataFolder(), home: "" } });
await startHost(desktop);

async function ask(kind: string, ...args: unknown[]): Promise<unknown> {
  const page = desktop.window.loadPage();
  page.send({ type: "request", id: 1, kind, args });
  await expect.poll(() => page.received).toHaveLength(1);
  return page.received[0];
}

test("keeps the safety copy until the page has it deleted", async () => {
  const backup = { transactions: [{ raw: "CAFÉ" }] };
  expect(await ask("backupRead")).toMatchObject({ value: null });
  await ask("backupWrite", backup);
  expect(readFileSync(FILE, "utf8")).toBe(JSON.stringify(backup));
  expect(await ask("backupRead")).toMatchObject({ value: backup });
  await ask("backupDelete");
  expect(await ask("backupExists")).toMatchObject({ value: false });
  expect(await ask("backupDelete")).toMatchObject({ type: "answer" });
});

test("a torn copy exists, but reads as none", async () => {
  writeFileSync(FILE, '{"transactions":[');
  expect(await ask("backupExists")).toMatchObject({ value: true });
  expect(await ask("backupRead")).toMatchObject({ value: null });
});

test("the page learns of a copy that could not be written", async () => {
  mkdirSync(`${FILE}.new`);
  expect(await ask("backupWrite", { transactions: [] })).toMatchObject({ type: "failure" });
});
