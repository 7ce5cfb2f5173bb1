/*
 * Runs the whole shell in a real page: it is booted once, and the tests then drive it by address,
 * keyboard, clicks, menu commands and offered files. The host's bridge is replaced by a stub that
 * keeps the listeners the page registers, so that a test can call them. View, address and store
 * carry over from one test to the next, so each starts by refilling the store and going Home. The
 * last group stops the interval clock to count how often an arrival of rows remounts the view.
 */
import type { AutoImportMessage, MenuAction } from "@quibra/common";
import { afterEach, beforeEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { h } from "#js/lib/dom.ts";
import { sampleRows } from "#js/store/sample-rows.ts";
import { clearAllData, importTransactions } from "#js/store.ts";
import { all, click, fail, loggedErrors, one, texts } from "#js/ui/testing.ts";
import { setState, state } from "./app-state.ts";
import { countTransactions } from "./data/store-adapter.ts";
import { boot, mountView, refreshCurrentView, shell } from "./shell.ts";
import { rowOf, shownIds } from "./views/testing.ts";

let offer: (message: AutoImportMessage) => void;
let chooseInMenu: (action: MenuAction) => void;
let acknowledge = () => {};

// Has to stand before boot, during which the page hands over its listeners. autoImportDone looks
// acknowledge up at each call, so a test can put in its own function later.
globalThis.quib = {
  onAutoImport: (listener) => (offer = listener),
  onMenuAction: (listener) => (chooseInMenu = listener),
  autoImportDone: () => acknowledge(),
};
// mountView does nothing without #main, and mustRefreshWait looks for a focused field inside a
// main element of that id.
document.body.innerHTML = `<div id="shell">
  <div id="nav-mount"></div>
  <div id="nav-splitter-mount"></div>
  <div id="right-column"><div id="top-mount"></div><main id="main"></main></div>
</div>`;
// Set ahead of boot, because router.start reports the address it finds.
location.hash = "#/settings";
boot();

const crumb = () => one("#crumb-text").textContent;
const searchField = () => one<HTMLInputElement>("[data-testid=topbar-search-input]");
const withControl = (key: string) => userEvent.keyboard(`{Control>}${key}{/Control}`);
const expectCrumb = (label: string) => expect.poll(crumb).toBe(label);

/**
 * A new address is reported by a later hashchange, hence the poll. mountView sets state.view and
 * mounts in one go, so the new view is in place when the poll ends.
 */
async function goTo(view: string, params?: Record<string, string>): Promise<void> {
  shell.router.go(view, params);
  await expect.poll(() => state.view).toBe(view);
}

/**
 * Returns false when a listener has called preventDefault, that is, when the page took the drop.
 */
function drop(target: Element): boolean {
  const dataTransfer = new DataTransfer();
  for (const name of ["first.csv", "second.csv"]) {
    dataTransfer.items.add(new File(["Date,Description,Amount\n2026-03-02,CAFE,-4.50"], name));
  }
  return target.dispatchEvent(
    new DragEvent("drop", { dataTransfer, bubbles: true, cancelable: true }),
  );
}

// The rows are stored before Home mounts, so that it finds them. Focus left in a field would keep
// shortcuts from working and could hold back a remount.
beforeEach(async () => {
  await clearAllData();
  await importTransactions(sampleRows(3));
  await goTo("home");
  (document.activeElement as HTMLElement).blur();
});
afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

describe("getting around", () => {
  test("the address names the view; one without a section leaves the sidebar's mark", async () => {
    location.hash = "#/review";
    await expectCrumb("Review");
    expect([all("#main > *").length, searchField().checkVisibility()]).toEqual([1, true]);
    await goTo("chat");
    expect([texts(".ui-sidebar [aria-current]"), searchField().checkVisibility()]).toEqual([
      ["Review"],
      false,
    ]);

    // Called directly, because the router would turn an unknown id into Home. mountView returns
    // before it unmounts anything, so Chat stays.
    const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
    mountView("reports");
    expect([state.view, warn.mock.calls]).toEqual(["chat", [["[shell] unknown view", "reports"]]]);
  });

  // The history keeps view ids alone, so Back reaches Transactions without "cat". The dovets'
  // address is replaced by that of Documents and never enters the history, or Back would be sent
  // forward again.
  test("Back and Forward know views without their parameters, and pass over the dovets' address", async () => {
    await goTo("transactions", { cat: "Dining" });
    location.hash = "#/dovets";
    await expectCrumb("Documents");
    expect(location.hash).toBe("#/documents?intent=dovets");
    await click("#nav-back");
    await expect.poll(() => location.hash).toBe("#/transactions");
    // A doubled bracket is how userEvent writes the single key "[".
    await withControl("[[");
    await expectCrumb("Home");
    await withControl("]");
    await expectCrumb("Transactions");
    await expect.element(one("#nav-fwd")).toBeEnabled();
    // Documents still lay ahead; going to a new view from the middle of the history drops it.
    await click("[data-section-id=charts]");
    await expect.element(one("#nav-fwd")).toBeDisabled();
  });

  test("shortcuts work outside of fields, and the menu's commands anywhere", async () => {
    await withControl("I");
    await expectCrumb("Import");
    await withControl("\\");
    expect(one("#nav-toggle").dataset.tip).toBe("Show Sidebar");
    chooseInMenu("toggleSidebar");
    expect(one("#nav-toggle").dataset.tip).toBe("Hide Sidebar");
    chooseInMenu("undo");
    chooseInMenu("openBills");
    await expectCrumb("Bills");
    chooseInMenu("find");
    // The search field has the focus now, so this shortcut must do nothing. A navigation would
    // have changed the address at once, so no poll is needed.
    await withControl(",");
    expect([document.activeElement, location.hash]).toEqual([searchField(), "#/bills"]);
  });

  test("Undo and Redo in the menu change the text of the focused field", async () => {
    await goTo("transactions");
    await userEvent.type(searchField(), "t");
    const valueAfter = (action: MenuAction) => {
      chooseInMenu(action);
      return searchField().value;
    };
    // Without the focus, undo leaves the "t" alone. Once the field has it again, undo, redo and
    // undo give "", "t" and "".
    searchField().blur();
    expect(valueAfter("undo")).toBe("t");
    searchField().focus();
    expect([valueAfter("undo"), valueAfter("redo"), valueAfter("undo")]).toEqual(["", "t", ""]);
  });

  // Leaving a view records its search: "food", then "Food" in its place, then "tea". Transactions
  // therefore offers its own last one, "Food", first and marked as such, then "tea" from Review,
  // without listing "Food" twice.
  test("a search lasts through a refresh, ends with its view, and is offered there again", async () => {
    for (const [view, text] of [
      ["review", "food"],
      ["transactions", "Food"],
      ["review", "tea"],
    ]) {
      await goTo(view ?? "");
      await userEvent.fill(searchField(), text ?? "");
      // Mounts the same id again, so leaveSearch is not called and the filter stays.
      refreshCurrentView();
      expect([state.filters, searchField().value]).toEqual([[text], text]);
    }
    await goTo("transactions");
    expect([state.filters, searchField().value]).toEqual([[], ""]);
    searchField().blur();
    await userEvent.click(searchField());
    expect(texts(".quib-search-dropdown__item")).toEqual(["Foodlast search", "tea"]);
    await userEvent.keyboard("{Escape}");
  });

  test("the developer console reaches the shell and the import of dovets", async () => {
    const { Quib } = globalThis;
    expect(Quib?.shell).toBe(shell);
    const bundle = { bundleVersion: 1, dovets: [] };
    expect(await Quib?.applyDovetMigration?.(bundle)).toMatchObject({ total: 0, errors: [] });
  });

  test("a file dropped on any view opens in the Import view, the first of several", async () => {
    // The event bubbles up from the navigation, outside the main area. The account's name comes
    // from "first.csv", and the single line below the header makes it "1 of 1".
    expect(drop(one("#nav-mount"))).toBe(false);
    await expect.poll(() => texts(".import__preview h2")).toEqual(["Preview (first 1 of 1)"]);
    expect(one<HTMLInputElement>(".import__account input").value).toBe("first");
  });
});

describe("the palette", () => {
  const labels = () => texts(".palette__label");

  test("has the two hundred latest transactions, and shows the view afresh after an edit", async () => {
    await importTransactions(sampleRows(250));
    await goTo("transactions");
    await withControl("k");
    await userEvent.keyboard("2020-01-02");
    // Polled, because the transactions load on their own time. Once this row shows they are there,
    // so the empty result for the day before means that its row lies beyond the two hundred, not
    // that loading is still under way.
    await expect.poll(() => labels()[0]).toMatch(/^SQ .* CA — −\$\d+\.\d\d · 2020-01-02$/);
    await userEvent.fill(one(".palette input"), "2020-01-01");
    expect(labels()).toEqual([]);
    await userEvent.fill(one(".palette input"), "2020-01-05");
    await userEvent.keyboard("{Enter}");
    await userEvent.fill(one(".modal [inputmode=decimal]"), "777");
    await click(".modal button", "Save");
    await expect.poll(() => texts(".txn-amount")).toContain("$777.00");
  });

  test("opens without them where the store fails", async () => {
    await goTo("bills");
    const errors = loggedErrors();
    // Replaced after Bills has been reached, so that the palette's own query is the one to fail.
    vi.spyOn(IDBObjectStore.prototype, "index").mockImplementation(fail);
    await shell.openPalette();
    // The find command must not pull the focus out of the open palette: the keys typed next have
    // to arrive there.
    chooseInMenu("find");
    await userEvent.keyboard("theme mac d");
    expect(labels()).toEqual(["Switch to Mac Dark"]);
    await userEvent.keyboard("{Enter}");
    expect([state.theme, errors]).toEqual(["mac-dark", ["[palette] load txns failed"]]);
  });
});

describe("rows that arrive by themselves", () => {
  // The Import view has no `reload`, so the shell has to remount it.
  beforeEach(() => goTo("import"));

  // Plays the host offering a file of one row, and resolves when the page answers through
  // autoImportDone. There is room for one resolver, so arrivals have to be awaited one by one.
  function arrive(raw: string): Promise<void> {
    const csvText = `Date,Description,Amount\n2026-03-02,${raw},-4.50`;
    offer({ csvText, accountName: "Visa", fileName: "", relativePath: "", bookmarkKey: "" });
    return new Promise((resolve) => (acknowledge = resolve));
  }

  /** With the clock stopped, so that the test says when the refresh is due. */
  async function arriveAndWait(...raws: string[]): Promise<number> {
    const shown = one("#main > *");
    // Timeouts stay real; only the interval functions stop.
    vi.useFakeTimers({ toFake: ["setInterval", "clearInterval"] });
    for (const raw of raws) await arrive(raw);
    // Lets one more query of the store finish before checking that the old view is still in place.
    await countTransactions();
    expect(shown.isConnected).toBe(true);
    return mountsInAMinute();
  }

  // The records are taken by hand, since the observer's callback would run only after this
  // synchronous code. mountView first empties #main, which gives a record without added nodes; the
  // filter leaves that out, so one mount counts once.
  function mountsInAMinute(): number {
    const mounts = new MutationObserver(() => {});
    mounts.observe(one("#main"), { childList: true });
    vi.advanceTimersByTime(60_000);
    return mounts.takeRecords().filter(({ addedNodes }) => addedNodes.length > 0).length;
  }

  test.each(["transactions", "review"])(
    "join the list of %s while the user works in it",
    async (view) => {
      await clearAllData();
      // Marked for review, so that the same three rows appear in both lists.
      await importTransactions(sampleRows(3).map((row) => ({ ...row, needsReview: true })));
      await goTo(view);
      await expect.poll(shownIds).toHaveLength(3);
      const [id = 0] = shownIds();
      await userEvent.dblClick(rowOf(id));
      await expect.poll(() => document.activeElement?.tagName).toBe("INPUT");
      const field = document.activeElement as HTMLInputElement;
      await userEvent.keyboard("HALF A NA");
      await arrive("KVX HOLDINGS 4471");
      await expect.poll(shownIds).toHaveLength(4);
      // These views reload in place, so neither the focus nor the selection holds the new row
      // back, and the half-typed text survives.
      expect([document.activeElement, field.value, [...state.selection]]).toEqual([
        field,
        "HALF A NA",
        [id],
      ]);
    },
  );

  test("show on Home in place", async () => {
    await goTo("home");
    await expect.poll(() => all(".home-recent")).toHaveLength(3);
    const shown = one("#main > *");
    await arrive("KVX HOLDINGS 4471");
    // Counted inside the element from before the arrival: after a remount it would still hold
    // three.
    await expect.poll(() => all(".home-recent", shown)).toHaveLength(4);
  });

  // Three requests during one wait end in a single remount.
  test("remount any other view, once for all of them", async () => {
    expect(await arriveAndWait("A", "B", "C")).toBe(1);
  });

  const pressEscape = () => userEvent.keyboard("{Escape}");

  // Each case begins something that mustRefreshWait heeds, then ends it. The textarea goes inside
  // the view because a field elsewhere would not count.
  test.each<[string, () => unknown, () => unknown]>([
    [
      "rows are selected",
      () => setState({ selection: new Set([1]) }),
      () => setState({ selection: new Set() }),
    ],
    ["the palette is open", () => shell.openPalette(), pressEscape],
    [
      "a field has the focus",
      () => one("#main > *").appendChild(h("textarea")).focus(),
      () => one("textarea").blur(),
    ],
    [
      "a file is loaded for import",
      async () => {
        drop(document.body);
        await expect.poll(() => all(".import__preview h2")).toHaveLength(1);
      },
      () => one("button", "Cancel").click(),
    ],
  ])("put off the remount while %s", async (_, begin, end) => {
    // The state must hold before the rows arrive. A full minute then brings no mount, and the
    // minute after its end brings one, so the refresh was put off and not lost.
    await begin();
    expect(await arriveAndWait("A")).toBe(0);
    await end();
    expect(mountsInAMinute()).toBe(1);
  });
});
