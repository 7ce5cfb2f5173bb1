/*
 * Runs `launchBrowser` against shell scripts that play the browser, so that exit codes, error
 * output and silence can be chosen. Each script records its starts in a file beside it, which
 * tells a retry from a single attempt. The cases cover failures that must be reported at once, a
 * busy profile that is worth another try, and a browser that never answers.
 */
import { existsSync, mkdtempSync, readFileSync, writeFileSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import { describe, expect, onTestFinished, test, vi } from "vitest";
import { launchBrowser } from "./launch.ts";

/** Launches a shell script in place of the browser. The script runs in a folder of its own. */
function launch(script: string) {
  const folder = mkdtempSync(join(homedir(), "launch-"));
  const browser = join(folder, "browser");
  // Each run appends one newline, a single byte, so the length of `starts` in bytes is the number
  // of runs.
  writeFileSync(browser, `#!/bin/sh\ncd "${folder}"\necho >> starts\n${script}\n`, { mode: 0o755 });
  const window = { startPage: "data:,", headless: true, devTools: false, width: 900, height: 500 };
  const options = { ...window, browser, profile: join(folder, "profile") };
  const starts = join(folder, "starts");
  return {
    browser,
    launched: launchBrowser(options, new AbortController().signal),
    countStarts: () => (existsSync(starts) ? readFileSync(starts).length : 0),
  };
}

describe.skipIf(process.platform === "win32")("launchBrowser", () => {
  // Exit codes 1 and 127, and the null code after a kill, are not among the busy-profile codes, so
  // the first failure is final.
  test.each([
    {
      case: "its errors, without the usual noise",
      prints: [
        "chromium: 9: [: unexpected operator",
        "[7:8:1226/175348.29:ERROR:dbus/bus.cc:405] Failed to connect to the bus",
        "[7:7:1226/175348.30:ERROR:ozone_platform_x11.cc:257] Missing X server or $DISPLAY",
        "[9:9:0100/000000.36:ERROR:content/zygote/zygote_linux.cc:662] write: Broken pipe (32)",
      ],
      ends: "exit 1",
      told: "It ended with exit code 1.\nMissing X server or $DISPLAY",
    },
    {
      case: "a fatal error, without its stack",
      prints: ["[7:7:1226/1753:FATAL:zygote_host_impl_linux.cc(127)] No usable sandbox!", "#0 0x5"],
      ends: "kill -KILL $$",
      told: "It ended with SIGKILL.\nNo usable sandbox!",
    },
    {
      case: "what it printed before it had a log",
      prints: ["error while loading shared libraries: libnss3.so"],
      ends: "exit 127",
      told: "It ended with exit code 127.\nerror while loading shared libraries: libnss3.so",
    },
  ])("does not retry a browser that fails, and reports $case", async ({ prints, ends, told }) => {
    // The quoted END keeps the shell from expanding `$DISPLAY` in the printed text.
    const { browser, launched, countStarts } = launch(
      `cat >&2 <<'END'\n${prints.join("\n")}\nEND\n${ends}`,
    );
    await expect(launched).rejects.toThrow(new Error(`${browser} did not start. ${told}`));
    expect(countStarts()).toBe(1);
  });

  test("tries again while an earlier browser holds the profile", async () => {
    // The line count picks the behaviour: run 1 exits with 0 and run 2 with 21, both meaning a
    // busy profile. Run 3 waits for the first byte of the command on descriptor 3, then answers on
    // descriptor 4 with a message ended by a NUL byte.
    const { launched, countStarts } = launch(`
      case $(wc -l < starts | tr -d " ") in 1) exit 0;; 2) exit 21;; esac
      head -c 1 <&3 > /dev/null
      printf '{"id":1,"result":{}}\\0' >&4`);
    await (await launched).close();
    expect(countStarts()).toBe(3);
  });

  test("gives up on a browser that never answers", async () => {
    vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"] });
    onTestFinished(() => void vi.useRealTimers());
    const { launched } = launch("exec sleep 600");
    // This works without awaiting first because `launchBrowser` runs synchronously up to its wait
    // for the answer.
    vi.advanceTimersByTime(30_000);
    await expect(launched).rejects.toThrow("It did not answer within 30 seconds.");
  });
});
