/*
 * Drives the help centre through the real settings dialog, with mouse and keyboard. The module
 * keeps its loaded articles between tests, so the second test works on what the mocked request of
 * the first delivered and depends on running after it.
 */
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { all, click, one, seriousAxeFindings, texts } from "#js/ui/testing.ts";
import { showRows } from "../testing.ts";
import { FAQ } from "./help.ts";
import { closeSettings } from "./settings.ts";

/**
 * The section "other" is not among the listed ones, so "Unlisted" never appears in the list, even
 * where its text matches a search.
 */
const ARTICLES = [
  { id: "b", title: "<i>Backups</i>", section: "privacy", tags: ["restore"], body: "- <b>one" },
  { id: "s", title: "First steps", section: "getting-started", version_added: "2.0.0" },
  { id: "x", title: "Unlisted", section: "other", body: "Restore it." },
  { id: "r", title: "Rows", section: "privacy", body: "Restore the restored." },
];

const list = () => texts("#faqListContent :is(h3, button, p)");
const isShown = (selector: string) => one(selector).checkVisibility();

beforeEach(async () => {
  onTestFinished(closeSettings);
  await showRows([]);
});

test("help opens at an article the first time too, and all who ask share one request", async () => {
  const fetching = vi.spyOn(window, "fetch").mockImplementation(async () => {
    return Response.json(ARTICLES);
  });
  globalThis.APP_VERSION = "2.0.0";
  expect(FAQ.getCommandActions()).toEqual([]);
  // Both calls overlap. Each shows its article once the load has ended, so the one asked for last
  // stays visible.
  await Promise.all([FAQ.open("s"), FAQ.open("b")]);
  expect(fetching).toHaveBeenCalledOnce();
  expect(texts(".faq-detail-title, .faq-detail-body li")).toEqual(["<i>Backups</i>", "<b>one"]);
  expect([isShown("#faqDetailView"), isShown("#faqListView")]).toEqual([true, false]);

  // Clicks the first answer, 👍. The rating must still be marked when the article is opened again
  // below.
  await click(".faq-feedback-btn");
  await userEvent.click(one(".faq-back-btn"));
  expect(document.activeElement?.textContent).toBe("<i>Backups</i>");
  const everything = [
    "Getting Started",
    "First stepsNew",
    "Privacy & Data",
    "<i>Backups</i>",
    "Rows",
  ];
  expect(list()).toEqual(everything);
  // Going back put the focus on the title of the article just read, so Enter opens it again.
  await userEvent.keyboard("{Enter}");
  expect(texts(".faq-feedback-btn.active")).toEqual(["👍"]);
  expect(await seriousAxeFindings()).toEqual([]);

  expect(FAQ.getCommandActions()[0]).toMatchObject({ id: "faq_b", label: "<i>Backups</i>" });
  await FAQ.getCommandActions()[1]?.action();
  expect(texts(".faq-detail-title")).toEqual(["First steps"]);
});

test("a search keeps its words while an article is read, and ends with the search field", async () => {
  await FAQ.open("unknown");
  // An unknown id leads to the list with the search field focused, so the keys land there. "Rows"
  // holds restore and restored and scores 2, which puts it before the backups with 1.
  await userEvent.keyboard("resto");
  expect(list()).toEqual(["Privacy & Data", "Rows", "<i>Backups</i>"]);
  await click(".faq-entry-btn");
  // The back button has the focus in an open article, so Enter returns to the results: one heading
  // and two titles.
  await userEvent.keyboard("{Enter}");
  expect(list().length).toBe(3);
  // Two letters are too short to search for, yet the field is not blank, so the list is empty
  // rather than complete.
  await userEvent.fill(one("#faqSearchInput"), "to");
  expect(list()).toEqual(["No results."]);
  await click(".faq-search-toggle");
  // Closing the search brings back two headings and three titles.
  expect([list().length, isShown("#faqSearchBar")]).toEqual([5, false]);
  await click(".faq-search-toggle");
  expect(document.activeElement?.id).toBe("faqSearchInput");
  expect(all("#faqListContent button").length).toBe(3);
});
