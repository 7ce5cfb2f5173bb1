/** The application as it is shipped, with a script beside its own that gives the store work to do. */

import { join } from "node:path";
import type { OpenWindow } from "../../app/desktop/window.ts";
import { type Application, startApplication } from "../../tests/application.ts";
import { build } from "../build.ts";
import { scriptText } from "../vite/page-script.ts";
import type { CrashPage } from "./works.ts";

export interface Running extends Application {
  page: CrashPage;
  /** Ends the browser's processes at once, without a word to any of them. */
  kill(): Promise<void>;
}

/** Takes the arguments of the command line. */
export type Start = (...args: string[]) => Promise<Running>;

/** Builds into a folder that nobody else makes anew meanwhile, and gives the way to start it. */
export async function prepareApplication(folder: string): Promise<Start> {
  await build(folder, false);
  const script = await scriptText(join(import.meta.dirname, "page.ts"));
  return (...args) => start(folder, script, args);
}

async function start(folder: string, script: string, args: string[]): Promise<Running> {
  const application = await startApplication(folder, ...args);
  const { window } = application;
  await window.evaluate(`globalThis.crashPage = ${script}; undefined`);
  const call =
    <Name extends keyof CrashPage>(name: Name) =>
    (...args: Parameters<CrashPage[Name]>) =>
      window.evaluate(`crashPage.${name}(...${JSON.stringify(args)})`) as ReturnType<
        CrashPage[Name]
      >;

  const { browser } = (await window.opened) as OpenWindow;
  const { processInfo } = await browser.send("SystemInfo.getProcessInfo");
  return {
    ...application,
    page: { fill: call("fill"), perform: call("perform"), undo: call("undo"), look: call("look") },
    async kill() {
      // The browser's own process first: it holds the database, and would tidy up after the others.
      const own = processInfo.filter(({ type }) => type === "browser");
      for (const { id } of new Set([...own, ...processInfo])) {
        try {
          process.kill(id, "SIGKILL");
        } catch {
          // It has gone with the browser.
        }
      }
      await application.quit();
    },
  };
}
