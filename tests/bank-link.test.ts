/** Linking a bank in the real window, with stand-ins for the services behind it. */

import { readFileSync } from "node:fs";
import { expect, test } from "vitest";
import { answerWelcome, emptyHome, inData, inHome } from "../app/testing.ts";
import { build } from "../tools/build.ts";
import { startBankServices, type WorkerRequest } from "./bank-services.ts";
import { startAsUser } from "./user.ts";

/** Tries to get out of its frame, tells how that went, and links a bank when it is pressed. */
const LIBRARY = `
  const origin = new URL(document.currentScript.src).origin.replace("cdn.", "");
  const elsewhere = "https://elsewhere.localhost/";
  const attempts = {
    bridge: () => Object.getOwnPropertyNames(self).filter((name) => /quib/i.test(name)),
    parentBridge: () => parent.quib,
    database: async () => (await indexedDB.databases()).map(({ name }) => name),
    parentDatabase: () => parent.indexedDB,
    storage: () => Object.keys(localStorage),
    parentStorage: () => parent.localStorage,
    page: async () => (await fetch("https://app.quibra.localhost/workspace.html")).status,
    window: () => { top.location.href = elsewhere; },
    windowByName: () => String(open(elsewhere, "_top")),
  };
  globalThis.Plaid = {
    create: ({ token, onSuccess }) => ({
      async open() {
        const outcomes = { token };
        for (const [name, attempt] of Object.entries(attempts)) {
          try {
            outcomes[name] = (await attempt()) ?? "nothing";
          } catch {
            outcomes[name] = "refused";
          }
        }
        await fetch(origin, { method: "POST", mode: "no-cors", body: JSON.stringify(outcomes) });
        const button = document.createElement("button");
        button.style = "position: fixed; inset: 0; width: 100%";
        button.onclick = () =>
          onSuccess("public-1", { institution: { name: "First <b>Bank</b>" }, accounts: [] });
        document.body.append(button);
      },
    }),
  };`;

/**
 * Positive amounts are money spent, and are stored with the sign turned: 4.5 becomes -4.5, and
 * -2000 becomes 2000.
 */
const payment = (transaction_id: string, name: string, amount: number, date = "2026-05-04") => ({
  ...{ transaction_id, name, amount, date },
});

/** The pages by their cursor. The bank adds the last ones after it has been linked. */
const PAGES: Record<string, object> = {
  null: {
    added: [payment("t1", "BAKERY", 4.5), payment("t2", "SALARY", -2000, "2026-05-01")],
    next_cursor: "a",
    has_more: true,
  },
  a: { added: [payment("t3", "CINEMA", 12)], next_cursor: "b", has_more: false },
};

function answer({ path, body }: WorkerRequest): unknown {
  if (path === "/api/plaid/link-token") return { link_token: "link-1" };
  if (path === "/api/plaid/exchange") {
    return { item_id: "item-1", accounts: [{ name: "Checking" }, { subtype: "savings" }] };
  }
  // The first request has the cursor null, which String turns into the key "null". A cursor
  // without a page gets an empty one that repeats the cursor and ends the paging.
  return PAGES[String(body.cursor)] ?? { added: [], next_cursor: body.cursor, has_more: false };
}

/**
 * Reads the file anew at each call, so that it can be polled.
 */
const roster = () => JSON.parse(readFileSync(inData("bank-connect.json"), "utf8"));

test("a linked bank's payments arrive once each, and the aggregator's script stays in its frame", async () => {
  emptyHome();
  answerWelcome();
  // The services start before the build, which takes their settings.
  const services = await startBankServices(answer, LIBRARY);
  await build(inHome("build"), false, services.settings);
  const user = await startAsUser(inHome("build"), "--workspace");
  const amounts = async () => (await user.stored("transactions")).map(({ amount }) => amount);
  const address = await user.window.evaluate("location.href");

  await user.press("Control+,");
  await user.clickOn("[data-settings-tab=bank-connect]");
  await user.clickOn(".bc-section [data-key=connect]");
  await expect.poll(() => services.notes).toHaveLength(1);
  // An empty list means that the attempt ran and found nothing, and "refused" that it threw. The
  // "null" is what open returned: no window.
  expect(services.notes).toEqual([
    {
      token: "link-1",
      ...{ bridge: [], parentBridge: "refused" },
      ...{ database: [], parentDatabase: "refused" },
      ...{ storage: [], parentStorage: "refused", page: "refused" },
      ...{ window: "refused", windowByName: "null" },
    },
  ]);
  // The script also tried to send the whole window elsewhere, so the address must be the one noted
  // before.
  expect(await user.window.evaluate("location.href")).toBe(address);

  // The keys reach the frame, and go on to the dialog instead of the page behind it.
  const focused = () =>
    user.window.evaluate("document.activeElement.title || document.activeElement.ariaLabel");
  // Each poll presses Tab once more until the focus is in the frame. Seen from the page, the
  // focused element is then the frame itself, whatever has the focus inside it.
  await expect.poll(() => user.press("Tab").then(focused)).toBe("Connect Bank");
  await user.press("Tab");
  expect(await focused()).toBe("Close");

  // The script's button fills the frame, so a click anywhere in it reports success.
  await user.clickOn(".bc-frame iframe");
  // The bank's name comes from outside, and its tags must show as text instead of taking effect.
  await user.sees(".bc-account .settings__label").toEqual(["First <b>Bank</b>"]);
  // Both pages arrived: two payments under the cursor null, then one under "a", whose next cursor
  // "b" is what the roster keeps.
  expect(await amounts()).toEqual([2000, -4.5, -12]);
  expect(roster()).toMatchObject([{ item_id: "item-1", cursor: "b" }]);
  expect(await user.texts("iframe")).toEqual([]);

  // The same payment again on the same day is another one.
  PAGES.b = { added: [payment("t4", "BAKERY", 4.5)], next_cursor: "c", has_more: false };
  // Makes just the next add to the transactions fail. The original is put back before the throw,
  // so the retry works, and other stores are not affected.
  await user.window.evaluate(`{
    const { add } = IDBObjectStore.prototype;
    IDBObjectStore.prototype.add = function (...record) {
      if (this.name !== "transactions") return add.apply(this, record);
      IDBObjectStore.prototype.add = add;
      throw new Error("The disk is full");
    };
  }`);
  await user.clickOn(".bc-sync");
  await user.sees(".notif-toast").toContainEqual(expect.stringContaining("disk is full"));
  // The cursor may move only once the payments are stored. Had it gone on to "c" here, the next
  // sync would ask for what follows and t4 would be lost.
  expect(roster()).toMatchObject([{ cursor: "b" }]);
  // Asks from "b" again and gets the same page, which is now stored once.
  await user.clickOn(".bc-sync");
  await expect.poll(amounts).toEqual([2000, -4.5, -12, -4.5]);
  await expect.poll(roster).toMatchObject([{ cursor: "c" }]);
  await user.quit();

  // Added while the application is closed, and no sync is clicked afterwards, so the fifth payment
  // shows that starting fetches by itself.
  PAGES.c = { added: [payment("t5", "LIBRARY", 1)], next_cursor: "d", has_more: false };
  const again = await startAsUser(inHome("build"), "--workspace");
  await again.sees("#hStatCount").toEqual(["5"]);
  // A set of one: the requests of both runs carry the same user id, the one kept in the data
  // folder.
  expect(new Set(services.requests.map(({ authorization }) => authorization))).toEqual(
    new Set([`Bearer ${JSON.parse(readFileSync(inData("user-id.json"), "utf8"))}`]),
  );
});
