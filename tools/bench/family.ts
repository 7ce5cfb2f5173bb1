/** Family messaging with 100,000 stored messages, 10,000 of them in the thread that is opened. */

import { upsertMember, upsertThread } from "#js/family-chat/history.ts";
import { familyChat } from "#js/family-chat/index.ts";
import type { FamilyMessage } from "#js/family-chat/records.ts";
import { dispatchPeer } from "#js/family-chat/sync.ts";
import { at, peerMember, peerMessage, peerThread, saying } from "#js/family-chat/testing.ts";
import { idbCount, idbEach, idbGetAllByKey, inTransaction, requestResult } from "#js/lib/idb.ts";
import { randomUuid } from "#js/lib/uuid.ts";
import { mount } from "../../app/app/next/js/views/family.ts";
import { AN_INSTANT, type Figure, type Yardstick } from "./figure.ts";
import { showView } from "./shell-view.ts";
import { atRest, longestWait, painted, time } from "./time.ts";

/**
 * Ten threads of 10,000 messages make 100,000. receiveMessages uses both numbers to check its
 * final count.
 */
const THREADS = 10;
const PER_THREAD = 10_000;
const THREAD = "thread-0";
/**
 * Selects the entry of the thread in the list. It is awaited when the view mounts and clicked to
 * open the thread.
 */
const ROW = `[data-thread-id="${THREAD}"]`;
/** Messages that arrive during a measurement have ids of their own, so the next can remove them. */
const ARRIVED = "new-";

const GET_ALL: Yardstick = {
  name: "reading it with getAll",
  async measure() {
    // The store is prepared before the clock starts, so that neither seeding nor removing messages
    // counts as reading.
    await prepareStore();
    return time(() =>
      withMessages("readonly", (store) => idbGetAllByKey(store.index("byThread"), THREAD)),
    );
  },
};

/**
 * The figures share one store. Each measurement first calls prepareStore, directly or through
 * showThreadList, so it starts from the seeded messages whatever the one before it has added.
 */
export const figures: Figure[] = [
  {
    work: "family: open a thread of 10,000 messages",
    // The inner await mounts the list off the clock, and only the function that it returns, the
    // click up to the last message, is timed.
    measure: async () => time(await showThreadList()),
    yardstick: GET_ALL,
    goal: 2,
    store: "scratch",
  },
  {
    work: "family: from Enter to the bubble in that thread",
    measure: sendMessage,
    yardstick: GET_ALL,
    goal: 4,
    store: "scratch",
  },
  {
    work: "family: 10,000 messages arrive in the open thread",
    // The same arrival is measured by two figures. The clock is passed in: this one takes the
    // whole duration, the next the longest wait within it.
    measure: () => receiveMessages(time),
    yardstick: { name: "bare IndexedDB reading and writing each", measure: storeBare },
    goal: 3,
    rounds: 3,
    store: "scratch",
  },
  {
    work: "family: the longest time without a reaction while they arrive",
    measure: () => receiveMessages(longestWait),
    yardstick: AN_INSTANT,
    goal: 2,
    rounds: 3,
    store: "scratch",
  },
];

/** Mounts the view, and returns a function that opens the thread. */
async function showThreadList(): Promise<() => Promise<void>> {
  await prepareStore();
  await showView(mount, ROW);
  return () => {
    document.querySelector<HTMLElement>(ROW)?.click();
    // Numbering starts at zero, so "Message 9999" is the last one seeded. Seeing it means that the
    // end of the thread is on the screen.
    return shown(`Message ${PER_THREAD - 1}`);
  };
}

async function showThread(): Promise<void> {
  await (await showThreadList())();
  // The thread is marked as read and the page comes to rest here, so that this work does not fall
  // into the measurement that follows.
  await familyChat.markThreadRead(THREAD);
  await atRest();
}

async function sendMessage(): Promise<number> {
  await showThread();
  const field = document.querySelector<HTMLTextAreaElement>(".family-composer__textarea");
  if (!field) throw new Error("The thread has no composer.");
  // A new text each time, so that shown cannot be satisfied by a bubble from an earlier round.
  const text = randomUuid();
  field.value = text;
  field.dispatchEvent(new InputEvent("input", { bubbles: true }));
  const taken = await time(() => {
    field.dispatchEvent(new KeyboardEvent("keydown", { key: "Enter", bubbles: true }));
    return shown(text);
  });
  const [sent] = await familyChat.listMessages(THREAD, { limit: 1 });
  // prepareStore removes only ids that begin with ARRIVED, so the message just sent is looked up
  // and deleted here. Otherwise the thread would grow with each round.
  await withMessages("readwrite", (store) => store.delete(sent?.id ?? ""));
  return taken;
}

