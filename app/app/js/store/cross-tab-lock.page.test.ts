/*
 * Checks that jobs given to one queue, or to two locks of the same name, never overlap, and that a
 * job that throws still lets the next one start.
 */
import { createQueue, type Queue } from "@quibra/common";
import { expect, test } from "vitest";
import { createCrossTabLock } from "./cross-tab-lock.ts";

const queue = createQueue();

test.each<[string, Queue, Queue]>([
  ["of one queue", queue, queue],
  ["of two tabs", createCrossTabLock("shared"), createCrossTabLock("shared")],
])("jobs %s run one after another, also after a failure", async (_, one, other) => {
  const steps: string[] = [];
  const failing = one(async () => {
    steps.push("first begins");
    // The two waits give a second job that did not queue time to push its step before "first
    // ends".
    await indexedDB.databases();
    await new Promise(requestAnimationFrame);
    steps.push("first ends");
    throw new Error("failed");
  });
  const second = other(async () => steps.push("second"));
  await expect(failing).rejects.toThrow("failed");
  await second;
  expect(steps).toEqual(["first begins", "first ends", "second"]);
});
