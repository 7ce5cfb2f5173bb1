/*
 * Runs the demo's `DataOps` against the page's own store, with only the network, the two browser
 * dialogs and the workspace callbacks replaced. Each test hands the callbacks over through `init`,
 * then loads or resets the sample and reads the descriptions back from the store. The flags
 * `isServed` and `answer` are read at the moment of a request or question, so a test can change
 * them midway.
 */
import { DOWNLOAD_PAGE } from "@quibra/common/build-settings";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { write } from "#js/store/connection.ts";
import { RESTORE_MARK } from "#js/store/ledger.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { deleteDatabase } from "#js/store/test-database.ts";
import { getTransactions, importTransactions, updateTransaction } from "#js/store.ts";
import { loggedErrors, one, stage } from "#js/ui/testing.ts";
import { DataOps } from "./demo.ts";

// Only the download address is replaced. It must not be empty, because `init`, the command list
// and the empty state leave the link out without it.
vi.mock("@quibra/common/build-settings", async (original) => ({
  ...(await original<object>()),
  DOWNLOAD_PAGE: "https://quibra.example/download",
}));

/**
 * The fixed id lets a test edit the loaded row as number 7.
 */
const SAMPLE = { transactions: [{ ...sampleRow({ raw: "RENT" }), id: 7 }] };

const workspace = {
  loadData: vi.fn(async () => {}),
  updateUndoRedoMenu: vi.fn(),
  // Hands out the same two arrays at every call, so a test sees it when the demo empties them in
  // place.
  getUndoStacks: () => stacks,
};
const stacks: { undo: unknown[]; redo: unknown[] } = { undo: [], redo: [] };

const alerts: string[] = [];
let answer = true;
/** Whether the server has the sample. */
let isServed = true;

const descriptions = async () => (await getTransactions()).map(({ raw }) => raw);

beforeEach(async () => {
  stage();
  await deleteDatabase();
  vi.spyOn(window, "fetch").mockImplementation(async () =>
    isServed ? Response.json(SAMPLE) : new Response("", { status: 404 }),
  );
  Object.assign(globalThis, {
    confirm: () => answer,
    alert: (text: string) => alerts.push(text),
  });
  // Runs after a failed test too, so a changed flag does not reach the next one.
  onTestFinished(() => {
    isServed = true;
    answer = true;
  });
  // Emptied in place, because the `alert` above keeps pushing to this very array.
  alerts.length = 0;
  workspace.loadData.mockClear();
});

test("every load sets the visitor's privacy, and links to the application", async () => {
  // A stored choice to the contrary shows that `init` overwrites it.
  localStorage.setItem("analytics", "false");
  // A page without a place for the link is fine too.
  DataOps.init(workspace);
  const place = stage();
  place.className = "sidebar-feedback";
  place.textContent = "Feedback";
  DataOps.init(workspace);
  const { crashReports, analytics, privacyPreset } = localStorage;
  expect([crashReports, analytics, privacyPreset]).toEqual(["true", "true", "relaxed"]);
  const link = one<HTMLAnchorElement>(".sidebar-feedback > a:first-child");
  expect([link.href, link.target, link.rel]).toEqual([DOWNLOAD_PAGE, "_blank", "noopener"]);
  expect(place.textContent).toBe(" Get Mac AppFeedback");
  const commands = DataOps.getCommandActions().map(({ id }) => id);
  expect(commands).toEqual(["reset_demo", "download_app", "apply-rules"]);
});

test("the first visit brings the sample, also after one that was cut off, and later ones keep it", async () => {
  await importTransactions([sampleRow({ raw: "HALF" })]);
  // The mark says that the store was empty before the interrupted restore. Recovery must therefore
  // remove HALF; otherwise the count would be 1 and `autoLoadIfEmpty` would return without
  // loading.
  await write(["schema_meta"], (meta) => meta.put({ key: RESTORE_MARK, hadRows: false }));
  vi.spyOn(console, "warn").mockImplementation(() => {});
  DataOps.init(workspace);
  await DataOps.autoLoadIfEmpty();
  expect(await descriptions()).toEqual(["RENT"]);
  await updateTransaction(7, { raw: "MINE" });
  // The store now holds one row, so this call ends before it fetches anything.
  await DataOps.autoLoadIfEmpty();
  expect(await descriptions()).toEqual(["MINE"]);
  expect(workspace.loadData).toHaveBeenCalledOnce();
});

test("a reset discards the visitor's changes, but only once it is confirmed", async () => {
  await importTransactions([sampleRow({ raw: "MINE" })]);
  DataOps.init(workspace);
  stacks.undo.push("an edit");
  answer = false;
  await DataOps.resetDemoData();
  expect([await descriptions(), stacks.undo]).toEqual([["MINE"], ["an edit"]]);
  answer = true;
  await DataOps.resetDemoData();
  expect([await descriptions(), stacks.undo]).toEqual([["RENT"], []]);
});

test("after a reset that failed, the empty workspace offers the sample again", async () => {
  const logged = loggedErrors();
  await importTransactions([sampleRow()]);
  DataOps.init(workspace);
  isServed = false;
  await DataOps.resetDemoData();
  // The store is cleared before the sample is fetched, so the 404 leaves it empty. The one
  // `loadData` call, made without arguments, comes from the error branch.
  expect([await descriptions(), workspace.loadData.mock.calls]).toEqual([[], [[]]]);
  stage().append(...DataOps.getEmptyStateHTML());
  const loadBtn = one<HTMLButtonElement>(".btn-primary");
  loadBtn.click();
  // Checked in the same turn as the click, before the request can have been answered.
  expect([loadBtn.disabled, loadBtn.textContent]).toEqual([true, "Loading…"]);
  await expect.poll(() => loadBtn.disabled).toBe(false);
  expect(alerts).toEqual([
    "Failed to reset demo data: Failed to fetch demo data (HTTP 404)",
    "Failed to load demo data: Failed to fetch demo data (HTTP 404)",
  ]);
  expect(logged).toEqual(["[Demo] Reset failed:", "Demo data load failed:"]);

  isServed = true;
  loadBtn.click();
  // The label returns only after loading has ended, so the store can be read next.
  await expect.poll(() => loadBtn.textContent).toBe(" Load Demo Data");
  expect(await descriptions()).toEqual(["RENT"]);
});
