/** Chat in the real window, so under the real security policy, against a scripted relay. */

import { expect, test } from "vitest";
import { callsTool, event, says, textPiece } from "../app/app/js/chat/sample-events.ts";
import { inHome, put } from "../app/testing.ts";
import { cutAt, type Step, startRelay } from "./chat-relay.ts";
import { startAsUser, useBuild } from "./user.ts";

/**
 * Three equal charges a month apart, so the tools below have known results: 3 × 15.5 = 46.5 in
 * all, 15.5 for May alone, and one monthly subscription last seen on 2026-05-05.
 */
const STATEMENT = `Date,Description,Amount
2026-03-05,NETFLIX.COM,-15.5
2026-04-05,NETFLIX.COM,-15.5
2026-05-05,NETFLIX.COM,-15.5`;

/**
 * Direct children only, so a piece of text and a tool call each give one entry, in the order of
 * the turn.
 */
const ANSWER = ".chat-message--assistant > *";
const ERROR = ".chat-error";

const folder = useBuild();

/**
 * Stores the relay's address before it opens the chat. A restart has to call this again, which
 * leaves the history in place and writes the same address once more.
 */
async function openChat(relayUrl: string) {
  const user = await startAsUser(folder);
  await user.window.evaluate(`localStorage.quib_chat_worker_url = "${relayUrl}"`);
  await user.press("Control+k");
  await user.type("Chat");
  await user.press("Enter");
  return {
    ...user,
    async ask(question: string) {
      await user.clickOn(".chat-composer textarea");
      await user.type(question);
      await user.press("Control+Enter");
    },
    // The send button is enabled again once a turn is over, whether it ended in an answer or an
    // error.
    turnEnds: () => user.sees(".chat-send:enabled").toHaveLength(1),
  };
}

test("an answer streams around a tool call, and is still there after a restart", async () => {
  const relay = await startRelay();
  let user = await openChat(relay.url);
  const rest = says(" About 46 €.");
  // With only ASCII before it, the index of the euro sign is also its byte offset. Adding 1
  // therefore cuts after the first of its three UTF-8 bytes, and a reader that decodes each chunk
  // by itself would garble the sign.
  const [head, tail] = cutAt(rest.indexOf("€") + 1, rest);
  // The functions hold the stream back. The first waits until the opening text is on screen, which
  // proves that it is shown before the answer is complete. The one between head and tail makes a
  // trip to the window, so that the two halves are written apart.
  relay.answerWith(
    says("Let me look."),
    () => user.sees(ANSWER).toEqual(["Let me look."]),
    callsTool("t1", "getMonthlyTotals"),
    relay.resultOf("t1"),
    head,
    () => user.texts(ANSWER),
    tail,
  );
  await user.ask("Where did it go?");
  const answer = ["Let me look.", "wrench getMonthlyTotals", " About 46 €."];
  await user.sees(ANSWER).toEqual(answer);

  await user.quit();
  // The relay is asked nothing after the restart, so both the question and the answer must come
  // from what was stored.
  user = await openChat(relay.url);
  await user.sees(".chat-message--user").toEqual(["Where did it go?"]);
  await user.sees(ANSWER).toEqual(answer);
});

