/*
 * Runs the viewer in a real browser, since scrolling, focus and clicks on links are what it
 * checks. The tests mount one viewer each: headings and scroll position come first, then which
 * links are followed, then a renderer that fails for one document.
 */
import { expect, onTestFinished, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { box, click, fail, loggedErrors, one, stage } from "../testing.ts";
import { createMdViewer } from "./md-viewer.ts";

/**
 * The heading has 30 paragraphs on both sides, so the viewer must scroll to reach it and has room
 * to bring it to the top.
 */
const LONG = `${"text\n\n".repeat(30)}# End\n${"text\n\n".repeat(30)}`;

test("tells of each document's headings, scrolls to one, and begins the next at its top", () => {
  const onHeadings = vi.fn();
  const viewer = createMdViewer(stage("height: 200px"), { onHeadings });
  viewer.setContent(LONG);
  viewer.scrollToHeading("end");
  // No heading has this id, so the position must stay. The quote and bracket would also break a
  // selector built from the id.
  viewer.scrollToHeading('"]');
  expect(box(one("#end")).top - box(viewer.el).top).toBeCloseTo(8, 0);
  viewer.setContent(LONG);
  expect(viewer.el.scrollTop).toBe(0);
  viewer.setContent("");
  expect([viewer.el.textContent, viewer.el.matches(".empty")]).toEqual(["No document.", true]);
  expect(onHeadings.mock.calls.map(([headings]) => headings.length)).toEqual([1, 1, 0]);
});

test("no link moves the page: one within scrolls, one outside opens elsewhere", async () => {
  const viewer = createMdViewer(stage("height: 200px"));
  const own = `${location.origin}/#/home`;
  viewer.setContent(
    `[web](https://example.com) [mail](mailto:a@b.c) [file](a.md) [own](${own}) [in](#end)\n\n${LONG}`,
  );
  const followed: string[] = [];
  const follow = (event: Event) => {
    const link = event.target as HTMLAnchorElement;
    // The viewer's own handler runs before the event bubbles up to the window, so an event not yet
    // cancelled is one that the viewer let through. Cancelling it afterwards keeps the browser
    // from opening the link.
    if (!event.defaultPrevented) followed.push(`${link.text} ${link.target}`);
    event.preventDefault();
  };
  window.addEventListener("click", follow);
  onTestFinished(() => window.removeEventListener("click", follow));
  for (const text of ["web", "mail", "file", "own"]) await click("a", text);
  expect(viewer.el.scrollTop).toBe(0);
  await userEvent.keyboard("{Tab}{Enter}");
  expect(followed).toEqual(["web _blank", "mail _blank"]);
  expect(viewer.el.scrollTop).toBeGreaterThan(500);
});

test("a renderer that fails is shown as text, and the viewer goes on", () => {
  const errors = loggedErrors();
  const renderer = (md: string) => {
    if (md === "bad") throw new Error("<b>");
    return { html: md };
  };
  const viewer = createMdViewer(stage(), { renderer, onHeadings: fail });
  viewer.setContent("bad");
  expect([viewer.el.textContent, errors]).toEqual([
    "Render error: <b>",
    ["ui-md-viewer render error"],
  ]);
  viewer.setContent("good");
  expect([viewer.el.textContent, viewer.getHeadings()]).toEqual(["good", []]);
});
