/** The pages of a web build, as a browser opens them. */

import type { Browser, Page } from "playwright";

/** The path of each page, with a selector for its first view. */
export const PAGES = { "": "#main > *", "workspace.html": "#tableWrap:not([aria-busy=true])" };

export type PagePath = keyof typeof PAGES;

interface Visit {
  page: Page;
  /** What the page's console has reported as errors. It grows while the page is open. */
  consoleErrors: string[];
}

/** Opens a page of the site at `address` on empty storage, and waits for its first view. */
export async function visit(browser: Browser, address: string, path: PagePath): Promise<Visit> {
  const page = await browser.newPage();
  const consoleErrors: string[] = [];
  page.on("console", (line) => line.type() === "error" && consoleErrors.push(line.text()));
  page.on("pageerror", ({ message }) => consoleErrors.push(message));
  await page.goto(address + path);
  const view = page.locator(PAGES[path]).first();
  await view.waitFor({ state: "attached" }).catch(() => {
    throw new Error(["The page shows no first view.", ...consoleErrors].join("\n"));
  });
  return { page, consoleErrors };
}