test("the relay gets only what the chip says", async () => {
  put(inHome("Downloads/quibra/joint/spring.csv"), STATEMENT);
  const relay = await startRelay();
  const user = await openChat(relay.url);
  // The import runs on its own after the start. The tools have known results only when all three
  // rows are stored.
  await expect.poll(() => user.stored("transactions")).toHaveLength(3);
  const [latest] = (await user.stored("transactions")).reverse();
  const { id, date, raw, desc, amount, account, cat, sub } = latest ?? {};

  /** Returns the results of the four tools, after checking all else that the turn sent. */
  async function resultsUnder(label: string) {
    await user.sees(".chat-chip").toEqual([label]);
    // Emptied in place, because the relay keeps pushing to this same array. The ids below return
    // in each round, so a result left from the last one would release resultOf at once.
    relay.requests.length = 0;
    const calls = Object.entries({
      getMonthlyTotals: { from: "2026-05", to: "2026-05" },
      getCategoryBreakdown: {},
      getRecurringSubscriptions: {},
      findTransactions: { predicates: [], limit: 1 },
    });
    // Each call waits for its own result before the next is sent, so the results arrive in the
    // order of the calls and can be compared by position.
    relay.answerWith(
      ...calls.flatMap(([name, input]) => [callsTool(name, name, input), relay.resultOf(name)]),
    );
    await user.ask("Tell me everything");
    await user.turnEnds();

    const [question, ...results] = relay.requests;
    expect(question?.body.context).toEqual({ mode: "prompt_only" });
    expect(question?.headers.authorization).toMatch(/^Bearer anon-[\da-f-]{36}$/);
    // Only the results may hold shared data, so their content is blanked. Paths, headers and the
    // rest of the bodies, including any history, must not name the payee, the amounts or the
    // account's folder.
    const besidesResults = relay.requests.map((sent) => ({
      ...sent,
      body: { ...sent.body, content: 0 },
    }));
    expect(JSON.stringify(besidesResults)).not.toMatch(/netflix|15\.5|46\.5|joint/i);
    return results.map(({ body }) => body.content);
  }

  // Opens the chip, toggles one box and closes the chip again. Box 1 switches the summary;
  // clearing it also ends the sharing of raw rows, as the last round shows.
  async function share(box: number) {
    await user.clickOn(".chat-chip");
    await user.clickOn(`.chat-sharing label:nth-of-type(${box})`);
    await user.clickOn(".chat-chip");
  }

  const nothing = {
    blocked: true,
    reason: "no data shared by user — sharing can be turned on with the privacy chip",
  };
  const reason = "raw_lines context not enabled by user — only aggregates/counts permitted";
  const sums = [
    [{ month: "2026-05", spent: 15.5, income: 0, net: -15.5 }],
    [{ cat, sub, total: 46.5, count: 3 }],
  ];
  expect(await resultsUnder("No data shared")).toEqual([nothing, nothing, nothing, nothing]);
  await share(1);
  // The two blocked tools still tell how many rows they found. The count of 3 ignores the limit of
  // 1 in the call.
  expect(await resultsUnder("Summary on")).toEqual([
    ...sums,
    { blocked: true, reason, count: 1 },
    { blocked: true, reason, count: 3 },
  ]);
  await share(2);
  expect(await resultsUnder("Raw rows on")).toEqual([
    ...sums,
    [{ merchant: desc, amount: -15.5, cadence: "monthly", lastSeen: "2026-05-05" }],
    [{ id, date, raw, desc, amount, account, cat, sub }],
  ]);
  // The rows that were shared a moment ago are not sent again with the history.
  await share(1);
  expect(await resultsUnder("No data shared")).toEqual([nothing, nothing, nothing, nothing]);
});

test("a bad relay costs only its turn", async () => {
  const relay = await startRelay();
  const user = await openChat(relay.url);
  const page = { "Content-Type": "text/html" };
  // Each case pairs a part of the expected message with the steps that provoke it. A step that
  // calls writeHead has to come before any text, since the first write sends the headers.
  const cases: [error: string, ...Step[]][] = [
    ["Chat worker rejected the request (401).", (response) => response.writeHead(401)],
    ["chat stream HTTP 502: <h1>Down", (response) => response.writeHead(502, page), "<h1>Down"],
    ["answered with a web page", (response) => response.writeHead(200, page), "<h1>Sign in\n\n"],
    ["Couldn't send: ", says("Half an ans"), (response) => response.destroy()],
  ];
  for (const [error, ...steps] of cases) {
    relay.answerWith(...steps);
    await user.ask("Hello");
    await user.turnEnds();
    // Exactly one error is expected, so the one from the case before must be gone by now.
    await user.sees(ERROR).toEqual([expect.stringContaining(error)]);
  }

  // Broken JSON, a null event and a stray piece come first. None of them may end the turn or raise
  // an error, and the text after them must still be shown.
  relay.answerWith("data: {\n\n", event(null), textPiece("lost", 9), says("Back again."));
  await user.ask("Hello");
  await user.turnEnds();
  await user.sees(ANSWER).toContain("Back again.");
  await user.sees(ERROR).toEqual([]);

  relay.stop();
  await user.ask("Hello");
  await user.sees(ERROR).toEqual([expect.stringContaining(`unreachable at ${relay.url}. `)]);
  await user.turnEnds();
});
