/*
 * Checks which loads of `loadView` reach the screen, using reads that settle only when a test says
 * so. `start` collects their resolvers in call order: `reads[0]` belongs to the load that begins
 * by itself, later ones to the reloads. The tests settle them out of order, after the unmount or
 * with errors, then compare the text.
 */
import { expect, test } from "vitest";
import { frames, loggedErrors, stage } from "#js/ui/testing.ts";
import { loadView } from "./view-load.ts";

/** Starts a view whose reads the test settles by hand. */
function start() {
  const body = stage();
  const reads: { resolve(text: string): void; reject(error: unknown): void }[] = [];
  const load = loadView(body, {
    name: "sample",
    read: () => new Promise<string>((resolve, reject) => reads.push({ resolve, reject })),
    show: (text) => body.replaceChildren(text),
  });
  return { body, reads, ...load };
}

test("shows only the load that began last, and none after the unmount", async () => {
  const { body, reads, reload, unmount } = start();
  expect(body.textContent).toBe("Loading…");
  void reload();
  // The newer read settles first, so the older text arrives last and must be dropped.
  reads[1]?.resolve("second");
  reads[0]?.resolve("first");
  await frames();
  expect(body.textContent).toBe("second");

  const late = reload();
  unmount();
  reads[2]?.resolve("late");
  await late;
  expect(body.textContent).toBe("second");
});

test("a failure takes the place of the view only while nothing has been shown", async () => {
  const { body, reads, reload } = start();
  const errors = loggedErrors();
  reads[0]?.reject(new DOMException("<b>no room</b>", "QuotaExceededError"));
  await expect.poll(() => body.textContent).toBe("Failed to load: The disk is full.");

  const recovery = reload();
  reads[1]?.resolve("rows");
  await recovery;
  const failure = reload();
  // The tags must appear as plain text in the toast.
  reads[2]?.reject(new Error("<b>closed</b>"));
  await failure;
  expect(body.textContent).toBe("rows");
  expect(document.body.textContent).toContain("Failed to load: <b>closed</b>");
  expect(errors).toEqual(["[sample] load failed", "[sample] load failed"]);
});
