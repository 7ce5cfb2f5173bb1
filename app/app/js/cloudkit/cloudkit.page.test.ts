/*
 * Runs the CloudKit client against a small fake library and a mocked database, from loading the
 * script to mapping, syncing and saving payments. The fake script hands out the global container,
 * whose database methods each test fills with responses. The client keeps its library and
 * container between tests, so the check for an unconfigured client has to come before the first
 * successful set-up. The sync state, in contrast, is cleared before each test.
 */
import { beforeEach, expect, test, vi } from "vitest";
import {
  type CloudTransaction,
  clearSyncState,
  configure,
  fetchTransactions,
  isConfigured,
  loadSyncState,
  mapCKRecordToTransaction,
  mapTransactionToCKRecord,
  runSync,
  saveSyncState,
  saveTransaction,
} from "./cloudkit.ts";

/**
 * Mock factories are moved above the imports, so the settings they return must be hoisted too. The
 * digest is computed from the script itself, so the two stay in step when the script is edited.
 */
const settings = await vi.hoisted(async () => {
  const script = "globalThis.CloudKit = { configure() {}, getDefaultContainer: () => container }";
  const digest = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(script));
  return {
    CLOUDKIT_CONTAINER: "payments",
    CLOUDKIT_LIBRARY: `data:text/javascript,${script}`,
    CLOUDKIT_LIBRARY_DIGEST: `sha256-${btoa(String.fromCharCode(...new Uint8Array(digest)))}`,
  };
});
vi.mock("@quibra/common/build-settings", () => settings);

const PAYMENT = {
  uuid: "u1",
  date: "2024-03-05",
  raw: "CAFE",
  amount: -4.5,
  balance: 0,
  tags: ["Café"],
  needsReview: true,
  modifiedAt: "1999-01-01",
};

const record = (recordName: string, fields = {}) => ({ recordName, recordChangeTag: "t", fields });
const names = (transactions: CloudTransaction[]) =>
  transactions.map(({ _ck_recordName }) => _ck_recordName);

const database = {
  performQuery: vi.fn(),
  fetchRecordChanges: vi.fn(),
  saveRecords: vi.fn(),
};

// The fake script looks up this global only when the default container is asked for, so it is
// enough to set it before the first set-up.
Object.assign(globalThis, { container: { privateCloudDatabase: database } });

beforeEach(() => {
  clearSyncState();
  vi.resetAllMocks();
});

test("the library runs only if it is the one that the build names", async () => {
  await expect(fetchTransactions()).rejects.toThrow("CloudKit not configured");
  const append = vi.spyOn(document.head, "append").mockImplementationOnce((script) => {
    if (script instanceof HTMLScriptElement) script.src += ";alert()";
    document.head.appendChild(script as Node);
  });
  await expect(configure("key")).rejects.toThrow("Failed to load CloudKit JS SDK");
  expect([append.mock.calls.length, globalThis.CloudKit, isConfigured()]).toEqual([
    1,
    undefined,
    false,
  ]);
  append.mockRestore();
  // The failed attempt left no library behind, so a second call loads it anew.
  await configure("key");
  expect(isConfigured()).toBe(true);
});

test("a payment survives its way through a record, but for a balance of 0", () => {
  const written = mapTransactionToCKRecord(PAYMENT, "r1", "t1");
  expect(written).toMatchObject({
    recordType: "CD_Transaction",
    recordName: "r1",
    recordChangeTag: "t1",
    fields: { CD_date: { value: Date.UTC(2024, 2, 5) }, CD_needsReview: { value: 1 } },
  });
  expect(Object.keys(written.fields ?? {})).toHaveLength(14);
  // The date comes back as a full time in UTC, absent texts as empty ones, and the old
  // modification time is not kept.
  expect(mapCKRecordToTransaction(written)).toEqual({
    ...PAYMENT,
    date: "2024-03-05T00:00:00.000Z",
    balance: null,
    desc: "",
    account: "",
    cat: "",
    sub: "",
    type: "",
    importedAt: null,
    modifiedAt: expect.not.stringContaining("1999"),
    _ck_recordName: "r1",
    _ck_changeTag: "t1",
  });
  // A change tag belongs to an existing record, so it is dropped when there is no record name.
  expect(mapTransactionToCKRecord({}, null, "t1")).not.toHaveProperty("recordChangeTag");
  expect(() => mapTransactionToCKRecord({ date: "soon" })).toThrow("Unreadable date: soon");
});

