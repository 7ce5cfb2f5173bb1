import { LINK_ORIGIN, type Quib } from "@quibra/common";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { deleteDatabase } from "#js/store/test-database.ts";
import { getTransactions } from "#js/store.ts";
import { click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { closeSettings, openSettings } from "../settings/settings.ts";
import { clearAllNotifications, NOTIFICATIONS } from "../state/notices.ts";
import { showRows } from "../testing.ts";
import { BankConnect } from "./bank-connect.ts";
import { saveLinkedAccounts, syncAllAccounts } from "./bank-link.ts";

// Vitest hoists this above the imports, so the modules see these addresses from the start. The
// other settings stay as they are.
vi.mock("@quibra/common/build-settings", async (original) => ({
  ...(await original<object>()),
  PLAID_WORKER_URL: "https://worker.test",
  PLAID_URL: "https://bank.test",
  PLAID_LINK_SCRIPT_URL: "https://bank.test/link.js",
}));

const bank = (item_id: string, cursor: string | null = "a") => ({
  ...{ item_id, institution_name: `${item_id} bank`, accounts: [{ type: "credit" }] },
  ...{ cursor, connected_at: "2026-05-01T00:00:00.000Z" },
});
const payment = { date: "2026-05-04", name: "BAKERY", amount: 4.5, transaction_id: "t1" };
const page = { added: [payment], next_cursor: "b", has_more: false };

const notices = () => NOTIFICATIONS.map(({ title, body }) => `${title}: ${body}`);
const asked: string[] = [];
let roster: unknown[];
/**
 * Keyed by the last part of the address. An operation without an entry gets an empty object.
 */
let answers: Record<string, (body: { item_id: string }) => unknown>;

/** Answers as the host does, which does not tell when it cannot save. */
const host = {
  getUserId: async () => "user-1",
  getAccounts: async () => roster,
  saveAccounts: async (next: unknown[]) => {
    roster = next;
  },
};

beforeEach(async () => {
  vi.spyOn(globalThis, "fetch").mockImplementation(async (url, options) => {
    const operation = String(url).replace("https://worker.test/api/plaid/", "");
    asked.push(operation);
    return Response.json(answers[operation]?.(JSON.parse(String(options?.body))) ?? {});
  });
  // A copy, because one test swaps a method and later takes the original back from host.
  globalThis.quib = { bankConnect: { ...host } } as unknown as Quib;
  onTestFinished(() => {
    closeSettings();
    vi.restoreAllMocks();
    globalThis.quib = undefined;
  });
  asked.length = 0;
  roster = [];
  answers = { "link-token": () => ({ link_token: "l" }), transactions: () => page };
  localStorage.clear();
  await deleteDatabase();
  await showRows([]);
  clearAllNotifications();
});

/** Opens the dialog and plays its frame. */
async function openDialog() {
  openSettings("bank-connect");
  await expect.poll(() => texts(".bc-section button")).toEqual(["Connect Bank"]);
  await click("button", "Connect Bank");
  await expect.poll(() => document.querySelector("iframe")).toBeTruthy();
  const source = one<HTMLIFrameElement>("iframe").contentWindow;
  // By default the message looks as if the frame had sent it. A test can pass another origin or
  // source instead.
  return (data: object, sender: MessageEventInit = {}) =>
    window.dispatchEvent(
      new MessageEvent("message", { data, origin: LINK_ORIGIN, source, ...sender }),
    );
}

const success = { type: "success", publicToken: "p", metadata: { institution: { name: "New" } } };

test("the dialog can be left, or fail, and only its own frame is heard", async () => {
  const say = await openDialog();
  // A wrong origin, a wrong window, and a token that is no text. Had one of them been accepted, an
  // exchange would follow the link-token request in the list below.
  say(success, { origin: location.origin });
  say(success, { source: window });
  say({ type: "success", publicToken: 1 });
  expect(await seriousAxeFindings()).toEqual([]);
  await click(".bc-dialog [aria-label=Close]");
  await expect.poll(() => texts(".bc-section button")).toEqual(["Connect Bank"]);
  expect(document.querySelector("iframe")).toBeNull();
  expect([asked, notices()]).toEqual([["link-token"], []]);

  // An empty display message gives way to the error message, and an error with neither gets a
  // fixed text.
  for (const [error, message] of [
    [{ display_message: "", error_message: "Wrong code" }, "Wrong code"],
    [{}, "Plaid Link exited with error"],
  ] as const) {
    (await openDialog())({ type: "exit", error, metadata: {} });
    await expect.poll(notices).toContain(`Bank Connect failed: ${message}`);
    await expect.poll(() => texts(".bc-section button")).toEqual(["Connect Bank"]);
  }
});

test("a bank is linked, which switches its sync on, and disconnected", async () => {
  answers.exchange = () => ({ item_id: "new", accounts: [{ name: "", subtype: "savings" }] });
  const { bankConnect } = globalThis.quib as unknown as { bankConnect: typeof host };
  // Resolves without saving. Since the call itself reports nothing, the failure can only show when
  // the list is read again, and the sync must then stay switched off.
  bankConnect.saveAccounts = async () => {};
  (await openDialog())(success);
  const unsaved = "Bank Connect failed: The linked bank could not be saved";
  await expect.poll(notices).toEqual([unsaved]);
  expect(localStorage.getItem("bankConnect")).not.toBe("true");

  bankConnect.saveAccounts = host.saveAccounts;
  await expect.poll(() => texts(".bc-section button")).toEqual(["Connect Bank"]);
  (await openDialog())(success);
  await expect.poll(notices).toContain("Bank Connected: Imported 1 transaction.");
  await expect.poll(() => texts(".bc-account .settings__info > *")).toEqual(["New", "savings"]);
  expect(localStorage.getItem("bankConnect")).toBe("true");
  // The service counts money spent as positive, so its 4.5 is stored as −4.5.
  expect(await getTransactions()).toMatchObject([
    {
      ...{ date: "2026-05-04", raw: "BAKERY", desc: "BAKERY", amount: -4.5, account: "New" },
      ...{ source: "plaid", plaid_id: "t1", cat: "Other", sub: "" },
    },
  ]);

  vi.spyOn(globalThis, "confirm").mockReturnValue(true);
  await click(".bc-account button");
  await expect.poll(notices).toContain("Bank disconnected: Account removed.");
  expect([roster, asked.at(-1)]).toEqual([[], "disconnect"]);
});

const more = { ...page, has_more: true };

// February has no 30th, so that date has the right form but names no day. In the last two cases
// the list is readable, but the sync cannot go on: the next cursor is absent, or it is the "a"
// that the bank already has, which would not lead any further.
test.each([
  ["no record", [page]],
  ["no list", { ...page, added: undefined }],
  ["an amount that is no number", { ...page, added: [{ ...payment, amount: "4.5" }] }],
  ["a date that is no day", { ...page, added: [{ ...payment, date: "2026-02-30" }] }],
  ["more to come without a cursor", { ...more, next_cursor: undefined }],
  ["more to come from the same cursor", { ...more, next_cursor: "a" }],
])("a page with %s fails its bank alone", async (_, wrong) => {
  // The first three entries are no banks. They must not stop the sync, and they are gone from the
  // list afterwards.
  roster = [null, "x", {}, bank("bad"), bank("good")];
  answers.transactions = ({ item_id }) => (item_id === "bad" ? wrong : page);
  await BankConnect.syncNow();
  // The good bank brings one payment. A count of two includes the one from the bad bank's page,
  // and either is accepted.
  expect(notices()).toEqual([
    "Syncing…: Fetching latest transactions.",
    expect.stringMatching(/^Sync complete: [12] new transactions? imported.$/),
    "Sync issue: bad bank: The bank service sent an answer that Quibra cannot read",
  ]);
  // The failed bank stays at cursor "a", so nothing is skipped when it is synced again. The good
  // one moves on to "b".
  expect(roster).toEqual([bank("bad"), bank("good", "b")]);
});

test("pressing Sync Now twice tells once what came", async () => {
  roster = [bank("item")];
  await Promise.all([BankConnect.syncNow(), BankConnect.syncNow()]);
  // The opening notice is left out, as only the result has to be told once.
  const results = notices().filter((notice) => !notice.startsWith("Syncing"));
  expect(results).toEqual(["Sync complete: 1 new transaction imported."]);
});

test("a sync leaves alone what happens to the list of banks meanwhile", async () => {
  roster = [bank("gone"), bank("again"), bank("kept", null)];
  const now = [bank("again", null), bank("kept", null), bank("new", null)];
  // The callback replaces the list while the sync is under way. "gone" must not come back, "again"
  // was linked anew and keeps its null cursor, "new" is left as it is, and only "kept", whose
  // entry did not change, moves from null to "b".
  const { errors } = await syncAllAccounts("user-1", () => saveLinkedAccounts(now));
  expect(errors).toEqual([]);
  expect(roster).toEqual([bank("again", null), bank("kept", "b"), bank("new", null)]);
});

test("the start syncs only with the user's leave", async () => {
  roster = [bank("item")];
  await BankConnect.autoRefreshOnLaunch();
  expect(asked).toEqual([]);
  localStorage.setItem("bankConnect", "true");
  // Of these two starts with leave given, only one may produce a notice.
  await BankConnect.autoRefreshOnLaunch();
  await BankConnect.autoRefreshOnLaunch();
  expect(notices()).toEqual(["Bank Connect: 1 new transaction imported."]);
});
