/*
 * Drives the Settings view tab by tab in a browser, over a made-up host bridge or over none, as in
 * the web build. `open` installs the bridge, catches message boxes and network requests, mounts
 * the view and shows one tab; the tests then click and type, and poll for what the tab draws once
 * its promises settle. Gates and one-time failures put slow or failing host calls in the middle of
 * user actions. What was stored or sent to the host is compared along with what the page shows.
 */
import type { DocumentRoot, Quib } from "@quibra/common";
import { afterEach, describe, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { fetchFaq } from "#js/faq.ts";
import { withLedgerLock } from "#js/store/ledger.ts";
import { sampleRow } from "#js/store/sample-rows.ts";
import { importTransactions } from "#js/store.ts";
import { all, click, fail, loggedErrors, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { applyTheme } from "../appearance.ts";
import { listTransactions } from "../data/store-adapter.ts";
import { THEMES } from "../theme-registry.ts";
import { watchUpdates } from "../update-status.ts";
import * as settings from "./settings.ts";
import { mountOnStage } from "./testing.ts";

/**
 * The three differ on purpose: one has markup in its title and body, one has neither tags nor a
 * body, and one belongs to a section that the Help tab does not list.
 */
const ARTICLES = [
  { id: "b", title: "<i>Backups</i>", section: "privacy", tags: ["restore"], body: "- <b>one" },
  { id: "s", title: "First steps", section: "getting-started" },
  { id: "x", title: "Unlisted", section: "other", tags: [], body: "Restore it." },
];

const showTab = (id: string) => one(`[data-tab=${id}]`).click();
/**
 * Returns a polling expectation, so it needs a matcher and an await, as in `await
 * sees("b").toEqual([…])`.
 */
const sees = (selector: string) => expect.poll(() => texts(selector));
const checked = (selector: string) => all<HTMLInputElement>(selector).map((box) => box.checked);

/** Opens a tab over a made-up bridge, or over none. Returns the message boxes that are shown. */
function open(tab: string, quib?: Quib): unknown[] {
  // Set before the mount, because tabs read the bridge while they are being drawn.
  globalThis.quib = quib;
  const alerts: unknown[] = [];
  vi.spyOn(window, "alert").mockImplementation((text) => void alerts.push(text));
  vi.spyOn(window, "fetch").mockImplementation(async () => Response.json(ARTICLES));
  loggedErrors();
  mountOnStage(settings);
  showTab(tab);
  return alerts;
}

/** Returns a promise that stays pending until `release` is called. */
function gate() {
  let release = () => {};
  // The executor runs at once, so `release` is already the real resolver when the object is
  // returned.
  const opened = new Promise<void>((resolve) => (release = resolve));
  return { opened, release };
}

/** A host with the note folders "a" and "<b>". */
function folderHost() {
  // The functions read `host.roots` at the time of the call and a save replaces it, so a test can
  // swap the list beforehand and inspect it afterwards.
  const host = {
    roots: ["a", "<b>"].map((id) => ({ id, label: id, path: `/home/ann/${id}` }) as DocumentRoot),
    docs: {
      rootsList: vi.fn(async (): Promise<DocumentRoot[]> => host.roots),
      rootsSet: vi.fn(async (next: DocumentRoot[]): Promise<DocumentRoot[]> => (host.roots = next)),
      rescan: vi.fn(async () => ({ rescanned: 1 })),
    },
    homeDir: async () => "/home/ann",
    chooseFolder: async () => ({ path: "/data/notes" }),
  };
  return host;
}

afterEach(() => {
  // The bridge is a global, and would otherwise carry over into the next test.
  globalThis.quib = undefined;
});

test("General shows defaults for unknown values, and stores each choice in its own form", async () => {
  // None of these settings knows the value "?", so each has to fall back to its default.
  for (const key of ["defaultDateRange", "autoUpdate", "pagerShowInfo"]) localStorage[key] = "?";
  const setSetting = vi.fn();
  open("general", { setSetting });
  expect(one<HTMLSelectElement>("select").value).toBe("30d");
  expect(checked("[role=switch]")).toEqual([true, false, true]);
  await userEvent.selectOptions(one("select"), "ytd");
  for (const box of all("[role=switch]")) box.click();
  // Every switch was flipped once. Hiding the nav peek is stored as "disabled", so switching it
  // off writes "true", while the automatic update is stored as a word, "off".
  expect({ ...localStorage }).toEqual({
    defaultDateRange: "ytd",
    "quib-next-nav-peek-disabled": "true",
    pagerShowInfo: "true",
    autoUpdate: "off",
  });
  // Of all the choices, only the automatic update is passed on to the host.
  expect(setSetting.mock.calls).toEqual([["autoUpdate", "off"]]);
  showTab("general");
  expect(checked("[role=switch]")).toEqual([false, true, false]);
});

test("the keyboard reaches the tabs and the themes, and keeps its place", async () => {
  open("general");
  one("[data-tab=general]").focus();
  // The arrow moves to the Appearance tab and Enter opens it. Two Tabs lead to the second theme,
  // and the last Enter picks it.
  await userEvent.keyboard("{ArrowDown}{Enter}{Tab}{Tab}{Enter}");
  expect(texts(".settings__theme:focus > .settings__label")).toEqual(["Mac Light✓ Active"]);
  // The theme changes from outside the tab here, and the open tab has to follow.
  applyTheme("quib-default");
  await sees("[aria-pressed=true] > .settings__label").toEqual(["Quib✓ Active"]);
});

test("the privacy preset follows from the four flags", async () => {
  // A stored preset does not count by itself, and "TRUE" is not taken as a flag that is on, so the
  // tab shows Strict.
  Object.assign(localStorage, { privacyPreset: "relaxed", analytics: "TRUE" });
  open("privacy");
  const preset = () => texts("[aria-pressed=true], .settings__tag");
  expect(preset()).toEqual(["Strict"]);
  await click("#settings-icloudSync");
  expect([preset(), localStorage.privacyPreset]).toEqual([["Custom"], "custom"]);
  // Two tab stops beyond the switch just clicked, the space flips another flag, and the two
  // together match Balanced.
  await userEvent.keyboard("{Tab}{Tab} ");
  expect(preset()).toEqual(["Balanced"]);
  await click("button", "Relaxed");
  expect(checked("[role=switch]")).toEqual([true, true, true, true]);
  expect(localStorage.privacyPreset).toBe("relaxed");
});

describe("Data", () => {
  // The file name contains markup, which the dialog has to show as text.
  const choose = (text: string) =>
    userEvent.upload(one("[type=file]"), new File([text], "<i>.json"));

  test.each([
    ["", "JSON"],
    ['{"transactions":[{"id":1', "JSON"],
    ["Date,Amount", "JSON"],
    ['{"name":"x"}', "not a Quibra backup"],
    ['{"schemaVersion":999,"transactions":[]}', "schema v999"],
    ['{"transactions":[{"id":1},{"id":1}]}', "transaction 1 twice"],
  ])("refuses the file %j before it asks", async (text, reason) => {
    const alerts = open("data");
    await choose(text);
    const message = expect.stringMatching(`^Could not read backup: .*${reason}`);
    await expect.poll(() => alerts).toEqual([message]);
    // The file is checked before the user is asked to replace anything, so a refused one opens no
    // dialog.
    expect(all(".modal")).toEqual([]);
  });

  test("a running restore locks its dialog, and a failed one frees it and changes nothing", async () => {
    await importTransactions([sampleRow()]);
    const before = await listTransactions();
    const alerts = open("data");
    const { opened, release } = gate();
    // The test holds the ledger's lock, which keeps the restore waiting in its running state.
    // Awaiting this call would hang, since the lock is freed only by `release` further down.
    void withLedgerLock(() => opened);
    // IndexedDB refuses this id, which only shows while the rows are being written.
    await choose('{"transactions":[{"id":true}]}');
    await sees(".modal b").toEqual(["<i>.json"]);
    await click("button", "Replace");
    await sees(".modal [role=status]").toEqual([expect.stringContaining("Restoring…")]);
    // Escape, the keyboard and a click beside the dialog must all do nothing while the restore
    // runs.
    await userEvent.keyboard("{Escape}{Tab}{Enter}");
    await userEvent.click(one(".modal-backdrop"), { position: { x: 2, y: 2 } });
    expect([all(".modal").length, all(".modal button:enabled")]).toEqual([1, []]);

    release();
    await expect.poll(() => alerts).toEqual([expect.stringMatching(/^Import failed: /)]);
    // The write failed on the bad id after the replacement had begun, so the old rows must have
    // survived as a whole.
    expect(await listTransactions()).toEqual(before);
    // Once the restore has failed the buttons work again, the focus is back on the one that was
    // pressed, and Escape closes the dialog.
    await sees(".modal :focus").toEqual(["Replace"]);
    await userEvent.keyboard("{Escape}");
    expect(all(".modal")).toEqual([]);
  });
});

describe("note folders", () => {
  // The first two lie in the home folder "/home/ann" and are shortened; the third is what the
  // folder chooser returns.
  const PATHS = ["~/a", "~/<b>", "/data/notes"];

  test("a folder that is added while the list loads joins the others", async () => {
    const host = folderHost();
    const { opened, release } = gate();
    // The first answer waits for the gate, so the click on "add" comes before the list is known.
    // Saving at that point would drop the folders "a" and "<b>".
    host.docs.rootsList.mockImplementationOnce(() => opened.then(() => host.roots));
    open("import", host);
    await click("#settings-add-folder");
    release();
    await sees(".settings__path").toEqual(PATHS);
    expect(host.roots[2]).toMatchObject({ label: "notes", enabled: true, isDefault: false });
  });

  test("nothing is saved until the host has given its list", async () => {
    const host = folderHost();
    // Two failures: the first meets the loading of the tab, the second the new attempt made by the
    // first click on "add". The second click gets the list.
    host.docs.rootsList.mockImplementationOnce(fail).mockImplementationOnce(fail);
    const alerts = open("import", host);
    await sees(".settings__note").toEqual(["Could not load folders: Failed on purpose"]);
    await click("#settings-add-folder");
    await expect.poll(() => alerts).toEqual(["Could not update folders: Failed on purpose"]);
    // A save replaces the host's entire list, so saving without having read it would lose the
    // folders it holds.
    expect(host.docs.rootsSet).not.toHaveBeenCalled();
    await click("#settings-add-folder");
    await sees(".settings__path").toEqual(PATHS);
  });

  test("quick edits all count, and a switch whose save failed goes back", async () => {
    const host = folderHost();
    const alerts = open("import", host);
    await sees(".settings__path").toHaveLength(2);
    await click("button", "Remove");
    // Clicked without waiting, so the switches below are flipped while the removal may still be
    // being saved. Each save has to build on the edits before it.
    one(".modal .quib-btn--primary").click();
    for (const box of all("[aria-label='<b>'] input")) box.click();
    await expect
      .poll(() => host.roots)
      .toMatchObject([{ id: "<b>", enabled: false, recursive: false }]);

    host.docs.rootsSet.mockImplementationOnce(fail);
    await click("[role=switch]");
    await expect.poll(() => alerts).toHaveLength(1);
    // The save failed, so the switch shows the stored value again, and it keeps the focus.
    expect(checked("[role=switch]:focus")).toEqual([false]);
  });

  test("quick edits of a list without ids all count, although the first save adds ids", async () => {
    const host = folderHost();
    // A list from the host may lack ids. The host below gives the folder one on saving, so the
    // second of two quick clicks refers to a folder that has changed identity in the meantime.
    host.roots = [{ label: "a", path: "/a" } as DocumentRoot];
    host.docs.rootsSet.mockImplementation(
      async (next) => (host.roots = next.map((root) => ({ ...root, id: "new" }))),
    );
    open("import", host);
    await sees(".settings__path").toHaveLength(1);
    for (const box of all("[aria-label=a] input")) box.click();
    await expect.poll(() => host.roots).toMatchObject([{ enabled: false, recursive: false }]);
  });

  test("a rescan says what came of it", async () => {
    const host = folderHost();
    host.docs.rescan.mockImplementationOnce(fail);
    open("import", host);
    // Two clicks in a row start two rescans: the first fails, the second reports one folder, and
    // both messages stay on view.
    one(".settings__heading button").click();
    one(".settings__heading button").click();
    await sees(".quib-toast").toEqual(["Rescan failed: Failed on purpose", "Rescanning 1 folder…"]);
    await sees(".is-spinning").toEqual([]);
  });
});

test("Help groups, searches and opens articles, whose markup is text", async () => {
  open("help");
  // "Unlisted" is missing because its section has no heading here; the search below does find it.
  const grouped = ["Getting Started", "First steps", "Privacy & Data", "<i>Backups</i>"];
  await sees(".help h3, .help__title").toEqual(grouped);
  const search = async (query: string) => {
    await userEvent.fill(one("[type=search]"), query);
    return texts(".help h3, .help__title, .help p");
  };
  expect(await search("<u>")).toEqual(["No matches for “<u>”."]);
  expect(await search("  ")).toEqual(grouped);
  // The query is trimmed and its case ignored. "resto" matches a tag of the first article and the
  // body of the other.
  expect(await search(" RESTO")).toEqual(["<i>Backups</i>", "Unlisted"]);
  await click(".help__title");
  // The dash makes a list item, while the tag inside it stays text.
  expect(texts("article h2, article li")).toEqual(["<i>Backups</i>", "<b>one"]);
  await userEvent.keyboard("{Enter}");
  // Enter leads back to the results: the title that was opened has the focus, and no section
  // headings appear because the search still applies.
  expect(texts(".help__title:focus, .help h3")).toEqual(["<i>Backups</i>"]);

  // A well-formed answer of the wrong shape must be an error, not an empty list of articles.
  vi.mocked(fetch).mockResolvedValue(Response.json({ articles: [] }));
  await expect(fetchFaq()).rejects.toThrow("no list");
});

describe("About", () => {
  const SUMMARY = "#settings-errors-desc";
  // Hidden buttons remain in the document, so only those the user can see are counted.
  const buttons = () =>
    all(".settings__panel :is(button, a)")
      .filter((each) => each.checkVisibility())
      .map((each) => each.textContent);

  test("the web build offers no updates and no folders", async () => {
    open("about");
    await sees(`.about__version, .about__status, ${SUMMARY}`).toEqual([
      "Version 1.0 (web)",
      "●Updates handled by your browser / app store.",
      "No recent application errors.",
    ]);
    expect(buttons()).toEqual([]);
    showTab("import");
    expect([texts(".settings h2"), buttons()]).toEqual([["Import"], []]);
  });

  test("it knows of an update that was downloaded while it was closed", async () => {
    // Replaced by the view's listener once updates are being watched, so the test can play the
    // host.
    let tellDownloaded = (_: { version: string }) => {};
    const checkForUpdates = vi.fn();
    open("about", {
      checkForUpdates,
      onUpdateDownloaded: (listener) => (tellDownloaded = listener),
      getServiceErrors: fail,
    });
    // Comes after `open`, which has installed the bridge whose events are to be watched.
    watchUpdates();
    await sees(SUMMARY).toEqual(["Application errors could not be read."]);
    expect(one(".about__status").textContent).toContain("Click “Check for Updates”");
    // About is closed when the download is reported, so the news has to be kept outside the tab.
    showTab("general");
    tellDownloaded({ version: "2.0.0" });
    showTab("about");
    expect(buttons()).toEqual(["Check for Updates", "Restart to Update"]);
    expect(checkForUpdates).not.toHaveBeenCalled();
  });

  test("a check during a download goes back to saying that it is downloading", async () => {
    let tellProgress = (_: { percent: number }) => {};
    open("about", {
      // Answers nothing, so the status stays at "Checking" until the next progress event arrives.
      checkForUpdates() {},
      onUpdateDownloadProgress: (listener) => (tellProgress = listener),
    });
    watchUpdates();
    await click("button", "Check for Updates");
    expect(texts(".about__status")).toEqual(["◌Checking for updates…"]);
    tellProgress({ percent: 40 });
    expect(texts(".about__status")).toEqual(["↓Downloading update…"]);
  });

  test("it shows twenty failures and copies all of them", async () => {
    const record = { message: "<b>", stack: null, timestamp: "2026-03-01", attempts: 1 };
    // One more than the tab lists, so the shown and the copied number differ: 20 against 21.
    const failures = Array.from({ length: 21 }, (_, index) => [`task${index}`, record]);
    const writeText = vi.spyOn(navigator.clipboard, "writeText").mockResolvedValue();
    open("about", { getServiceErrors: async () => Object.fromEntries(failures) });
    await sees(SUMMARY).toEqual(["21 recent application errors."]);
    const lines = texts(".about__failures > *");
    // The host keys its records by task; each line carries that key as `taskId`, ahead of the
    // record's own fields.
    expect([lines.length, lines[0]]).toEqual([20, JSON.stringify({ taskId: "task0", ...record })]);
    await click("button", "Copy");
    expect(JSON.parse(writeText.mock.lastCall?.[0] ?? "")).toHaveLength(21);
  });
});

test.each(THEMES)("no tab has a serious accessibility fault in $label", async ({ id }) => {
  applyTheme(id);
  // With folders and update checks on offer, the Import and About tabs draw their controls too,
  // and those get checked as well.
  open("general", { ...folderHost(), checkForUpdates() {} });
  for (const tab of settings.TABS) {
    showTab(tab.id);
    // A tab that is still loading would be checked without its real content.
    await expect.poll(() => one(".settings").textContent).not.toContain("Loading");
    expect(await seriousAxeFindings()).toEqual([]);
  }
});
