/*
 * Sets up two test projects: one runs in Node, the other in a headless Chromium through
 * Playwright. Both extend the shared settings, so the `?script` imports and the long timeouts hold
 * in each. The file name decides the project: `*.page.test.ts` also matches the Node pattern, so
 * the Node project must exclude it.
 */
import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findBrowser } from "./app/desktop/find-browser.js";
import { pageScript } from "./tools/vite/page-script.ts";

/**
 * If this is empty, the launch options leave out `executablePath`, and Playwright starts the
 * Chromium that it installed itself.
 */
const executablePath = findBrowser();

export default defineConfig({
  plugins: [pageScript()],
  test: {
    silent: "passed-only",
    // Nothing waits this long but on a busy machine.
    testTimeout: 180_000,
    hookTimeout: 180_000,
    expect: { poll: { timeout: 20_000 } },
    projects: [
      {
        extends: true,
        test: {
          name: "node",
          include: ["**/*.test.ts"],
          setupFiles: ["tests/own-home.ts"],
          exclude: ["**/*.page.test.ts", "**/node_modules/**", "dist/**", "release/**"],
        },
      },
      {
        extends: true,
        test: {
          name: "page",
          include: ["**/*.page.test.ts"],
          setupFiles: ["tests/clean-page.ts", "tools/kit/page-look.ts", "tests/shell-look.ts"],
          exclude: ["**/node_modules/**", "dist/**", "release/**"],
          browser: {
            enabled: true,
            headless: true,
            viewport: { width: 1000, height: 700 },
            screenshotFailures: false,
            provider: playwright({ launchOptions: { ...(executablePath && { executablePath }) } }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
    ],
  },
});
