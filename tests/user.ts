/** What the tests of the whole application share: a build, an empty home, and the window's user. */

import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, beforeAll, beforeEach, expect, onTestFinished } from "vitest";
import { useWindow } from "../app/desktop/testing.ts";
import { answerWelcome, emptyHome } from "../app/testing.ts";
import { build } from "../tools/build.ts";
import { type Application, startApplication } from "./application.ts";

/** Builds the application for the tests of one file, and returns its folder. */
export function useBuild(): string {
  const folder = mkdtempSync(join(tmpdir(), "quibra-build-"));
  beforeAll(() => build(folder, false));
  beforeEach(() => {
    emptyHome();
    answerWelcome();
  });
  afterAll(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

/**
 * Starts the build in `folder` with these arguments: "--workspace" opens the workspace. The
 * application quits when the test ends, if it has not before.
 */
export async function startAsUser(folder: string, ...args: string[]) {
  const application = await startApplication(folder, ...args);
  return { ...asUser(application), consoleErrors: application.consoleErrors };
}

/** Like `startAsUser`, for an application that is already running. */
export function asUser({ window, quit }: Pick<Application, "window" | "quit">) {
  onTestFinished(quit);
  const user = useWindow(() => window);
  const texts = (selector: string) =>
    window.evaluate(
      `[...document.querySelectorAll(${JSON.stringify(selector)})].map((el) => el.textContent)`,
    ) as Promise<string[]>;
  return {
    ...user,
    quit,
    window,
    texts,
    /** Waits until the texts of the selected elements satisfy the matcher. */
    sees: (selector: string) => expect.poll(() => texts(selector)),
    /** Opens a view through the sidebar. */
    open: (view: string) => user.clickOn(`[data-section-id=${view}]`),
    stored: (store: string, database = "quib") =>
      window.evaluate(`new Promise((resolve) => {
        indexedDB.open("${database}").onsuccess = ({ target }) => {
          const request = target.result.transaction("${store}").objectStore("${store}").getAll();
          request.onsuccess = () => resolve(request.result);
        };
      })`) as Promise<Record<string, unknown>[]>,
  };
}
