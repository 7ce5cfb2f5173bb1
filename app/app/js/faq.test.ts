/*
 * Reads the real help file from disk, serves it through a mocked `fetch`, and checks the parsed
 * articles for gaps, repeated ids and dead references.
 */
import { readFileSync } from "node:fs";
import { expect, onTestFinished, test, vi } from "vitest";
import { fetchFaq, SECTIONS } from "./faq.ts";

test("the shipped articles load, lie in known sections and refer only to each other", async () => {
  const file = readFileSync(new URL("../faq/index.json", import.meta.url), "utf8");
  const fetching = vi.spyOn(globalThis, "fetch").mockResolvedValue(new Response(file));
  onTestFinished(() => fetching.mockRestore());
  const articles = await fetchFaq();

  const sections = new Set(articles.map(({ section }) => section));
  // Equality works both ways: an unknown section fails, and so does a listed one without articles.
  expect(sections).toEqual(new Set(SECTIONS.map(({ id }) => id)));
  // A repeated id would make the set smaller than the list.
  expect(new Set(articles.map(({ id }) => id)).size).toBe(articles.length);
  const titles = articles.map(({ title }) => title);
  for (const { id, title, body } of articles) {
    expect(title, id).not.toBe("");
    expect(body, id).toMatch(/^## /);
    for (const [, cited] of body.matchAll(/[Ss]ee "(.+?)"/g)) expect(titles, id).toContain(cited);
  }
});
