/*
 * Drives the host's end of the bridge against a scripted window, with no real page. Each test
 * connects new channels to one window and plays the page by hand: it loads a document, sends
 * requests or `listening` messages, and looks at what the document has received. Much depends on
 * the order of loading, listening and sending, since an event without a listener may wait in a
 * queue, wait in a bulk feed or be dropped.
 */
import { expect, test } from "vitest";
import { createChannels } from "./channels.ts";
import { createScriptedDesktop } from "./desktop/scripted.ts";

const WINDOW = {
  title: "",
  width: 1000,
  height: 700,
  minWidth: 900,
  minHeight: 500,
  icon: "",
  background: { light: "", dark: "" },
  origin: "https://app.quibra.localhost",
  entry: "/",
  answer: async () => ({ status: 404, headers: {}, body: new Uint8Array() }),
  script: "",
  devTools: false,
  developerMode: false,
};

function connect() {
  const channels = createChannels();
  const desktop = createScriptedDesktop();
  desktop.createWindow(WINDOW);
  const { window } = desktop;
  return { channels, window, send: channels.connect(window) };
}

const file = (bookmarkKey: string) => ({
  csvText: "",
  accountName: "",
  fileName: "",
  relativePath: "",
  bookmarkKey,
});

test("answers requests, and tells the page of those that fail", async () => {
  const { channels, window } = connect();
  channels.handle("homeDir", () => "/home/user");
  channels.handle("readFile", () => {
    throw new Error("unreadable");
  });
  const page = window.loadPage();
  page.send({ type: "request", id: 1, kind: "homeDir", args: [] });
  page.send({ type: "request", id: 2, kind: "readFile", args: ["/x"] });
  page.send({ type: "request", id: 3, kind: "familyChatPush", args: [] });
  // The answers are asynchronous and may overtake each other, so the test waits for the number and
  // then compares without regard to order.
  await expect.poll(() => page.received).toHaveLength(3);
  expect(page.received).toEqual(
    expect.arrayContaining([
      { type: "answer", id: 1, value: "/home/user" },
      { type: "failure", id: 2, message: "unreadable" },
      { type: "failure", id: 3, message: "No handler for familyChatPush" },
    ]),
  );
});

test("holds files until the page listens for them, and keeps their order", () => {
  const { window, send } = connect();
  const note = { absolutePath: "/a.md", rootId: "r" };
  send("onAutoImport", file("first"));
  send("docs.onFileRemoved", note);
  const page = window.loadPage();
  send("onAutoImport", file("second"));
  // Neither queued nor bulk, so it is dropped: listening for it further down does not bring it
  // back.
  send("onThemeChange", "dark");
  expect(page.received).toEqual([]);

  page.send({ type: "listening", kind: "onAutoImport" });
  page.send({ type: "listening", kind: "onThemeChange" });
  send("onAutoImport", file("third"));
  const kept = page.received as { kind: string; payload: unknown }[];
  // The second file got past the earlier `docs.onFileRemoved`, which still has no listener, so the
  // two kinds wait in separate queues.
  expect(kept.map(({ payload }) => payload)).toEqual([
    file("first"),
    file("second"),
    file("third"),
  ]);

  page.send({ type: "listening", kind: "docs.onFileRemoved" });
  expect(kept.at(-1)).toEqual({ type: "event", kind: "docs.onFileRemoved", payload: note });
});

test("a reloaded page has to listen again", () => {
  const { window, send } = connect();
  const first = window.loadPage();
  first.send({ type: "listening", kind: "onAutoImport" });
  // Loading a document makes it the target and empties the set of kinds listened for, so what the
  // first page asked for no longer counts.
  const second = window.loadPage();
  send("onAutoImport", file("late"));
  expect(second.received).toEqual([]);
  second.send({ type: "listening", kind: "onAutoImport" });
  expect(second.received).toHaveLength(1);
  expect(first.received).toEqual([]);
});

test("bulk events come in batches and in order, let others pass, and outlast a reload", async () => {
  const { window, send } = connect();
  // One record is longer than a whole batch.
  const ids = Array.from({ length: 5000 }, (_, index) => `${index}`.repeat(index === 7 ? 2e5 : 1));
  for (const id of ids) send("onFamilyChatPeer", { kind: "message", payload: { id } });
  const first = window.loadPage();
  first.send({ type: "listening", kind: "onThemeChange" });
  first.send({ type: "listening", kind: "onFamilyChatPeer" });
  send("onThemeChange", "dark");
  // One batch arrives as an array in a single message. The theme event comes right after it, ahead
  // of the thousands of bulk events still waiting.
  expect(first.received).toMatchObject([expect.any(Array), { kind: "onThemeChange" }]);

  const second = window.loadPage();
  // Gives the feed a turn in which it could send, to show that it holds back until the new page
  // listens.
  await new Promise(setImmediate);
  expect(second.received).toEqual([]);
  second.send({ type: "listening", kind: "onFamilyChatPeer" });
  // The batch of the first page and those of the second must add up to all 5000 events in order,
  // with none lost or repeated by the reload.
  await expect
    .poll(() => [first.received[0], ...second.received].flat())
    .toMatchObject(ids.map((id) => ({ payload: { payload: { id } } })));
  // 5000 events in fewer than ten messages, although the record of index 7 alone is 200,000
  // characters long.
  expect(second.received.length).toBeLessThan(10);
});

test("a kind is registered once", () => {
  const { channels } = connect();
  channels.handle("homeDir", () => "");
  expect(() => channels.handle("homeDir", () => "")).toThrow("homeDir");
});