test("a record's fields can be absent, but its times must be times", () => {
  // Only 1 stands for true, and tags that cannot be decoded become an empty list instead of an
  // error.
  const fields = { CD_needsReview: { value: 2 }, CD_tags: { value: "?" } };
  const empty = { uuid: null, date: null, amount: null, tags: [], needsReview: false };
  expect(mapCKRecordToTransaction({ fields })).toMatchObject(empty);
  expect(mapCKRecordToTransaction({})).toMatchObject(empty);
  const wrong = { fields: { CD_date: { value: "2024-03-05" } } };
  expect(() => mapCKRecordToTransaction(wrong)).toThrow(RangeError);
});

test("the first sync fetches all pages, and one with a token only the changes", async () => {
  await configure("key");
  const onBatch = vi.fn();
  database.performQuery
    .mockResolvedValueOnce({ records: [record("a")], moreComing: true, continuationMarker: "m" })
    .mockResolvedValueOnce({ records: [record("b"), record("c")] });
  const full = await runSync({ onBatch });
  expect(full).toMatchObject({ deleted: [], isFullSync: true });
  expect(names(full.transactions)).toEqual(["a", "b", "c"]);
  expect(database.performQuery.mock.lastCall).toEqual([
    { recordType: "CD_Transaction", continuationMarker: "m" },
  ]);
  // The second number is a running total: one payment after the first page, three after the
  // second.
  expect(onBatch.mock.calls.map(([batch, total]) => [batch.length, total])).toEqual([
    [1, 1],
    [2, 3],
  ]);
  expect(loadSyncState()).toEqual({ syncToken: null, lastSyncAt: expect.any(String) });

  // The full sync stored no token, so one is set by hand to reach the path that fetches changes.
  saveSyncState({ syncToken: "1", lastSyncAt: null });
  database.fetchRecordChanges
    .mockResolvedValueOnce({ records: [record("d")], syncToken: "2", moreComing: true })
    .mockResolvedValueOnce({ deletedRecords: [{ recordName: "a" }], syncToken: "3" });
  const changes = await runSync();
  expect(changes).toMatchObject({ deleted: ["a"], isFullSync: false });
  expect(names(changes.transactions)).toEqual(["d"]);
  expect(database.fetchRecordChanges.mock.calls.map(([, from]) => from)).toEqual([
    { syncToken: "1" },
    { syncToken: "2" },
  ]);
  expect(loadSyncState().syncToken).toBe("3");
});

// A missing token and the starting token both count as places already read. Going on from either
// would repeat the same pages forever, so the sync throws.
test.each([
  [
    "an error",
    { hasErrors: true, errors: [{ ckErrorCode: "BUSY", reason: "later" }] },
    "BUSY — later",
  ],
  ["more to come without a token", { moreComing: true }, "did not say where"],
  ["more to come from the same token", { moreComing: true, syncToken: "1" }, "did not say where"],
])("%s ends the sync, and the next one starts from the same token", async (_, page, reason) => {
  await configure("key");
  saveSyncState({ syncToken: "1", lastSyncAt: null });
  database.fetchRecordChanges.mockResolvedValue(page);
  await expect(runSync()).rejects.toThrow(reason);
  // The state is written only after the last page has been read, so a failure leaves the old token
  // in place.
  expect(loadSyncState()).toEqual({ syncToken: "1", lastSyncAt: null });
});

test("a payment that has changed elsewhere is not overwritten", async () => {
  await configure("key");
  // The server's copy carries the tag "t" while the payment was read with "t0". The error passes
  // on that copy, already mapped to a payment, so the caller gets the current tag with it.
  const serverRecord = record("r1", { CD_cat: { value: "Dining" } });
  const errors = [{ ckErrorCode: "SERVER_RECORD_CHANGED", serverRecord }];
  database.saveRecords.mockResolvedValueOnce({ hasErrors: true, errors });
  await expect(
    saveTransaction({ _ck_recordName: "r1", _ck_changeTag: "t0" }),
  ).rejects.toMatchObject({
    message: "Conflict: server record is newer",
    code: "CONFLICT",
    serverRecord: { cat: "Dining", _ck_changeTag: "t" },
  });
  expect(database.saveRecords.mock.lastCall).toMatchObject([
    [{ recordName: "r1", recordChangeTag: "t0" }],
  ]);
  database.saveRecords.mockResolvedValueOnce({ records: [serverRecord] });
  // A successful save returns the record as the server sent it, not mapped to a payment.
  expect(await saveTransaction({})).toBe(serverRecord);
});
