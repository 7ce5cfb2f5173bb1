/** The lists of Documents and dovets, with 2,000 records of 5 KB each, beside 100,000 transactions. */

import { h } from "#js/lib/dom.ts";
import { requestResult } from "#js/lib/idb.ts";
import { required } from "#js/lib/required.ts";
import { getDB, write } from "#js/store/connection.ts";
import * as documentsPage from "../../app/app/next/js/views/documents.ts";
import { AN_INSTANT, type Figure } from "./figure.ts";
import { showView } from "./shell-view.ts";
import { atRest, painted, time } from "./time.ts";

/**
 * Each name serves three purposes: the object store, the key into COLUMNS and the intent that the
 * view is opened with. A new kind must fit all three.
 */
type Kind = "documents" | "dovets";

const RECORDS = 2000;

/**
 * The text has 81 characters, so 70 repeats give 5,670 and the cut leaves exactly 5,000. They are
 * all ASCII, hence 5,000 bytes in UTF-8.
 */
const BODY = "## A heading\n\nSome **plain** words about the [budget](#budget), and a few more.\n\n"
  .repeat(70)
  .slice(0, 5000);

/**
 * These are the cells of the yardstick's table: 12,000 for 2,000 documents and 10,000 for as many
 * dovets.
 */
const COLUMNS: Record<Kind, string[]> = {
  documents: ["code", "title", "intent", "tags", "format", "updatedAt"],
  dovets: ["code", "status", "title", "assignee", "updatedAt"],
};

/**
 * Each kind gives three figures: opening the list, then a click on its first and its last row. The
 * yardstick of the first does not seed, because in every round the work is measured before it, on
 * the same store.
 */
export const figures: Figure[] = (["documents", "dovets"] as const).flatMap((kind): Figure[] => [
  {
    work: `workbench: open 2,000 ${kind}`,
    store: "large",
    async measure() {
      await seed(kind);
      return time(() => open(kind));
    },
    yardstick: { name: "getAll and a bare table", measure: () => time(() => drawBare(kind)) },
    goal: 1.3,
  },
  clickFigure(kind, "first"),
  clickFigure(kind, "last"),
]);

/** The last row costs more, because by then the table has laid out every row. */
function clickFigure(kind: Kind, which: "first" | "last"): Figure {
  return {
    work: `workbench: click the ${which} of 2,000 ${kind}`,
    store: "large",
    rounds: 3,
    // Seeding, opening and scrolling all happen before the clock starts, so the figure holds only
    // the click and what it shows.
    async measure() {
      await seed(kind);
      const host = await open(kind);
      const row = host.querySelector<HTMLElement>(`.tv-tr:${which}-child`);
      required(row, "The table has no rows.");
      // The browser clamps a position this far down to the end of the list, so the height of the
      // table need not be known.
      if (which === "last") row.closest(".tv-scroll")?.scrollTo({ top: 1e9 });
      await atRest();
      required(row.checkVisibility(), "The row is still hidden.");
      return time(async () => {
        row.click();
        await painted();
        // One paint is all the view gets. If neither a preview nor a form is there by then, the
        // figure fails instead of reporting a fast click that did nothing.
        required(host.querySelector(".documents__preview, .record-form"), "Nothing was shown.");
      });
    },
    yardstick: AN_INSTANT,
    goal: 1,
  };
}

function open(kind: Kind): Promise<HTMLElement> {
  const params = { intent: kind };
  // The params replace those of the context, and this is how one view serves both kinds.
  return showView((host, ctx) => documentsPage.mount(host, { ...ctx, params }), ".tv-tr");
}

/**
 * The read, the building of the rows and the paint all count. String joins a list with commas, so
 * the tags of record 3 become "money,week-3".
 */
async function drawBare(kind: Kind): Promise<void> {
  const records = await requestResult((await getDB()).transaction(kind).objectStore(kind).getAll());
  const lines = records.map((record) =>
    h("tr", {}, ...COLUMNS[kind].map((key) => h("td", {}, String(record[key])))),
  );
  document.body.append(h("table", {}, h("tbody", {}, ...lines)));
  await painted();
}

/** Bypasses the change log and leaves the transactions alone, because other figures read those. */
async function seed(kind: Kind): Promise<void> {
  const count = (await getDB()).transaction(kind).objectStore(kind).count();
  // Only an empty store is filled. One that already holds records is left as it is, so later
  // rounds reuse the same 2,000.
  if ((await requestResult(count)) === 0) {
    await write([kind], (store) => {
      for (let index = 0; index < RECORDS; index += 1) store.put(sampleRecord(index));
    });
  }
  await atRest();
}

/**
 * One shape serves both kinds. The values cycle with the index: record 57 gets the tag week-5, the
 * status "open" and the assignee "Sam", and is dated 57 hours back.
 */
function sampleRecord(index: number) {
  return {
    id: crypto.randomUUID(),
    code: `dc-${index}`,
    title: `Plan the household budget for week ${index}`,
    body: BODY,
    format: "markdown",
    intent: ["note"],
    tags: ["money", `week-${index % 52}`],
    source: { path: `/notes/week-${index}.md` },
    status: ["open", "in_progress", "done"][index % 3],
    assignee: ["Alex", "Sam"][index % 2],
    updatedAt: new Date(Date.now() - index * 3_600_000).toISOString(),
  };
}
