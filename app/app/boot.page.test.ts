/*
 * Checks what reaches the log history from a failed script, window errors, console calls and a
 * rejection. The early handlers are imported statically, so they listen before any test runs,
 * while boot logging is imported inside the tests. Order matters: the first test needs boot
 * logging not yet loaded, and the last relies on an earlier test having loaded it.
 */
import { expect, test, vi } from "vitest";
import { getLogHistory } from "#js/store/log-store.ts";
import "./early-capture.ts";

for (const method of ["log", "debug", "warn", "error"] as const) {
  vi.spyOn(console, method).mockImplementation(() => {});
}

/** What boot logging stored since `count` entries, without times. */
async function storedAfter(action: () => unknown) {
  const before = (await getLogHistory()).length;
  await action();
  // Entries arrive asynchronously, so this polls for growth; an action that stores nothing fails
  // here by timeout.
  await expect.poll(async () => (await getLogHistory()).length).toBeGreaterThan(before);
  const entries = await getLogHistory();
  return entries.slice(before).map(({ level, scope, msg, data }) => ({ level, scope, msg, data }));
}

test("keeps what failed before logging was up, once", async () => {
  const script = document.createElement("script");
  script.src = "/missing.js";
  const failed = new Promise((resolve) => script.addEventListener("error", resolve));
  document.head.append(script);
  // The window's capture listener runs before the script's own, so the early entry exists once
  // this resolves.
  await failed;
  expect(globalThis.__earlyLogs__).toHaveLength(1);

  // Imported statically, boot logging would be up before the script fails, and there would be no
  // early entry to take over.
  await import("./next/js/boot-logging.ts");
  expect(globalThis.__earlyLogs__).toBeNull();
  await expect.poll(getLogHistory).not.toHaveLength(0);
  const [first] = await getLogHistory();
  expect(first).toMatchObject({
    level: "ERROR",
    scope: "resource",
    msg: `failed to load ${script.src}`,
    data: { tag: "SCRIPT", type: "error" },
  });

  const later = await storedAfter(() => {
    window.dispatchEvent(new ErrorEvent("error", { message: "late", filename: "a.js" }));
  });
  expect(later.filter(({ msg }) => msg === "late")).toHaveLength(1);
});

const error = new Error("unreadable");

// A bracketed tag that opens the first argument becomes the scope, otherwise the method's name
// does. That argument leaves the message if more text follows: `[MenuImport] read failed` gives
// way to `/a.csv gone`. `kept` stands for the data of `error`.
test.each([
  ["error", ["[palette] load txns failed", error], "palette", "[palette] load txns failed", "kept"],
  ["error", ["[palette]", error], "palette", "[palette]", "kept"],
  ["warn", ["[MenuImport] read failed", "/a.csv", "gone"], "MenuImport", "/a.csv gone", undefined],
  ["log", ["[AutoImport]", "queued", { files: 2 }], "AutoImport", "queued", { files: 2 }],
  ["log", ["[AutoImport] queued"], "AutoImport", "[AutoImport] queued", undefined],
  ["log", ["rows", 12], "log", "rows 12", undefined],
  ["warn", [{ odd: true }], "warn", "", { odd: true }],
  ["debug", ["none", undefined, null, false], "debug", "none  false", undefined],
] as const)("console.%s(%o) becomes an entry", async (method, args, scope, msg, data) => {
  await import("./next/js/boot-logging.ts");
  const [entry] = await storedAfter(() => console[method](...args));
  const level = { error: "ERROR", warn: "WARN", log: "INFO", debug: "DEBUG" }[method];
  expect(entry).toMatchObject({ level, scope, msg });
  if (data === "kept") expect(entry?.data).toMatchObject({ message: "unreadable" });
  else expect(entry?.data).toEqual(data);
});

test("a rejection without an error keeps its text", async () => {
  const promise = Promise.reject("plain text");
  // Handling the promise keeps the browser from sending an event of its own, which would add a
  // second entry.
  promise.catch(() => {});
  const rejection = new PromiseRejectionEvent("unhandledrejection", {
    promise,
    reason: "plain text",
  });
  window.dispatchEvent(rejection);
  await expect
    .poll(() => getLogHistory({ scope: "unhandledrejection" }))
    .toMatchObject([{ level: "ERROR", msg: "plain text", data: {} }]);
});
