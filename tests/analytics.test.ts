/** What the analytics and the training get from the real window, and what the audit of its traffic says. */

import { createServer } from "node:http";
import { text } from "node:stream/consumers";
import { expect, test } from "vitest";
import { answerWelcome, emptyHome, inHome, listen, put } from "../app/testing.ts";
import { build } from "../tools/build.ts";
import { startAsUser } from "./user.ts";

interface AnalyticsEvent {
  event: string;
  properties: Record<string, unknown>;
}

/** Stands in for both services. It stops when the test ends. */
async function startCollector() {
  // The caller holds these same arrays, which grow as requests come in, so a poll on them sees
  // late arrivals.
  const received: AnalyticsEvent[] = [];
  const examples: unknown[] = [];
  const collector = createServer(async (request, response) => {
    const body = await text(request);
    // Events come as a form field holding Base64 of a JSON array, and training examples as plain
    // JSON. A preflight request is no POST, so it passes both branches and just gets the headers.
    if (request.url === "/track") received.push(...JSON.parse(atob(body.replace("data=", ""))));
    else if (request.method === "POST") examples.push(...JSON.parse(body).submissions);
    // The page has another origin than the collector. Without these headers the browser would hold
    // back its JSON posts.
    response.setHeader("Access-Control-Allow-Origin", "*");
    response.setHeader("Access-Control-Allow-Headers", "Content-Type").end("1");
  });
  return { received, examples, address: `http://events.localhost:${await listen(collector)}` };
}

/** Found in all that is the user's own. */
const MARK = "Zanzibar";

/**
 * Each day gives two rows that differ from those of other days, so a second import adds 2 again.
 */
const statement = (day: string) =>
  `Date,Description,Amount\n2026-05-${day},${MARK} TRAVEL,-80\n2026-05-${day},${MARK} CAFE,-4`;

/** An archive whose one file cannot be unpacked. */
function damagedArchive(): Uint8Array {
  const name = Buffer.from(`${MARK}/transactions.csv`);
  const header = Buffer.alloc(30);
  // A ZIP local file header: it announces deflated data by method 8, but plain text follows.
  header.write("PK\u0003\u0004");
  header.writeUInt16LE(8, 8);
  header.writeUInt32LE(MARK.length, 18);
  header.writeUInt16LE(name.length, 26);
  return Buffer.concat([header, name, Buffer.from(MARK)]);
}

test("counts are sent with consent and without a word of the user's, and examples as they are shown", async () => {
  emptyHome();
  answerWelcome();
  const { received, examples, address } = await startCollector();
  const services = { MIXPANEL_TOKEN: "project", MIXPANEL_URL: address, TRAINING_URL: address };
  await build(inHome("build"), false, services);
  const user = await startAsUser(inHome("build"), "--workspace");
  const devTools = await user.devTools();
  const { root } = await devTools.send("DOM.getDocument");
  const selector = { nodeId: root.nodeId, selector: "#fileInput" };
  const { nodeId } = await devTools.send("DOM.querySelector", selector);
  // Folder and file name carry the mark too, so a path that slipped into an event would be
  // noticed. Waiting for the outcome keeps the imports from overlapping. The node id belongs to
  // the loaded document, so this works only until the reload below.
  const choose = async (name: string, content: string | Uint8Array, outcome: string) => {
    const files = [put(inHome(MARK, `${MARK} ${name}`), content)];
    await devTools.send("DOM.setFileInputFiles", { nodeId, files });
    await user.sees("#importStatus").toEqual([expect.stringContaining(outcome)]);
  };

  // This import runs before consent, and must leave neither an id nor an event.
  await choose("1.csv", statement("01"), "2 added");
  await user.sees("#hStatCount").toEqual(["2"]);
  expect(await user.window.evaluate("localStorage.quib_analytics_id")).toBeUndefined();
  expect(received).toEqual([]);

  await user.window.evaluate(`localStorage.setItem("analytics", "true")`);
  await choose("2.csv", statement("02"), "2 added");
  await choose("3.zip", damagedArchive(), "could not be read");
  await choose("4.csv", `${MARK} ${MARK}`, "Unrecognized format");
  await user.clickOn("[data-section-target=transactions]");
  await user.clickOn("#searchInput");
  await user.type(MARK);
  const events = () => received.map(({ event }) => event);
  await expect.poll(events).toContain("filter_used");

  // The audit knows the page's own files and the services of the build, but not this host.
  const addresses = `[location.href, "http://other.localhost:1/"]`;
  // The request to the other host may fail, which allSettled tolerates. The page's own address
  // must not be listed, as the match below allows exactly one violation.
  await user.window.evaluate(`Promise.allSettled(${addresses}.map((address) => fetch(address)))`);
  const violations = async () =>
    (await user.stored("privacy_windows")).flatMap((window) => window.violations);
  await expect.poll(violations).toMatchObject([{ host: "other.localhost" }]);

  // The timer lets this evaluation return before the reload takes its context away.
  await user.window.evaluate("void setTimeout(() => location.reload())");
  await expect.poll(events).toContain("app_opened");
  // 4 is 2 rows from each of the two readable files; the archive and the unrecognized text added
  // none.
  expect(received.at(-1)?.properties).toMatchObject({ transaction_count: 4, account_count: 1 });
  // A set, because events repeat; equality also rules out any event name not listed.
  expect(new Set(events())).toEqual(
    new Set([
      ...["file_imported", "import_error", "filter_used"],
      ...["session_duration", "account_added", "app_opened"],
    ]),
  );
  expect(JSON.stringify(received)).not.toMatch(new RegExp(MARK, "i"));

  await user.sees("#viewName").not.toEqual([""]);
  await user.press("Control+K");
  await user.type("AI Training");
  await user.press("Enter");
  await user.clickOn("#trainingNav .quib-btn--primary");
  await expect.poll(() => examples).toHaveLength(1);
  // Hides the imported function of the same name for the rest of the test.
  const text = expect.any(String);
  expect(examples).toEqual([
    {
      ...{ raw_anonymized: `${MARK} TRAVEL`, cat: text, sub: text, tags: expect.any(Array) },
      ...{ type: text, amount_sign: "debit", source: text },
      user_hash: expect.stringMatching(/^quib[\da-f]{20}$/),
    },
  ]);
});
