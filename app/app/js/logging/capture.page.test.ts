/*
 * Checks that an entry written through a logger reaches the log store once, although the console
 * is captured as well.
 */
import { createLogger, plainConsole } from "@quibra/logger";
import { expect, test, vi } from "vitest";
import { getLogHistory } from "../store/log-store.ts";
import { startLogCapture } from "./capture.ts";

test("a logger's entry is stored once, although it is printed too", async () => {
  const print = vi.spyOn(plainConsole, "warn");
  startLogCapture();
  createLogger("capture").warn("slow", { ms: 9 });
  // Its only argument is the bracketed scope, so no words are left and the message falls back to
  // the whole text.
  console.warn("[capture] last");
  await expect.poll(() => getLogHistory({ scope: "capture" })).toHaveLength(2);
  expect(await getLogHistory({ scope: "capture" })).toMatchObject([
    { level: "WARN", msg: "slow", data: { ms: 9 } },
    { level: "WARN", msg: "[capture] last" },
  ]);
  expect(print).toHaveBeenCalledOnce();
});
