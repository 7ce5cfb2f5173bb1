/** The page's side of `npm run crash`: work to be cut off, and a look at what is left. */

import type { chat } from "#js/chat/chat-facade.ts";
import * as chatHistory from "#js/chat/chat-history.ts";
import * as familyHistory from "#js/family-chat/history.ts";
import type { FamilyChat } from "#js/family-chat/index.ts";
import { requestResult } from "#js/lib/idb.ts";
import { read } from "#js/store/connection.ts";
import { sampleRows } from "#js/store/sample-rows.ts";
import * as store from "#js/store.ts";
import { readTurns } from "./turns.ts";
import { type CrashPage, lastMessageId, QUESTION, type Work } from "./works.ts";

/** What the application itself offers by name. The workspace has its functions on the global scope. */
const shell = globalThis.Quib as { chat: typeof chat; familyChat: FamilyChat };
/**
 * The functions are looked up at each call, with `?.`, because only the edit rounds open the
 * workspace. Where one is absent, the call does nothing and throws nothing.
 */
const workspace = globalThis as unknown as Record<string, (...args: string[]) => Promise<void>>;

/** The workspace edits the rows with this tag. */
const TAG = "holiday";
/**
 * With fewer rows than this in the store, `fill` tags them all.
 */
const TAGGED_ROWS = 1000;

const ARRIVAL_LIMIT_MS = 120_000;

/**
 * The rounds time each work until its promise settles and scale the kill by that: a work of 4 s
 * and a moment of 0.5 mean a kill after 2 s. So a promise must not settle early. Each work is also
 * repeated on what a kill left, and must then end in the same records as one undisturbed run.
 */
const WORK: Record<Work, (size: number) => Promise<unknown>> = {
  import: (rows) => store.storeNewRows(sampleRows(rows, 2)),
  // The ids are numbered from 1, so that the override for `txId` 1 belongs to the first row.
  restore: (rows) =>
    store.importJSON({
      transactions: sampleRows(rows, 3).map((row, index) => ({ ...row, id: index + 1 })),
      accounts: [{ name: "Checking", type: "checking" }],
      overrides: [{ txId: 1, changes: { notes: "From the backup" } }],
    }),
  rename: () => store.renameAccount("Visa", "Everyday card"),
  async edit() {
    // Cleared before the toggle, so that a second run in the same page does not start from the
    // filter of the first.
    await workspace.clearTagFilter?.();
    await workspace.toggleTag?.(TAG);
    await workspace.selectBulkCat?.("Travel", "Hotels");
    await workspace.bulkApplyCategory?.();
    // Undoing and applying again puts three writes in the way of a kill, and still ends with the
    // edit in place.
    await workspace.undoAction?.();
    await workspace.bulkApplyCategory?.();
  },
  async answer() {
    const [thread] = await shell.chat.listThreads();
    const messages = thread ? await shell.chat.listMessages(thread.id) : [];
    // The greeting from `fill` accounts for one answer with usage, so only a second one shows that
    // the question was answered. A cut off answer has no usage, and the question is sent again.
    const isAnswered = messages.filter(({ usage }) => usage).length > 1;
    if (thread && !isAnswered) await shell.chat.send(thread.id, QUESTION);
  },
  // Writes nothing itself: it polls until the member, the thread and the last message can be read.
  // For 20000 records that message is `message-19999`.
  async family(records) {
    const haveArrived = async () =>
      (await familyHistory.getMember("ben")) &&
      (await familyHistory.getThread("home")) &&
      (await familyHistory.getMessage(lastMessageId(records)));
    const end = performance.now() + ARRIVAL_LIMIT_MS;
    while (!(await haveArrived())) {
      if (performance.now() > end) throw new Error("The family's records do not arrive");
      await new Promise((resolve) => setTimeout(resolve, 20));
    }
  },
};

/** These differ from run to run. */
const UNSTEADY = new Set(["exportedAt", "createdAt", "updatedAt", "lastModifiedBy"]);

export default {
  async fill(rows, relayUrl) {
    const { addedIds } = await store.storeNewRows(sampleRows(rows));
    await store.updateAccountMeta("Visa", { type: "credit", creditLimit: 5000 });
    await store.batchUpdateTag(addedIds.slice(0, TAGGED_ROWS), TAG, "add");
    // An undone edit leaves overrides. With these, the records are then the same as before it.
    const tagged = (await store.getTransactions()).filter(({ tags }) => tags?.includes(TAG));
    await store.batchRestore(
      tagged.map(({ id, cat, sub, needsReview }) => ({ id, cat, sub, needsReview })),
    );
    if (!relayUrl) return;
    localStorage.setItem("quib_chat_worker_url", relayUrl);
    await shell.chat.send(null, "Good morning");
    const { id } = await shell.familyChat.ensureHouseholdThread();
    await shell.familyChat.send(id, "Rent is due");
  },
  async perform(work, size) {
    // The page does other things meanwhile, and its log is written to the same database.
    const chatter = setInterval(() => console.debug("[crash] still working"), 10);
    // The timer stops after a failure too, or it would go on writing to the log while `look`
    // reads.
    await WORK[work](size).finally(() => clearInterval(chatter));
  },
  undo: async () => workspace.undoAction?.(),
  async look() {
    const ledger = await store.exportJSON();
    // An index lists the primary keys in its own order, so a lost or stale index entry changes the
    // fingerprint even when the rows themselves are right.
    const indexes = await read(["transactions"], (rows) =>
      Promise.all([...rows.indexNames].map((name) => requestResult(rows.index(name).getAllKeys()))),
    );
    const chats = (await chatHistory.listThreads()).map(async ({ id, title }) => ({
      title,
      ...readTurns(await chatHistory.listMessages(id)),
    }));
    const conversations = await Promise.all(chats);
    const kept = conversations.map(({ title, kept }) => [title, kept]);
    return {
      rows: ledger.transactions.length,
      fingerprint: await digest([ledger, indexes, kept, await familyHistory.exportAll()]),
      undoable: (await store.getStack("undo_stack")).length,
      cutOff: conversations.reduce((sum, { cutOff }) => sum + cutOff, 0),
      leftovers: Boolean(await globalThis.quib?.backupExists?.()),
    };
  },
} satisfies CrashPage;

async function digest(records: unknown): Promise<string> {
  // The replacer runs at every depth, and undefined drops the property. Order still counts: the
  // same records listed in another order give another fingerprint.
  const text = JSON.stringify(records, (key, value) => (UNSTEADY.has(key) ? undefined : value));
  const bytes = await crypto.subtle.digest("SHA-256", new TextEncoder().encode(text));
  return new Uint32Array(bytes).join("-");
}
