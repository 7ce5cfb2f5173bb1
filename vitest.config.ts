import { playwright } from "@vitest/browser-playwright";
import { defineConfig } from "vitest/config";
import { findBrowser } from "./app/desktop/find-browser.js";
import { pageScript } from "./tools/vite/page-script.ts";

const executablePath = findBrowser();

export default defineConfig({
  plugins: [pageScript()],
  test: {
    silent: "passed-only",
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
          exclude: ["**/node_modules/**", "dist/**", "release/**"],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { ...(executablePath && { executablePath }) } }),
            instances: [{ browser: "chromium" }],
          },
        },
      },
    ],
  },
});
