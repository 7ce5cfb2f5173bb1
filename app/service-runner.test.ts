/*
 * Checks that failures of background tasks pass from one run to the next through a JSON file.
 */
import { readFileSync } from "node:fs";
import { expect, test, vi } from "vitest";
import { userDataFolder } from "./lib/paths.ts";
import { inData, put } from "./testing.ts";

const FILE = inData("service-errors.json");

async function restart() {
  // The runner and its file path belong to the module, so only a fresh import forgets them and
  // must read the file.
  vi.resetModules();
  const { serviceRunner } = await import("./service-runner.ts");
  serviceRunner.init(userDataFolder());
  return serviceRunner;
}

test("a task's last failure is known after a restart, until it succeeds or all are cleared", async () => {
  // A file that can't be parsed must not keep the runner from starting.
  put(FILE, "{torn");
  const before = await restart();
  const fail = () => Promise.reject(new Error("offline"));
  // Two delays allow two retries, hence three attempts in all.
  const running = before.run("check", fail, { retry: true, delays: [1, 1] });
  expect(before.isRunning("check")).toBe(true);
  await Promise.all([running, before.run("other", fail)]);

  const after = await restart();
  expect(after.getErrors()).toMatchObject({
    check: { message: "offline", attempts: 3 },
    other: { attempts: 1 },
  });
  await after.run("check", async () => {});
  expect((await restart()).getError("check")).toBeNull();
  after.clearErrors();
  expect(readFileSync(FILE, "utf8")).toBe("{}");
});