/** Lasts until all messages are stored and the last of them is on the screen. */
async function receiveMessages(clock: typeof time): Promise<number> {
  await showThread();
  const messages = arrivals();
  const figure = await clock(async () => {
    // All 10,000 are dispatched without waiting for one another, so they arrive as a burst.
    await Promise.all(messages.map((payload) => dispatchPeer({ kind: "message", payload })));
    // Arrivals are numbered from 10,000, so the last of them is "Message 19999".
    await shown(`Message ${2 * PER_THREAD - 1}`);
  });
  const stored = await withMessages("readonly", idbCount);
  // Ten seeded threads and one more thread's worth of arrivals make 110,000. Any other count means
  // that messages were lost or left over.
  if (stored !== (THREADS + 1) * PER_THREAD) throw new Error("Not all messages were stored.");
  return figure;
}

async function storeBare(): Promise<number> {
  await prepareStore();
  const messages = arrivals();
  return time(() =>
    withMessages("readwrite", async (store) => {
      // The ids are new, so each read finds nothing. It still costs a lookup, as a check for
      // duplicates would.
      await idbEach(messages, ({ id }) => store.get(id));
      await idbEach(messages, (message) => store.put(message));
    }),
  );
}

/**
 * The numbers continue where the seeded ones stop, so these messages are also the latest by time.
 * New ids on each call keep a repeated burst from overwriting an earlier one.
 */
function arrivals(): FamilyMessage[] {
  return Array.from({ length: PER_THREAD }, (_, index) =>
    numbered(PER_THREAD + index, { id: ARRIVED + randomUuid(), threadId: THREAD }),
  );
}

/** Seeds the store the first time, and afterwards removes what an earlier measurement added. */
async function prepareStore(): Promise<void> {
  const self = await familyChat.ensureSelf("Ann");
  const stored = await withMessages("readwrite", (store) => {
    // The tilde sorts after every character of a UUID, so the range covers all arrivals. Seeded
    // ids start with a hexadecimal digit and lie outside it.
    store.delete(IDBKeyRange.bound(ARRIVED, `${ARRIVED}~`));
    // Requests of one transaction run in order, so the count no longer includes the deleted
    // messages.
    return idbCount(store);
  });
  // Only an empty store is seeded; one with any messages is taken as complete.
  if (stored === 0) await seed(self.id);
  await atRest();
}

async function seed(selfId: string): Promise<void> {
  await upsertMember(peerMember());
  // Both members get a read mark on every seeded message.
  const readBy = { ben: at(0), [selfId]: at(0) };
  for (let thread = 0; thread < THREADS; thread += 1) {
    const threadId = `thread-${thread}`;
    await upsertThread(peerThread({ id: threadId, kind: "group", memberIds: ["ben", selfId] }));
    const messages = Array.from({ length: PER_THREAD }, (_, index) =>
      numbered(index, { id: randomUuid(), threadId, readBy }),
    );
    // One transaction for each thread, so 10,000 messages at a time are handed to the database.
    await withMessages("readwrite", (store) => idbEach(messages, (message) => store.put(message)));
  }
}

function numbered(index: number, fields: Partial<FamilyMessage>): FamilyMessage {
  // The time grows with the number: the last seeded message is at(399960) and the first arrival
  // at(400000). The given fields come last, so they can replace any of these.
  return peerMessage({ contents: saying(`Message ${index}`), sentAt: at(index * 40), ...fields });
}

/**
 * Holds the promise and not the database, so calls that overlap while it opens share one
 * connection.
 */
let connection: Promise<IDBDatabase> | undefined;

/**
 * The work may await only requests of its own transaction, because IndexedDB commits a transaction
 * that has none pending.
 */
async function withMessages<T>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => T | Promise<T>,
): Promise<T> {
  connection ??= requestResult(indexedDB.open("quib-family-chat"));
  return inTransaction(await connection, ["messages"], { mode }, (tx) =>
    work(tx.objectStore("messages")),
  );
}

/** Resolves when a bubble with this text has been painted. */
async function shown(text: string): Promise<void> {
  // The list is looked up again at each check, because the view may not have drawn it yet.
  const list = () => document.querySelector(".family-active__messages");
  // A paint comes before the first check, so text that is already in the document counts only once
  // it has had a chance to reach the screen.
  do await painted();
  while (!list()?.textContent.includes(text));
}
