/*
 * Runs one task that succeeds and one that fails, then checks the stored failures and the log.
 */
import { getLogBuffer } from "@quibra/logger";
import { expect, test } from "vitest";
import { serviceRunner } from "./service-runner.ts";

test("keeps failures where diagnostics read them, beside those of earlier starts", async () => {
  const earlier = { message: "offline", attempts: 4, timestamp: "2026-01-01T00:00:00.000Z" };
  localStorage.setItem("quib_service_errors", JSON.stringify({ stats: earlier, sent: earlier }));
  // Success drops the entry that was stored for this task, while "stats", which does not run here,
  // keeps its own.
  await serviceRunner.run("sent", async () => {});
  await serviceRunner.run("link", () => Promise.reject(new Error("refused")));
  expect(JSON.parse(localStorage.getItem("quib_service_errors") ?? "")).toEqual({
    stats: earlier,
    link: expect.objectContaining({ message: "refused", attempts: 1 }),
  });
  // The lengths must match too, so the successful run may leave no entry.
  expect(getLogBuffer()).toMatchObject([
    { scope: "service-runner", level: "WARN", msg: "service.retry" },
    { level: "ERROR", msg: "service.exhausted", data: { taskId: "link", error: "refused" } },
  ]);
});
